// The markup of mail, chat, tips and descriptions. A text is a row of segments with nothing between them:
//   <txt0018,ffffff>text&          link tag 00 (no link), size 18, colour; ",emoji" may follow the colour
//   <img2a2a,000000>picture.png&   width and height in hexadecimal digits; 0000: the picture's own
//   <pet3030,0003e9>picture.png&   a picture to tap; the colour field holds the id that is reported
//   <itm3030,000005>9001&          the icon of an item with its count
// "#n" in a text breaks the line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "common/text/colorPresets.h"
#include "engine/core/geometry.h"

/// Puts a text together from pieces: Markup().text(name, colorPresets::yellow).text(" attacks!").
/// Whatever the pieces hold, they can't add segments of their own.
class Markup {
 public:
  Markup& text(std::string_view text, colorPreset look = {}) { return link(0, text, look); }
  /// `tag` is what a tap reports, from 1 to 99; 1 is also the tag of map coordinates ("12,34").
  Markup& link(int tag, std::string_view text, colorPreset look = {});
  Markup& picture(std::string_view file, Size size = {});
  /// A picture that reports the id when it is tapped.
  Markup& picture(std::string_view file, Size size, int64_t id);
  Markup& item(int64_t id, int64_t count, Size size = {48, 48});
  /// Text that is markup already.
  Markup& markup(std::string_view markup);

  const std::string& str() const { return out_; }
  operator std::string() const { return out_; }

  /// A player's text made fit to be put into markup by others, such as a name for a place in a template. The
  /// signs that would end or begin a segment are swapped for ones that nobody types; labels swap them back.
  /// Doing it twice changes nothing.
  static std::string escape(std::string_view text);
  static std::string unescape(std::string_view text);
  /// What remains for a plain label: without "&" and everything from "<" to the next ">".
  static std::string plain(std::string_view markup);

  struct Segment {
    enum Kind { text, image, pet, item } kind = text;
    std::string content;
    int link = 0;
    int fontSize = 20;
    Color color;
    bool emoji = false;
    Size size;                  // of a picture
    int64_t number = 0;         // the colour field of `pet` and `item`
    std::string_view source{};  // as it stands in the markup; empty for text outside of segments
  };
  /// Takes markup apart. What is no proper segment is shown as the text that it is.
  static std::vector<Segment> parse(std::string_view markup);

 private:
  std::string out_;
};

/// The text as markup in which its first map coordinates ("12,34", also in parentheses or with a full-width
/// comma) have become a link with an icon, and whether there were any.
std::pair<std::string, bool> linkifyCoordinates(std::string_view text, colorPreset link = {"8fd0ff", 20},
                                                colorPreset look = {"402b1d", 20}, bool parentheses = false);
/// The same for the first coordinates in markup; a text without segments comes back as it is.
std::string linkifyRichText(std::string_view markup, std::string_view colour = "8fd0ff");
