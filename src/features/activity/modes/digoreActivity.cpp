#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/modes/mineWar.h"
#include "common/MessageBox.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/rulesView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "mail/mail.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/mail.h"
#include "model/state/activities.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"

namespace {

enum Phase : int64_t { beforeSignUp, signUp, fight };
constexpr TextId phaseTexts[] = {"tid91372"_text, "tid91379"_text, "tid91428"_text};
constexpr const char* categories[] = {"cate1", "cate2", "cate3"};

/// "Cities of level 9 to 16"
std::string levelsOf(const Value& category) {
  const Value &least = category["level"], &most = category["maxLv"];
  return most.toInt() ? formatText("tid91422"_text, least, most) : formatText("tid91421"_text, least);
}

/// Players sign up for mines by the level of their cities, and later go there.
class digoreActivity final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  void showCategory(int number);
  void join(int number);
  void askToJoin(const Value& category, bool joins) {
    sendCommand(build::ACTIVITY_DIGORE_JOIN(category["id"], joins));
  }

  int64_t phase() const { return content()["status"].toInt(); }
  const Value& category(int number) const { return content()["list"][number]; }
  /// Where the player is signed up, from 0; -1: nowhere.
  int joined() const {
    for (int i = 0; i < int(std::size(categories)); ++i)
      if (category(i)["inReg"].toBool()) return i;
    return -1;
  }

  int64_t score_ = content()["score"].toInt();
};

void digoreActivity::init() {
  for (int i = 0; i < int(std::size(categories)); ++i)
    widgetBelow<Node>(widget(categories[i]), "joinBtn").onClick(own([this, i] { join(i); }));
  bindMineButtons(*this);
  onMessage(MsgType::ACTIVITY_DIGORE_JOIN, [this](const Value& c) {
    if (c["inReg"].toBool()) showTip("tid91354"_text);
    refresh();
  });
  onMessage(MsgType::SHOP_BUY_AMOUNT, [this](const Value& c) {
    if (c["shopId"].toInt(SHOP_DIGORE) == SHOP_DIGORE) score_ = c["score"].toInt(score_);
    refresh();
  });
}

void digoreActivity::refresh() {
  setText("scoreTxt", me::formatThousands(double(score_)));
  for (int i = 0; i < int(std::size(categories)); ++i) showCategory(i);
  const int64_t phase = this->phase();
  if (phase < beforeSignUp || phase > fight) return;
  // The server says what comes next.
  showTimeLeft(until("countdown"), phaseTexts[phase],
               [this] { after(1, [id = activityId] { sendCommand(build::ACTIVITY_INIT_VIEW(id)); }); });
}

void digoreActivity::showCategory(int number) {
  const Value& c = category(number);
  View& card = viewOn<View>(widget(categories[number]));
  const int64_t room = c["max"].toInt(), power = c["fightPower"].toInt();
  constexpr int64_t unlimited = 10'000;
  card.setText("title", mineCategoryName(number + 1));
  card.setText("cityLv", levelsOf(c));
  card.setText("baomingTxt", formatText("tid91423"_text, c["size"].toInt()));
  card.setText("luyongTxt", room > unlimited ? "tid91424"_text : std::to_string(room));
  card.setText("powerTxt", power ? me::formatThousands(double(power)) : "tid91425"_text);

  const bool isIn = c["inReg"].toBool(), isAdmitted = c["inFight"].toBool(), fights = phase() == fight;
  auto& button = card.widget<Button>("joinBtn");
  button.setTitle(fights ? "tid91429"_text : isIn ? "tid90673"_text : "tid90674"_text);
  button.setBright(isIn ? phase() != beforeSignUp
                        : phase() == signUp && joined() < 0 && c["levelAchieve"].toBool());
  auto& status = card.widget<Text>("statusTxt");
  status.setVisible(isIn && phase() != beforeSignUp);
  status.setText(!isAdmitted ? "tid91427"_text : fights ? "tid91430"_text : "tid91426"_text);
  status.setColor(Color::hex(isAdmitted ? "67ff02" : "ff6a5a"));
}

/// A dim button says why.
void digoreActivity::join(int number) {
  const Value c = category(number);
  const bool isIn = c["inReg"].toBool();
  if (phase() == beforeSignUp) return showTip("tid91434"_text);
  if (phase() == fight) {
    if (!isIn) return showTip("tid91438"_text);
    openMines(number + 1);
    return closeActivities();
  }
  if (phase() != signUp) return;
  if (isIn)
    return void(me::showConfirm("tid91435"_text, own([this, c](bool ok) {
                                  if (ok) askToJoin(c, false);
                                })));
  if (joined() >= 0) return showTip(formatText("tid91437"_text, mineCategoryName(joined() + 1)));
  if (!c["levelAchieve"].toBool()) return showTip(formatText("tid91436"_text, levelsOf(c)));
  askToJoin(c, true);
}

const Activities<digoreActivity> digore{ACTIVITY_ID_DIGORE};

}  // namespace

std::string mineCategoryName(int64_t category) {
  constexpr TextId names[] = {"tid91431"_text, "tid91432"_text, "tid91433"_text};
  return names[std::clamp<int64_t>(category, 1, 3) - 1];
}

void bindMineButtons(View& window) {
  window.onClick("rankBtn", [] {
    constexpr int64_t scores = 201;
    openRankings(scores);
  });
  window.onClick("awardBtn", [] {
    constexpr int64_t ofFirstCategory = 17;
    openContestPrizes(ofFirstCategory);
  });
  window.onClick("shopBtn", [] { openScoreShop(SHOP_DIGORE); });
  window.onClick("Button_Help", [] { showRules("tid92957"_text); });

  const auto showNew = [&window] {
    const auto& counts = activityState().activity_mail_new;
    const auto reports = counts.find(MAILDIGORE);
    RedPoint::set(window.widget("reportBtn"), reports != counts.end() && reports->second > 0);
  };
  showNew();
  window.onMessage(MsgType::ACTIVITY_MAIL_NEW, showNew);
  window.onClick("reportBtn", [showNew] {
    readActivityMails(MAILDIGORE);
    showNew();
    openMailOf(MAILDIGORE);
  });
}
