/*
 * Finds emoji by their code points, puts marks around runs of them, and later turns the marked
 * runs into markup segments or takes the marks out again. Wrapping and filtering walk the text
 * character by character. The other rewrites share replaceBetween, which looks for a pair of marks
 * and asks a callback what to put there; splice adds what markup needs around an inserted segment.
 * Nothing is kept between calls.
 */
#include "common/text/emojiText.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "engine/core/utf8.h"

namespace emojiText {

namespace {

constexpr std::string_view begins = "{EST}", ends = "{EET}";

// Ascending ranges outside ASCII.
constexpr std::pair<char32_t, char32_t> emoji[] = {
    {0xA9, 0xA9},     {0xAE, 0xAE},     {0x203C, 0x203C},   {0x2049, 0x2049}, {0x2122, 0x2122},
    {0x2139, 0x2139}, {0x2194, 0x2199}, {0x21A9, 0x21AA},   {0x231A, 0x231B}, {0x2328, 0x2328},
    {0x23CF, 0x23CF}, {0x23E9, 0x23F3}, {0x23F8, 0x23FA},   {0x24C2, 0x24C2}, {0x25AA, 0x25AB},
    {0x25B6, 0x25B6}, {0x25C0, 0x25C0}, {0x25FB, 0x25FE},   {0x2600, 0x2604}, {0x260E, 0x260E},
    {0x2611, 0x2611}, {0x2614, 0x2615}, {0x2618, 0x2618},   {0x261D, 0x261D}, {0x2620, 0x2620},
    {0x2622, 0x2623}, {0x2626, 0x2626}, {0x262A, 0x262A},   {0x262E, 0x262F}, {0x2638, 0x263A},
    {0x2640, 0x2640}, {0x2642, 0x2642}, {0x2648, 0x2653},   {0x265F, 0x2660}, {0x2663, 0x2663},
    {0x2665, 0x2666}, {0x2668, 0x2668}, {0x267B, 0x267B},   {0x267E, 0x267F}, {0x2692, 0x2697},
    {0x2699, 0x2699}, {0x269B, 0x269C}, {0x26A0, 0x26A1},   {0x26A7, 0x26A7}, {0x26AA, 0x26AB},
    {0x26B0, 0x26B1}, {0x26BD, 0x26BE}, {0x26C4, 0x26C5},   {0x26C8, 0x26C8}, {0x26CE, 0x26CF},
    {0x26D1, 0x26D1}, {0x26D3, 0x26D4}, {0x26E9, 0x26EA},   {0x26F0, 0x26F5}, {0x26F7, 0x26FA},
    {0x26FD, 0x26FD}, {0x2702, 0x2702}, {0x2705, 0x2705},   {0x2708, 0x270D}, {0x270F, 0x270F},
    {0x2712, 0x2712}, {0x2714, 0x2714}, {0x2716, 0x2716},   {0x271D, 0x271D}, {0x2721, 0x2721},
    {0x2728, 0x2728}, {0x2733, 0x2734}, {0x2744, 0x2744},   {0x2747, 0x2747}, {0x274C, 0x274C},
    {0x274E, 0x274E}, {0x2753, 0x2755}, {0x2757, 0x2757},   {0x2763, 0x2764}, {0x2795, 0x2797},
    {0x27A1, 0x27A1}, {0x27B0, 0x27B0}, {0x27BF, 0x27BF},   {0x2934, 0x2935}, {0x2B05, 0x2B07},
    {0x2B1B, 0x2B1C}, {0x2B50, 0x2B50}, {0x2B55, 0x2B55},   {0x3030, 0x3030}, {0x303D, 0x303D},
    {0x3297, 0x3297}, {0x3299, 0x3299}, {0x1F000, 0x1FAFF},
};

// upper_bound finds the first range that starts after the code, so only the one before it can hold
// the code. 0x2195 lands on {0x2194, 0x2199} and is an emoji; 0x219A lands there too but lies past
// its end. This needs the table sorted and without overlaps.
bool isEmoji(char32_t code) {
  auto range = std::upper_bound(std::begin(emoji), std::end(emoji), code,
                                [](char32_t c, auto& r) { return c < r.first; });
  return range != std::begin(emoji) && code <= std::prev(range)->second;
}

/// The text with everything between two marks replaced; `with` may refuse.
std::string replaceBetween(std::string_view text, std::string_view from, std::string_view to,
                           const std::function<std::optional<std::string>(std::string_view)>& with) {
  std::string out;
  while (true) {
    // A missing opening mark makes `end` npos as well, so one test covers both marks, and the rest
    // is copied as it stands.
    size_t begin = text.find(from), end = begin == text.npos ? begin : text.find(to, begin + from.size());
    if (end == text.npos) return out += text;
    auto replacement = with(text.substr(begin + from.size(), end - begin - from.size()));
    // After a refusal only the opening mark is passed over, so a pair inside the refused stretch
    // is still found: "{a{5}" first offers "a{5", then "5".
    size_t next = replacement ? end + to.size() : begin + from.size();
    out += text.substr(0, replacement ? begin : next);
    out += replacement.value_or("");
    text.remove_prefix(next);
  }
}

/// Puts segments into the markup, which goes on with the look of its first text.
std::string splice(std::string_view markup, std::string_view from, std::string_view to,
                   const std::function<std::optional<std::string>(std::string_view)>& segment) {
  // 16 is the length of a plain header such as the default one, so both cases give a header of the
  // same form.
  size_t first = markup.find("<txt");
  const std::string header(first == markup.npos ? "<txt0018,ffffff>" : markup.substr(first, 16));
  std::string out =
      replaceBetween(markup, from, to, [&](std::string_view inside) -> std::optional<std::string> {
        auto made = segment(inside);
        return made ? std::optional("&" + *made + "&" + header) : std::nullopt;
      });
  // A header right before "&" is a text segment with nothing in it. With H for the header and A, B
  // for the segments made, "H{1}{2}" first becomes "H&A&H&B&H" and then "A&B&H".
  const std::string empty = header + "&";
  for (size_t at; (at = out.find(empty)) != out.npos;) out.erase(at, empty.size());
  return out;
}

}  // namespace

// Only the first byte decides the length: 0xE4 means three bytes, and a stray continuation byte
// counts as one. A character cut off by the end yields what is left. The result points into `text`
// and must not outlive it.
std::optional<Character> readUtf8Char(std::string_view text, size_t position) {
  if (position >= text.size()) return std::nullopt;
  const auto lead = static_cast<unsigned char>(text[position]);
  const size_t bytes = lead >= 252   ? 6
                       : lead >= 248 ? 5
                       : lead >= 240 ? 4
                       : lead >= 224 ? 3
                       : lead >= 192 ? 2
                                     : 1;
  return Character{text.substr(position, bytes), std::min(position + bytes, text.size())};
}

std::string wrapEmoji(std::string_view text) {
  std::string out;
  bool inside = false;
  for (size_t at = 0; at < text.size();) {
    const size_t begin = at;
    const char32_t code = nextCharacter(text, at);
    const bool joins = code == 0x200D || code == 0xFE0F;  // these belong to what they follow
    // A mark is written only where the kind changes; exchange flips the state and returns the old
    // one. With E for an emoji, "aEEb" becomes "a{EST}EE{EET}b".
    if (!joins && isEmoji(code) != inside) out += std::exchange(inside, !inside) ? ends : begins;
    out += text.substr(begin, at - begin);
  }
  // A run that reaches the end has no later character to close it.
  if (inside) out += ends;
  return out;
}

std::string stripEmojiMarks(std::string_view text) {
  return replaceBetween(text, begins, ends, [](std::string_view run) { return std::string(run); });
}

std::string emojiToRichText(std::string_view markup) {
  // Returned early because splice would also drop empty text segments that were there before.
  if (markup.find(begins) == markup.npos) return std::string(markup);
  return splice(markup, begins, ends,
                [](std::string_view run) { return "<txt0014,ffffff,emoji>" + std::string(run); });
}

std::string roadIconsToRichText(std::string_view markup) {
  return splice(markup, "{", "}", [](std::string_view inside) -> std::optional<std::string> {
    // Compared as text, so "{01}" and "{37}" are refused and stay as typed.
    for (int n = 1; n <= 36; n++)
      if (inside == std::to_string(n)) return "<img0000,000000>roadicon2_" + std::string(inside) + ".png";
    return std::nullopt;
  });
}

std::string stripFilteredChars(std::string_view text, const std::set<char32_t>& filtered) {
  std::string out;
  for (size_t at = 0; at < text.size();) {
    const size_t begin = at;
    const char32_t code = nextCharacter(text, at);
    if (code < 0x80 || !filtered.contains(code)) out += text.substr(begin, at - begin);
  }
  return out;
}

}  // namespace emojiText
