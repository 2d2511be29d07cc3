// Somebody who reads what a window says, and tells what he can't read.
#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <regex>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

// Walks the node tree once in the constructor, gathering the visible lines and whatever is wrong
// with one text alone. Overlaps are left to problems(), since they need the complete list. The
// lines point into the tree, so the window has to outlive the reader.
class Reader {
 public:
  explicit Reader(Node& window) { read(window, engine().scene().box(), false, false); }

  // Compares each pair of lines once. Lines of the same text are skipped, and an overlap counts
  // only if it exceeds 3 both ways. A second call adds nothing, as tell() drops what it already
  // holds.
  std::vector<std::string> problems() {
    for (size_t i = 0; i < lines_.size(); ++i)
      for (size_t j = 0; j < i; ++j)
        if (const Rect both = lines_[i].at.intersection(lines_[j].at);
            lines_[i].text != lines_[j].text && both.width > 3 && both.height > 3)
          tell(*lines_[i].text, fmt::format("lies over \"{}\"", lines_[j].text->text()));
    return problems_;
  }

 private:
  /// From its baseline to the top of its capitals, on the screen.
  struct Line {
    const Text* text;
    Rect at;
  };

  void read(Node& node, Rect room, bool rolls, bool climbs) {
    if (!node.visible() || node.isTemplate() || node.opacity() < 20) return;
    const Rect box = onScreen(node, {{}, node.size()});
    // The text is read before the room shrinks to this node's box, so clipping bears on the
    // children only. The flags go down by value, and a scroll view's siblings keep theirs.
    if (const auto* text = dynamic_cast<const Text*>(&node)) read(*text, room, rolls, climbs);
    if (const auto* scroll = dynamic_cast<const ScrollView*>(&node)) {
      rolls |= scroll->way() != ScrollView::vertical;
      climbs |= scroll->way() != ScrollView::horizontal;
    }
    if (node.clips()) room = room.intersection(box);
    for (Node* child : std::vector(node.drawOrder())) read(*child, room, rolls, climbs);
  }

  void read(const Text& text, Rect room, bool rolls, bool climbs) {
    // Placeholders that nobody has filled in. The lookahead spares prices: "$1" is a mark, "$4.99"
    // is not.
    static const std::regex mark(R"(tid\d|\{\d*\}|%[sdi]|\$\(?\d+(?![.\d])|\bnull\b|\bnan\b)");
    const TextStyle& style = text.style();
    const TextLayout layout = engine().fonts.layout(text.text(), style);
    // Text too wide for its box is scaled down, never up: a layout of 200 in a box of 150 gives
    // 0.75.
    double shrink = std::min(1.0, text.size().width / std::max(1.0, layout.size.width));
    if (style.wrapWidth > 0) shrink = std::min(shrink, text.size().height / layout.size.height);
    const double spare = text.size().width - layout.size.width * shrink,
                 left = spare * double(style.align) / 2,
                 bottom = (text.size().height - layout.size.height * shrink) / 2;
    // The first glyph of a baseline fixes the start, each later one moves the end. Spaces don't
    // count.
    std::map<float, std::pair<float, float>> rows;  // by baseline
    for (const auto& glyph : layout.glyphs)
      if (!isSpace(glyph.code)) {
        const auto row = rows.try_emplace(glyph.y, glyph.x, 0).first;
        row->second.second = glyph.x + glyph.advance;
      }
    for (const auto& [y, ends] : rows) {
      const Rect line = onScreen(text, {left + ends.first * shrink, bottom + y * shrink,
                                        (ends.second - ends.first) * shrink, 0.7 * style.size * shrink});
      const Rect seen = line.intersection(room);
      if (seen.width <= 0 || seen.height <= 0) continue;
      lines_.push_back({&text, seen});
      // Undoes the factor 0.7 of the line's height: 7 on the screen means letters of 10.
      if (const double letters = line.height / 0.7; letters < 12)
        tell(text, fmt::format("has letters of {:.1f} points", letters));
      // A line cut along a direction in which it can be scrolled is no problem.
      if ((!rolls && seen.width < line.width - 3) || (!climbs && seen.height < line.height - 3))
        tell(text, "is cut off");
      for (const Node* node = text.parent(); node; node = node->parent())
        if (const auto* image = dynamic_cast<const Image*>(node); image && isFrame(*image)) {
          const Rect frame = onScreen(*node, {{}, node->size()});
          // The nearest frame around the line's centre decides; those beside it are passed over.
          if (!frame.contains(line.centre())) continue;
          if (seen.x < frame.x || seen.right() > frame.right()) tell(text, "runs out of its frame");
          break;
        }
    }
    if (std::regex_search(text.text(), mark)) tell(text, "has a mark in it");
  }

  static bool isFrame(const Image& image) {
    return !image.picture().empty() && engine().pictures.get(image.picture())->slice.left > 0;
  }
  static Rect onScreen(const Node& node, Rect at) {
    // Two opposite corners are enough, and min and abs keep the sizes positive if the axes are
    // flipped.
    const Vec2 a = node.toScreen({at.x, at.y}), b = node.toScreen({at.right(), at.top()});
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
  }
  void tell(const Text& text, const std::string& what) {
    std::string path;
    for (const Node* node = &text; node && !node->isWindow(); node = node->parent())
      if (!node->name().empty()) path = "/" + node->name() + path;
    std::string problem = fmt::format("\"{}\" ({}) {}", text.text(), path, what);
    if (!std::ranges::count(problems_, problem)) problems_.push_back(std::move(problem));
  }

  std::vector<Line> lines_;
  std::vector<std::string> problems_;
};
