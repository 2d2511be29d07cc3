/*
 * Shows the bag as a grid with tabs, with details of the chosen item and buttons to use it, break
 * it or read more. rebuildList fills the grid from itemState() and keeps an item chosen; select
 * and showDetails keep the details in step with the grid. A use is noted in use_, and the bag
 * messages that follow let showGain work out what it brought. The chosen uid is saved on leaving
 * and restored on opening.
 */
#include <optional>

#include "common/Client.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/fillScroll.h"
#include "common/blocks/itemTips.h"
#include "common/blocks/rewards.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TableView.h"
#include "items/use.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "protocol/Message.h"
#include "tables/goods.h"

namespace {

/// All that the player owns, and what can be done with it.
class backpackView final : public View {
 public:
  using View::View;
  /// Chooses an item that a task asks for.
  void pointAt(int64_t itemId);

 private:
  void init() override;
  void onExit() override;

  void rebuildList();
  void select(const OwnItem& item);
  void showDetails();
  void use();
  /// What the last use has brought. `changed`: of the bag; nothing if it is gone.
  void showGain(const Value& changed);

  // Tab 0 is the whole bag, and tabs 1 to 4 match packType. The list is rebuilt first, so front()
  // belongs to the new page; it exists even on an empty page, as rebuildList pads with free
  // places.
  TabBar tabs_{*this, {"Button_all", "Button_res", "Button_plus", "Button_box", "Button_other"}, [this](int) {
                 rebuildList();
                 select(items_.records().front());
                 items_.table().scrollToRow(0);
               }};
  GridList<OwnItem> items_{*this,
                           "items",
                           "slot",
                           [](Row& slot, const OwnItem& item) { fillSlot(slot, item); },
                           {.tap =
                                [this](Row&, const OwnItem& item) {
                                  // Free places hold a null item, and a tap on one changes
                                  // nothing.
                                  if (item) select(item);
                                },
                            .key = [](const OwnItem& item) { return item ? Value(item->uid) : Value(); }}};
  static void fillSlot(Row& slot, const OwnItem& item);
  ItemCell& chosen_ = viewOn<ItemCell>(widget("chosen"));

  struct Use {
    OwnItem item;
    int64_t count;
  };
  // Set once the count of a use is known. Opening the break window clears it, and so does the
  // popup for a pack; otherwise it stays until the next use.
  std::optional<Use> use_;  // the last one whose gain is shown
};

constexpr const char* lastChosen = "backpackItem";  // of the player, by uid

/// Of a page of the bag, or of all with 0. What can be used comes first.
std::vector<OwnItem> itemsOf(int64_t page) {
  std::vector<OwnItem> items;
  for (const auto& [uid, item] : itemState().pkg)
    if (page == 0 || item->getDef()["packType"].toInt() == page) items.push_back(item);
  // isUse is negated to sort high values first: a usable item with id 30 has the key (-1, 30) and
  // comes before an unusable one with id 5, key (0, 5).
  std::ranges::stable_sort(items, {}, [](const OwnItem& item) {
    return std::pair(-item->getDef()["isUse"].toInt(), item->defId);
  });
  return items;
}

void showReward(int64_t defId, int64_t count) {
  showRewardPopup(Value::list({Value::table({{"defId", defId}, {"itemNum", count}})}));
}

}  // namespace

void openBackpack() { winMgr::openOnce<backpackView>(); }
void openBackpackAt(int64_t itemId) { winMgr::openOnce<backpackView>().pointAt(itemId); }

void backpackView::init() {
  closeOn({"Button_cancel"});
  onClick("Button_user", [this] { use(); });
  onClick("Button_Break", [this] {
    // Breaking changes the bag too. With an old use still noted, showGain would take the parts for
    // the gain of that use.
    use_.reset();
    openBreak(items_.selection());
  });
  onClick("moreBtn", [this] {
    const OwnItem item = items_.selection();
    showItemTip(item->defId, item->count);
  });
  // Additions and changes carry the item they are about; a removal passes an empty value, which
  // showGain needs for packs that were used up.
  onMessage({MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE},
            [this](const Value& c) { showGain(c["iteminfo"]); });
  onMessage(MsgType::ROLE_BACKPACK_ITEM_REMOVE, [this] { showGain({}); });
  onMessage(MsgType::ROLE_BACKPACK_USE, [](const Value& c) {
    Value gained = Value::list();
    for (const Value& pair : c["items"].items())
      gained.push(Value::table({{"defId", pair[0]}, {"itemNum", pair[1]}}));
    showRewardPopup(gained);
  });
  tabs_.select(0);
  shows([this] { rebuildList(); });
  // The saved item may be gone by now, and then the first place is chosen.
  const auto last = itemState().pkg[client().settings.getPlayerInt(lastChosen)];
  select(last ? last : items_.records().front());
  if (last) items_.table().scrollToRow(items_.selected());
}

