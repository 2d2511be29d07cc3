/*
 * Shows the player's place in the ranking of warship duels, the opponents he can challenge and the
 * prizes. The main window is filled by show() from each answer to MSG_SHIP_REFIT_ENTER_PVP, and
 * its rows lead to an opponent's ship or to challenge(). The answer to a challenge is played as a
 * duel, and then the shown data is marked as outdated. challenges_ and isUntold_ carry over from
 * one answer to the next, so that a duel whose answer got lost can still be noticed.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/Shown.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/notices/feedback.h"
#include "engine/ui/Image.h"
#include "mail/mail.h"
#include "model/CfgStore.h"
#include "model/records/mail.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "ship/cells.h"
#include "ship/duel/battle.h"
#include "ship/windows.h"
#include "tables/rankings.h"

namespace {

// The prize tabs rely on ofSeason being daily + 1: tab 0 stands for daily, tab 1 for daily + 1,
// and show() turns a kind back into its tab by subtracting daily.
constexpr int64_t daily = PrizeType::SHIP_DAILY, ofSeason = PrizeType::SHIP_SEASON;

// ---------------------------------------------------------------- prizes

/// What each place of the ranking earns, each day and at the end of the season.
class pvpRewardView final : public View {
 public:
  using View::View;
  // Serves both the opening of the window, where the kind comes from the button, and each change
  // of tab. An answer has to carry the same type as the request, so that a late one for the other
  // tab doesn't fill this list.
  void show(int64_t kind) {
    tabs_.select(int(kind - daily));
    shows(build::ACTIVITY_LIMIT_REWARDS(kind),
          [this](const Value& c) { prizes_.setRecords(rankPrizes(c["award"]), 0); },
          {.fits = where("type", kind)});
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }

  PrizeList prizes_{*this, "Panel_table", "Panel_cell"};
  TabBar tabs_{*this, {"Button_stage", "Button_total"}, [this](int tab) { show(daily + tab); }};
};

void openPrizes(int64_t kind) {
  winMgr::openOnce<pvpRewardView>([kind](pvpRewardView& window) { window.show(kind); });
}

// ---------------------------------------------------------------- opponents

/// The ship of an opponent, with its skills and parts.
class warshipPVPPlayerInfo final : public View {
 public:
  using View::View;
  void initWithData(const Value& opponent);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }

  SkillPlaces skills_{*this, "list_bootom"}, parts_{*this, "list_mid"};
};

// Everything comes from the record that the list of opponents already holds, so no request is
// needed.
void warshipPVPPlayerInfo::initWithData(const Value& opponent) {
  setText("Text_Name", cfgStore().row(CfgType::SHIP_DATA, opponent["defid"])["name"].toText());
  setText("Text_Rank", opponent["rank"].toText());
  setText("Text_Fight", me::formatThousands(opponent["ftPower"].toNumber()));
  widget<Image>("Image_icon").setPicture(warshipPicture(opponent["type"]));
  std::vector<SkillFace> skills, parts;
  // The two lists hold ids of different kinds: a skill is first looked up in SHIP_SKILL, while the
  // id of a part goes to partFace() as it is.
  for (const Value& id : opponent["skills"].items())
    skills.push_back(skillFace(cfgStore().row(CfgType::SHIP_SKILL, id)));
  for (const Value& id : opponent["comboSkills"].items()) parts.push_back(partFace(id));
  skills_.show(std::move(skills));
  parts_.show(std::move(parts));
}

/// The player's place among all who duel with their warships, and six others whom he can challenge.
class warshipPvPView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void show(const Value& c);
  void fill(Row& row, const Value& opponent);
  void challenge(const Value& rank);

  int64_t challenges_ = 0;  // that are left today
  bool isUntold_ = false;   // nobody has answered the last one
  GridList<Value> opponents_{*this,
                             "list_player",
                             "Image_player",
                             [this](Row& row, const Value& opponent) { fill(row, opponent); },
                             {.empty = "nothingHereYet"_text}};
};

void warshipPvPView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Image_daygift", [] { openPrizes(daily); });
  onClick("Image_seasongift", [] { openPrizes(ofSeason); });
  onClick("Button_Log", [] { openMailOf(MAILSHIPPVP); });
  onClick("Button_config", openDuelists);
  shows(build::MSG_SHIP_REFIT_ENTER_PVP(), [this](const Value& c) { show(c); });
}

// Runs for the first answer and for each later one. The number of challenges has to be stored
// before the opponents are set, since fill() enables the buttons by it.
void warshipPvPView::show(const Value& c) {
  const Value& own = c["myShip"];
  setText("Text_myrank", c["myRank"].toText());
  setText("Text_myshipName", cfgStore().row(CfgType::SHIP_DATA, own["defid"])["name"].toText());
  // An answer without this number counts as one challenge left, which keeps the buttons enabled.
  // The number it replaces is needed for the comparison below.
  const int64_t before = std::exchange(challenges_, c["restChallengeTime"].toInt(1));
  // A challenge that failed may still have been fought. If 5 were left before and 4 are now, it
  // was, and the player is told where to read its end; if 5 are still left, nothing is said. The
  // mark is cleared in both cases, so the hint comes once at most.
  if (std::exchange(isUntold_, false) && challenges_ < before) showTip("readHowDuelEnded"_text);
  setText("Text_Pvp_num",
          fmt::format("{}/{}", c["restChallengeTime"].toInt(), c["maxChanllengeTime"].toInt()));
  // The player may have no ship here; then the picture is hidden and its type isn't looked up.
  widget("Image_myshipicon").setVisible(bool(own));
  if (own) widget<Image>("Image_myshipicon").setPicture(warshipPicture(own["type"]));
  opponents_.setRecords(c["list"].toVector());
}

void warshipPvPView::fill(Row& row, const Value& opponent) {
  showPlace(row, opponent["rank"].toInt());
  row.setText("Text_Player_Name", opponent["pName"].toText());
  row.widget<Image>("Image_icon").setPicture(warshipPicture(opponent["type"]));
  // The click keeps its own copy of the record, as it comes long after this call has returned.
  row.onClick("Image_icon", [opponent] {
    winMgr::openOnce<warshipPVPPlayerInfo>(
        [&](warshipPVPPlayerInfo& window) { window.initWithData(opponent); });
  });
  // The rank is taken now, so the challenge goes to the place that this row shows.
  row.onClick("Button_Battle", own([this, rank = opponent["rank"]] { challenge(rank); }));
  me::setBtnEnabled(row.widget("Button_Battle"), challenges_ > 0);
}

// The opponent is named by his place alone, not by a player id, which is why an old list mustn't
// be used for the next challenge. Any answer clears isUntold_, because the duel it brings is
// played at once; a failure sets it, and the next show() finds out whether a challenge was used
// up.
void warshipPvPView::challenge(const Value& rank) {
  request(build::MSG_SHIP_REFIT_PVP_BATTLE(rank), own([this](const Value& battle) {
            isUntold_ = false;
            // Places have changed, and challenges go by them.
            playDuel(battle, ownerless([] { client().shown->outdate(); }));
          }),
          {.failed = own([this] { isUntold_ = true; })});
}

}  // namespace

void openWarshipBattle() { winMgr::openOnce<warshipPvPView>(); }
