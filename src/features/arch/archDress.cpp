/*
 * Shows what the lord carries and wears, and lets him put things on or take them off. The fourteen
 * places on the left are views over one constant table, and choosing one runs through choose: it
 * refreshes the marks, lists the bag's items that fit and shows on the right what is worn there.
 * With no place chosen, or an empty one, the right side shows the lord and his properties instead.
 * Commands change nothing here directly; the window is drawn anew by the callback given to shows
 * in init.
 */
#include <fmt/format.h>

#include <algorithm>

#include "arch/windows.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/Stars.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/properties.h"
#include "model/state/items.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/relicBooks.h"

namespace {

struct Place {
  std::string_view widget;
  int64_t useType;
  int64_t hero = 0;  // heroes have five places, from 1
};
// Places are told apart by their address: the views keep references into this table and the window
// keeps a pointer to the chosen one. So it has to outlive the window, and a copied Place would not
// count as the same.
constexpr Place places[] = {{"left_tool_three", 1},
                            {"left_tool_four", 2},
                            {"left_tool_two", 3},
                            {"left_tool_one", 4},
                            {"left_equip_one", USE_RING},
                            {"left_equip_two", USE_BREASTPLATE},
                            {"left_equip_three", USE_HELMET},
                            {"left_equip_four", USE_CROWN},
                            {"left_equip_five", USE_BOOTS},
                            {"left_hero_one", USE_HERO_CARD, 1},
                            {"left_hero_two", USE_HERO_CARD, 2},
                            {"left_hero_three", USE_HERO_CARD, 3},
                            {"left_hero_four", USE_HERO_CARD, 4},
                            {"left_hero_five", USE_HERO_CARD, 5}};

// Hero cards share one use type, so they are told apart by equipLoc, their place from 1 to 5. The
// other places hold one item for each use type. Null means that the place is empty.
Book wornAt(const Place& place) {
  if (!place.hero) return wornBook(place.useType);
  for (const auto& [uid, book] : itemState().bookEquip)
    if (book->equipLoc == place.hero && book->getDef()["useType"].toInt() == USE_HERO_CARD) return book;
  return nullptr;
}

/// What lies in the bag for a place, the best first.
std::vector<Book> candidatesFor(const Place& place) {
  std::vector<Book> books;
  for (const auto& [uid, book] : itemState().bookPkg)
    if (book->getDef()["useType"].toInt() == place.useType) books.push_back(book);
  // The sort is stable, so items of equal quality keep the order they have in the bag.
  std::ranges::stable_sort(books, std::greater(), qualityOf);
  return books;
}

/// One of them, on the layout "lordSlot" and what the window adds to it.
class PlaceView final : public View {
 public:
  PlaceView(Node& node, const Place& place) : View(node), place_(place) {}
  void refresh(const Place* chosen);

 private:
  const Place& place_;
  ItemCell& item_ =
      viewOn<ItemCell>(node(), ItemCell::Widgets{.icon = "img_icon", .frame = "img_quality", .count = ""});
};

void PlaceView::refresh(const Place* chosen) {
  const Book worn = wornAt(place_);
  worn ? item_.setItem(worn->defId, 1) : item_.clear();
  widget("img_kind").setVisible(!worn);
  widget<Image>("img_kind").setPicture(fmt::format("relic_kind_{}.png", place_.useType));
  showStars(widget("panel_star"), worn ? worn->level : 0, 18);

  // The bag has something for an empty place, or something better.
  const auto candidates = candidatesFor(place_);
  // The first candidate is the best, so comparing it alone is enough. The comparison is strict: an
  // item of the same quality as the worn one raises no mark.
  const bool hasBetter = !candidates.empty() && qualityOf(candidates.front()) > qualityOf(worn);
  widget("img_add").setVisible(!worn && hasBetter);
  // Hero places get no such mark, because putOn refuses a swap there until the old card is taken
  // off.
  widget("img_better").setVisible(worn && !place_.hero && hasBetter);
  widget("chosen").setVisible(&place_ == chosen);
}

/// The tools that the lord carries, and all that he wears.
class archDress final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void choose(const Place* place);
  void chooseBook(const Book& book);
  void showBook(const Book& book);
  void putOn();
  void fillCell(Row& row, const Book& book);

