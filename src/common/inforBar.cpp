/*
 * Drives the bar that shows notices one at a time. Whether it is open and what is unread is kept
 * in client().notices, so a bar made later takes up the same state; hinting_ belongs to this bar
 * alone. Changes end in refresh, which derives the counts and buttons from both.
 */
#include "common/inforBar.h"

#include "common/Client.h"
#include "common/noticeTexts.h"
#include "common/richTextLabel.h"

void inforBar::init() {
  onClick("Infor_open_Btn", [this] { open(!client().notices.barOpen); });
  onClick("Infor_close_Btn", [this] { open(false); });
  onClick("Infor_next_Btn", [this] { showNextInfor(); });
  onEvent("inforNotices", [this](const Value&) {
    // A new notice replaces the hint at once, but not a notice being read: then just the counts
    // change.
    if (client().notices.barOpen && hinting_) showNextInfor();
    refresh();
  });
  open(client().notices.barOpen);
}

void inforBar::open(bool on) {
  client().notices.barOpen = on;
  handle_.setRotation(on ? 180 : 0);
  bar_.setVisible(on);
  if (Node* map = optional("Image_miniMap")) map->setVisible(!on);
  if (on) showNextInfor();
  refresh();
}

void inforBar::showNextInfor() {
  const InforNotice* notice = client().notices.next();
  if (!notice) return showHint();
  hinting_ = false;
  place_.removeChildren();
  auto& text = place_.make<richTextLabel>(buildInforText(*notice), place_.size().width);
  // Held by its top left corner, the text starts below the panel and ends flush with its upper
  // edge.
  text.setAnchor({0, 1});
  // It rises into its place.
  text.setPosition({0, 0});
  text.setOpacity(0);
  text.run(Action::parallel(
      {Action::moveTo(0.25, {0, place_.size().height}, Ease::out), Action::fadeTo(0.25, 255)}));
  refresh();
}

void inforBar::showHint() {
  hinting_ = true;
  place_.removeChildren();
  refresh();
}

void inforBar::refresh() {
  const int unread = client().notices.unread();
  widget("Infor_hint").setVisible(hinting_);
  for (const char* name : {"Infor_num", "Infor_num_bg"}) widget(name).setVisible(unread > 0);
  next_.setVisible(unread > 0);
  close_.setVisible(unread == 0 && !hinting_);
  setText("Infor_num", std::to_string(unread));
  widget("Infor_open_hint_bg").setVisible(unread > 0);
  setText("Infor_open__Hint_num", std::to_string(unread));
}
