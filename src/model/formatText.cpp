/*
 * Fills values into texts and looks up the texts of ids. The fill functions share one walk,
 * withPlaces, and differ in the callback that recognises a place and gives its value. The
 * functions for ids first split off the id, fetch its text as the pattern, resolve the values and
 * then fill them in. The widths at the end are counted by character, not by byte.
 */
#include "model/formatText.h"

#include <charconv>
#include <functional>

#include "engine/core/Engine.h"
#include "engine/core/utf8.h"

namespace {

/// Walks over the text once. `place` looks at what begins at a `sign`: it returns its length and what stands
/// for it, or a length of 0 for no place.
struct Place {
  size_t length = 0;
  std::string value{};
};
// What `place` returns goes straight to `out` and is not searched again. Places are offered from
// left to right, so a callback may count them. `sign` must not be empty, or the loop would not
// move on.
std::string withPlaces(std::string_view text, std::string_view sign,
                       const std::function<Place(std::string_view)>& place) {
  std::string out;
  for (size_t at; (at = text.find(sign)) != text.npos;) {
    Place found = place(text.substr(at));
    out += text.substr(0, at);
    out += found.length ? found.value : std::string(sign);
    // Without a place just the sign is passed, as the next one may begin right behind it: "$$1"
    // with the value 5 becomes "$5".
    text.remove_prefix(at + (found.length ? found.length : sign.size()));
  }
  return out += text;
}

/// The value whose number, counted from 1, stands between the signs.
Place numbered(std::string_view text, std::string_view before, std::string_view after,
               const std::vector<Value>& values) {
  size_t number = 0;
  const char* end = text.data() + text.size();
  if (!text.starts_with(before)) return {};
  // Takes as many digits as there are: "$12" is the twelfth value, not the first and a 2. With
  // fewer values, or a number too large for size_t, it is no place.
  auto [next, error] = std::from_chars(text.data() + before.size(), end, number);
  if (error != std::errc() || number < 1 || number > values.size()) return {};
  if (!std::string_view(next, size_t(end - next)).starts_with(after)) return {};
  return {size_t(next - text.data()) + after.size(), values[number - 1].toText()};
}

std::string resolved(std::string_view text) { return engine().texts.resolve(text); }

/// The text of an id; nothing for an id without one.
std::string textOfId(std::string_view id) {
  // The lookup gives an id back unchanged when it has no text.
  std::string text = resolved(id);
  return text == id ? "" : text;
}

// Gives at least one part, so parts[0] exists even for an empty text. The parts are views into
// `text` and must not outlive it.
std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
    parts.push_back(text.substr(0, end));
  parts.push_back(text);
  return parts;
}

std::vector<Value> idsResolved(const auto& parts) {
  std::vector<Value> values;
  for (const auto& part : parts) values.emplace_back(textOrTid(part));
  // The guard is needed, since nothing may be erased from an empty vector.
  if (!values.empty()) values.erase(values.begin());  // the id itself
  return values;
}

}  // namespace

std::string fillNumbered(std::string_view text, const std::vector<Value>& values) {
  // The form with brackets is tried first; "$(1" without its end fits neither and stays.
  return withPlaces(text, "$", [&](std::string_view at) {
    Place place = numbered(at, "$(", ")", values);
    return place.length ? place : numbered(at, "$", "", values);
  });
}

// `next` lives across the places: "%s/%d" with the single value 3 gives "3/none". "%%" uses up no
// value.
std::string fillPercentS(std::string_view text, const std::vector<Value>& values) {
  size_t next = 0;
  return withPlaces(text, "%", [&](std::string_view at) -> Place {
    const char kind = at.size() > 1 ? at[1] : 0;
    if (kind == '%') return {2, "%"};
    if (kind != 's' && kind != 'd' && kind != 'i') return {};
    return {2, next < values.size() ? values[next++].toText() : "none"};
  });
}

std::string fillBraces(std::string_view text, const std::vector<Value>& values) {
  return withPlaces(text, "{", [&](std::string_view at) { return numbered(at, "{", "}", values); });
}

std::string fillPlaces(std::string_view text, const std::vector<Value>& values) {
  // The first kind that changes the text wins, and the others are not filled: in "$1 of {2}" the
  // braces stay.
  for (const std::string& filled : {fillNumbered(text, values), fillBraces(text, values)})
    if (filled != text) return filled;
  return fillPercentS(text, values);
}

