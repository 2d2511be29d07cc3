/*
 * Shows one mine of the mine war with its diggers, and lets the player dig, attack, call the army
 * back or hand over the captaincy. setMine asks for the mine, and setDetail takes every detail
 * message and fills the window from it. The mine's state as the player finds it picks the main
 * button's order and limits what the rows reveal. The list of diggers is kept in the server's
 * order with the captain first, and the rows, the captain check and the handover all count on
 * that. Digging and attacking both leave through march, which opens the expedition window.
 */
#include "activity/activity.h"
#include "activity/modes/mineWar.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "tables/goods.h"
#include "world/world.h"

namespace {

// Values of "status" in the detail message; orders follows the same sequence, starting at 0.
enum MineState : int64_t { freeMine = 1, hostile, ownMine };  // as the player finds the mine

struct Order {
  TextId title;
  const char* picture;
};
constexpr Order orders[] = {
    {"digHere"_text, "button_green"}, {"attack"_text, "button_red"}, {"callBack"_text, "button_gold"}};

/// A mine of the mine war: who digs there, and what the player can do about it.
class digoreDetail final : public View {
 public:
  using View::View;
  void setMine(int64_t category, int64_t index) { shows(build::ACTIVITY_DIGORE_DETAIL(category, index)); }

 private:
  // A record without content stands for the empty row that invites the player to dig.
  struct Digger {
    Value c;  // nothing: nobody digs here
    int64_t id() const { return c["roleUid"].toInt(); }
  };
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    onClick("optBtn", [this] { act(); });
    onMessage(MsgType::ACTIVITY_DIGORE_DETAIL, [this](const Value& c) { setDetail(c); });
    // Protection runs out without any news from the server, so the button is looked at again every
    // second.
    every(1, [this](double, bool) { showWhetherPossible(); });
  }
  void setDetail(const Value& mine);
  const Value& row() const { return cfgStore().row(CfgType::ORE_RES, mine_["defId"]); }
  int64_t state() const { return mine_["status"].toInt(); }
  bool isFull() const { return mine_["size"].toInt() >= row()["numLimit"].toInt(); }
  bool isSafe() const { return safe_.left() > 0; }
  void showWhetherPossible() {
    // A free mine needs room, a hostile one must be out of protection, and the player's own can be
    // left at any time. act gives the reasons for a dim button in the same terms.
    widget<Button>("optBtn").setBright(state() == freeMine ? !isFull() : state() != hostile || !isSafe());
  }
  // The first digger is the captain. This is about the player and not about a row, so it holds for
  // the whole list.
  bool isCaptain() const { return !diggers_.empty() && diggers_.front().id() == user().uid; }

  // The check for content matters: an empty record has id 0, which is also the value of open_ when
  // nothing is open.
  bool isOpen(const Digger& digger) const { return digger.c && digger.id() == open_; }
  Size sizeOf(const Digger& digger) const { return {940, isOpen(digger) ? 206.0 : 96.0}; }

  void act();
  void march();
  void showDiggers();
  void fill(Row& row, const Digger& digger);
  void fillArmy(Row& row, const Value& digger);
  void open(const Digger& digger);
  void handOver(size_t place, Node& button);

  Value mine_;  // the content of ACTIVITY_DIGORE_DETAIL
  Deadline safe_;  // from attacks
  std::vector<Digger> diggers_;
  int64_t open_ = 0;  // whose soldiers are shown
  // Empty records get a cell layout of their own, and heights differ between open and closed rows,
  // so both are asked for each record.
  TableList<Digger> rows_{*this,
                          "tbl",
                          "cell",
                          [this](Row& row, const Digger& digger) { fill(row, digger); },
                          {.tap = [this](Row&, const Digger& digger) { open(digger); },
                           .kind = [](const Digger& digger) { return digger.c ? "" : "cell1"; },
                           .size = [this](const Digger& digger) { return sizeOf(digger); }}};
};

void digoreDetail::setDetail(const Value& mine) {
  // Must come first, because state() and row() read from it.
  mine_ = mine;
  if (state() == hostile) open_ = 0;  // one does not see what enemies have
  const std::string server = mine["server"].toText();
  setText("title", textOrTid(row()["name"]));
  widget<Image>("rock").setPicture("mine_rock_" + row()["id"].toText("1") + ".png");
  setText("posTxt", formatText("mineLeft"_text, mine["page"], placeOfMine(mine["index"]),
                               mineShareLeft(row(), mine["num"].toInt())));
  setText("stoneNum", formatText("perHour"_text, me::formatThousands(row()["yield"].toNumber())));
  setText("serverTxt", server.empty() ? "heldByNobody"_text : formatText("heldByWhom"_text, server));
  setText("orePepole", formatText("armiesOf"_text, mine["size"].toInt(), row()["numLimit"]));

  auto& button = widget<Button>("optBtn");
  // A status outside 1 to 3 is brought to the nearest order, so 0 reads as digging.
  const Order& order = orders[std::clamp<int64_t>(state(), 1, 3) - 1];
  button.setTitle(order.title);
  button.setPictures(std::string(order.picture) + ".png", std::string(order.picture) + "_pressed.png");
  // Set before the check below, which would otherwise judge by the protection of the last message.
  safe_ = Deadline::seconds(mine["protectTime"]);
  showWhetherPossible();

  diggers_.clear();
  for (const Value& digger : mine["list"].items()) diggers_.push_back({digger});
  showDiggers();
}

void digoreDetail::act() {
  // The player's own army is called back at once and the window closes without waiting for an
  // answer.
  if (state() == ownMine) {
    sendCommand(build::ACTIVITY_DIGORE_ARMY_CALLBACK(mine_["armyId"]));
    return close();
  }
  if (state() == freeMine && isFull()) return showTip("mineIsFull"_text);
  if (state() == hostile && isSafe()) return showTip("mineIsProtected"_text);
  march();
}

