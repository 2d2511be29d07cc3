#pragma once

#include "engine/core/Node.h"
#include "engine/draw/Fonts.h"

/// Texts and pictures that follow one another and wrap together. Its size is right as soon as they are set.
class RichText : public Node {
 public:
  struct Piece {
    std::string text;     // "\n" breaks the line
    std::string picture;  // instead of a text
    Size size;            // of the picture; 0: its own
    std::string caption;  // over its lower right corner
    TextStyle style;
    Color color;
    int64_t id = 0;  // the caller's; pieces without one let a tap through to what lies below
  };
  RichText() = default;
  void setPieces(std::vector<Piece> pieces);
  const std::vector<Piece>& pieces() const { return pieces_; }
  /// Lines longer than this are wrapped; 0: never.
  void setWrapWidth(double points);
  void setLineSpacing(double points);

  /// A piece was tapped. The element is what is drawn of it: one for each line that it stands on.
  void onTap(Callback<void(Node& element, const Piece& piece)> f);

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new RichText(*this)); }
  RichText(const RichText& other)
      : Node(other), pieces_(other.pieces_), wrapWidth_(other.wrapWidth_), lineSpacing_(other.lineSpacing_) {}

 private:
  void flow();
  void listen(Node& element);

  std::vector<Piece> pieces_;
  double wrapWidth_ = 0, lineSpacing_ = 0;
  Callback<void(Node&, const Piece&)> tapped_;
};
