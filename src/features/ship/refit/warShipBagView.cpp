/*
 * Lists the player's ship parts by type and lets him act on the chosen one. PartsView does what
 * both windows share: refresh() builds the entries of the selected tab, pads them to full rows and
 * settles the selection, then showDetails() describes the chosen entry and calls showOrders(). The
 * bag uses that hook to offer breaking, the other window to offer installing in a given place.
 * Each of them first asks for the parts with its own request and then calls showParts().
 */
#include <algorithm>

#include "common/MessageBox.h"
#include "common/Shown.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "engine/ui/Image.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"
#include "ship/windows.h"

namespace {

// Tabs 0 to 3 show the types 1 to 4.
constexpr int materials = 4;  // the tab behind the four types of parts

/// A part, or so many of a material; neither in an empty place.
struct Entry {
  ShipPart part{};
  std::shared_ptr<const itemData> material;

  // Tells entries apart across refills. An empty place has an empty key, by which the tap handler
  // knows that there is nothing to choose. Ids of parts and of materials never share a list, since
  // a tab holds one kind or the other.
  Value key() const { return part.id ? Value(part.id) : material ? Value(material->uid) : Value(); }
};

void showPart(Row& cell, const Entry& entry) {
  const auto& [part, material] = entry;
  cell.widget("highlight").setVisible(cell.selected);
  cell.widget("item").setVisible(material != nullptr);
  if (material) viewOn<ItemCell>(cell.widget("item")).setItem(material->defId, material->count);
  // This is asked of an empty part too, but the row is read only where there is an id.
  const Value& row = part.getDef();
  for (const char* widget : {"icon", "Image_NameBg"}) cell.widget(widget).setVisible(part.id != 0);
  cell.widget("Image_Use").setVisible(part.isUsed);
  // Materials and empty places get the plain frame of quality 1.
  cell.widget<Image>("Image_itemBg").setPicture(qualityFrame(part.id ? row["quality"].toInt() : 1));
  if (!part.id) return;
  cell.widget<Image>("icon").setPicture(refitSkillIcon(part.defId));
  cell.setText("Text_Name", row["name"].toText());
  cell.setText("Text_Level", getLvPrefix() + row["level"].toText());
}

/// The player's parts by type, and with them what can be done with the chosen one.
class PartsView : public View {
 public:
  using View::View;

 protected:
  void init() override;
  // Gets null when nothing or a material is chosen, and must set its buttons for that case as
  // well.
  virtual void showOrders(const ShipPart* part) = 0;
  // The pointer leads into the records of the list, so it holds only until refresh() sets new
  // ones. Ask again at each click instead of keeping it.
  const ShipPart* chosen() const;
  /// Once the player's parts are asked for.
  void showParts() {
    shows([this] { refresh(); });
  }

 private:
  void refresh();
  void showDetails();

  TabBar tabs_{*this, {"cbox1", "cbox2", "cbox3", "cbox4", "cbox5"}, [this](int) { refresh(); }};
  GridList<Entry> entries_{*this,
                           "bg_left",
                           "warShipBagCell",
                           showPart,
                           {.tap =
                                [this](Row&, const Entry& entry) {
                                  if (!entry.key()) return;
                                  entries_.select(entry.key());
                                  showDetails();
                                },
                            .key = [](const Entry& entry) { return entry.key(); }}};
};

void PartsView::init() {
  closeOn({"close", "fixLayout"});
  tabs_.select(0);
}

/// The chosen entry and the place in the list stay, unless the player looks at others now. Where it is gone,
/// the next one is chosen.
void PartsView::refresh() {
  constexpr size_t columns = 4, least = 16;
  // During a refill the player still looks at the same list; otherwise he has just opened it or
  // changed the tab, and the selection starts anew.
  const bool others = !Shown::isRefilling();
  std::vector<Entry> entries;
  if (tabs_.selected() == materials) {
    for (const auto& [uid, item] : itemState().metaRefitBackpack) entries.push_back({.material = item});
    // Highest defId first; stable, so that equal ones keep their order.
    std::ranges::stable_sort(entries, std::greater(),
                             [](const Entry& entry) { return entry.material->defId; });
  } else {
    for (const ShipPart& part : shipParts(tabs_.selected() + 1)) entries.push_back({.part = part});
  }
  // Both are taken before they are lost: the padding changes the size, and new records may change
  // the selection.
  const int count = int(entries.size()), before = entries_.selected();
  // Fills up with empty places to whole rows of four and at least sixteen: 5 entries become 16,
  // and 17 become (17 + 3) / 4 * 4 = 20.
  entries.resize(std::max(least, (entries.size() + columns - 1) / columns * columns));
  entries_.setRecords(std::move(entries), 0);
  // On a refill nothing is done while the chosen key is still there. Below 0 it has gone, for
  // example because the part was broken.
  if (others || entries_.selected() < 0) {
    const auto isSpare = [](const Entry& entry) { return entry.part.id && !entry.part.isUsed; };
    const auto spare = std::ranges::find_if(entries_.records(), isSpare);
    // A new list starts at its first part that isn't on a ship, or at 0 if there is none, as is
    // always so with materials. On a refill the old index is kept within the real entries: if the
    // last of 7 is gone, index 6 becomes 5. With no entries at all it is 0.
    const int at = !others                             ? std::clamp(before, 0, std::max(count - 1, 0))
                   : spare == entries_.records().end() ? 0
                                                       : int(spare - entries_.records().begin());
    entries_.select(entries_.records()[size_t(at)].key());
  }
  showDetails();
}

const ShipPart* PartsView::chosen() const {
  const int at = entries_.selected();
  return at < 0 || entries_.records()[size_t(at)].material ? nullptr : &entries_.records()[size_t(at)].part;
}

void PartsView::showDetails() {
  const int at = entries_.selected();
  widget("details").setVisible(at >= 0);
  widget("nothing").setVisible(at < 0);
  // Called before the return, so that the buttons are also updated when nothing is chosen.
  showOrders(chosen());
  if (at < 0) return;
  const auto& [part, material] = entries_.records()[size_t(at)];
  const Value& row = material ? material->getDef() : part.getDef();
  setText("article_name", row["name"].toText());
  // The two tables name this column differently.
  setText("article_Introduction", row[material ? "describe" : "desc"].toText());
  widget<Image>("Goods_Icon1").setPicture(material ? itemIcon(material->defId) : refitSkillIcon(part.defId));
}

// ---------------------------------------------------------------- the bag

/// Parts can be broken.
class warShipBagView final : public PartsView {
 public:
  using PartsView::PartsView;

