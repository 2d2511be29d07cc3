/*
 * Draws a window where the player signs up for one of three categories, and supplies a category
 * name lookup and button bindings that stand outside the anonymous namespace. refresh redraws the
 * cards from content(), while the score is kept apart in score_. A tap goes through join, which
 * explains a refusal, opens the mines or has askToJoin send a command; the answer then calls
 * refresh. The phase read from "status" decides what a card shows and what a tap on it does.
 */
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
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"

namespace {

// The values are those of "status" and also index phaseTexts, so the order of both must stay the
// same.
enum Phase : int64_t { beforeSignUp, signUp, fight };
constexpr const char *phaseTexts[] = {"tid91372", "tid91379", "tid91428"},
                     *places[] = {"cate1", "cate2", "cate3"};

/// Players sign up for mines by the level of their cities, and later go there.
class digoreActivity final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  void showCategory(int number);
  void join(int number);
  // With joins false the player withdraws. Nothing is changed here; the handler in init redraws
  // once the server has answered.
  void askToJoin(const Value& category, bool joins) {
    sendCommand(build::ACTIVITY_DIGORE_JOIN(category["id"], joins));
  }

  int64_t phase() const { return content()["status"].toInt(); }
  const Value& category(int number) const { return content()["list"][number]; }
  /// Where the player is signed up, from 0; -1: nowhere.
  int joined() const {
    for (int i = 0; i < int(std::size(places)); ++i)
      if (category(i)["inReg"].toBool()) return i;
    return -1;
  }

  // Read once from the content; later values come with SHOP_BUY_AMOUNT, so refresh must show this
  // field and not the content.
  int64_t score_ = content()["score"].toInt();
};

void digoreActivity::init() {
  for (int i = 0; i < int(std::size(places)); ++i)
    widgetBelow<Node>(widget(places[i]), "joinBtn").onClick(own([this, i] { join(i); }));
  bindMineButtons(*this);
  onMessage(MsgType::ACTIVITY_DIGORE_JOIN, [this](const Value& c) {
    // A withdrawal is answered by the same message with "inReg" false, and then only the redraw
    // follows.
    if (c["inReg"].toBool()) showTip(engine().texts.get("tid91354"));
    refresh();
  });
  onMessage(MsgType::SHOP_BUY_AMOUNT, [this](const Value& c) {
    // A message without a shop id counts as one for this shop, and one without a score keeps the
    // old value.
    if (c["shopId"].toInt(SHOP_DIGORE) == SHOP_DIGORE) score_ = c["score"].toInt(score_);
    refresh();
  });
}

void digoreActivity::refresh() {
  setText("scoreTxt", me::formatThousands(double(score_)));
  for (int i = 0; i < int(std::size(places)); ++i) showCategory(i);
  const int64_t phase = this->phase();
  // A status outside the enum would read past the end of phaseTexts.
  if (phase < beforeSignUp || phase > fight) return;
  // The server says what comes next.
  showTimeLeft(until("countdown"), phaseTexts[phase],
               [this] { after(1, [id = activityId] { sendCommand(build::ACTIVITY_INIT_VIEW(id)); }); });
}

void digoreActivity::showCategory(int number) {
  const Value& c = category(number);
  View& card = viewOn<View>(widget(places[number]));
  const int64_t most = c["maxLv"].toInt(), room = c["max"].toInt(), power = c["fightPower"].toInt();
  // A room of 10,000 is still written as a number; from 10,001 on a text takes its place.
  constexpr int64_t unlimited = 10'000;
  card.setText("title", mineCategoryName(number + 1));
  // A "maxLv" of 0 means no upper level, so the text names the lower one alone.
  card.setText("cityLv",
               most ? formatText("tid91422", c["level"], most) : formatText("tid91421", c["level"]));
  card.setText("baomingTxt", formatText("tid91423", c["size"].toInt()));
  card.setText("luyongTxt", room > unlimited ? engine().texts.get("tid91424") : std::to_string(room));
  card.setText("powerTxt", power ? me::formatThousands(double(power)) : engine().texts.get("tid91425"));

  const bool isIn = c["inReg"].toBool(), isAdmitted = c["inFight"].toBool(), fights = phase() == fight;
  auto& button = card.widget<Button>("joinBtn");
  button.setTitle(engine().texts.get(fights ? "tid91429" : isIn ? "tid90673" : "tid90674"));
  // While sign-up runs, a player in the first category sees that button bright, to withdraw, and
  // the other two dim, since joined() is 0. These conditions mirror those in join and must change
  // with them.
  button.setBright(isIn ? phase() != beforeSignUp
                        : phase() == signUp && joined() < 0 && c["levelAchieve"].toBool());
  auto& status = card.widget<Text>("statusTxt");
  status.setVisible(isIn && phase() != beforeSignUp);
  // Admission is asked first: whoever is not admitted reads the same text during the fight as
  // before it.
  status.setText(engine().texts.get(!isAdmitted ? "tid91427" : fights ? "tid91430" : "tid91426"));
  status.setColor(Color::hex(isAdmitted ? "67ff02" : "ff6a5a"));
}

/// A dim button says why.
void digoreActivity::join(int number) {
  // Held as a Value of its own, not a reference, because the confirmation calls back after join
  // has returned.
  const Value c = category(number);
  const bool isIn = c["inReg"].toBool();
  if (phase() == beforeSignUp) return showTip(formatText("tid91434"));
  if (phase() == fight) {
    if (!isIn) return showTip(formatText("tid91438"));
    openMines(number + 1);
    return closeActivities();
  }
  if (phase() != signUp) return;
  if (isIn)
    return void(me::showConfirm(formatText("tid91435"), own([this, c](bool ok) {
                                  if (ok) askToJoin(c, false);
                                })));
  // One category at a time: to change, the player withdraws first. This comes before the level
  // check, so it is the reason he hears if both apply.
  if (joined() >= 0) return showTip(formatText("tid91437", mineCategoryName(joined() + 1)));
  if (!c["levelAchieve"].toBool()) return showTip(formatText("tid91436", c["level"]));
  askToJoin(c, true);
}

const Activities<digoreActivity> panels{ACTIVITY_ID_DIGORE};

}  // namespace

// Categories count from 1 here, while the cards count from 0. Values out of range take the nearest
// name: 0 gives the first, 7 the third.
std::string mineCategoryName(int64_t category) {
  constexpr const char* names[] = {"tid91431", "tid91432", "tid91433"};
  return engine().texts.get(names[std::clamp<int64_t>(category, 1, 3) - 1]);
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
  window.onClick("Button_Help", [] { showRules("tid92957"); });

  const auto showNew = [&window] {
    // Looked up with find, since the subscript operator would add an entry for a kind of mail that
    // has none.
    const auto& counts = user().activity_mail_new;
    const auto reports = counts.find(MAILDIGORE);
    RedPoint::set(window.widget("reportBtn"), reports != counts.end() && reports->second > 0);
  };
  showNew();
  window.onMessage(MsgType::ACTIVITY_MAIL_NEW, showNew);
  window.onClick("reportBtn", [showNew] {
    // The count goes before showNew runs, so the red point disappears with the tap.
    user().activity_mail_new.erase(MAILDIGORE);
    showNew();
    openMailOf(MAILDIGORE);
  });
}
