/*
 * Shows one rally, either of the player's side or against it, with its phase, its orders and the
 * armies in it. setTeam() asks the server for the details, and refresh() then rebuilds everything
 * from the shared rally state. Rows are places: an army that unfolds on a tap, a free place that
 * leads to join(), or a closed one at the end. Orders go out as commands, and the window learns of
 * their effect through a new answer or a message. attackId_ decides the side and has to be set
 * before the first refresh.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/map.h"
#include "model/records/rallies.h"
#include "model/state/rallies.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/march/rallyTexts.h"
#include "world/march/march.h"
#include "world/rally/rally.h"
#include "world/rally/rallyArmies.h"

namespace {

/// An army, or a place without one.
struct Place {
  // A taken place always comes with an army, since showArmy() gets it without a check; free and
  // closed ones have none.
  enum Kind { taken, free, closed } kind = taken;
  std::shared_ptr<const rallyArmyData> army = nullptr;
};

/// A rally: where it goes and when, and whose armies take part.
class convergeFire final : public View {
 public:
  using View::View;
  void setTeam(int64_t teamId, int64_t attackId) {
    // The id is kept because ask() sends it again with each later request.
    attackId_ = attackId;
    shows(build::WORLD_TEAM_DETAIL(teamId, attackId));
    shows([this] { refresh(); });
  }

 private:
  static constexpr ArmyRow armyRow{.arrow = "Button_launch", .columns = 2, .folded = {816, 84}, .below = 84};

  void init() override;
  void refresh();
  void showPhase();
  void showOrders();
  void showArmy(Row& row, const rallyArmyData& army);
  void showFreePlace(Row& row);
  void tap(int index, const Place& place);
  void join();
  void order();

  // Zero stands for a rally of our own side; any other id is an attack that is watched from the
  // defenders' side.
  bool isOurs() const { return attackId_ == 0; }
  const rallyQueueData& rally() const { return *rally_; }
  bool isLeader() const { return rally().leaderName == user().name; }
  bool isMember() const;
  bool isFull() const { return rally().playerNum >= rally().maxPlayerNum; }
  // These two statuses count as on the way or beyond, when nobody can join any more.
  bool hasSetOut() const {
    return rally().status == TROOP_STATE_RALLY_JOINED || rally().status == TROOP_STATE_RALLY_JOINED_2;
  }
  void ask() { sendCommand(build::WORLD_TEAM_DETAIL(rally().teamId, attackId_)); }

  // Zero means that no army is unfolded, so one row at most is open.
  int64_t attackId_ = 0, unfolded_ = 0;  // the latter: an army
  // An empty record stands in until the first answer, so rally() can be read at any time.
  std::shared_ptr<const rallyQueueData> rally_ = std::make_shared<rallyQueueData>();
  TableList<Place> places_{
      *this,
      "Node_10",
      "n_r_cell",
      [this](Row& row, const Place& place) {
        if (place.kind == Place::taken) showArmy(row, *place.army);
        if (place.kind == Place::free) showFreePlace(row);
      },
      {.tap = [this](Row& row, const Place& place) { tap(row.index, place); },
       .kind = [](const Place& place) -> std::string {
         // The kind chooses the row's layout, so the drawing function above can rely on finding
         // its widgets.
         return place.kind == Place::taken  ? "n_r_cell"
                : place.kind == Place::free ? "n_r_Node_add"
                                            : "n_r_node_not_open";
       },
       .size = [this](const Place& place) -> Size {
         return place.army && place.army->armyId == unfolded_ ? armyRow.unfolded(*place.army) : Size{};
       }}};
};

void convergeFire::init() {
  closeOn({"fixLayout", "close"});
  onClick("u_l_Button_point", [this] { jumpToWorldPos({int(rally().x), int(rally().y)}); });
  onClick("Button_5", [this] { order(); });
  onClick("Button_aid", [this] {
    openReinforcement({int(rally().x), int(rally().y)}, rally().soliderNum, rally().maxSoliderNum);
  });
  client().answer(Ask::refreshRally, own([this] { ask(); }));
  onMessage({MsgType::WORLD_TEAM_RELEASE, MsgType::WORLD_TEAM_CALL_BACK}, [this](const Value& c) {
    // A message without a team id falls back to this rally's own id and closes the window too.
    if (c["teamId"].toInt(rally().teamId) == rally().teamId) close();
  });
  onMessage(MsgType::WORLD_TEAM_ADD, [this] {
    if (user().curSceneId != SCENE_CITY) return;
    // The leader's tile is copied before close(), because the rally belongs to the window. Outside
    // the city scene the message is ignored.
    const Tile leader{int(rally().leaderX), int(rally().leaderY)};
    close();
    gotoTile(leader);
  });
}

bool convergeFire::isMember() const {
  // Someone takes part either as the target of a rally with the captain status or by having an
  // army in it. Both are told by name.
  return (rally().status == TROOP_STATE_RALLY_CAPTAIN && rally().targetName == user().name) ||
         std::ranges::any_of(rallyState().teamArmyInfoData,
                             [](const auto& entry) { return entry.second->name == user().name; });
}

void convergeFire::refresh() {
  // The record is fetched anew each time, since the shared state may hold another one by now. All
  // that follows reads it through rally().
  rally_ = rallyState().teamArmyQueueData;
  const auto number = [](int64_t count) { return me::formatThousands(count); };
  setText("title", formatText(isOurs() ? "rallyAttack"_text : "defence"_text));
  setText("up_team_name", rallyLeader(rally().camp, rally().familyName, rally().leaderName));
  // Our side sees how many lords may join, as in 3/5; of an attack just the 3 is shown.
  setText("up_pople_num", isOurs() ? fmt::format("{}/{}", rally().playerNum, rally().maxPlayerNum)
                                   : std::to_string(rally().playerNum));
  setText("up_army_caption", formatText(isOurs() ? "soldiers"_text : "defenders"_text));
  setText("up_army_num", fmt::format("{}/{}", number(rally().soliderNum), number(rally().maxSoliderNum)));
  widget<Image>("n_l_city_icon")
      .setPicture(rallyTargetIcon(rally().ConergeType, rally().targetCenterId, rally().bossType));
  setText("n_l_name", rally().targetName);
  widget<Button>("u_l_Button_point").setTitle(fmt::format("({},{})", rally().x, rally().y));
  showPhase();
  showOrders();

  std::vector<Place> places;
  // A player who is already in the rally gets no free place. One who isn't sees it even when the
  // rally is full, with the reason written on it.
  if (isOurs() && !isMember()) places.push_back({Place::free});
  for (const auto& [id, army] : rallyState().teamArmyInfoData) places.push_back({Place::taken, army});
  // The leader's army comes first.
  std::ranges::stable_partition(
      places, [this](const Place& place) { return !place.army || place.army->name == rally().leaderName; });
  // This is added after the sorting, which would otherwise carry it to the front with the other
  // place that has no army. A full rally that the player is not in thus reads: free, the leader,
  // the others, closed.
  if (isOurs() && isFull()) places.push_back({Place::closed});
  places_.setRecords(std::move(places));
}

void convergeFire::showPhase() {
  const int64_t status = rally().status;
  const bool stays = status == TROOP_STATE_THRONE_STATIONED || status == TROOP_STATE_RALLY_JOINED_2;
  const bool gathers = status == TROOP_STATE_RALLY_WAIT;
  // The throne has a fixed caption; other statuses get theirs from rallyPhase(), which also
  // depends on the side.
  const std::string phase =
      stays && status == TROOP_STATE_THRONE_STATIONED ? "onThrone"_text : rallyPhase(status, isOurs());
  const std::string over = formatText(stays                  ? "onThrone"_text
                                      : gathers && !isOurs() ? "theyHaveSetOut"_text
                                                             : "arrived"_text);
  auto& text = widget<Text>("up_mass_count");
  auto& bar = widget<Bar>("up_mass_LoadingBar");
  // The countdown of the last refresh has to stop first, or it would go on writing over the new
  // text.
  stopCountdown(text);
  text.setText(over);
  bar.setFraction(1, 1);
  // With no time left, the final text and the full bar set above stay as they are.
  if (rally().countTime.left() <= 0) return;
  // The text shows phase and time while seconds remain, then the final text. At the end a joined
  // rally closes the window, while any other asks the server what comes next.
  countDown(
      text, rally().countTime,
      {.text = [phase, over](
                   double seconds) { return seconds > 0 ? phase + " " + me::formatTimeLeft(seconds) : over; },
       .bar = bar,
       .wholeSeconds = rally().totalTime,
       .onEnd = own([this] { rally().status == TROOP_STATE_RALLY_JOINED ? close() : ask(); })});
}

void convergeFire::showOrders() {
  const int64_t status = rally().status;
  auto& leaders = widget<Button>("Button_5");
  leaders.setTitle(
      formatText(status == TROOP_STATE_THRONE_STATIONED ? "leaveThrone"_text : "callItOff"_text));
  // The leader alone can call it off, and not once the rally has one of these two statuses.
  me::setBtnEnabled(leaders,
                    isLeader() && status != TROOP_STATE_RALLY_JOINED && status != TROOP_STATE_RALLY_CAPTAIN);
  widget("Button_aid").setVisible(!isOurs());
  const bool isOwnCity = rally().targetName == user().name;
  me::setBtnEnabled(widget("Button_aid"), !isLeader() && !isOwnCity && (rally().room() <= 0 || !isMember()));
}

void convergeFire::order() {
  const int64_t team = rally().teamId;
  // Leaving the throne calls the team back, while a rally that has not got there is dissolved.
  sendCommand(rally().status == TROOP_STATE_THRONE_STATIONED ? build::WORLD_TEAM_CALL_BACK(team)
                                                             : build::WORLD_TEAM_RELEASE(team));
}

// ---------------------------------------------------------------- who takes part

void convergeFire::showArmy(Row& row, const rallyArmyData& army) {
  row.setText("n_r_army_name", army.name);
  row.setText("n_r_army_num", me::formatThousands(soldiersIn(army)));
  // An army that is there gets an empty deadline instead of its own arrival time.
  const bool isThere = army.status == TROOP_STATE_RALLY_WAIT_2 || army.status == TROOP_STATE_RALLY_WAIT_3;
  showArrival(row.widget<Text>("n_r_army_mass"), isThere ? Deadline() : army.counttime);

  const bool open = army.armyId == unfolded_;
  armyRow.show(row, army, open);
  // The button below is part of the unfolded row, so a folded one is done here.
  if (!open) return;
  const bool isOwn = army.name == user().name;
  auto& button = row.widget<Button>("Button_repatriate_army");
  button.setTitle(formatText(isOurs() ? "sendHome"_text : "callBack"_text));
  // In our rally the leader may send home anybody's army but his own. In a defence everyone may
  // call back just his own.
  me::setBtnEnabled(button, isOurs() ? isLeader() && !isOwn : isOwn);
  // The id is copied, as the army may be replaced by a refresh before the tap. Calling back is
  // followed by a new request, so that the list loses the army.
  row.onClick("Button_repatriate_army", own([this, id = army.armyId] {
                if (isOurs()) return sendCommand(build::WORLD_TEAM_REJECT_ARMY(rally().teamId, id));
                sendCommand(build::WORLD_MAP_ARMY_CALL_BACK(id));
                ask();
              }));
}

void convergeFire::showFreePlace(Row& row) {
  // The reasons are tested in the same order as in join(), so the row and the tip after a tap name
  // the same one.
  row.setText("n_r_add_text", formatText(hasSetOut()           ? "itHasSetOut"_text
                                         : rally().room() <= 0 ? "noRoomForMoreSoldiers"_text
                                         : isFull()            ? "noMoreLordsCanJoin"_text
                                                               : "joinThisRally"_text));
  row.widget("n_r_add_icon").setGrey(hasSetOut() || rally().room() <= 0 || isFull());
}

void convergeFire::tap(int index, const Place& place) {
  if (place.kind == Place::free) return join();
  // A closed place has no army and ignores the tap.
  if (!place.army) return;
  // Tapping the open army folds it; tapping another one moves the opening there.
  unfolded_ = unfolded_ == place.army->armyId ? 0 : place.army->armyId;
  // The row heights depend on unfolded_, so the table is rebuilt before it scrolls to the opened
  // row.
  places_.reload();
  if (unfolded_) places_.table().scrollToRow(index, 0.2);
}

void convergeFire::join() {
  if (hasSetOut()) return showTip("rallyHasSetOut"_text);
  if (rally().room() <= 0) return showTip("rallyFullOfSoldiers"_text);
  if (isFull()) return showTip("noMoreLordsCanJoin"_text);
  const int64_t aim = rally().ConergeType;
  // The march goes to the leader's tile and not to the rally's target. The room and the countdown
  // go along, so that the next window knows how many soldiers still fit and how long the rally
  // waits.
  const MarchOrder order{
      .status = aim == RALLY_ON_THRONE ? TROOP_STATE_RALLY_MARCH_2 : TROOP_STATE_RALLY_MARCH,
      .tag = {int(rally().leaderX), int(rally().leaderY)},
      .room = rally().room(),
      .teamId = rally().teamId,
      .countdown = rally().countTime,
      .onBoss = aim == RALLY_ON_BOSS};
  // The order is a full copy and the callback has no owner, so the march can start even if this
  // window has closed. The flag is true for a rally against a city.
  withoutShield(ownerless([order] { startMarch(order); }), aim == RALLY_ON_CITY);
}

}  // namespace

void openRallyTeam(int64_t teamId, int64_t attackId) {
  winMgr::openOnce<convergeFire>([=](convergeFire& window) { window.setTeam(teamId, attackId); });
}
