/*
 * Writes markup, reads it back, and turns map coordinates in it into links. The building methods
 * append a header of fixed width, the escaped content and a closing "&" to out_; parse recognises
 * the same headers through readHeader and undoes the escaping. The two linkify functions sit on
 * top: one searches bare text and builds new markup, the other parses markup and passes its text
 * segments to the first. Escaping is what keeps typed signs apart from real ones, so it must come
 * before any sign of the markup's own is added.
 */
#include "common/text/Markup.h"

#include <fmt/format.h>

#include <cctype>
#include <charconv>

#include "common/text/replaced.h"

namespace {

// From a block of Unicode that no keyboard and no font uses.
constexpr std::pair<std::string_view, std::string_view> swaps[] = {
    {"&", "\uE026"}, {"<", "\uE03C"}, {"#n", "\uE023n"}};

/// A number that fills the whole text.
bool read(std::string_view text, int base, int64_t& number) {
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
  // Trailing characters make it fail, so "1g" is no number in base 16, and neither is an empty
  // text.
  return error == std::errc() && end == text.data() + text.size();
}

/// The header at the beginning of the text; returns its length, 0 where there is none.
size_t readHeader(std::string_view text, Markup::Segment& segment) {
  static constexpr std::pair<std::string_view, Markup::Segment::Kind> kinds[] = {
      {"<txt", Markup::Segment::text},
      {"<img", Markup::Segment::image},
      {"<pet", Markup::Segment::pet},
      {"<itm", Markup::Segment::item}};
  auto kind = std::find_if(std::begin(kinds), std::end(kinds),
                           [&](auto& kind) { return text.starts_with(kind.first); });
  // The shortest header, such as "<txt0018,ffffff>", has 16 characters; this also makes the fixed
  // positions below valid. A failure further down leaves the segment partly filled, so callers
  // must not use it when 0 is returned.
  if (kind == std::end(kinds) || text.size() < 16) return 0;
  segment = {.kind = kind->second};
  size_t at = 8;
  constexpr std::string_view wideComma = "，";
  if (text.substr(at).starts_with(wideComma))
    at += wideComma.size();
  else if (text[at++] != ',')
    return 0;

  std::string_view field = text.substr(4, 4), digits = text.substr(at, 6);
  // A full-width comma takes three bytes instead of one, so six digits may no longer fit even in a
  // text that passed the length check.
  if (digits.size() < 6 || !read(digits, 16, segment.number)) return 0;
  at += 6;
  if (segment.emoji = text.substr(at).starts_with(",emoji"); segment.emoji) at += 6;
  if (!text.substr(at).starts_with('>')) return 0;

  int64_t first = 0, second = 0;
  // The four characters are two numbers: "0118" in a text is tag 1 and size 18 in decimal, "2a2a"
  // in a picture is 42 by 42 in hexadecimal.
  const int base = segment.kind == Markup::Segment::text ? 10 : 16;
  if (!read(field.substr(0, 2), base, first) || !read(field.substr(2), base, second)) return 0;
  if (segment.kind == Markup::Segment::text) {
    segment.link = int(first);
    segment.color = Color::hex(digits);
    // A size of 00 keeps the segment's default of 20.
    if (second > 0) segment.fontSize = int(second);
  } else {
    segment.size = {double(first), double(second)};
  }
  return at + 1;
}

std::string picture(std::string_view kind, Size size, int64_t number, std::string_view content) {
  // Each field must keep its width or readHeader won't accept the header, so values are limited to
  // what two or six hexadecimal digits hold: a width of 300 becomes ff, and a count above
  // 16,777,215 stays at that.
  auto digits = [](double points) { return std::clamp(int(std::lround(points)), 0, 255); };
  return fmt::format("<{}{:02x}{:02x},{:06x}>{}&", kind, digits(size.width), digits(size.height),
                     std::clamp<int64_t>(number, 0, 0xffffff), Markup::escape(content));
}

}  // namespace

// ---------------------------------------------------------------- building

