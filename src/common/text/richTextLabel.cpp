/*
 * Turns markup into the pieces that RichText draws, and reads map coordinates back out of those
 * pieces for taps and searches. setString parses the markup, maps each segment to a piece by its
 * kind and hands over the whole list at once. The constructor sets the wrap width and line spacing
 * first, then takes the same path.
 */
#include "common/text/richTextLabel.h"

#include "common/text/Markup.h"
#include "engine/ui/Text.h"
#include "model/itemQueries.h"

namespace {

/// "12,34" or "(12,34)".
std::optional<Tile> coordinates(const RichText::Piece& piece) {
  int x = 0, y = 0;
  const char* text = piece.text.c_str() + (piece.text.starts_with('(') ? 1 : 0);
  // Only link tag 1 marks coordinates. Nine characters a number keep it within an int, and sscanf
  // stops after the second, so the closing bracket does no harm. A picture or item with id 1 has
  // no text and fails here.
  if (piece.id != 1 || std::sscanf(text, "%9d,%9d", &x, &y) != 2) return std::nullopt;
  return Tile{x, y};
}

}  // namespace

richTextLabel::richTextLabel(const std::string& markup, double width, std::string font, double lineSpacing)
    : font_(std::move(font)) {
  setWrapWidth(width);
  setLineSpacing(lineSpacing);
  setString(markup);
}

void richTextLabel::setString(const std::string& markup) {
  std::vector<Piece> pieces;
  std::vector<Markup::Segment> segments = Markup::parse(markup);
  // Emoji come smaller than the letters beside them.
  const auto words = std::ranges::find_if(segments, [](const Markup::Segment& segment) {
    return segment.kind == Markup::Segment::text && !segment.emoji;
  });
  // Without any plain text, emoji fall back to the default size of a segment.
  const int letters = words == segments.end() ? Markup::Segment().fontSize : words->fontSize;
  for (Markup::Segment& segment : segments) {
    Piece piece{.size = segment.size,
                .style = {.font = font_, .size = double(segment.emoji ? letters : segment.fontSize)},
                .color = segment.color};
    switch (segment.kind) {
      case Markup::Segment::text:
        piece.text = std::move(segment.content);
        piece.id = segment.link;
        break;
      case Markup::Segment::image:
        piece.picture = std::move(segment.content);
        break;
      case Markup::Segment::pet:
        piece.picture = std::move(segment.content);
        piece.id = segment.number;
        break;
      case Markup::Segment::item:
        piece.id = std::atoll(segment.content.c_str());
        piece.picture = itemIcon(piece.id);
        // A single item goes without a number.
        piece.caption = segment.number > 1 ? std::to_string(segment.number) : "";
        piece.style.size = 14;
        piece.style.outline = 1.5;
        break;
    }
    pieces.push_back(std::move(piece));
  }
  setPieces(std::move(pieces));
}

void richTextLabel::setLinkCallback(Callback<void(const Element&)> f) {
  onTap([f = std::move(f)](Node& node, const Piece& piece) {
    Tile at = coordinates(piece).value_or(Tile{});
    f({node, piece.id, at.x, at.y});
  });
}

std::optional<Tile> richTextLabel::getLinkPoint() const {
  for (const Piece& piece : pieces())
    if (auto at = coordinates(piece)) return at;
  return std::nullopt;
}
