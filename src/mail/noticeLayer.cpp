/*
 * Fetches the announcement and shows it on top of the scene. checkNotice compares its id with the
 * last one kept in the settings: unless forced, only a higher id is shown, and showing it stores
 * that id. setNotice then lays the texts out as lines of a list.
 */
#include "mail/noticeLayer.h"

#include "common/Client.h"
#include "common/accountUrls.h"
#include "common/me.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/text/richTextLabel.h"
#include "common/userSettings.h"
#include "engine/ui/ListView.h"
#include "mail/mail.h"

void noticeLayer::init() { closeOn({"fixLayout", "close"}); }

void noticeLayer::setNotice(const Value& notice) {
  auto& list = widget<ListView>("ListView_1");
  const auto add = [&](const Value& text) {
    auto line = std::make_unique<Node>();
    auto& label = line->make<richTextLabel>(text.toText(), list.size().width, "", 10);
    // The line can take its height only now, after the label has been wrapped to the list's width.
    line->setSize({list.size().width, label.size().height});
    label.setPins({.edges = Pins::left});
    list.add(std::move(line));
  };
  for (const Value& section : notice["countx"].items()) {
    add(section["title"]);
    add(section["count"]);
  }
  // Without sections the notice is a single text.
  if (!notice["countx"]) add(notice["content"]);
}

void checkNotice(bool forced) {
  userSettings& settings = client().settings;
  const int64_t seen = Value(settings.getNoticeId()).toInt();
  if (seen == 0) settings.setNoticeId("0");
  // Runs when the answer arrives, after checkNotice has returned. It therefore holds copies and
  // asks the client for the settings again instead of using the local reference.
  const auto show = [forced, seen](const Value& notice) {
    // An empty answer is worth a tip only to a player who asked.
    if (notice.size() == 0) return forced ? showTip(engine().texts.get("tid90616")) : void();
    if (!forced && notice["id"].toInt() <= seen) return;
    auto board = makeView<noticeLayer>();
    board->setNotice(notice);
    me::playPopupAnim(engine().scene().add(board.release(), me::Z_TOPMOST), "bg");
    client().settings.setNoticeId(notice["id"].toText());
  };
  me::httpGetJson(accountUrlBuilder::noticeUrl(), show).detach();
}