Markup& Markup::link(int tag, std::string_view text, colorPreset look) {
  if (text.empty()) return *this;
  // Escapes first and adds the line breaks afterwards; the other way round, the "#n" of a real
  // break would be escaped too and show as text. The colour goes in as it is and must be six
  // hexadecimal digits.
  out_ += fmt::format("<txt{:02}{:02},{}>{}&", std::clamp(tag, 0, 99), std::clamp(look.size, 1, 99), look.hex,
                      replaced(escape(text), "\n", "#n"));
  return *this;
}
Markup& Markup::picture(std::string_view file, Size size) {
  // The leading "::" picks the free function, which the members of the same name would otherwise
  // hide.
  out_ += ::picture("img", size, 0, file);
  return *this;
}
Markup& Markup::picture(std::string_view file, Size size, int64_t id) {
  out_ += ::picture("pet", size, id, file);
  return *this;
}
Markup& Markup::item(int64_t id, int64_t count, Size size) {
  // The id travels as the content and the count in the colour field, unlike in a `pet`, where that
  // field holds the id.
  out_ += ::picture("itm", size, count, std::to_string(id));
  return *this;
}
Markup& Markup::markup(std::string_view markup) {
  out_ += markup;
  return *this;
}

std::string Markup::escape(std::string_view text) {
  std::string out(text);
  for (auto& [sign, stand] : swaps) out = replaced(std::move(out), sign, stand);
  return out;
}
std::string Markup::unescape(std::string_view text) {
  std::string out(text);
  for (auto& [sign, stand] : swaps) out = replaced(std::move(out), stand, sign);
  return out;
}

std::string Markup::plain(std::string_view markup) {
  // Works while typed signs are still swapped, so only the markup's own are removed:
  // "<txt0018,ffffff>Hi&" gives "Hi". Unescaping comes last and brings the typed "&" and "<" back.
  std::string out = replaced(std::string(markup), "&", "");
  for (size_t begin = 0, end;
       (begin = out.find('<', begin)) != out.npos && (end = out.find('>', begin)) != out.npos;)
    out.erase(begin, end + 1 - begin);
  return unescape(out);
}

// ---------------------------------------------------------------- reading

std::vector<Markup::Segment> Markup::parse(std::string_view markup) {
  std::vector<Segment> segments;
  Segment before;  // gives its look to text outside of segments
  while (!markup.empty()) {
    Segment segment, next;
    const size_t header = readHeader(markup, segment);
    // Replaces whatever a failed readHeader left behind. Text after a closed segment takes on the
    // look of the last text before it.
    if (header == 0) segment = {.fontSize = before.fontSize, .color = before.color};
    // A segment without its "&" ends where the next one begins, and an "&" outside of them is one that
    // somebody typed.
    size_t end = header;
    // Inside a segment the first "&" ends it. Outside, "Tom & Ann" stays whole, and only an "&" at
    // the very end or right before a header is taken as a closing sign.
    for (; end < markup.size() && !readHeader(markup.substr(end), next); end++)
      if (markup[end] == '&' &&
          (header > 0 || end + 1 == markup.size() || readHeader(markup.substr(end + 1), next)))
        break;
    segment.content = markup.substr(header, end - header);
    // Steps over the closing sign. It also keeps the loop moving when the text begins with such an
    // "&" and end is still 0.
    if (end < markup.size() && markup[end] == '&') end++;
    // A view into the caller's text, which must outlive the segments.
    if (header > 0) segment.source = markup.substr(0, end);
    markup.remove_prefix(end);

    // Breaks are made before unescaping, so a "#n" that somebody typed comes back as those two
    // characters and not as a new line.
    if (segment.kind == Segment::text) segment.content = replaced(std::move(segment.content), "#n", "\n");
    segment.content = unescape(segment.content);
    if (segment.content.empty()) continue;
    // An emoji's look isn't passed on to the text after it.
    if (segment.kind == Segment::text && !segment.emoji) before = segment;
    segments.push_back(std::move(segment));
  }
  return segments;
}

// ---------------------------------------------------------------- map coordinates

