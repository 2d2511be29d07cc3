/*
 * Shows the stock of one resource per tab, how much of it raiders could take, and the items that
 * bring more. It works in two ways: with needs it offers a quick use that covers what is missing,
 * without them a button that uses all items of the kind. open() sets the needs before it selects
 * the tab, because every refresh reads them. The selected tab decides what kind(), stock(), need()
 * and items() answer, so nothing about the current resource is stored apart from it.
 */
#include "common/MessageBox.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "items/goodsCard.h"
#include "items/items.h"
#include "items/quickUseDialog.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/storedResources.h"

namespace {

/// How much of a resource there is, how safe it is, and the items that bring more. For something that costs
/// more than there is, they can be used at once.
class recourceView final : public View {
 public:
  using View::View;
  /// Without needs, all items of a kind can be used together.
  void setNeeds(const Value& needs, const ResourceTarget& target);
  void selectResType(std::string_view kind);

 private:
  void init() override;
  // The tab number is an index here, and selectResType takes it from a position in resources. Both
  // tables and the four button names must therefore keep the same order.
  const StoredResource& kind() const { return storedResources[size_t(tabs_.selected())]; }
  std::string kindName() const { return kind().text; }
  int64_t stock() const { return getItemCount(kind().id); }
  int64_t need() const { return needs_[kind().name].toInt(); }
  /// Those that fill the vaults first.
  UseTypeItems items() const;
  UsedItems chosen() const;

  void refresh();
  void showStock();
  void showQuickUse(const UseTypeItems& items);
  void useForNeed();
  QuickUse quickUse();
  void useAll();