/// All mines are equally far away.
void digoreDetail::march() {
  close();
  // Fixed points stand in for the places of city and mine, so the length of the way is the same
  // for each. The mine itself is told by its group and index.
  openExpedition({.status = TROOP_STATE_DIGORE,
                  .ori = {0, 0},
                  .tag = {0, 50},
                  .soldiers = soldierState().soldierData,
                  .ore = Value::table({{"groupId", mine_["id"]}, {"index", mine_["index"]}})});
}

// ---------------------------------------------------------------- who digs there

void digoreDetail::showDiggers() { rows_.setRecords(diggers_.empty() ? std::vector<Digger>(1) : diggers_); }

void digoreDetail::fill(Row& row, const Digger& digger) {
  const Value& c = digger.c;
  if (!c) return;
  const std::string alliance = c["famliy"].toText();
  // With an alliance ABC this reads as server, space, [ABC] and then the name; without one the
  // brackets are left out.
  const std::string name =
      c["server"].toText() + " " + (alliance.empty() ? "" : "[" + alliance + "]") + c["name"].toText();
  row.setText("nameTxt", row.index == 0 ? formatText("withCaptain"_text, name) : name);
  // Red for enemies; otherwise the whole list is green if the player is captain and blue if not.
  row.widget("nameTxt").setColor(Color::hex(state() == hostile ? "ff6a5a"
                                            : isCaptain()      ? "67ff02"
                                                               : "8fd0ff"));
  // The captain can hand over to anyone but the first row, which is the captain's own.
  row.widget("turnoverCaptain").setVisible(row.index > 0 && isCaptain());
  // The row's index is also the place in diggers_, since the rows are set from that list in its
  // order.
  row.onClick("turnoverCaptain", own([this, place = size_t(row.index),
                                      &button = row.widget("turnoverCaptain")] { handOver(place, button); }));

  const auto number = [](const Value& n) { return me::formatThousands(n.toNumber()); };
  constexpr GoodsId ores[] = {WOOD, FOOD, STONE, GOLD};
  // "resource" counts from 1, so 3 gives STONE; values outside 1 to 4 take the nearest. The this->
  // is needed because the parameter hides the method row().
  row.widget<Image>("iconItem")
      .setPicture(resourceIconById(ores[std::clamp<int64_t>(this->row()["resource"].toInt(), 1, 4) - 1]));
  row.setText("capacityTxt", formatText("loadOfMost"_text, number(c["carray"]), number(c["totalCarray"])));
  row.setText("armyNums", formatText("soldiersAre"_text, number(c["soliderNum"])));
  row.setText("goldNum", number(c["data"]));
  row.setText("stoneNum", number(c["itemNum"]));
  const int64_t evil = c["evil"].toInt(), reduced = c["evilReduc"].toInt();
  row.widget("evil").setVisible(evil > 0);
  row.setText("evilTxt", reduced > 0 ? formatText("withLoss"_text, evil, reduced) : std::to_string(evil));

  // Must agree with the size given to the table, which is why both come from sizeOf.
  row.node().setSize(sizeOf(digger));
  row.widget("openBtn").setVisible(state() != hostile);
  row.widget("openBtn").setRotation(isOpen(digger) ? 90 : 0);
  row.widget("armyPanel").setVisible(isOpen(digger));
  if (isOpen(digger)) fillArmy(row, c);
}

/// The warship first.
void digoreDetail::fillArmy(Row& row, const Value& digger) {
  const auto add = [&](const std::string& picture, const std::string& name, const std::string& count) {
    Node& cell = row.widget("armyPanel").inner().add(cloneOf("armyCell"));
    widgetBelow<Image>(cell, "army_icon").setPicture(picture);
    widgetBelow<Text>(cell, "army_name").setText(name);
    widgetBelow<Text>(cell, "army_num").setText(count);
  };
  // A ship or a kind of soldier without a configuration row is left out of the panel. The ship has
  // no count.
  if (const Value& ship = cfgStore().row(CfgType::SHIP_DATA, digger["shipId"]))
    add(warshipPicture(ship["icon"]), ship["name"].toText(), "");
  for (const Value& kind : digger["list"].items())
    if (const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, kind["n"]))
      add(cfgRowIcon(soldier), soldier["name"].toText(), me::formatThousands(kind["v"].toNumber()));
}

// A tap on the empty row starts an expedition. On a digger it opens the soldiers, or closes them
// if they were open, so one row at most is open; the reload is needed because heights change.
void digoreDetail::open(const Digger& digger) {
  if (!digger.c) return march();
  if (state() == hostile) return;
  open_ = open_ == digger.id() ? 0 : digger.id();
  rows_.reload();
}

void digoreDetail::handOver(size_t place, Node& button) {
  request(build::ACTIVITY_DIGORE_TURNOVER_CAPTAIN(mine_["id"], mine_["index"], int64_t(place)),
          own([this](const Value& c) {
            // The server names the new captain's place. The cast turns a negative number into a
            // huge one, so the one comparison rejects it too.
            const auto next = size_t(c["leaderIndex"].toInt());
            if (next >= diggers_.size()) return;
            // With A, B, C and place 2 this gives C, B, A. The player is then no longer first, so
            // redrawing takes the handover buttons away.
            std::swap(diggers_[0], diggers_[next]);
            showDiggers();
          }),
          {.button = button});
}

}  // namespace

void openMine(int64_t category, int64_t index) {
  winMgr::openOnce<digoreDetail>([=](digoreDetail& window) { window.setMine(category, index); });
}
