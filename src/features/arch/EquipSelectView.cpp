/*
 * Lets the player fill, change or empty one place for a book item. openLordSlot hands over a
 * LordSlot, which setData copies; from then on the list, the labels and the command all depend on
 * that copy. What is there now stands in a panel of its own, and the list below holds the other
 * items that fit. A choice goes to the slot's callback, to a hero plan or to the lord himself, and
 * closes the window.
 */
#include <algorithm>

#include "arch/arch.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/Stars.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "protocol/build.h"
#include "rules/relicBooks.h"

namespace {

// The titles follow the numbering of the use types from USE_CROWN on. A type outside the range
// takes the nearest end: USE_CROWN - 1 gives the crown, USE_CROWN + 9 the heroes.
std::string titleOf(int64_t useType) {
  constexpr TextId titles[] = {"crown"_text,  "ringToWear"_text, "breastplate"_text,
                               "helmet"_text, "boots"_text,      "heroes"_text};
  return titles[std::clamp<int64_t>(useType - USE_CROWN, 0, 5)];
}

/// The best come first.
std::vector<Book> booksFor(const LordSlot& slot) {
  std::vector<Book> books;
  for (const auto* owned : {&itemState().bookEquip, &itemState().bookPkg})
    for (const auto& [uid, book] : *owned)
      if (book->getDef()["useType"].toInt() == slot.useType && !slot.taken.contains(uid))
        books.push_back(book);
  // Quality decides first and the id breaks ties: quality 5 with id 10 comes before quality 4 with
  // id 900. Equal items stay in the order of gathering, those in use before those in the bag.
  std::ranges::stable_sort(books, std::greater(),
                           [](const Book& book) { return std::pair(qualityOf(book), book->defId); });
  return books;
}

class EquipSelectView final : public View {
 public:
  using View::View;
  void setData(const LordSlot& slot);

 private:
  void init() override { closeOn({"btn_close", "fixLayout"}); }
  void fill(View& row, const Book& book, bool isWorn);
  void choose(const Book& book, bool isWorn);

  LordSlot slot_;
  TableList<Book> books_{*this, "panel_table", "layout_item",
                         [this](Row& row, const Book& book) { fill(row, book, false); }};
};

void EquipSelectView::setData(const LordSlot& slot) {
  // The copy comes first, because fill and the list read slot_ and not the argument.
  slot_ = slot;
  const std::string title = titleOf(slot.useType);
  setText("text_title", title);
  setText("text_empty", formatText(slot.worn ? "nothingElseForPlace"_text : "nothingForPlace"_text, title));
  Node& current = widget("panel_shield");
  current.setVisible(bool(slot.worn));
  if (slot.worn)
    fill(viewOn<View>(current.add(cloneOf("layout_item"))), slot.worn, true);
  else
    widget("box_mask_up")
        .setPins({.edges = Pins::left | Pins::right | Pins::top | Pins::bottom,
                  .at = {.left = 18, .top = 66, .right = 18, .bottom = 18}});
  shows([this] {
    books_.setRecords(booksFor(slot_));
    fitToRows(widget("img_bg"), books_.table(), {800, 660}, 800);
    widget("text_empty").setVisible(books_.records().empty());
  });
}

void EquipSelectView::fill(View& row, const Book& book, bool isWorn) {
  const bool isHero = slot_.useType == USE_HERO_CARD;
  viewOn<ItemCell>(
      row.node(),
      ItemCell::Widgets{.icon = "img_icon", .frame = "img_quality", .count = "", .name = "text_name"})
      .setItem(book->defId, 1);
  showStars(row.widget("panel_star"), book->level);
  row.widget("text_currEquip").setVisible(isWorn);
  // A callback wins over the hero label, so a hero card chosen for a place elsewhere is labelled
  // as being in this line.
  row.setText("text_currEquip", slot_.chosen ? "inThisLine"_text : isHero ? "inPlan"_text : "runeWorn"_text);

  const auto text = bookText(book->defId, book->level);
  row.setText("text_desc", text ? cutTextWidth(*text, 110) : "noFurtherEffect"_text);

  auto& button = row.widget<Button>("btn_operate");
  button.setPictures(isWorn ? "button_gold.png" : "button_green.png",
                     isWorn ? "button_gold_pressed.png" : "button_green_pressed.png");
  button.setTitle(isWorn ? "takeOff"_text : isHero ? "choose"_text : "putOnThis"_text);
  button.onClick(own([this, book, isWorn] { choose(book, isWorn); }));
}

// One button serves both directions. The callback and the plan get uid 0 for taking off, while the
// lord's own outfit has a separate command for it.
void EquipSelectView::choose(const Book& book, bool isWorn) {
  if (slot_.chosen) {
    close();
    return slot_.chosen(isWorn ? 0 : book->uid);
  }
  if (slot_.plan)
    sendCommand(build::MSG_CHANGE_ARCH_HERO_EQUIP_PLAN(slot_.plan, slot_.position, isWorn ? 0 : book->uid));
  else
    sendCommand(isWorn ? build::BOOK_UN_EQUIP(book->uid) : build::BOOK_EQUIP(book->uid, slot_.position));
  close();
}

}  // namespace

void openLordSlot(const LordSlot& slot) {
  winMgr::openOnce<EquipSelectView>([&](EquipSelectView& window) { window.setData(slot); });
}
