/*
 * Fetches the game's announcement and shows it in a window, either as a single text or as titles
 * that unfold. checkNotice decides whether the answer is worth showing, passes it to setNotice and
 * then stores its id, so that the same notice does not come up by itself again. The window keeps
 * the notice and the number of the unfolded section; refresh builds the whole list anew from these
 * two, after setNotice and after each tap on a title.
 */
#include "mail/noticeLayer.h"

#include "common/Client.h"
#include "common/accountUrls.h"
#include "common/me.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/text/richTextLabel.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "mail/mail.h"

void noticeLayer::init() { closeOn({"fixLayout", "close"}); }

void noticeLayer::setNotice(const Value& notice) {
  notice_ = notice;
  refresh();
}

/// Sections unfold one at a time; a notice without any is a single text.
void noticeLayer::refresh() {
  auto& list = widget<ListView>("ListView_1");
  list.removeChildren();
  // Adds a row as high as its text, but no lower than least: a title 20 points high gets a row of
  // 50, one of 80 keeps its 80. The indent is taken off the label's width, so the text still ends
  // at the list's edge.
  const auto add = [&](const Value& text, double indent, double least = 0) -> Node& {
    auto line = std::make_unique<Node>();
    auto& label = line->make<richTextLabel>(text.toText(), list.size().width - indent, "", 10);
    line->setSize({list.size().width, std::max(label.size().height, least)});
    label.setPins({.edges = Pins::left, .at = {indent}});
    return list.add(std::move(line));
  };
  if (!notice_["countx"]) add(notice_["content"], 0);
  Node* open = nullptr;
  for (int i = 0; i < int(notice_["countx"].size()); i++) {
    constexpr double indent = 34;
    const Value& section = notice_["countx"][i];
    constexpr double fingerHigh = 50;
    Node& title = add(section["title"], indent, fingerHigh);
    title.setName("Panel_title");
    title.tag = i;
    auto& arrow = title.make<Image>("arrow_right.png");
    me::fitImage(arrow, 20, 24);
    arrow.setPosition({12, title.size().height / 2});
    arrow.setRotation(i == open_ ? 90 : 0);
    title.setTouchable(true);
    // open_ must be set first, as refresh draws from it. Keep refresh last: it removes the very
    // title whose handler is running.
    title.onClick(own([this, i] {
      open_ = open_ == i ? -1 : i;
      refresh();
    }));
    if (i != open_) continue;
    open = &title;
    add(section["count"], indent);
  }
  if (!open) return;
  list.scrollToPercent(100);  // from there the title goes as far up as it can, with its text below
  list.scrollToNode(*open);
}

void checkNotice(bool forced) {
  userSettings& settings = client().settings;
  const int64_t seen = Value(settings.getNoticeId()).toInt();
  if (seen == 0) settings.setNoticeId("0");
  // A forced check shows the notice whatever its id and answers an empty one with a tip. Otherwise
  // only a higher id counts: after 7 has been seen, 7 is passed over and 8 is shown.
  const auto show = ownerless([forced, seen](const Value& notice) {
    if (notice.size() == 0) return forced ? showTip("noNews"_text) : void();
    if (!forced && notice["id"].toInt() <= seen) return;
    winMgr::openOnce<noticeLayer>([&](noticeLayer& board) { board.setNotice(notice); }, {.z = me::Z_TOPMOST});
    client().settings.setNoticeId(notice["id"].toText());
  });
  me::httpGetJson(accountUrlBuilder::noticeUrl(), show).detach();
}
