/*
 * Holds two windows: the details of one army that is out, and the history of the alliance's
 * rallies. Both follow the same path: they send a request when they open, then draw from the rally
 * state. The army window serves two cases, told apart by a flag that goes out with the request and
 * is read again from the army's record: one of the player's own marches, or help for an ally that
 * he can call home. The functions at the end choose which window opens.
 */
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/map.h"
#include "model/records/rallies.h"
#include "model/records/runes.h"
#include "model/state/rallies.h"
#include "model/state/runes.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/march/marchKinds.h"
#include "world/rally/rally.h"

namespace {

// ---------------------------------------------------------------- one army

/// A ship, or soldiers of a kind.
struct Line {
  std::string icon, name;
  std::vector<std::pair<TextId, int64_t>> values;  // by the id of what they are
};

// The pairs are id and number. An id that is missing counts as 0, which linesOf() relies on for
// kinds of which nobody is left.
int64_t countOf(const Value& pairs, const Value& id) {
  for (const Value& pair : pairs.items())
    if (pair[0].toInt() == id.toInt()) return pair[1].toInt();
  return 0;
}

std::vector<Line> linesOf(const convergeAidData& army) {
  std::vector<Line> lines;
  if (army.shipId) {
    const Value& ship = cfgStore().row(CfgType::SHIP_DATA, army.shipId);
    // Only the ammunition is taken from the player's own ship, found by its type; the other values
    // are those of the table. Without such a ship it shows 0.
    const auto own = runeState().warshipData[ship["type"].toInt()];
    lines.push_back({warshipPicture(ship["icon"]),
                     ship["name"].toText(),
                     {{"attack"_text, ship["atk"].toInt()},
                      {"ammunition"_text, own ? own->nowFire : 0},
                      {"defence"_text, ship["def"].toInt()},
                      {"hull"_text, ship["hp"].toInt()}}});
  }
  // Goes through what was sent and not through what is left, so that a kind without survivors
  // still gets its line.
  for (const Value& sent : army.source.items()) {
    const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, sent[0]);
    // The dead are worked out from these two: 100 sent, 60 unharmed and 25 wounded leave 15. If
    // the numbers add up to more than were sent, max() keeps the result at 0.
    const int64_t unharmed = countOf(army.army, sent[0]), wounded = countOf(army.desable, sent[0]);
    lines.push_back({cfgRowIcon(soldier),
                     soldier["name"].toText(),
                     {{"sent"_text, sent[1].toInt()},
                      {"unharmed"_text, unharmed},
                      {"dead"_text, std::max<int64_t>(sent[1].toInt() - wounded - unharmed, 0)},
                      {"injured"_text, wounded}}});
  }
  return lines;
}

/// What has become of an army that is out.
class convergeAidRecord final : public View {
 public:
  using View::View;
  void setMarch(int64_t marchId, const Value& flag) {
    shows(build::WORLD_ARMY_DETAIL(marchId, flag));
    shows([this] { show(*rallyState().ConvergeAid); });
  }

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
  void show(const convergeAidData& army);

  GridList<Line> lines_{*this, "Node_tab", "m_s_i_cell_1", [](Row& cell, const Line& line) {
                          cell.widget<Image>("icon").setPicture(line.icon);
                          cell.setText("name", line.name);
                          // The cell's texts are numbered from 1, so the order in linesOf()
                          // decides where a value appears: the second one goes to "what_2" and
                          // "value_2".
                          for (int i = 1; const auto& [what, value] : line.values) {
                            cell.setText(fmt::format("what_{}", i), what);
                            cell.setText(fmt::format("value_{}", i), me::formatThousands(value));
                            ++i;
                          }
                        }};
};

