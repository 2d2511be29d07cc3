/*
 * Lists the rallies of the alliance and those against it, and leads the player on to one of them,
 * to its target or to the history. Each refresh() copies the rally state into sorted records and
 * sets a timer for every countdown that still runs; when one ends, ask() requests the rallies
 * anew. withoutShield() stands apart: it wraps an act that may cost the player his protection, and
 * view() goes through it before it opens a rally.
 */
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/looks.h"
#include "model/records/rallies.h"
#include "model/state/looks.h"
#include "model/state/rallies.h"
#include "protocol/build.h"
#include "rules/march/rallyTexts.h"
#include "world/rally/pages.h"
#include "world/rally/rally.h"

void withoutShield(Owned<void()> act, bool isAttack) {
  const int64_t kind = looksState().protectedType;
  // A new lord is asked before any such act. With a higher type the question comes only for an
  // attack; with isAttack false the act runs at once.
  const bool isNewLord = kind == PROTECT_TYPE_0, isAsked = isNewLord || (isAttack && kind > PROTECT_TYPE_0);
  if (!isAsked || looksState().protectedTime.left() <= 0 || journey().isOnMap()) return act();
  if (!isNewLord)
    return confirmThen("askAttackFromBehindShield"_text, std::move(act));  // falls as they march
  // This protection is given up by a command of its own, which goes out before the act.
  confirmThen("askLoseShield"_text, ownerless([act] {
                sendCommand(build::ROLE_CANCEL_PROTECTED());
                act();
              }));
}

namespace {

using Rally = std::shared_ptr<const rallyTeamData>;

/// The names of those who take part; dots where they need more room.
void showSide(Row& row, std::string_view side, const rallySideData* players, const std::string& otherwise) {
  const auto part = [&](std::string_view name) { return fmt::format("{}_{}", side, name); };
  std::vector<std::string> names;
  // Without players the list stays empty: the names come out blank and `otherwise` takes the
  // leader's place.
  if (players)
    for (const Value& name : players->playerList.items()) names.push_back(name.toText());
  row.setText(part("leader"),
              players ? rallyLeader(players->camp, players->family, players->leader) : otherwise);
  row.setText(part("names"), fmt::format("{}", fmt::join(names, ", ")));
  // Measured after the text is set, as the width depends on it. Names 300 wide over a mask of 240
  // get the dots; at 240 or less the dots are hidden.
  row.widget(part("dots"))
      .setVisible(row.widget(part("names")).size().width > row.widget(part("mask")).size().width);
}

void showRally(Row& row, const Rally& rally) {
  const bool isOurs = rally->warType == 1;
  row.widget<Image>("kind_bg").setPicture(isOurs ? "lianmeng_5.png" : "lianmeng_6.png");
  row.setText("con_fight_type", formatText(isOurs ? "rallyAttack"_text : "defence"_text));
  row.setText("con_name", rally->name);
  row.widget<Image>("con_city_icon")
      .setPicture(rallyTargetIcon(rally->ConergeType, rally->centerId,
                                  cfgStore().row(CfgType::BOSS_DATA, rally->bossId)["type"].toInt()));
  row.widget<Button>("con_point").setTitle(fmt::format("({},{})", rally->x, rally->y));
  row.onClick("con_point", [rally] { jumpToWorldPos({int(rally->x), int(rally->y)}); });

  auto& time = row.widget<Text>("con_count_time");
  const std::string phase = rallyPhase(rally->status, isOurs), over = "arrived"_text;
  // Set first, because a time that has run out starts no countdown below and the text would keep
  // what it held before.
  time.setText(over);
  if (rally->countTime.left() > 0)
    countDown(time, rally->countTime, {.text = [phase, over](double seconds) {
                return seconds > 0 ? phase + " " + me::formatTimeLeft(seconds) : over;
              }});

  showSide(row, "attack", &rally->attacker, "");
  row.setText("con_peib_num", fmt::format("{}/{}", rally->attacker.player, rally->attacker.playerMaxNum));
  // The defender is read only for a rally on a city, and only if there is one. Otherwise
  // showSide() gets null and the name of the boss, the throne or nothing.
  const bool onCity = rally->ConergeType == RALLY_ON_CITY && rally->defener;
  showSide(row, "defend", onCity ? &*rally->defener : nullptr,
           rally->ConergeType == RALLY_ON_BOSS
               ? cfgStore().row(CfgType::BOSS_DATA, rally->bossId)["name"].toText()
           : rally->ConergeType == RALLY_ON_THRONE ? "theThrone"_text
                                                   : "");
  row.setText("con_hostility_num", onCity ? std::to_string(rally->defener->player) : "");

  auto& button = row.widget<Button>("Button_Convage");
  button.setTitle(formatText(rally->isJoin ? "joined"_text : isOurs ? "join"_text : "helpSent"_text));
  const bool canJoin = isOurs && !rally->isJoin;
  button.setPictures(canJoin ? "button_gold.png" : "button_green.png",
                     canJoin ? "button_gold_pressed.png" : "button_green_pressed.png");
}

// isAttack keeps its default here, so only the protection of a new lord brings up the question.
void view(const Rally& rally) {
  withoutShield(ownerless(
      [rally] { openRallyTeam(rally->teamId, rally->warType == 0 ? rally->attacker.attackId : 0); }));
}

/// Rallies of the alliance and against it, the newest first.
class convergealliance final : public View {
 public:
  using View::View;

 private:
  void init() override {
    onClick("Button_record", openRallyHistory);
    shows([this] { refresh(); });
  }
  // A timer may end while another tab covers this page; nothing is sent then.
  void ask() {
    if (node().visible()) sendCommand(build::WORLD_TEAM_INFO());
  }
  void refresh();

  TableList<Rally> rallies_{
      *this,
      "Node_table",
      "converge_cell",
      [](Row& row, const Rally& rally) {
        showRally(row, rally);
        row.onClick("Button_Convage", [rally] { view(rally); });
      },
      {.tap = [](Row&, const Rally& rally) { view(rally); }, .empty = "noRallies"_text}};
  std::vector<Timer> ends_;  // of what the rallies are doing
};

void convergealliance::refresh() {
  std::vector<Rally> rallies;
  for (const auto& [id, rally] : rallyState().teamArmyData) rallies.push_back(rally);
  std::ranges::sort(rallies, std::greater(), &rallyTeamData::teamId);
  // The old timers must go before new ones are set, or each refresh would add another request per
  // rally. exchange() empties the list in the same step.
  for (const Timer end : std::exchange(ends_, {})) engine().timers.stop(end);
  // The time left is in milliseconds and the timer takes seconds: 45000 becomes 45.0. A rally
  // whose time is up gets no timer, as that one would ask again at once after every refresh.
  for (const Rally& rally : rallies)
    if (const int64_t left = rally->countTime.left(); left > 0)
      ends_.push_back(after(double(left) / 1000, [this] { ask(); }));
  rallies_.setRecords(std::move(rallies));
}

}  // namespace

void showRallyList(Node& page) { viewOn<convergealliance>(page); }
