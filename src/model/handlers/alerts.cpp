// Refusals, notices and other announcements.
#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/effects.h"
#include "model/families.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "protocol/codes.h"
#include "protocol/errors.h"
#include "tables/notices.h"

namespace {

/// How the server wants a refusal shown.
enum AlertType { ALERT_BOX = 1, ALERT_RED_TIP = 2, ALERT_FILLED_TIP = 3 };

// The link is closed before the box opens, and the callback goes back to the menu whichever answer
// the player gives.
void signedInElsewhere(const std::string& text) {
  gameConn().close();
  host().showConfirm(text, userDataModel().own([](bool) { host().ask(Ask::loadBackMenu); }));
}

/// Nobody else hears of a refusal.
bool refused(const Value& c) {
  // Asked first, so that it also happens for the public alerts, which return early. A true answer
  // silences both kinds of tip below, but no box.
  const bool isUnasked = host().ask(Ask::endRefused);
  const std::string alert = c["alert"].toText();
  const Value& content = c["content"];
  if (alert == "PUBLIC_ALERT" || alert == "PUBLIC_MSG") {
    host().showConfirm(content[0] ? host().resolveTextByMode(content[0], 1) : host().text("didNotWork"_text));
    return false;
  }
  logLine("++++++++++error alert+++++++++ " + alert);

  const TextId id = errorTextId(alert);
  std::vector<std::string> arguments;
  for (const Value& argument : content.items()) arguments.push_back(argument.toText());
  const std::string text = id.empty() ? alert : host().text(id, arguments);
  // An alertType outside these three leaves nothing but the line in the log.
  switch (c["alertType"].toInt()) {
    case ALERT_BOX:
      if (alert == "OTHER_LOGIN")
        signedInElsewhere(text);
      else
        host().showConfirm(text);
      break;
    case ALERT_RED_TIP:
      if (isUnasked) break;
      host().showTip(text, "ff0000");
      if (alert == "TEAM_THAN_MAX_SOLIDER" || alert == "TEAM_THAN_MAX") host().ask(Ask::refreshRally);
      break;
    case ALERT_FILLED_TIP:
      // A known text that brings no content stays unseen here, while an alert without a text id is
      // shown under its raw name.
      if (!isUnasked && (content || id.empty())) host().showTip(text, "ffffff");
      break;
  }
  return false;
}

/// The number of a notice says where it is shown.
void notice(const Value& c) {
  const int64_t id = c["id"].toInt(-1);
  const Value& texts = c["txt"];
  switch (id) {
    case -1:
    case NOTICE_REPORT_OF_DEFEAT:  // the HUD shows these
    case NOTICE_REPORT_OF_VICTORY:
    case NOTICE_RESISTED:
    case NOTICE_NOT_RESISTED:
    case NOTICE_DEFEAT:
    case NOTICE_VICTORY:
      return;
    case NOTICE_OCCUPIED:
      playWordEffect("EFFECT_WORD_OCCUPY", 100);
      return;
    case NOTICE_TEXT: {
      constexpr std::string_view mark = "#38 ";
      std::string text = texts[0].toText();
      // After an erase the search goes on from the same place, because the rest has moved up:
      // "a#38 #38 b" loses one mark at 1, then the other at 1, and ends as "ab".
      for (size_t at = 0; (at = text.find(mark, at)) != text.npos;) text.erase(at, mark.size());
      host().ask(Ask::pushNotice, text);
      return;
    }
  }
  // For numbers the switch lets through: 499 is listed at once and may get a tip later, 500 and
  // 999 go to showNoticeWithCfg, 1000 goes nowhere.
  if (id < 500) {
    host().ask(Ask::addInforNotice, id, texts);
    // The scene is checked when the timer fires, not when the notice comes. The lambda holds c by
    // value, as the reference may be gone by then.
    engine().timers.after(0.6, userDataModel().own([c] {
      if (state().curSceneId != SCENE_CITY) host().ask(Ask::showNoticeTips, c);
    }));
  } else if (id < 1000) {
    host().ask(Ask::showNoticeWithCfg, c);
  }
}

void itemsHandedOut(const Value& c) {
  // An item whose id has no row in the ETC table is passed over without a tip.
  for (const Value& item : c["items"].items())
    if (const Value& row = cfgStore().row(CfgType::ETC, item[0]))
      host().showTip(host().text("youReceivedItems"_text, {row["name"].toText(), item[1].toText()}));
}

}  // namespace

Rules alertRules() {
  return {
      {MsgType::ERROR_ALERT, refused},
      {MsgType::ROLE_NOTICE, notice},
      {MsgType::GLOBAL_TIPS_POPITEM, itemsHandedOut},
  };
}
