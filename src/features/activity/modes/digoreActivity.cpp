/*
 * Shows the mine war's sign-up panel, with one card for each of three categories, and leads on to
 * the mines once the fight has begun. The content's "status" is the phase, and it decides the
 * headline, the look of the cards and what a tap on them does. refresh redraws everything from the
 * content, while init makes the cards it relies on. Taps end in commands or in a tip that gives
 * the reason for refusing. The functions at the end are shared with other windows of the mine war.
 */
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

// These are values of the content's "status" and also places in phaseTexts, so both must keep the
// same order.
enum Phase : int64_t { beforeSignUp, signUp, fight };
constexpr TextId phaseTexts[] = {"signingUpBeginsIn"_text, "signingUpEndsIn"_text, "fightEndsIn"_text};
// Cards count from 0, while mineCategoryName and openMines count categories from 1; hence the
// number + 1 below.
constexpr const char* categories[] = {"cate1", "cate2", "cate3"};

/// "Cities of level 9 to 16"
std::string levelsOf(const Value& category) {
  // A "maxLv" of 0 or none means there is no upper end.
  const Value &least = category["level"], &most = category["maxLv"];
  return most.toInt() ? formatText("citiesFromLevelToLevel"_text, least, most)
                      : formatText("citiesFromLevel"_text, least);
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
  // One command serves both ways: joins is true to sign up and false to withdraw.
  void askToJoin(const Value& category, bool joins) {
    sendCommand(build::ACTIVITY_DIGORE_JOIN(category["id"], joins));
  }

  int64_t phase() const { return content()["status"].toInt(); }
  const Value& category(int number) const { return content()["list"][number]; }
  /// Where the player is signed up, from 0; -1: nowhere.
  int joined() const {
    // The first card that says so wins; the rest of the panel relies on a player being in one
    // category at a time.
    for (int i = 0; i < int(std::size(categories)); ++i)
      if (category(i)["inReg"].toBool()) return i;
    return -1;
  }

  std::vector<View*> cards_;  // of the categories
};

void digoreActivity::init() {
  for (int i = 0; i < int(std::size(categories)); ++i) {
    cards_.push_back(&viewOn<View>(widget(categories[i])));
    cards_.back()->onClick("joinBtn", [this, i] { join(i); });
  }
  bindMineButtons(*this);
  // The same message answers a withdrawal, which passes without a tip.
  onMessage(MsgType::ACTIVITY_DIGORE_JOIN, [](const Value& c) {
    if (c["inReg"].toBool()) showTip("signUpDone"_text);
  });
}

void digoreActivity::refresh() {
  setText("scoreTxt", me::formatThousands(content()["score"].toNumber()));
  for (int i = 0; i < int(std::size(categories)); ++i) showCategory(i);
  const int64_t phase = this->phase();
  // Any other status has no text, and going on would read outside phaseTexts. The cards are
  // already up to date by then.
  if (phase < beforeSignUp || phase > fight) return;
  const Deadline end = until("countdown");
  showTimeLeft(end, phaseTexts[phase]);
  // When the phase has run out, the next content is asked for. An unknown end must not count as
  // one that has passed.
  if (end.isKnown() && end.left() <= 0) askForNext();
}

void digoreActivity::showCategory(int number) {
  const Value& c = category(number);
  View& card = *cards_[size_t(number)];
  const int64_t room = c["max"].toInt(), power = c["fightPower"].toInt();
  // Exactly 10,000 is still shown as a number; anything above it reads as no limit.
  constexpr int64_t unlimited = 10'000;
  card.setText("title", mineCategoryName(number + 1));
  card.setText("cityLv", levelsOf(c));
  card.setText("baomingTxt", formatText("signedUpAre"_text, me::formatThousands(c["size"].toNumber())));
  card.setText("luyongTxt", room > unlimited ? "noLimit"_text : me::formatThousands(room));
  card.setText("powerTxt", power ? me::formatThousands(power) : "levelsNotKnown"_text);

  const bool isIn = c["inReg"].toBool(), isAdmitted = c["inFight"].toBool(), fights = phase() == fight;
  auto& button = card.widget<Button>("joinBtn");
  button.setTitle(fights ? "goIn"_text : isIn ? "withdraw"_text : "signUp"_text);
  // In the fight the card the player is signed up for is bright and the others are dim. While
  // signing up, a card is bright if the player is in it, or is in none and has the city level for
  // it. These conditions must agree with the checks in join.
  button.setBright(isIn ? phase() != beforeSignUp
                        : phase() == signUp && joined() < 0 && c["levelAchieve"].toBool());
  auto& status = card.widget<Text>("statusTxt");
  status.setVisible(isIn && phase() != beforeSignUp);
  // The text is set even while hidden. Admission counts first, then the phase: someone admitted
  // reads that they may fight only once the fight is on.
  status.setText(!isAdmitted ? "notAdmitted"_text : fights ? "youMayFight"_text : "admitted"_text);
  status.setColor(Color::hex(isAdmitted ? "67ff02" : "ff6a5a"));
}

/// A dim button says why.
void digoreActivity::join(int number) {
  // Taken by value, as the confirmation below needs the category after this call has returned.
  const Value c = category(number);
  const bool isIn = c["inReg"].toBool();
  if (phase() == beforeSignUp) return showTip("signingUpHasNotBegun"_text);
  if (phase() == fight) {
    if (!isIn) return showTip("notSignedUpHere"_text);
    openMines(number + 1);
    return closeActivities();
  }
  // Past this line signing up is open, so a status outside the known phases does nothing.
  if (phase() != signUp) return;
  if (isIn) return confirmThen("askWithdrawFromMineWar"_text, own([this, c] { askToJoin(c, false); }));
  // Being signed up elsewhere is checked before the city level, so that is the reason given when
  // both apply.
  if (joined() >= 0) return showTip(formatText("signedUpForAlready"_text, mineCategoryName(joined() + 1)));
  if (!c["levelAchieve"].toBool()) return showTip(formatText("needsCityOfLevel"_text, levelsOf(c)));
  askToJoin(c, true);
}

// Ties the panel to its activity id; the object needs no other use.
const Activities<digoreActivity> digore{ACTIVITY_ID_DIGORE};

}  // namespace

std::string mineCategoryName(int64_t category) {
  // Numbers outside 1 to 3 take the nearest name: 2 gives the middle mines, 0 the upper and 7 the
  // lower.
  constexpr TextId names[] = {"upperMines"_text, "middleMines"_text, "lowerMines"_text};
  return names[std::clamp<int64_t>(category, 1, 3) - 1];
}

// For any window whose layout has these five buttons; the sign-up panel and the map of mines both
// use it.
void bindMineButtons(View& window) {
  window.onClick("rankBtn", [] { openRankings(RankType::DIGORE_SCORE_RANK); });
  window.onClick("awardBtn", [] { openContestPrizes(PrizeType::UPPER_MINES); });
  window.onClick("shopBtn", [] { openScoreShop(SHOP_DIGORE); });
  window.onClick("Button_Help", [] { showRules("rulesOfMineWar"_text); });
  window.onClick("reportBtn", [] {
    readActivityMails(MAILDIGORE);
    openMailOf(MAILDIGORE);
  });
  RedPoint(window, "reportBtn", [] {
    // The counts have no entry for a kind of mail without news, so a missing one means no red
    // point.
    const auto& counts = activityState().activity_mail_new;
    const auto reports = counts.find(MAILDIGORE);
    return reports != counts.end() && reports->second > 0;
  });
}
