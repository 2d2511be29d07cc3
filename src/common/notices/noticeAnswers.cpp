/*
 * Registers the functions through which requests to the client reach tips, scrolling notices, the
 * info bar and effects. The longer texts come from the builders in noticeTexts. Here they are
 * given an icon or a plv from their SYS_NOTICE row and passed on.
 */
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
  // Just the ids 12 to 15 bring something; a fourth text "a|b" gives two tips.
  if (id < 12 || id > 15) return;
  const std::string text = noticeArgument(content["txt"][3].toText());
  for (std::string_view part : me::splitStr(text, '|')) showTip(std::string(part));
}

void showNoticeWithCfg(const Value& content) {
  const Value& row = cfgStore().row(CfgType::SYS_NOTICE, content["id"]);
  pushNotice({.txt = buildSystemNotice(content), .plv = row["pri"].toInt()});
}

void showNoticeByTp(const Value& line) {
  // buildTrumpetNotice finds its row by the same number, so icon and text belong together.
  const Value& row = cfgStore().row(CfgType::SYS_NOTICE, trumpetNoticeId(line));
  pushNotice({.txt = buildTrumpetNotice(line), .icon = row["icon"].toText()});
}

}  // namespace

void answerWithNotices(Client& client) {
  client.answer(Ask::playWordEffect, announceWord);
  client.answer(Ask::floatText, floatText);
  client.answer(Ask::showFightPower, showFightPower);
  client.answer(Ask::pushNotice, [](const std::string& text) { pushNotice({.txt = text, .plv = 1}); });
  // Inside these functions ::client() is the global one; the parameter of the same name is not
  // captured.
  client.answer(Ask::addInforNotice, [](int64_t id, const Value& texts) {
    std::vector<std::string> lines;
    for (const Value& text : texts.items()) lines.push_back(text.toText());
    ::client().notices.addInforNotice(id, std::move(lines));
  });
  client.answer(Ask::leftAlliance, [] { ::client().events.post(News::closeAlliance); });
  client.answer(Ask::showNoticeTips, showNoticeTips);
  client.answer(Ask::showNoticeWithCfg, showNoticeWithCfg);
  client.answer(Ask::showNoticeByTp, showNoticeByTp);
  client.answer(Ask::buildNoticeList, buildNoticeList);
}
