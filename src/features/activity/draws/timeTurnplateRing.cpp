/*
 * Runs a lottery on a ring of fourteen slots, with a second window for its history. `play` finds
 * the slot of the drawn prize and starts `hop`, which moves the light one slot, then schedules
 * itself with one fewer to go. The waits grow near the end, and `finish` follows once the light
 * has rested on the prize. `lit_` carries the light's place from one draw to the next.
 */
#include "activity/activity.h"
#include "activity/draws/DrawPanel.h"
#include "activity/draws/DrawRecords.h"
#include "activity/draws/ringTurn.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/countdown.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/itemQueries.h"
#include "model/state/activities.h"
#include "model/text.h"
#include "tables/goods.h"

namespace {

/// What was drawn in a lottery, by whom.
class turnPlateHistoryLayer final : public View {
 public:
  using View::View;
  void setData(int64_t activityId) {
    shows([this, activityId] {
      if (const auto draws = activityState().getActivity<sentActivityData>(activityId))
        records_.show(draws->content["history"]);
    });
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }

  DrawRecords records_{*this};
};

/// A lottery whose prizes lie in a ring. A light runs around and stops at the drawn one.
class timeTurnplateRing final : public DrawPanel {
 public:
  using DrawPanel::DrawPanel;

 private:
  void init() override;
  void refresh() override;
  void play(int64_t prizeId) override;
  void hop(int left, int slowing);
  void light(int slot);

  // The slot where the light stands, and from which the next draw starts.
  int lit_ = 0;
  std::vector<ItemCell*> slots_;
};

void timeTurnplateRing::init() {
  DrawPanel::init();
  for (int i = 0; i < ringSlots; ++i) {
    const auto [column, row] = ringPlace(i);
    Node& slot = widget("Node_roll").add(cloneOf("Button_item"));
    constexpr double pitch = 95;
    // Rows count from the top but heights from the bottom, hence the subtraction. Slot 0 lies at
    // (47.5, 332.5) and slot 5, in column 4 and row 1, at (427.5, 237.5).
    slot.setPosition({(column + 0.5) * pitch, (3.5 - row) * pitch});
    slot.tag = i;
    slots_.push_back(&viewOn<ItemCell>(slot, ItemCell::Widgets{.tip = "tip"}));
    slots_.back()->widget("img_select").setVisible(false);
  }
  onClick("Text_record", [id = activityId] {
    winMgr::openOnce<turnPlateHistoryLayer>([id](turnPlateHistoryLayer& window) { window.setData(id); });
  });
  onClick("diamondAdd", openGemExchange);
  onClick("paygemAdd", [] {
    closeActivities();
    openOffers(ACTIVITY_ID_RECHARGE_GEM);
  });
}

void timeTurnplateRing::refresh() {
  DrawPanel::refresh();
  // While a draw plays, the slots keep their prizes, so the light does not stop at something else.
  for (size_t i = 0; i < slots_.size() && !plays(); ++i) {
    const Value &prize = content()["items"][i], &item = prize["item"];
    slots_[i]->widget("rare").setVisible(prize["ext"].toBool());
    item ? slots_[i]->setItem(item[0].toInt(), item[1].toInt()) : slots_[i]->clear();
  }
  const PlayerData& u = user();
  setText("diamond", me::formatThousands(u.diamond));
  setText("paygem", me::formatThousands(u.paygem));
  widget<Image>("item2").setPicture(itemIcon(ITEM_DRAW_TICKET));
  setText("searchItemNums2", me::formatThousands(getItemCount(ITEM_DRAW_TICKET)));
  if (content().has("countdown"))
    showTimeLeft(content()["open"].toBool(true) ? until("countdown", 1) : Deadline(0.0));
}

void timeTurnplateRing::light(int slot) {
  // Switching off comes before switching on, so that a call with the slot already lit leaves it
  // lit, as `play` needs.
  slots_[size_t(lit_)]->widget("img_select").setVisible(false);
  slots_[size_t(slot)]->widget("img_select").setVisible(true);
  lit_ = slot;
}

void timeTurnplateRing::play(int64_t prizeId) {
  for (int i = 0; i < ringSlots; ++i)
    if (content()["items"][i]["id"].toInt() == prizeId) {
      light(lit_);
      // The hops must end at slot i. From 4 to 9 they are 10 + 14 + 9 = 33, and 4 + 33 = 37 is
      // slot 9 again after two rounds. From 0 to 3 another round is added, which makes 45.
      return hop(ringHops(lit_, i), int(me::randomInt(5)) + 2);
    }
  // A prize that lies in no slot ends the draw without any light.
  finish();
}

void timeTurnplateRing::hop(int left, int slowing) {
  // With `slowing` at 3, the light waits 0.05 seconds while four or more hops are left, then 0.15,
  // 0.25 and 0.35. At 0 left it waits 0.45 and one more second before the draw finishes.
  after(ringWait(left, slowing), [this, left, slowing] {
    if (left == 0) return void(after(1, [this] { finish(); }));
    light((lit_ + 1) % ringSlots);
    hop(left - 1, slowing);
  });
}

const Activities<timeTurnplateRing> turnplateRing{ACTIVITY_ID_TIME_TURNPLATE_YB_NEW,
                                                  ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW};

}  // namespace
