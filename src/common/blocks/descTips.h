#pragma once

#include "common/blocks/tipBubble.h"

/// What an item, a skill or a rank is: plain or rich text to the upper right of a point of the screen.
///
///   auto tips = makeView<descTips>();
///   tips->showText(text, widget.toScreen({48, 20}));
///   me::showPopup(std::move(tips), "bg");
class descTips final : public tipBubble {
 public:
  using tipBubble::tipBubble;

  /// Closes by itself after so many seconds, unless that is 0.
  void showText(const std::string& text, Vec2 point, double closeAfter = 0, double width = 320);
  /// The bubble is `extraWidth` wider than the text.
  void showRichText(const std::string& markup, Vec2 point, double width = 320, double extraWidth = 20);
};

/// Explains a widget of the running scene, in plain text or markup.
descTips& showDescTips(const Node& widget, const std::string& text);
/// The button shows a text beside itself.
void explain(View& window, std::string_view button, TextId text);