  const Place* chosen_ = nullptr;
  // What is worn at the chosen place, or null. Taking off sends its uid, and putOn looks at it to
  // see whether a hero place is occupied.
  Book shown_;  // on the right
  std::vector<PlaceView*> places_;
  ItemCell& item_ = viewOn<ItemCell>(widget("Right_bg"), ItemCell::Widgets{.icon = "right_pitch_icon",
                                                                           .frame = "right_pitch_quailty",
                                                                           .count = "",
                                                                           .name = "right_pitch_name"});
  // The uid as key lets the selection be found again when choose sets new records, so two items of
  // the same kind are still told apart.
  TableList<Book> candidates_{*this,
                              "ScrollView_node",
                              "Replace_cell",
                              [this](Row& row, const Book& book) { fillCell(row, book); },
                              {.tap = [this](Row&, const Book& book) { chooseBook(book); },
                               .empty = "nothingFitsHere"_text,
                               .key = [](const Book& book) { return Value(book->uid); }}};
  TableList<Value> properties_{*this, "Info_ScrollViewNode", "Right_info_cell",
                               [](Row& row, const Value& def) {
                                 // The value is read whenever a row is filled, so a reload is
                                 // enough to bring the numbers up to date without setting the
                                 // records again.
                                 const double value = user().propertyValue[def["key"].text()].toNumber();
                                 row.widget("line").setVisible(row.index % 2 == 0);
                                 row.setText("Right_info_cell_name", def["name"].toText());
                                 row.setText("Right_info_cell_num", propertyText(def, value));
                               }};
};

void archDress::init() {
  closeOn({"close"});
  onClick("bg", [this] { choose(nullptr); });
  onClick("Button_Dress", [this] { putOn(); });
  onClick("Button_discharge", [this] {
    if (shown_) sendCommand(build::BOOK_UN_EQUIP(shown_->uid));
  });
  for (const Place& place : places)
    places_.push_back(&viewOn<PlaceView>(onClick(place.widget, [this, &place] { choose(&place); }), place));

  // Only properties of typeId 1 are listed. The definitions come from the configuration, so they
  // are gathered once, here.
  std::vector<Value> properties;
  for (const Value& def : cfgStore()[CfgType::LORD_INFO].items())
    if (def["typeId"].toInt() == 1) properties.push_back(def);
  properties_.setRecords(std::move(properties));

  shows([this] {
    setText("Right_Info_level", getLvPrefix() + std::to_string(user().lv));
    setText("Right_Info_name", user().name);
    widget<Image>("Right_Info_icon").setPicture(fmt::format("icon_mapopt_9_{}.png", getEra() + 1));
    properties_.reload();
    // The same place is chosen again, which brings the marks, the list and the right side in line
    // with the new state in one go.
    choose(chosen_);
  });
}

// Null stands for no place: the list and the button are hidden, the hint appears, and the right
// side goes back to the lord.
void archDress::choose(const Place* place) {
  chosen_ = place;
  for (PlaceView* view : places_) view->refresh(place);
  const auto candidates = place ? candidatesFor(*place) : std::vector<Book>();
  const bool hasAny = !candidates.empty();
  widget("next_hint_1").setVisible(!place);
  widget("ScrollView_node").setVisible(place != nullptr);
  widget("Button_Dress").setVisible(hasAny);
  // The records must be in before the selection is read, since the old choice is looked up among
  // the new ones. If it is gone, for instance because it was just put on, the best candidate takes
  // over.
  candidates_.setRecords(candidates);
  // What an army brings home meanwhile leaves his choice alone.
  const Book chosen = candidates_.selection();
  chooseBook(chosen || !hasAny ? chosen : candidates.front());
  showBook(place ? wornAt(*place) : nullptr);
}

/// The one that he can put on.
void archDress::chooseBook(const Book& book) {
  // Without a book the selection is cleared, and putOn then finds no index to work with.
  candidates_.select(book ? Value(book->uid) : Value());
  setText("next_pitch", book ? bookText(book->defId, book->level).value_or("") : "");
}

/// The lord himself where there is none.
void archDress::showBook(const Book& book) {
  shown_ = book;
  widget("Right_bg").setVisible(bool(book));
  widget("Right_Info_bg").setVisible(!book);
  if (!book) return;
  item_.setItem(book->defId, 1);
  showStars(widget("Image_Level_right"), book->level);
  setText("right_pitch_details", bookText(book->defId, book->level).value_or(""));
}

void archDress::fillCell(Row& row, const Book& book) {
  viewOn<ItemCell>(
      row.node(),
      ItemCell::Widgets{.icon = "Replace_cell_icon", .frame = "Replace_cell_quailty", .count = ""})
      .setItem(book->defId, 1);
  showStars(row.widget("panel_star"), book->level, 18);
  row.widget("chosen").setVisible(row.selected);
}

// Puts the selected candidate on the chosen place and does nothing if either is missing. A hero
// place has to be emptied first; at the others the command goes out even if something is worn
// there.
void archDress::putOn() {
  const int at = candidates_.selected();
  if (!chosen_ || at < 0) return;
  if (chosen_->hero && shown_) return showTip("takeOffOtherFirst"_text);
  const Book book = candidates_.records()[size_t(at)];
  // Only hero cards need to say where they go: the third hero place sends 3, while a ring sends an
  // empty value, as its use type settles the place.
  sendCommand(build::BOOK_EQUIP(book->uid, chosen_->hero ? Value(chosen_->hero) : Value()));
}

}  // namespace

void openOutfit() { winMgr::openOnce<archDress>(); }
