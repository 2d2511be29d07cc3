#pragma once

#include <optional>

#include "engine/map/Tile.h"
#include "engine/ui/RichText.h"

/// Draws markup (see Markup.h): panel.make<richTextLabel>(markup, 320). Its size is that of what is drawn.
class richTextLabel : public RichText {
 public:
  /// Wraps at `width` points; 0: only at line breaks.
  explicit richTextLabel(const std::string& markup = "", double width = 0, std::string font = "",
                         double lineSpacing = 0);
  void setString(const std::string& markup);

  /// What was tapped. A tip beside it finds its place by the node's origin.
  struct Element {
    Node& node;
    int64_t pId = 0;       // link tag, or the id of a picture or item; 0 for everything else
    int64_t x = 0, y = 0;  // of map coordinates
  };
  void setLinkCallback(Callback<void(const Element&)> f);
  /// The first map coordinates that are a link.
  std::optional<Tile> getLinkPoint() const;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new richTextLabel(*this)); }
  richTextLabel(const richTextLabel&) = default;

 private:
  std::string font_;
};