/// "5,000", "1,234,567", "x 12,345" and "粮食x1,250" say how many, not where. The two numbers lie around
/// the comma.
static bool isAmount(std::string_view text, size_t begin, size_t second, size_t end) {
  // At the start of the text, begin - 1 wraps round to a huge number, which the range check here
  // and in the other helpers turns into a plain no.
  const auto is = [&](size_t at, char sign) { return at < text.size() && text[at] == sign; };
  const auto isDigit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
  const bool goesOn = (is(end, ',') && isDigit(end + 1)) || (is(begin - 1, ',') && isDigit(begin - 2));
  // Three digits after the comma are an amount if they start with 0 or another group adjoins, as
  // in "5,000" or "1,234,567"; "12,345" by itself remains a place.
  if (end - second == 3 && (is(second, '0') || goesOn)) return true;
  const auto isLetter = [&](size_t at) { return at < text.size() && std::isalpha(uint8_t(text[at])); };
  while (is(begin - 1, ' ')) begin--;
  // "x 12,34" is an amount, but "max 12,34" is a place.
  return is(begin - 1, 'x') && !isLetter(begin - 2);  // no word that ends in x
}

std::pair<std::string, bool> linkifyCoordinates(std::string_view text, colorPreset link, colorPreset look,
                                                bool parentheses) {
  auto digit = [&](size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
  // The order of the loops is the order of preference: a plain comma before a full-width one, then
  // a pair in parentheses before a bare one, then the earliest. In "5,6 or (12,34)" the link goes
  // to 12,34.
  for (std::string_view comma : {",", "，"})
    for (bool enclosed : {true, false})
      for (size_t at = 0; (at = text.find(comma, at)) != text.npos; at += comma.size()) {
        size_t begin = at, second = at + comma.size(), end = second;
        while (begin > 0 && digit(begin - 1)) begin--;
        while (digit(end)) end++;
        if (begin == at || end == second || isAmount(text, begin, second, end)) continue;
        std::string pair =
            fmt::format("{},{}", text.substr(begin, at - begin), text.substr(second, end - second));
        if (enclosed) {
          // Takes the parentheses into the part that is cut out, so that they show only if
          // `parentheses` puts them back. In "Meet (12,34)!" the digits span 6 to 11 and the cut 5
          // to 12, leaving "Meet " and "!" around the link.
          if (begin == 0 || text[begin - 1] != '(' || end == text.size() || text[end] != ')') continue;
          begin--;
          end++;
        }
        if (parentheses) pair = "(" + pair + ")";
        // The pieces pass through text and link, which escape them, so the result is proper markup
        // even if the text held "<" or "&".
        return {Markup()
                    .text(text.substr(0, begin), look)
                    .picture("chat_pos.png")
                    .link(1, pair, link)
                    .text(text.substr(end), look),
                true};
      }
  return {Markup().text(text, look), false};
}

std::string linkifyRichText(std::string_view markup, std::string_view colour) {
  std::string out;
  bool linked = false;
  for (auto& segment : Markup::parse(markup)) {
    // Markup that begins with text outside of any segment is returned untouched, even if segments
    // follow.
    if (segment.source.empty() && out.empty()) return std::string(markup);
    if (linked || segment.kind != Markup::Segment::text || segment.link || segment.emoji ||
        segment.source.empty()) {
      // Segments are copied exactly as they stood. Text outside of them has been unescaped by
      // parse and must be escaped again, or a typed sign could act as markup.
      out += segment.source.empty() ? Markup::escape(segment.content) : segment.source;
      continue;
    }
    std::string hex = fmt::format("{:02x}{:02x}{:02x}", segment.color.r, segment.color.g, segment.color.b);
    // The segment's own colour and size go along as the look, so text without coordinates is
    // rebuilt looking the same.
    auto [text, found] =
        linkifyCoordinates(segment.content, {colour, segment.fontSize}, {hex, segment.fontSize});
    out += text;
    // After the first hit the remaining segments are only copied, which keeps it to one link in
    // the whole markup.
    linked = found;
  }
  return out;
}
