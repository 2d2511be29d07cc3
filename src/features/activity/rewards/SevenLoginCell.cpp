/*
 * Shows the days of a login reward in a grid, where a ready day can be claimed by a tap on it or
 * by the common button. refresh() turns the content into Day records and hands them to the grid if
 * they differ from those it has. showButton() works from the grid's records, so it must run after
 * that; when its countdown ends, refresh() runs again.
 */
#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "ship/ship.h"

namespace {

/// The warship that an item stands for; 0 for any other item.
int64_t warshipOf(int64_t itemId) {
  // Items 631, 632 and 633 give the warships 1, 2 and 3; 630 and 634 fall outside and give 0.
  constexpr int64_t beforeFirst = 630, kinds = 3;
  const int64_t type = itemId - beforeFirst;
  return type >= 1 && type <= kinds ? type : 0;
}

struct Day {
  int number;
  ClaimState state;
  Value reward;
  /// The warship that it brings; 0: other things.
  int64_t warship() const { return number == 7 ? warshipOf(reward[0][0].toInt()) : 0; }
  // refresh() compares whole lists with this, so whatever a cell shows must be a field here, or a
  // change of it would go unnoticed.
  bool operator==(const Day&) const = default;
};

/// A reward for each of seven days, at the end perhaps a warship. One button claims what is due.
class SevenLoginCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("btn_get", [this] { send(claim(), "btn_get"); });
  }
  void refresh() override;
  void fill(Row& cell, const Day& day);
  void showButton();

  // The seventh day has a cell kind of its own, as it may hold a ship instead of a row of items.
  GridList<Day> days_{
      *this,
      "days",
      "day",
      [this](Row& cell, const Day& day) { fill(cell, day); },
      {.kind = [](const Day& day) { return std::string(day.number == 7 ? "lastDay" : "day"); }}};
};

void SevenLoginCell::refresh() {
  std::vector<Day> days;
  // The number is the place after sorting, not the id itself, so the ids may start anywhere or
  // have gaps.
  for (const Value& entry : sortedBy("id", content()["items"]))
    days.push_back({int(days.size()) + 1, claimState(entry["status"]), entry["reward"]});
  if (days != days_.records()) days_.setRecords(std::move(days));  // the ship moves on
  showButton();
}

void SevenLoginCell::fill(Row& cell, const Day& day) {
  cell.setText("text_day", formatText("dayNumber"_text, day.number));
  cell.widget("node_got").setVisible(day.state == ClaimState::claimed);
  cell.widget("ready").setVisible(day.state == ClaimState::ready);
  // Other rewards end here with a plain row, whose items react to a tap only while the day is
  // ready.
  if (!day.warship())
    return RewardRow(cell, "listView",
                     {.scale = 0.5,
                      .perRow = day.number == 7 ? 0 : 2,
                      .pitch = {76, 74},
                      .centred = true,
                      .each =
                          [&](ItemCell& item, int64_t) {
                            if (day.state == ClaimState::ready)
                              item.onClick("Button_bg", [this] { request(claim()); });
                          }})
        .show(day.reward);
  auto& ship = cell.widget("layout_ship").make<AnimNode>(fmt::format("anim_zhanjian_0{}", day.warship()));
  ship.setPins({});
  ship.setScale(0.6);
  ship.play("animation2");
  // The day is captured by value, because a tap comes long after the reference has ended. It
  // claims a ready day and otherwise shows the warship.
  cell.onClick("layout_ship", [this, day] {
    day.state == ClaimState::ready ? request(claim()) : showWarship(day.warship());
  });
}

void SevenLoginCell::showButton() {
  const auto any = [this](ClaimState state) {
    return std::ranges::count(days_.records(), state, &Day::state) > 0;
  };
  // Over means that no day is ready or locked, which also holds for an empty list.
  const bool isReady = any(ClaimState::ready), isOver = !isReady && !any(ClaimState::locked);
  const Deadline next = until("countdown");
  keepRedPoint(isReady);
  auto& button = widget<Button>("btn_get");
  button.setTitle(isOver ? "claimed"_text : "claim"_text);
  // Enabled for a ready day, and also when days are still locked but the countdown has run out,
  // even if the records have not changed yet.
  me::setBtnEnabled(button, isReady || (!isOver && next.left() <= 0));
  widget("node_time").setVisible(!isReady && !isOver && next.left() > 0);
  // The refresh at the end finds no time left, and that alone hides the time and enables the
  // button.
  countDown(widget<Text>("text_time"), next,
            {.text = me::formatActTimeLeft, .onEnd = own([this] { refresh(); })});
}

const Activities<SevenLoginCell> sevenLogin{ACTIVITY_ID_SEVEN_LOGIN};

}  // namespace
