#include "engine/ui/RichText.h"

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
};
constexpr char32_t pictureCode = 0xFFFC;

struct Line {
  size_t begin, end;
};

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
    if (wrapWidth > 0 && i > begin && !isSpace(atoms[i].code) && x + atoms[i].advance > wrapWidth + 0.01) {
      endLine(breakAt > begin ? breakAt : i);  // a word longer than the line is cut
      i = begin - 1;
      continue;
    }
    x += atoms[i].advance;
    if (atoms[i].code == '\n') endLine(i + 1);
  }
  if (begin < atoms.size()) endLine(atoms.size());
  return lines;
}

}  // namespace

void RichText::setPieces(std::vector<Piece> pieces) {
  pieces_ = std::move(pieces);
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
  Fonts& fonts = engine().fonts;

  std::vector<Atom> atoms;
  std::vector<std::pair<double, double>> reach(pieces_.size());  // above and below the baseline
  for (size_t p = 0; p < pieces_.size(); p++) {
    Piece& piece = pieces_[p];
    piece.style.wrapWidth = 0;
    TextLayout one = fonts.layout("x", piece.style);
    double below = one.glyphs[0].y;
    reach[p] = {one.size.height - below, below};
    if (!piece.picture.empty()) {
      if (piece.size == Size{}) piece.size = engine().pictures.get(piece.picture)->size;
      atoms.push_back({p, 0, 0, pictureCode, piece.size.width});
      continue;
    }
    TextLayout layout = fonts.layout(piece.text, piece.style);
    for (size_t i = 0; i < layout.glyphs.size(); i++) {
      auto& glyph = layout.glyphs[i];
      bool last = i + 1 == layout.glyphs.size();
      double advance = last || glyph.code == '\n' ? glyph.advance : layout.glyphs[i + 1].x - glyph.x;
      atoms.push_back({p, glyph.byte, last ? uint32_t(piece.text.size()) : layout.glyphs[i + 1].byte,
                       glyph.code, advance});
    }
  }

  struct Placed {
    Node& node;
    double x, bottom;  // from the top
  };
  std::vector<Placed> placed;
  Size all;
  for (auto [begin, end] : breakLines(atoms, wrapWidth_)) {
    double above = 0, below = 0;
    for (size_t i = begin; i < end; i++) {
      if (atoms[i].code == pictureCode) continue;
      above = std::max(above, reach[atoms[i].piece].first);
      below = std::max(below, reach[atoms[i].piece].second);
    }
    const double middle = (above - below) / 2;  // pictures stand in the middle of the text
    for (size_t i = begin; i < end; i++) {
      if (atoms[i].code != pictureCode) continue;
      above = std::max(above, pieces_[atoms[i].piece].size.height / 2 + middle);
      below = std::max(below, pieces_[atoms[i].piece].size.height / 2 - middle);
    }

    if (!placed.empty()) all.height += lineSpacing_;
    const double baseline = all.height + above;
    all.height += above + below;
    while (end > begin && (atoms[end - 1].code == '\n' || isSpace(atoms[end - 1].code))) end--;
    double x = 0;
    for (size_t i = begin; i < end;) {
      const size_t p = atoms[i].piece, first = i;
      const Piece& piece = pieces_[p];
      const double left = x;
      for (; i < end && atoms[i].piece == p; i++) x += atoms[i].advance;
      Node* node;
      double under = reach[p].second;
      if (piece.picture.empty()) {
        node = &make<Text>(piece.text.substr(atoms[first].begin, atoms[i - 1].end - atoms[first].begin),
                           piece.style);
      } else {
        node = &make<Image>(piece.picture);
        node->setSize(piece.size);
        under = piece.size.height / 2 - middle;
        if (!piece.caption.empty())
          node->make<Text>(piece.caption, piece.style)
              .setPins({Pins::right | Pins::bottom, {.right = 3, .bottom = 1}});
      }
      node->setAnchor({0, 0});
      node->setColor(piece.color);
      node->tag = int64_t(p);
      if (tapped_) listen(*node);
      placed.push_back({*node, left, baseline + under});
    }
    all.width = std::max(all.width, x);
  }
  for (auto& element : placed) element.node.setPosition({element.x, all.height - element.bottom});
  setSize(all);
}
