/*
 * Lays texts and pictures out as one wrapped paragraph and builds a child node for each run of a
 * piece on a line. Setting the pieces, the wrap width or the spacing throws the children away and
 * lays everything out anew: pieces become atoms, atoms become lines, and the atoms of one piece on
 * a line become one element. An element's tag is the index of its piece, by which a tap finds the
 * piece again.
 */
#include "engine/ui/RichText.h"

#include <algorithm>
#include <span>

#include "engine/core/Engine.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace {

/// A character or a picture. Lines break between them as they do within a single text.
struct Atom {
  size_t piece;
  uint32_t begin, end;  // in the piece's text
  char32_t code;
  double advance;
  double above, below;  // the baseline; of a picture, its middle
};
constexpr char32_t pictureCode = 0xFFFC;

std::vector<Atom> atomsOf(const std::vector<RichText::Piece>& pieces) {
  Fonts& fonts = engine().fonts;
  std::vector<Atom> atoms;
  for (size_t p = 0; p < pieces.size(); p++) {
    const RichText::Piece& piece = pieces[p];
    if (!piece.picture.empty()) {
      const double half = piece.size.height / 2;
      atoms.push_back({p, 0, 0, pictureCode, piece.size.width, half, half});
      continue;
    }
    // The "x" gives the height over and under the baseline, so that the atoms of a piece reach
    // equally far whatever their glyphs.
    const TextLayout one = fonts.layout("x", piece.style), all = fonts.layout(piece.text, piece.style);
    const double below = one.glyphs[0].y, above = one.size.height - below;
    for (size_t i = 0; i < all.glyphs.size(); i++) {
      const auto& glyph = all.glyphs[i];
      const bool last = i + 1 == all.glyphs.size();
      // The way to the next glyph includes whatever the layout put between the two. After "\n" the
      // next glyph stands on another line, so there the glyph's own advance counts.
      const double advance = last || glyph.code == '\n' ? glyph.advance : all.glyphs[i + 1].x - glyph.x;
      const uint32_t end = last ? uint32_t(piece.text.size()) : all.glyphs[i + 1].byte;
      atoms.push_back({p, glyph.byte, end, glyph.code, advance, above, below});
    }
  }
  return atoms;
}

struct Line {
  size_t begin, end;
};

// Greedy. The lines are half-open ranges that cover the atoms without a gap; a "\n" belongs to the
// line it ends.
std::vector<Line> breakLines(const std::vector<Atom>& atoms, double wrapWidth) {
  std::vector<Line> lines;
  size_t begin = 0, breakAt = 0;
  double x = 0;
  auto endLine = [&](size_t end) {
    lines.push_back({begin, end});
    begin = end;
    x = 0;
  };
  for (size_t i = 0; i < atoms.size(); i++) {
    if (i > begin && mayBreakLine(atoms[i - 1].code, atoms[i].code)) breakAt = i;
    // A space may hang over the end. As i > begin, a line holds at least one atom, so the loop
    // gets on even if the width is tiny.
    if (wrapWidth > 0 && i > begin && !isSpace(atoms[i].code) && x + atoms[i].advance > wrapWidth + 0.01) {
      endLine(breakAt > begin ? breakAt : i);  // a word longer than the line is cut
      // Atoms after the break are measured again: too wide at 6 with a break at 4, the line is 0
      // to 4 and the loop goes on at 4. The new begin is at least 1 here.
      i = begin - 1;
      continue;
    }
    x += atoms[i].advance;
    if (atoms[i].code == '\n') endLine(i + 1);
  }
  if (begin < atoms.size()) endLine(atoms.size());
  return lines;
}

/// How far a line reaches from its baseline. Pictures stand in the middle of the text.
struct Reach {
  double above = 0, below = 0, middle = 0;
};
Reach reachOf(std::span<const Atom> line) {
  Reach reach;
  const auto cover = [&](const Atom& atom, double middle) {
    reach.above = std::max(reach.above, atom.above + middle);
    reach.below = std::max(reach.below, atom.below - middle);
  };
  for (const Atom& atom : line)
    if (atom.code != pictureCode) cover(atom, 0);
  // Needs the reach of the texts, hence two passes. With 15 above and 5 below, the middle is 5
  // over the baseline; a picture 40 high then reaches 25 above and 15 below.
  reach.middle = (reach.above - reach.below) / 2;
  for (const Atom& atom : line)
    if (atom.code == pictureCode) cover(atom, reach.middle);
  return reach;
}

/// What is drawn of a piece on one line.
std::unique_ptr<Node> elementOf(const RichText::Piece& piece, uint32_t begin, uint32_t end) {
  if (piece.picture.empty())
    return std::make_unique<Text>(piece.text.substr(begin, end - begin), piece.style);
  auto image = std::make_unique<Image>(piece.picture);
  image->setSize(piece.size);
  if (!piece.caption.empty())
    image->make<Text>(piece.caption, piece.style)
        .setPins({Pins::right | Pins::bottom, {.right = 3, .bottom = 1}});
  return image;
}

}  // namespace

void RichText::setPieces(std::vector<Piece> pieces) {
  pieces_ = std::move(pieces);
  for (Piece& piece : pieces_) {
    // Lines are broken here across pieces; a wrap width in the style would also break within one.
    piece.style.wrapWidth = 0;
    if (!piece.picture.empty() && piece.size == Size{})
      piece.size = engine().pictures.get(piece.picture)->size;
  }
  flow();
}
void RichText::setWrapWidth(double points) {
  wrapWidth_ = points;
  flow();
}
void RichText::setLineSpacing(double points) {
  lineSpacing_ = points;
  flow();
}

void RichText::onTap(Callback<void(Node&, const Piece&)> f) {
  tapped_ = std::move(f);
  for (auto& element : children()) listen(*element);
}

void RichText::listen(Node& element) {
  element.onClick([this](Node& node) { tapped_(node, pieces_[size_t(node.tag)]); });
  element.setSwallows(pieces_[size_t(element.tag)].id != 0);
}

void RichText::flow() {
  removeChildren();
  const std::vector<Atom> atoms = atomsOf(pieces_);
  Size all;
  for (auto [begin, end] : breakLines(atoms, wrapWidth_)) {
    // Taken before the trailing spaces and "\n" are dropped, so an empty line keeps its height.
    const Reach reach = reachOf({&atoms[begin], end - begin});
    if (!children().empty()) all.height += lineSpacing_;
    const double baseline = all.height + reach.above;
    all.height += reach.above + reach.below;
    while (end > begin && (atoms[end - 1].code == '\n' || isSpace(atoms[end - 1].code))) end--;
    double x = 0;
    for (size_t i = begin; i < end;) {
      const Atom& first = atoms[i];
      const double left = x;
      for (; i < end && atoms[i].piece == first.piece; i++) x += atoms[i].advance;
      const Piece& piece = pieces_[first.piece];
      Node& element = add(elementOf(piece, first.begin, atoms[i - 1].end));
      element.setAnchor({0, 0});
      // Counted down from 0 at the top, since the whole height isn't known yet; the last loop
      // lifts all elements by it.
      element.setPosition({left, -baseline - first.below + (piece.picture.empty() ? 0 : reach.middle)});
      element.setColor(piece.color);
      element.tag = int64_t(first.piece);
      if (tapped_) listen(element);
    }
    all.width = std::max(all.width, x);
  }
  for (const auto& element : children()) element->setPosition(element->position() + Vec2{0, all.height});
  setSize(all);
}
