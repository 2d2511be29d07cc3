/*
 * Holds three windows around a maze floor: the choice of the way on or back, the boxes for floors
 * reached, and the news of a win from the pool. The choice asks the server what a floor holds,
 * draws it for the selected map, and sends one of three orders before it closes. The box window
 * keeps the list it was given and updates it as claims are answered. The pool window only shows
 * what it is told.
 */
#include "activity/modes/maze.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/rewards.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/effects.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "troops/troops.h"

namespace {

// ---------------------------------------------------------------- the way on

struct Map {
  int64_t item;
  const char *icon, *count, *now, *next;  // the last two: what floors hold with it
};
// The order matters: the index is also the tab in maps_ and the number sent with the orders, so 0
// is the normal map and 1 the senior one.
constexpr Map maps[] = {{338, "normal_icon", "normal_num", "curReward", "nextReward"},
                        {339, "senior_icon", "senior_num", "curHighReward", "nextHighReward"}};

/// Which map the player takes to the next floor, or to another one of the same height.
class mazeGoLayer final : public View {
 public:
  using View::View;
  void setFloors(int64_t wanted, int64_t floor);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void refresh();
  void go(const Message& order) {
    sendCommand(order);
    close();
  }

  Value view_;  // the content of MAZE_FLOOR_AWARD_VIEW
  TabBar maps_{*this, {"btn_normal", "btn_senior"}, [this](int) { refresh(); }};
};

void mazeGoLayer::setFloors(int64_t wanted, int64_t floor) {
  // All three orders read the selected tab on the tap, so they follow a later change of the map.
  // The floor is fixed when the window is filled: from floor 7, nextBtn asks for 8 and swapBtn for
  // another 7.
  onClick("nextBtn", [this, floor] { go(build::MAZE_SWAP_FLOOR(floor + 1, maps_.selected())); });
  onClick("swapBtn", [this, floor] { go(build::MAZE_SWAP_FLOOR(floor, maps_.selected())); });
  onClick("swapLastBtn", [this] { go(build::MAZE_SWAP_LAST_FLOOR(maps_.selected())); });
  // The comparison gives the tab: 1 if the player has a senior map, else 0. This may draw the
  // window before view_ is filled, so refresh has to cope with an empty view.
  maps_.select(getItemCount(maps[1].item) > 0);
  // This handler only stores the answer; the drawing is left to the one registered after it.
  shows(build::MAZE_FLOOR_AWARD_VIEW(wanted), [this](const Value& view) { view_ = view; });
  shows([this] { refresh(); });
}

/// The finest first.
Value byQuality(const Value& rewards) {
  std::vector<Value> sorted = rewards.toVector();
  std::ranges::sort(sorted, {}, [](const Value& item) {
    // Quality is negated to sort from high to low, and equal qualities go by ascending id. Ids 20,
    // 7 and 10 with qualities 3, 5 and 3 come out as 7, 10, 20.
    return std::pair(-cfgStore().row(CfgType::ETC, item[0])["quality"].toInt(), item[0].toInt());
  });
  return Value::list(std::move(sorted));
}

void mazeGoLayer::refresh() {
  for (const Map& map : maps) {
    widget<Image>(map.icon).setPicture(itemIcon(map.item));
    setText(map.count, me::formatThousands(getItemCount(map.item)));
  }
  setText("Text_tili", me::formatThousands(user().currentPower) + "/" +
                           me::formatThousands(view_["levelPower"].toNumber()));
  // The server decides whether this is the way back. The two sets of widgets exclude each other,
  // so the way back hides what lies on the next floor and both orders that lead on.
  const bool isBack = view_["preLast"].toBool();
  for (const char* part : {"next", "nextBtn", "swapBtn"}) widget(part).setVisible(!isBack);
  for (const char* part : {"Text_tips", "swapLastBtn"}) widget(part).setVisible(isBack);

  const Map& map = maps[maps_.selected()];
  const Value& next = view_[map.next];
  const bool hasMap = getItemCount(map.item) > 0;
  me::setBtnEnabled(widget("swapBtn"), hasMap);
  // Going on needs a map of the selected kind and a next floor that holds something for it;
  // swapping needs only the map.
  me::setBtnEnabled(widget("nextBtn"), hasMap && next);
  RewardRow(*this, "ListView_1", {.scale = 0.6}).show(byQuality(view_[map.now]));
  RewardRow(*this, "ListView_2", {.scale = 0.6}).show(byQuality(next));
}

// ---------------------------------------------------------------- boxes

class mazeStageRewardLayer final : public View {
 public:
  using View::View;
  void setData(const Value& boxes) {
    // Kept without copy(), in line with the header's promise that the list passed in learns which
    // boxes are taken.
    boxes_ = boxes;
    cells_.setRecords(boxes.toVector());
    fitToRows(widget("bg"), cells_.table(), {700, 520}, 700);
  }

 private:
  // The order gives the numbers used by the server's "s" field: 0 locked, 1 taken, 2 ready.
  enum State : int64_t { locked, taken, ready };
  void init() override {
    closeOn({"btn_close", "fixLayout"});
    onMessage(MsgType::MAZE_FLOOR_GET_BOX, [this](const Value& c) {
      showRewardPopup(rewardList({c["item"]}));
      for (Value box : boxes_.items())
        if (box["l"].toInt() == c["l"].toInt()) box.set("s", c["s"]);
      // Needed for more than the look: the tap handlers hold the state from when their cell was
      // filled, so without this a taken box would still send a claim.
      cells_.reload();
    });
  }
  static void fill(Row& row, const Value& box) {
    const int64_t state = box["s"].toInt(), floor = box["l"].toInt();
    row.setText("Text_floor", formatPercent("floor"_text, floor));
    row.widget("light").setVisible(state == ready);
    row.widget("img_tag").setVisible(state == taken);
    // A box that is ready gets claimed, while a locked or taken one only shows what is in it.
    row.onClick("icon", [state, floor, items = box["item"]] {
      if (state == ready) return request(build::MAZE_FLOOR_GET_BOX(floor));
      openAwards(items, "treasures"_text);
    });
  }

  Value boxes_;
  GridList<Value> cells_{*this, "panel_list", "panel_cell", fill, {.empty = "nothingHereYet"_text}};
};

// ---------------------------------------------------------------- the pool

class mazeWinwardLayer final : public View {
 public:
  using View::View;
  void setData(const Value& win) {
    closeOn({"btn_ok", "fixLayout"});
    widget<Image>("img_diamond").setPicture(itemIcon(win["poolType"].toInt()));
    setText("txt_diamond", "x" + me::formatThousands(win["num"].toNumber()));
    // Without a row for this prize, the text of the layout stays as it is.
    if (const Value& prize = cfgStore().row(CfgType::MAZE_POOL, win["winDefName"]))
      setText("msg", formatText("wonFromMazePool"_text, prize["name"]));
  }
};

}  // namespace

void openFloorChoice(int64_t wanted, int64_t floor) {
  winMgr::openOnce<mazeGoLayer>([=](mazeGoLayer& window) { window.setFloors(wanted, floor); });
}
void openFloorBoxes(const Value& boxes) {
  winMgr::openOnce<mazeStageRewardLayer>([&](mazeStageRewardLayer& window) { window.setData(boxes); });
}
void openPoolWin(const Value& win) {
  // Placed one step above the effects, so that they do not cover the win.
  winMgr::openOnce<mazeWinwardLayer>([&](mazeWinwardLayer& window) { window.setData(win); },
                                     {.z = me::Z_EFFECT + 1});
}
