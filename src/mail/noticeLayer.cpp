#include "mail/noticeLayer.h"

#include "common/Client.h"
#include "common/accountUrls.h"
#include "common/feedback.h"
#include "common/me.h"
#include "common/network.h"
#include "common/richTextLabel.h"
#include "engine/ui/ListView.h"
#include "mail/mail.h"

void noticeLayer::init() {
  onClick("fixLayout", [this] { close(); });
  onClick("close", [this] { close(); });
}

void noticeLayer::setNotice(const Value& notice) {
  auto& list = widget<ListView>("ListView_1");
  const auto add = [&](const std::string& text, std::string_view colour) {
    auto label = std::make_unique<richTextLabel>(text, 680, "", 10);
    label->setColor(Color::hex(colour));
    list.add(std::move(label));
  };
  for (const Value& section : notice["countx"].items()) {
    add(section["title"].toText(), "ffe2a0");
    add(section["count"].toText(), "f2ead8");
  }
  if (!notice["countx"]) add(notice["content"].toText(), "f2ead8");
}

void checkNotice(bool forced) {
  userSettings& settings = client().settings;
  const int64_t seen = Value(settings.getNoticeId()).toInt();
  if (seen == 0) settings.setNoticeId("0");
  const auto show = [forced, seen](const Value& notice) {
    if (notice.size() == 0) return forced ? showTip(engine().texts.get("tid90616")) : void();
    if (!forced && notice["id"].toInt() <= seen) return;
    auto board = makeView<noticeLayer>("paa.csb");
    board->setNotice(notice);
    me::playPopupAnim(engine().scene().add(board.release(), me::Z_TOPMOST), "bg");
    client().settings.setNoticeId(notice["id"].toText());
  };
  me::httpGetJson(accountUrlBuilder::noticeUrl(), show).detach();
}