void backpackView::onExit() {
  // With nothing chosen, the uid saved earlier is kept.
  if (const OwnItem item = items_.selection()) client().settings.setPlayerInt(lastChosen, item->uid);
}

void backpackView::pointAt(int64_t itemId) {
  const auto& items = items_.records();
  // Only the page on show is searched. Its free places are null, hence the check before defId is
  // read.
  const auto item =
      std::ranges::find_if(items, [&](const OwnItem& one) { return one && one->defId == itemId; });
  if (item == items.end()) return showTip("itemNoLongerYours"_text);
  select(*item);
  items_.table().scrollToRow(items_.selected());
}

// ---------------------------------------------------------------- the bag

void backpackView::rebuildList() {
  constexpr size_t columns = 4, least = 16;
  // Read before the records are replaced. If place 5 was chosen, its item is gone and 4 items are
  // left, the clamp below picks place 3, the last one filled.
  const int before = items_.selected();
  std::vector<OwnItem> items = itemsOf(tabs_.selected());
  // Taken before the padding, so that it points to a real item; it is -1 on an empty page, where
  // the clamp falls back to place 0.
  const int last = int(items.size()) - 1;
  // Rounds up to full rows with at least 16 places: 5 items give 16, and 17 give 20.
  items.resize(std::max(least, (items.size() + columns - 1) / columns * columns));  // free places
  items_.setRecords(std::move(items));
  // What follows takes the place of an item that is gone; the first one that comes is chosen.
  if (items_.selected() < 0) select(items_.records()[size_t(std::clamp(before, 0, std::max(last, 0)))]);
  // Needed even if the choice has not moved, because the item's count may have.
  showDetails();
}

void backpackView::select(const OwnItem& item) {
  // A free place has the same empty key as in items_, which stands for no choice and makes
  // showDetails hide the details.
  items_.select(item ? Value(item->uid) : Value());
  showDetails();
}

void backpackView::fillSlot(Row& slot, const OwnItem& item) {
  slot.widget("selected").setVisible(slot.selected);
  auto& cell = viewOn<ItemCell>(slot.widget("item"));
  if (item)
    cell.setItem(item->defId, item->count);
  else
    cell.clear();
}

void backpackView::showDetails() {
  const OwnItem item = items_.selection();
  widget("details").setVisible(item != nullptr);
  widget("nothing").setVisible(!item);
  if (!item) return;
  const Value& row = item->getDef();
  setText("article_name", row["name"].toText());
  fillScrollText(widget<ScrollView>("article_Introduction_panel"), row["describe"].toText(), 20);
  chosen_.setItem(item->defId, item->count);
  widget("Button_user").setVisible(row["isUse"].toInt() != 0);
  widget("Button_Break").setVisible(row["isBreak"].toInt() == 1);
  widget("moreBtn").setVisible(row["showtype"].toInt() != 0);
}

// ---------------------------------------------------------------- using

void backpackView::use() {
  widget("Button_user").lockClicks(0.5);  // a second tap would use one that may be gone by then
  const OwnItem item = items_.selection();
  // The use is noted with the item as it was before, because showGain compares that count with the
  // one in the bag afterwards.
  useItem(item, own([this, item](int64_t count) { use_ = {item, count}; }));
}

void backpackView::showGain(const Value& changed) {
  // The bag also changes for other reasons; without a noted use nothing is shown.
  if (!use_) return;
  const Value& row = use_->item->getDef();
  switch (row["useType"].toInt()) {
    case USE_CHOICE:
    case USE_QUIET:
      return;
    case USE_PACK:
      // With 5 packs before, a bag that still holds 5 or more means no pack has been opened, and
      // the use stays noted. With 3 left, or none, the contents are shown.
      if (const OwnItem left = findItem(use_->item->uid); left && left->count >= use_->item->count)
        return;  // not opened yet: the server may have refused
      // Takes the count and clears use_ in one step, so that further messages about the bag do not
      // show the same contents again.
      return showRewardPopup(packContents(row, std::exchange(use_, {})->count));
  }
  if (!changed) return;
  // Just a growing item counts as a gain, so the drop in the used item's own count shows nothing.
  // use_ is kept here, as one use may bring several items, each with its own message.
  if (const OwnItem item = findItem(changed["uid"].toInt()); item && item->incremental > 0)
    showReward(item->defId, item->incremental);
}
