/*
 * Runs the altar window, in which a tab decides the page and a bar of filters narrows the list of
 * that page. Tabs, the shop event and the functions that open the window all lead to show(), which
 * replaces the page and then passes the current filter to it. The filters belong to the window, so
 * their choice outlives a change of page.
 */
#include "common/Client.h"
#include "common/Ways.h"
#include "common/blocks/TabBar.h"
#include "common/winMgr.h"
#include "rune/AltarPage.h"
#include "rune/rune.h"
#include "rune/windows.h"

namespace {

/// The rune altar: a page for each tab, and the filter of its list.
class runeAltarView final : public View {
 public:
  using View::View;
  enum Tab { plans = 1, runes, materials };

  void show(int64_t tab);
  /// What is made begins with that rune (RUNE_DATA).
  void showKind(const Value& kind);

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onEvent(News::showRuneShop, [this](int64_t tab) { show(tab); });
    qualities_.select(0);
    types_.select(0);
  }
  void filter() {
    // Needs the page that show() sets. For plans the button is translated by typeOf_, so the sixth
    // gives UNIVERSAL_RUNE; on the other tabs the index is the quality itself, with 0 for all.
    page_->setFilter(tab_ == plans ? typeOf_[size_t(types_.selected())] : qualities_.selected());
  }

  // Must keep the order and the number of the buttons in types_.
  static constexpr std::array<int64_t, 6> typeOf_ = {1, 2, 3, 4, 5, UNIVERSAL_RUNE};
  // The bar counts from 0 and Tab from 1, hence the +1 here and the -1 in show().
  TabBar tabs_{*this, {"btn_heceng", "btn_sw_cangku", "btn_cl_cangku"}, [this](int tab) { show(tab + 1); }};
  TabBar qualities_{*this,
                    {"cateAllBtn", "cate1Btn", "cate2Btn", "cate3Btn", "cate4Btn", "cate5Btn", "cate6Btn"},
                    [this](int) { filter(); }};
  TabBar types_{*this, {"type1Btn", "type2Btn", "type3Btn", "type4Btn", "type5Btn", "type6Btn"}, [this](int) {
                  filter();
                }};
  int64_t tab_ = 0;
  int64_t kind_ = 0;
  AltarPage* page_ = nullptr;
};

void runeAltarView::show(int64_t tab) {
  // The number also comes from events and callers outside, so one without a page leaves the window
  // as it is.
  if (tab < plans || tab > materials) return;
  tab_ = tab;
  tabs_.select(int(tab) - 1);
  widget("types").setVisible(tab == plans);
  widget("categories").setVisible(tab != plans);
  Node& place = widget("contentNode");
  // From here until the assignment page_ still points to the page just removed, so nothing in
  // between may use it.
  place.removeChildren();
  page_ = &(tab == plans   ? addPlansPage(place, kind_)
            : tab == runes ? addRunesPage(place)
                           : addMaterialsPage(place));
  filter();
}

void runeAltarView::showKind(const Value& kind) {
  // The kind and the type must be set before show(), which hands both to the new page. An unknown
  // type leaves the filter as it was.
  kind_ = kind["id"].toInt();
  const auto type = std::ranges::find(typeOf_, kind["type"].toInt());
  if (type != typeOf_.end()) types_.select(int(type - typeOf_.begin()));
  show(plans);
}

}  // namespace

void openRuneAltar(int64_t tab) {
  winMgr::openOnce<runeAltarView>([&](runeAltarView& window) { window.show(tab); });
}
/// Above the altar from which the player has come, so that he finds back to it.
void openRuneAltarAt(const Value& kind) {
  auto window = makeView<runeAltarView>();
  window->showKind(kind);
  me::playPopupAnim(winMgr::addWindow(std::move(window)).node());
}

static constexpr int64_t runes = 2, materials = 3;  // tabs
static const Ways ways{
    {"relicstore", [] { openRuneAltar(runes); }},
    {"relicstore1", [] { client().events.post(News::showRuneShop, runes); }, nullptr, true},
    {"materialwin", [] { openRuneAltar(materials); }}};
