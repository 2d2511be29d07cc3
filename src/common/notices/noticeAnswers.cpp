#include "common/notices/noticeAnswers.h"

#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/effects/floaters.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/notices/scrollNotice.h"
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/text.h"

namespace {

/// What a notice brought to the player, in its fourth text.
void showNoticeTips(const Value& content) {
  const int64_t id = content["id"].toInt();
  if (id < 12 || id > 15) return;
  const std::string text = noticeArgument(content["txt"][3].toText());
  for (std::string_view part : me::splitStr(text, '|')) showTip(std::string(part));
}

void showNoticeWithCfg(const Value& content) {
  const Value& row = cfgStore().row(CfgType::SYS_NOTICE, content["id"]);
  pushNotice({.txt = buildSystemNotice(content), .plv = row["pri"].toInt()});
}

void showNoticeByTp(const Value& line) {
  const Value& row = cfgStore().row(CfgType::SYS_NOTICE, trumpetNoticeId(line));
  pushNotice({.txt = buildTrumpetNotice(line), .icon = row["icon"].toText()});
}

}  // namespace

void answerWithNotices(Client& client) {
  client.hear(Ask::playWordEffect,
              [](const Value& c) { announceWord(c["word"].text(), c["height"].toNumber()); });
  client.hear(Ask::floatText, [](const Value& text) { floatText(text.toText()); });
  client.hear(Ask::showFightPower,
              [](const Value& c) { showFightPower(c["from"].toInt(), c["to"].toInt()); });
  client.hear(Ask::pushNotice, [](const Value& c) {
    pushNotice({.txt = c["txt"].toText(), .plv = c["plv"].toInt(), .num = c["num"].toInt(1)});
  });
  client.hear(Ask::addInforNotice, [](const Value& c) {
    std::vector<std::string> texts;
    for (const Value& text : c["txt"].items()) texts.push_back(text.toText());
    ::client().notices.addInforNotice(c["id"].toInt(), std::move(texts));
  });
  client.hear(Ask::leftAlliance, [](const Value&) { ::client().events.post(News::closeAlliance); });
  client.hear(Ask::showNoticeTips, showNoticeTips);
  client.hear(Ask::showNoticeWithCfg, showNoticeWithCfg);
  client.hear(Ask::showNoticeByTp, showNoticeByTp);
  client.answer(Ask::buildNoticeList, buildNoticeList);
}