std::string me::fillMarks(std::string_view text, std::string_view mark, const std::vector<Value>& values) {
  size_t next = 0;
  return withPlaces(text, mark, [&](std::string_view) -> Place {
    // Once the values are used up, further marks stay in the text.
    if (next == values.size()) return {};
    return {mark.size(), values[next++].toText()};
  });
}

// ---------------------------------------------------------------- ids

std::string formatTidText(std::string_view text) {
  // "tid91023@tid90608@12" gives the pattern of tid91023, with the text of tid90608 as $1 and 12
  // as $2. A value can't contain "@" here; in formatTidListPercentS it can.
  auto parts = split(text, '@');
  std::string pattern = textOfId(parts[0]);
  return pattern.empty() ? std::string(text) : fillNumbered(pattern, idsResolved(parts));
}

std::string formatTidPercentS(std::string_view text) {
  auto parts = split(text, '@');
  std::string pattern = textOfId(parts[0]);
  return pattern.empty() ? std::string(text) : fillPlaces(pattern, idsResolved(parts));
}

std::string formatTidListPercentS(const Value& list) {
  std::string id = list[0].toText(), pattern = textOfId(id);
  return pattern.empty() ? id : fillPlaces(pattern, idsResolved(list.items()));
}

std::string resolveTidText(std::string_view text) {
  return withPlaces(text, "tid", [](std::string_view at) -> Place {
    size_t end = 3;
    while (end < at.size() && at[end] >= '0' && at[end] <= '9') end++;
    if (end == 3) return {};
    // Values follow if "@" comes right after the digits and a "~" comes later. Otherwise just the
    // id is replaced, along with a "~" directly behind it.
    const size_t close = at.substr(end).starts_with('@') ? at.find('~', end) : at.npos;
    if (close == at.npos) return {end + at.substr(end).starts_with('~'), resolved(at.substr(0, end))};
    auto parts = split(at.substr(end + 1, close - end - 1), '@');
    std::vector<Value> values;
    // A part holds neither "@" nor "~", so an id in it has no values of its own and the recursion
    // ends one level down.
    for (auto part : parts) values.emplace_back(resolveTidText(part));
    // "tid5@tid7@12~" is replaced whole: `close` is 12, the length 13. An id without a text leaves
    // nothing here, while one without values stays.
    return {close + 1, fillBraces(textOfId(at.substr(0, end)), values)};
  });
}

// Numbers and inner lists are passed on untouched, as is a value that is no list.
Value resolveTidList(const Value& list) {
  if (list.kind() != Value::Kind::list) return list;
  Value result = Value::list();
  for (const Value& item : list.items())
    result.push(item.kind() == Value::Kind::text ? resolveTidText(item.text()) : item);
  return result;
}

std::string textOrTid(const Value& value) { return resolved(value.toText()); }

std::string resolveTextByMode(const Value& text, int64_t mode) {
  switch (mode) {
    case 1:
    case 2:
      return formatTidPercentS(text.toText());
    case 3:
      return formatTidListPercentS(text);
    case 4:
      return resolveTidText(text.toText());
    default:
      return text.toText();
  }
}

std::string_view wordSpace() {
  const std::string& language = engine().texts.language();
  return language == "cn" || language == "tn" ? "" : " ";
}

std::string oneLine(std::string text) {
  // Tabs and other control characters become blanks too. Where char is signed, bytes of characters
  // outside ASCII are negative, and the first comparison spares them.
  std::ranges::replace_if(
      text, [](char c) { return c >= 0 && c < ' '; }, ' ');
  return text;
}

// ---------------------------------------------------------------- widths

static int nextWidth(std::string_view text, size_t& at) { return nextCharacter(text, at) < 0x80 ? 1 : 2; }

int textWidth(std::string_view text) {
  int width = 0;
  // nextWidth moves `at` past the character, so the loop has no step of its own.
  for (size_t at = 0; at < text.size();) width += nextWidth(text, at);
  return width;
}

SplitText splitAtWidth(std::string_view text, int width) {
  int reached = 0;
  for (size_t at = 0; at < text.size();) {
    reached += nextWidth(text, at);
    // The character that reaches the width still belongs to the head, so a wide one can take it
    // one beyond: at width 3, two letters and a Chinese character make 4. A width of 0 still takes
    // one character.
    if (reached >= width) return {std::string(text.substr(0, at)), std::string(text.substr(at))};
  }
  return {std::string(text), ""};
}

// A text of exactly that width stays whole. The dots come on top: eleven letters at width 10
// become ten and "...".
std::string cutTextWidth(std::string_view text, int width) {
  SplitText split = splitAtWidth(text, width);
  return split.rest.empty() ? split.head : split.head + "...";
}