  Value needs_;
  ResourceTarget target_;
  // This stands before tabs_, whose callback uses it: members are constructed in the order of
  // their declaration.
  WareList wares_{*this, "ScrollView_cell"};
  TabBar tabs_{*this, {"Button_food", "Button_wood", "Button_stone", "Button_gold"}, [this](int) {
                 refresh();
                 wares_.toTop();
               }};
};

void recourceView::init() {
  closeOn({"close", "fixLayout"});
  explain(*this, "Button_Cell_Tips", "whatRaidersCanTake"_text);
  onClick("fastBtn", [this] { useForNeed(); });
  onClick("btn_use_all", [this] { useAll(); });
}

// Only stores the values; they become visible with the next refresh.
void recourceView::setNeeds(const Value& needs, const ResourceTarget& target) {
  needs_ = needs;
  target_ = target;
}

// A kind that isn't in resources opens the first tab.
void recourceView::selectResType(std::string_view kind) {
  const auto known = std::ranges::find(resources, kind, &Resource::name);
  tabs_.select(known == resources.end() ? 0 : int(known - resources.begin()));
  shows([this] { refresh(); });
}

// Joins the two use types of the kind, bag items and shop wares each in their own list. The two
// types must differ, or each item would appear twice and useAll would order it twice.
UseTypeItems recourceView::items() const {
  UseTypeItems items = getUseTypeItems(kind().safeUseType), others = getUseTypeItems(kind().useType);
  items.etc.insert(items.etc.end(), others.etc.begin(), others.etc.end());
  items.shop.insert(items.shop.end(), others.shop.begin(), others.shop.end());
  return items;
}

// Leaves the used number unset: whoever calls this decides how much of each stack to take.
static UsedItems stacksOf(const Items& items) {
  UsedItems stacks;
  for (const auto& item : items)
    stacks.push_back({.uid = item->uid,
                      .defId = item->defId,
                      .effect = item->getDef()["useEffect"].toNumber(),
                      .count = item->count});
  return stacks;
}

// Asks for what is missing, not for the whole need: with 5000 needed and 3200 in stock,
// chooseItems is given 1800. Shop wares are left out, as the player doesn't own them yet.
UsedItems recourceView::chosen() const {
  constexpr double margin = 500;
  return chooseItems(stacksOf(items().etc), double(need() - stock()), margin);
}

// ---------------------------------------------------------------- what it shows

void recourceView::refresh() {
  const UseTypeItems items = this->items();
  wares_.show(items.etc, items.shop);
  showStock();
  showQuickUse(items);
}

void recourceView::showStock() {
  for (const Resource& one : resources) {
    const int64_t owned = getItemCount(one.id);
    auto& number = widget<Text>("Text_" + std::string(one.name) + "Num");
    number.setText(me::formatShortNumber(owned));
    // All four resources are compared with their needs, not just the one of the selected tab, so
    // each shortage shows at once.
    number.setColor(owned < needs_[one.name].toInt() ? Color{255, 104, 92} : COLOR_WHITE);
  }
  // Raiders find what is in neither the vaults nor the stores.
  const int64_t vault = user().*kind().safe, room = user().*kind().limit;
  // Stock fills the vault first, then the room in the stores, and the rest is at risk. With stock
  // 1000, vault 300 and room 500, stored is 500 and 200 are at risk; with stock 200 both are 0.
  // The inner max keeps the upper bound from falling below 0, for which std::clamp is undefined.
  const int64_t stored = std::clamp<int64_t>(stock() - vault, 0, std::max<int64_t>(room, 0));
  const struct {
    const char* widget;
    TextId caption;
    std::string value;
  } parts[] = {
      {"stock", "plainValue"_text, me::formatShortNumber(stock())},
      {"safe", "vaultsHold"_text, me::formatShortNumber(vault)},
      {"pro", "protected"_text, me::formatShortNumber(stored) + "/" + me::formatShortNumber(room)},
      {"nosafe", "atRisk"_text, me::formatShortNumber(std::max<int64_t>(0, stock() - vault - stored))}};
  for (const auto& part : parts) {
    setText("Text_res_" + std::string(part.widget) + "_font", formatText(part.caption, kindName()));
    setText("Text_res_" + std::string(part.widget), part.value);
  }
}

void recourceView::showQuickUse(const UseTypeItems& items) {
  // Use-all needs a window without needs and at least one item in the bag. If there are needs but
  // none of this kind, neither this button nor quickNode shows.
  widget("node_use_all").setVisible(!needs_ && !items.etc.empty());
  widget("quickNode").setVisible(need() > 0);
  if (need() <= 0) return;
  UsedItems all = stacksOf(items.etc);
  // The whole count is marked as used, so that effectOf tells what the entire bag would bring.
  for (UsedItem& item : all) item.used = item.count;
  const bool isMissing = stock() <= need();
  const double brings = effectOf(chosen());
  // With 1800 missing, items that bring 2000 are enough and items that bring 1500 are not; the
  // text and its color follow from that.
  const bool isEnough = double(need() - stock()) <= brings;
  setText("txt1", formatPercent("inYourBag"_text, kindName(), me::formatShortNumber(effectOf(all))));
  setText("txt2", formatText("kindLabel"_text, kindName()));
  setText("txt3", me::formatShortNumber(stock()));
  setText("txt4", "/ " + me::formatShortNumber(need()));
  widget("txt3").setColor(isMissing ? Color{255, 104, 92} : COLOR_BEIGE);
  setText("txt6", formatText(isEnough ? "itemsBringEnough"_text : "itemsBringOnly"_text,
                             me::formatShortNumber(brings), kindName()));
  widget("txt6").setColor(isEnough ? COLOR_BEIGE : Color{255, 104, 92});
  for (const char* name : {"txt6", "fastBtn"}) widget(name).setVisible(isMissing);
}

// ---------------------------------------------------------------- using items

void recourceView::useForNeed() {
  // Only items in the bag count here; shop wares alone lead to the tip.
  if (items().etc.empty()) return showTip(formatText("noItemsThatHold"_text, kindName()));
  askQuickUse(own([this] { return quickUse(); }));
}

// Worked out anew at each call, since the stock may change while the dialog is open. An empty
// result means that nothing is missing, and it makes the dialog close at its next refresh.
QuickUse recourceView::quickUse() {
  const double missing = double(need() - stock());
  if (missing <= 0) return {};
  const UsedItems items = chosen();
  const double brings = effectOf(items);
  const bool isEnough = missing <= brings;
  return {.items = items,
          .sum = formatText("itemsBring"_text, me::formatThousands(brings), kindName()),
          .verdict = isEnough ? "thatIsEnough"_text : "notEnoughYet"_text,
          .isEnough = isEnough,
          .order = own([this, isEnough](const Value& items, Owned<void()> done) {
            // Closing waits for the server's reply. The dialog goes first through done; this
            // window follows only if the items covered the need when the order was put together,
            // and otherwise stays open for other ways to get more.
            request(build::ROLE_BACKPACK_QUICK_ITEM_USE(items, target_.type, target_.id),
                    own([this, isEnough, done](const Value&) {
                      done();
                      if (isEnough) close();
                    }));
          })};
}

void recourceView::useAll() {
  double all = 0, safe = 0;
  Value items = Value::list();
  const UseTypeItems owned = this->items();
  for (const auto& item : owned.etc) {
    const double brings = double(item->count) * item->getDef()["useEffect"].toNumber();
    all += brings;
    // Splits the sum by use type to tell where it goes: 3 items of 1000 for the vaults and 2 of
    // 500 for the stores give all 4000 and safe 3000, so the question names 1000 for the stores.
    if (item->getDef()["useType"].toInt() == kind().safeUseType) safe += brings;
    items.push(Value::table({{"id", item->defId}, {"num", item->count}}));
  }
  const std::string place =
      all <= safe ? formatPercent("allGoesToVaults"_text, kindName())
                  : formatPercent("goesToStores"_text, kindName(), me::formatShortNumber(all - safe));
  // The list is complete before the question appears, so the counts sent are those the player was
  // asked about. No target goes along, as nothing particular is being paid for.
  confirmThenSend(formatPercent("askUseAllItems"_text, kindName()) + "\n" +
                      formatPercent("useBrings"_text, kindName(), me::formatShortNumber(all)) + "\n" + place,
                  build::ROLE_BACKPACK_QUICK_ITEM_USE(items, {}, {}));
}

void open(std::string_view kind, const Value& needs, const ResourceTarget& target) {
  winMgr::openOnce<recourceView>([&](recourceView& window) {
    window.setNeeds(needs, target);
    window.selectResType(kind);
  });
}

}  // namespace

// Without needs the window offers to use everything of the kind instead of a quick use.
void openResources(std::string_view kind) { open(kind, {}, {}); }
void openResources(std::string_view kind, const Value& needs, ResourceTarget target) {
  open(kind, needs, target);
}