 private:
  void init() override {
    PartsView::init();
    // The part is looked up at the click, since the selection may have changed since the button
    // was set up.
    onClick("Button_dec", [this] {
      if (const ShipPart* part = chosen()) openPartBreaking(part->id, part->defId);
    });
    onClick("Button_auto_dec", openPartBreakingOfMany);
    // Names no ship or place, unlike the request for filling one.
    shows(build::MSG_SHIP_REFIT_BAG(0, 0));
    showParts();
  }
  void showOrders(const ShipPart* part) override {
    widget("Button_equip").setVisible(false);
    widget("Button_dec").setVisible(part != nullptr);
    widget("Button_auto_dec").setVisible(part != nullptr);
    // A part that is on a ship can't be broken: the buttons stay visible but are disabled. This
    // applies to breaking many as well, though that order doesn't concern the chosen part.
    for (const char* order : {"Button_dec", "Button_auto_dec"})
      me::setBtnEnabled(widget(order), part && !part->isUsed);
  }
};

/// One of them is for a free place of a ship.
class warShipSelectView final : public PartsView {
 public:
  using PartsView::PartsView;
  void setShipSlot(const Value& shipId, int64_t place) {
    // An answer for another place is passed over.
    shows(build::MSG_SHIP_REFIT_BAG(shipId, place), {}, {.fits = where("i", place)});
    showParts();
    onClick("Button_equip", [this, shipId, place] {
      const ShipPart* part = chosen();
      // The order is built at once, with the id of the part as it is now. A refill while the
      // question is open can change the records, but not what will be sent. Reading the id relies
      // on showOrders(), which hides this button when no part is chosen.
      const auto install = own([this, order = build::MSG_SHIP_REFIT_EQUIP(shipId, part->id, place)] {
        request(order, {}, {.answer = MsgType::MSG_SHIP_REFIT});
        close();
      });
      if (!part->isUsed) return install();
      // The part would leave the ship it is on now, so the player is asked first; a spare one is
      // installed straight away.
      confirmThen("askTakePartFromShip"_text, install);
    });
  }

 private:
  void init() override {
    PartsView::init();
    // Hides the tab of materials, which can't be put in a place.
    widget("cbox5").setVisible(false);
  }
  void showOrders(const ShipPart* part) override {
    // The window borrows the layout of the bag, so the bag's buttons have to be hidden here, just
    // as the bag hides Button_equip.
    for (const char* order : {"Button_dec", "Button_auto_dec"}) widget(order).setVisible(false);
    widget("Button_equip").setVisible(part != nullptr);
  }
};

}  // namespace

void openShipParts() { winMgr::openOnce<warShipBagView>(); }

void chooseShipPart(const Value& shipId, int64_t place) {
  winMgr::openOnce<warShipSelectView>([&](warShipSelectView& window) { window.setShipSlot(shipId, place); },
                                      {.layout = "warShipBagView"});
}
