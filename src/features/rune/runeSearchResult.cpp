/*
 * Shows what one draw has brought and offers to draw again. showDrawn puts the window up, starts
 * its popup animation and only then calls setData, which gives the pool to the draw buttons and
 * turns each entry of the list into a cell in one of two rows. The finished rows are scaled to
 * fit, and if there are runes among the entries, they are first played as cards with the
 * background hidden. A new draw started from the buttons closes this window.
 */
#include "common/blocks/ItemCell.h"
#include "common/blocks/rewards.h"
#include "common/blocks/runeIconCell.h"
#include "common/request.h"
#include "protocol/build.h"
#include "rune/DrawButtons.h"
#include "rune/windows.h"

namespace {

/// What one draw has brought; its runes are turned up first.
class runeSearchResult final : public View {
 public:
  using View::View;
  void setData(const Value& pool, const Value& list);

 private:
  void init() override;
  void add(const Value& entry, size_t index, size_t count);

  /// Two rows, ten in all; more are drawn smaller.
  static size_t columnsFor(size_t count) { return std::max<size_t>(5, (count + 1) / 2); }

  // The values of `itemType` in an entry. add skips an entry with any other value.
  enum ItemType : int64_t { item = 1, rune = 2 };
  DrawButtons& buttons_ = viewOn<DrawButtons>(node());
};

void runeSearchResult::init() {
  buttons_.onDraw(own([this] { close(); }));
  closeOn({"okBtn"});
}

void runeSearchResult::setData(const Value& pool, const Value& list) {
  buttons_.show(pool);
  // The buttons are filled at once from the pool at hand, then again from answers whose id is that
  // of this pool.
  shows(build::RUNE_SEARCH_RIGHT_INIT(pool["id"]), [this](const Value& c) { buttons_.show(c); },
        {.fits = where("id", pool["id"].toInt()), .later = true});
  Value runes = Value::list();
  for (size_t i = 0; i < list.size(); ++i) {
    add(list[i], i, list.size());
    if (list[i]["itemType"].toInt() == rune) runes.push(list[i]);
  }
  // Up to ten entries give 5 columns and the scale 1; twenty give 10 columns and 5 / 10 = 0.5. The
  // height of the parent may force a smaller scale still.
  const double columns = double(columnsFor(list.size()));
  Node& content = widget("contentPanel");
  content.setScale(
      std::min(double(columnsFor(1)) / columns, content.parent()->size().height / content.size().height));
  if (runes.size() == 0) return;
  widget("bg").setVisible(false);
  playCardDrawAnim(runes, own([this] {
                     widget("bg").setVisible(true);
                     // Whoever taps once too often to see the cards doesn't draw again.
                     for (const char* button : {"searchOneBtn", "searchTenBtn", "okBtn"})
                       widget(button).lockClicks(0.7);
                   }));
}

void runeSearchResult::add(const Value& entry, size_t index, size_t count) {
  const int64_t type = entry["itemType"].toInt();
  if (type != rune && type != item) return;
  // The upper row is filled first: with twelve entries there are 6 columns, so indexes 0 to 5 go
  // up and 6 to 11 down. The "oneRune" form is for a draw that brought a single entry.
  View& cell = viewOn<View>(widget(index < columnsFor(count) ? "row_0" : "row_1")
                                .add(cloneOf(type == item ? "itemCell"
                                             : count == 1 ? "oneRune"
                                                          : "runeCell")));
  cell.node().tag = int64_t(index);
  if (type == rune) {
    // The click handler keeps a share of this rune, so it can still be shown after setData has
    // returned.
    const Rune drawn = std::make_shared<runeData>(runeData{entry});
    viewOn<runeIconCell>(cell.widget("rune")).setDrawn(drawn);
    cell.node().onClick([drawn] { showRune(drawn); });
  } else {
    const int64_t amount = entry["amount"].toInt();
    auto& drawn = viewOn<ItemCell>(cell.widget("item"), ItemCell::Widgets{.tip = "Button_bg"});
    drawn.setItem(entry["id"].toInt(), amount);
    drawn.showCount(amount != 1);
    cell.setText("name", cfgStore().row(CfgType::ETC, entry["id"])["name"].toText());
  }
}

}  // namespace

void showDrawn(const Value& pool, const Value& list) {
  auto made = makeView<runeSearchResult>();
  runeSearchResult& window = winMgr::addWindow(std::move(made));
  me::playPopupAnim(window.node());
  window.setData(pool, list);
}
