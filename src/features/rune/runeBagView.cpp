/*
 * Shows the player's runes and materials in one window with two tabs. Each tab has a list and an
 * info panel, and the panel is drawn from the list's selection. The callback given to shows in
 * init rebuilds both lists from the game state and then redraws both panels. The buttons look up
 * the selected entry when they are clicked, so nothing about a rune or material is stored outside
 * the lists.
 */
#include "common/blocks/TabBar.h"
#include "common/blocks/selectNumberView.h"
#include "common/winMgr.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "model/state/runes.h"
#include "rune/MaterialParts.h"
#include "rune/RuneLineList.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// Runes and materials, each with what can be done at once.
class runeBagView final : public View {
 public:
  using View::View;
  void showMaterial(int64_t defId);

 private:
  void init() override;
  void showRunes();
  void showMaterials();
  void showRuneInfo();
  void showMaterialInfo();
  void putOn(const Rune& rune);
  void askHowMany();
  void onRune(const char* button, Callback<void(const Rune&)> order);

  // The callback does nothing, because both pages are filled together whichever tab is open, and a
  // change of tab has nothing to load.
  TabBar tabs_{*this, {"tabRunes", "tabMaterials"}, [](int) {}, {.pages = {"runePage", "materialPage"}}};
  GridList<Rune> runes_{*this,
                        "scroll_rune",
                        "runeCell",
                        fillRuneCell,
                        {.tap =
                             [this](Row&, const Rune& rune) {
                               runes_.select(rune->id);
                               showRuneInfo();
                             },
                         .empty = "noRunesHere"_text,
                         .key = runeKey}};
  // Keyed by uid and not by defId, so code that knows just a defId, like showMaterial, has to find
  // the record first.
  GridList<Material> materials_{
      *this,
      "scroll_mater",
      "materCell",
      [](Row& row, const Material& material) {
        viewOn<ItemCell>(row.widget("item")).setItem(material->defId, material->count);
        row.widget("selected").setVisible(row.selected);
      },
      {.tap =
           [this](Row&, const Material& material) {
             materials_.select(material->uid);
             showMaterialInfo();
           },
       .key = [](const Material& material) { return Value(material->uid); }}};
  runeIconCell& card_ = viewOn<runeIconCell>(widget("rune_icon"));
  RuneLineList lines_{*this, "list_property"};
  MaterialParts parts_{*this};
};

void runeBagView::init() {
  closeOn({"close", "fixLayout"});
  onRune("btn_strength", [](const Rune& rune) { openRuneStrengthening(rune); });
  onRune("btn_puton", own([this](const Rune& rune) { putOn(rune); }));
  onRune("btn_takeoff", openRuneBreaking);
  onClick("btn_composite", [this] { askHowMany(); });
  tellRemains(*this);
  tabs_.select(0);
  shows([this] {
    showRunes();
    showMaterials();
  });
}

// The selection is read at the click, not when the button is bound, so the order gets the rune
// selected at that moment. With nothing selected the click does nothing, and an order can rely on
// a rune that is not null.
void runeBagView::onRune(const char* button, Callback<void(const Rune&)> order) {
  onClick(button, [this, order] {
    if (const Rune rune = runes_.selection()) order(rune);
  });
}

void runeBagView::showRunes() {
  Runes runes = runesInBag([](const runeData&) { return true; });
  // The minus signs put high quality first, then high level, while defId rises. A rune of quality
  // 5 and level 1 thus comes before one of quality 4 and level 9. Equal runes keep the order of
  // the bag.
  std::ranges::stable_sort(runes, {}, [](const Rune& rune) {
    return std::tuple(-runeQuality(*rune), -runeLevel(*rune), rune->defId);
  });
  runes_.setRecords(std::move(runes));
  runes_.keepSelected();
  // Comes last, because the panel reads the selection that the new records have left.
  showRuneInfo();
}

void runeBagView::showMaterials() {
  std::vector<Material> materials;
  for (const auto& [uid, material] : itemState().materBackpack) materials.push_back(material);
  std::ranges::stable_sort(materials, {}, [](const Material& material) {
    // The order is a column of the RUNE_MAP table. Materials with equal values stay in the order
    // of the backpack.
    return cfgStore().row(CfgType::RUNE_MAP, material->defId)["order"].toInt();
  });
  materials_.setRecords(std::move(materials));
  materials_.keepSelected();
  showMaterialInfo();
}

void runeBagView::showRuneInfo() {
  const Rune rune = runes_.selection();
  widget("Panel_rune_0").setVisible(rune != nullptr);
  // Without a selection the panel is already hidden, and the lines below would read a rune that is
  // not there.
  if (!rune) return;
  card_.setData(rune);
  setText("Text_rune_name", rune->getDef()["name"].toText());
  setText("Text_set_name", formatText("levelOfRune"_text, runeLevel(*rune)));
  lines_.show(allLines(*rune));
}

void runeBagView::showMaterialInfo() {
  // Drawing the parts also tells what the material can be made into. If there is nothing, the
  // button is hidden. If there is something but too few parts, it stays visible and disabled: with
  // a count of 3, owning 2 disables it and owning 3 enables it.
  const NextMaterial next = parts_.show(materials_.selection());
  widget("btn_composite").setVisible(bool(next));
  me::setBtnEnabled(widget("btn_composite"), next && ownedMaterial(next.part) >= next.count);
}

/// Into the first free slot of the active plan.
void runeBagView::putOn(const Rune& rune) {
  const int64_t plan = runeState().runeEquipIndex;
  // Slots count from 1. With slots 1 and 2 worn the search ends at 3, and the bound keeps it from
  // running past RUNE_SLOTS.
  int64_t slot = 1;
  while (slot < RUNE_SLOTS && wornRune(plan, slot)) ++slot;
  wearRune(plan, slot, rune);
}

void runeBagView::askHowMany() {
  const Material material = materials_.selection();
  // Worked out anew from the selection. It is empty both when no material is selected and when the
  // selected one has no next, and either way no picker opens.
  const NextMaterial next = material ? nextMaterial(material->defId) : NextMaterial();
  if (!next) return;
  auto picker = makeView<selectNumberView>();
  // The division comes before the conversion, so the most that can be made is a whole number: 17
  // owned parts at 3 apiece give 5.
  picker->setMax(double(ownedMaterial(next.part) / next.count));
  picker->setTitles({{.strTitle = "howManyToMake"_text, .fontSize = 30, .hAlignment = HAlign::centre}}, 10);
  picker->setOkText("make"_text);
  // Holds just the id and nothing of this window, so the order does not depend on what is selected
  // here when the picker is confirmed.
  picker->setCallback(ownerless([id = next.id](int64_t count) { makeMaterials(id, count); }));
  me::showPopup(std::move(picker));
}

// Needs the material list to be filled, as it searches the records for the first with this defId.
// If there is none, the materials tab stays open with its selection unchanged. The panel is
// redrawn by hand at the end, as after a tap.
void runeBagView::showMaterial(int64_t defId) {
  tabs_.select(1);
  const auto& all = materials_.records();
  const auto material = std::ranges::find(all, defId, [](const Material& one) { return one->defId; });
  if (material == all.end()) return;
  materials_.select((*material)->uid);
  materials_.table().scrollToRow(materials_.selected());
  showMaterialInfo();
}

}  // namespace

void openRuneBag(int64_t material) {
  winMgr::openOnce<runeBagView>([&](runeBagView& window) {
    // 0 stands for no particular material, and the window then keeps the rune tab that init
    // selects.
    if (material) window.showMaterial(material);
  });
}