void convergeAidRecord::show(const convergeAidData& army) {
  int64_t sent = 0;
  // Counts all who set out, the fallen included.
  for (const Value& kind : army.source.items()) sent += kind[1].toInt();
  setText("aid_name", formatText("armyNumber"_text, army.index));
  setText("army_num", formatText("soldiersSent"_text, me::formatThousands(sent)));
  // With 1 the window shows the tile where the player's army is. With any other value it is help
  // for an ally: the window shows when it arrives and offers the button that calls it home.
  const bool isOut = army.flag.toInt() == 1;
  const std::string there = "arrived"_text;
  setText("text_title", formatText(isOut ? "yourArmy"_text : "reinforcement"_text));
  setText("aid_time", isOut ? fmt::format("({},{})", army.point.x, army.point.y) : there);
  if (!isOut && army.counttime.left() > 0)
    countDown(widget<Text>("aid_time"), army.counttime, {.text = [there](double seconds) {
                return seconds > 0 ? formatText("arrivesInTime"_text, me::formatTimeLeft(seconds)) : there;
              }});
  widget("Button_aid").setVisible(!isOut);
  // The id is copied, because `army` is a reference that the handler must not depend on later.
  onClick("Button_aid", [this, id = army.armyId] {
    sendCommand(build::WORLD_MAP_ARMY_CALL_BACK(id));
    close();
  });
  lines_.setRecords(linesOf(army));
}

// ---------------------------------------------------------------- how rallies have ended

using Battle = std::shared_ptr<const teamHistoryData>;

void showBattle(Row& row, const Battle& battle) {
  constexpr int64_t attack = 3;
  // Type 3 means that the alliance attacked. With any other type it defended, and the two sides
  // change places so that its own still fills the "own" fields.
  const bool attacked = battle->rType.toInt() == attack, won = battle->win.toInt() == 1;
  const Value& own = attacked ? battle->attacker : battle->defener;
  const Value& other = attacked ? battle->defener : battle->attacker;
  row.widget<Image>("kind_icon")
      .setPicture(attacked ? "jihuo_tubiao_jilv_jingong.png" : "jihuo_tubiao_jilv_fangyu.png");
  row.setText("Fight_attack", formatText(attacked ? "rallyAttack"_text : "defence"_text));
  row.setText("own_side", formatText(attacked ? "attacker"_text : "defender"_text));
  row.setText("other_side", formatText(attacked ? "defender"_text : "attacker"_text));
  row.setText("own_name", own["name"].toText());
  row.setText("own_num", own["playerNum"].toText());
  // Players attack; whom they attack may be named by the id of a text.
  row.setText("other_name", attacked ? textOrTid(other["name"]) : other["name"].toText());
  row.setText("other_num", other["playerNum"].toText());
  row.setText("Fight_Time", timeAgoText(battle->time.toNumber()));
  row.widget<Image>("result_icon").setPicture(won ? "zhanbao_icon_shengli.png" : "zhanbao_icon_shibai.png");
  row.setText("result", formatText(won ? "victory"_text : "defeat"_text));
  row.widget("result").setColor(won ? Color{200, 175, 114} : Color{173, 173, 173});
  // The button leads to the other side's tile, whoever attacked.
  const Tile place = me::tileOf(other);
  row.widget<Button>("Button_point").setTitle(fmt::format("({},{})", place.x, place.y));
  row.onClick("Button_point", [place] { jumpToWorldPos(place); });
}

class convergeCombatRecord final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    shows(build::WORLD_TEAM_HISTORY());
    shows([this] {
      // A copy, so that sorting leaves the shared state as it is. Battles with the same time keep
      // their order.
      auto battles = rallyState().teamHistoryList;
      std::ranges::stable_sort(battles, std::greater(),
                               [](const Battle& battle) { return battle->time.toNumber(); });
      battles_.setRecords(std::move(battles));
      fitToRows(widget("bg"), battles_.table(), {1240, 690}, 1240);
    });
  }

  TableList<Battle> battles_{*this, "Node_tab", "battle", showBattle, {.empty = "notInAnyRallyYet"_text}};
};

void openArmy(int64_t marchId, const Value& flag) {
  winMgr::openOnce<convergeAidRecord>([&](convergeAidRecord& window) { window.setMarch(marchId, flag); });
}

}  // namespace

void openMarchDetails(const worldTroopData& march) {
  // A march that belongs to a rally opens the whole rally. Any other is asked for with flag 1, as
  // an army of the player's own.
  marchKind(march.m_Status).team ? openRallyTeam(march.teamUid) : openArmy(march.m_TroopId, 1);
}

// Sends an empty flag where openMarchDetails() sends 1.
void openHelpDetails(int64_t marchId) { openArmy(marchId, {}); }

void openRallyHistory() {
  // While the player is away only the tip appears; no window opens and nothing is requested.
  if (journey().isAway()) return showTip("noOtherKingdomsYet"_text);
  winMgr::openOnce<convergeCombatRecord>();
}
