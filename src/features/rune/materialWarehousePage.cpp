/*
 * Lists the rune materials of the bag in a grid and offers to make the selected one into something
 * better. A refresh rebuilds the records from the item state, filtered and sorted, and then shows
 * the parts for the selection; a tap on a card changes just the selection and the parts. The two
 * making buttons check the parts again when pressed, while the style button passes the material on
 * to the window of steps.
 */
#include "common/Shown.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "engine/ui/TableView.h"
#include "model/state/items.h"
#include "rune/AltarPage.h"
#include "rune/MaterialParts.h"
#include "rune/SortMenu.h"
#include "rune/windows.h"

namespace {

// Reads the definition of the material, so it must not be called for a free place.
int64_t qualityOf(const Material& material) { return material->getDef()["quality"].toInt(); }

/// The materials of runes; what the chosen one can be made into.
class materialWarehousePage final : public AltarPage {
 public:
  using AltarPage::AltarPage;

 private:
  void init() override;
  void refresh() override;
  void fill(Row& row, const Material& material);
  void showNext();
  /// Nothing, with a word about it, if there are too few parts for one.
  NextMaterial nextIfPossible() const;
  void make(int64_t count);
  void makeSeveral();

  // The order of these entries is part of the logic: refresh() takes the first two as sorting by
  // quality, and an even index as highest first.
  SortMenu order_{*this,
                  {{"btn_quality_iorder", "bestQualityFirst"_text},
                   {"btn_quality_rorder", "lowestQualityFirst"_text},
                   {"btn_name_iorder", "newestKindsFirst"_text},
                   {"btn_name_rorder", "oldestKindsFirst"_text}},
                  3,
                  [this] { refresh(); }};
  // A null material stands for a free place: it has its own kind of cell and an empty key, and
  // ignores taps.
  GridList<Material> materials_{
      *this,
      "tbl_node",
      "cailiaoItem",
      [this](Row& row, const Material& material) { fill(row, material); },
      {.tap =
           [this](Row&, const Material& material) {
             if (!material) return;
             materials_.select(material->uid);
             showNext();
           },
       .key = [](const Material& material) { return material ? Value(material->uid) : Value(); },
       .kind =
           [](const Material& material) { return std::string(material ? "cailiaoItem" : "cailiaoGray"); }}};
  MaterialParts parts_{*this};
};

void materialWarehousePage::init() {
  onClick("btn_heceng", [this] { make(1); });
  onClick("btn_heceng_duoge", [this] { makeSeveral(); });
  onClick("btn_heceng_style", [this] {
    if (const Material material = materials_.selection()) openMaterialSteps(material->defId, material->count);
  });
}

void materialWarehousePage::refresh() {
  constexpr size_t columns = 5, least = 25;
  std::vector<Material> materials;
  for (const auto& [uid, material] : itemState().materBackpack)
    if (filter_ == 0 || qualityOf(material) == filter_) materials.push_back(material);
  const bool byQuality = order_.chosen() < 2, highestFirst = order_.chosen() % 2 == 0;
  // Negating the key turns the order round while equal materials keep their order: qualities 1, 4,
  // 2 are compared as -1, -4, -2 and come out as 4, 2, 1. This must happen before the resize, as
  // the key can't be read from a null material.
  std::ranges::stable_sort(materials, {}, [&](const Material& material) {
    const int64_t key = byQuality ? qualityOf(material) : material->defId;
    return highestFirst ? -key : key;
  });
  // Rounds up to full rows of five, with 25 places at least: 7 materials give 25 places, 27 give
  // (27 + 4) / 5 * 5 = 30.
  materials.resize(std::max(least, (materials.size() + columns - 1) / columns * columns));  // free places
  if (!Shown::isRefilling()) materials_.select({});
  materials_.setRecords(std::move(materials), 0);
  materials_.keepSelected();
  // Comes last because it reads the selection, which the lines above may change.
  showNext();
}

void materialWarehousePage::fill(Row& row, const Material& material) {
  if (!material) return;
  viewOn<ItemCell>(row.widget("item")).setItem(material->defId, material->count);
  row.widget("selected").setVisible(row.selected);
  // Scrolling past a card is not enough: it must be selected, and there must be something to make
  // of it.
  if (row.selected && nextMaterial(material->defId)) seeItem(material->uid);
  row.widget("newIcon").setVisible(material->isnew);
}

void materialWarehousePage::showNext() {
  const bool canBeMade = bool(parts_.show(materials_.selection()));
  for (const char* button : {"btn_heceng", "btn_heceng_duoge", "btn_heceng_style"})
    me::setBtnEnabled(widget(button), canBeMade);
}

NextMaterial materialWarehousePage::nextIfPossible() const {
  const Material material = materials_.selection();
  const NextMaterial next = material ? nextMaterial(material->defId) : NextMaterial();
  // An empty `next` goes back without a word; the tip is for too few parts alone, such as 3 owned
  // where 4 are needed.
  if (!next || ownedMaterial(next.part) >= next.count) return next;
  showTip("tooFewMaterials"_text);
  return {};
}

void materialWarehousePage::make(int64_t count) {
  if (const NextMaterial next = nextIfPossible()) makeMaterials(next.id, count);
}

void materialWarehousePage::makeSeveral() {
  // Whole pieces only: 14 parts at 4 each allow 3. The check before it keeps this at 1 or more, as
  // the amount window requires, and the chosen count goes through make(), which checks again.
  if (const NextMaterial next = nextIfPossible())
    openMaterialAmount(ownedMaterial(next.part) / next.count, own([this](int64_t count) { make(count); }));
}

}  // namespace

AltarPage& addMaterialsPage(Node& place) { return addAltarPage<materialWarehousePage>(place); }
