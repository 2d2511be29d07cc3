/*
 * Fills a bubble with plain text or markup and fits it around that. showDescTips() chooses between
 * the two, points the bubble at a widget and opens it as a popup; explain() ties this to a button.
 */
#include "common/blocks/descTips.h"

#include "common/me.h"
#include "common/text/richTextLabel.h"

void descTips::showText(const std::string& text, Vec2 point, double closeAfter, double width) {
  showPlain(text, 20, width);
  place({point, {}}, {1, 1});
  if (closeAfter > 0) after(closeAfter, [this] { close(); });
}

// The label sits 10 from the left and bottom edges: one of 300 by 80 gets a bubble of 320 by 100
// with the default `extraWidth`, which leaves 10 on each side.
void descTips::showRichText(const std::string& markup, Vec2 point, double width, double extraWidth) {
  text_.setVisible(false);
  auto& label = bg_.make<richTextLabel>(markup, width);
  bg_.setSize({label.size().width + extraWidth, label.size().height + 20});
  label.setAnchor({0, 0});
  label.setPosition({10, 10});
  place({point, {}}, {1, 1});
}

descTips& showDescTips(const Node& widget, const std::string& text) {
  auto tips = makeView<descTips>();
  // A leading '<' is what marks a text as markup. The point stays empty because pointAt() follows.
  if (text.starts_with('<'))
    tips->showRichText(text, {});
  else
    tips->showText(text, {});
  tips->pointAt(widget);
  return me::showPopup(std::move(tips), "bg");
}

void explain(View& window, std::string_view button, TextId text) {
  Node& node = window.widget(button);
  window.onClick(button, [&node, text] { showDescTips(node, text); });
}
