/*
 * Mirrors client().notices on the widgets of the bar. The buttons change the notices and not the
 * widgets. The news that follows calls refresh(), which sets everything from the shared state, so
 * several bars agree.
 */
#include "common/notices/inforBar.h"

#include "common/Client.h"
#include "common/notices/noticeTexts.h"
#include "common/text/richTextLabel.h"

void inforBar::init() {
  onClick("Infor_open_Btn", [] { client().notices.openBar(!client().notices.isBarOpen()); });
  onClick("Infor_close_Btn", [] { client().notices.openBar(false); });
  onClick("Infor_next_Btn", [] { client().notices.next(); });
  onEvent(News::noticesChanged, [this] { refresh(); });
  refresh();
}

void inforBar::refresh() {
  const InforNotices& notices = client().notices;
  const bool open = notices.isBarOpen(), more = notices.unread() > 0;
  widget("Infor_open_Btn").setRotation(open ? 180 : 0);
  widget("Infor_bg").setVisible(open);
  if (Node* map = optional("Image_miniMap")) map->setVisible(!open);

  widget("Infor_hint").setVisible(!notices.shown());
  widget("Infor_next_Btn").setVisible(more);
  // Next and close take turns: with news waiting there is next, with the last one shown there is
  // close, and with nothing shown and nothing waiting just the hint.
  widget("Infor_close_Btn").setVisible(!more && notices.shown());
  for (const char* name : {"Infor_num", "Infor_num_bg", "Infor_open_hint_bg"}) widget(name).setVisible(more);
  for (const char* name : {"Infor_num", "Infor_open__Hint_num"})
    setText(name, std::to_string(notices.unread()));
  showNotice();
}

void inforBar::showNotice() {
  const auto& notice = client().notices.shown();
  Node& place = widget("Infor_node_Panel");
  // Equal in id, texts and time means the same notice: a refresh for a new count must not start
  // its animation again.
  if (notice == shown_) return;
  place.removeChildren();
  shown_ = notice;
  if (!notice) return;
  auto& text = place.make<richTextLabel>(buildInforText(*notice), place.size().width);
  text.setAnchor({0, 1});
  // Long news are written smaller, so that nothing of them is cut off.
  for (double scale = 0.9; scale > 0.4 && text.box().height > place.size().height; scale -= 0.1) {
    // The wider wrap makes up for the scale: 300 points at 0.9 wrap at 333 and fill 300 again.
    text.setWrapWidth(place.size().width / scale);
    text.setScale(scale);
  }
  // It rises into its place.
  text.setPosition({});
  text.setOpacity(0);
  text.run(Action::parallel(
      {Action::moveTo(0.25, {0, place.size().height}, Ease::out), Action::fadeTo(0.25, 255)}));
}
