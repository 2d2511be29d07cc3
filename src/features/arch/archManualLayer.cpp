/*
 * Lists the techs of a manual under three tabs and opens a small window for a single book. Opening
 * the list takes the red-point marks, badges the later tabs, asks for the tech menu and redraws.
 * Each redraw filters the tech state by the selected tab and passes the matches to the list, whose
 * row filler joins a tech's state with two config rows. From a row the player goes on to the level
 * window, by menu id, or to the book window, by a tap on a cell.
 */
#include "arch/bookCell.h"
#include "arch/windows.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/descTips.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// What a book of the manual is, and whether it is found.
class archManualInfo final : public View {
 public:
  using View::View;
  void setBook(int64_t book, bool isFound) {
    viewOn<ItemCell>(
        node(),
        ItemCell::Widgets{
            .icon = "promotion_icon", .frame = "promotion_quilty", .count = "", .name = "Text_tech_name"})
        .setItem(book, 1);
    setText("Text_tech_pro", formatText(isFound ? "inYourCollection"_text : "notInYourCollectionYet"_text));
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

/// What diggers learn, in three chapters. Books open a tech, finds raise it.
class archManualLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void fill(Row& row, const Value& tech);

  // Turning to a tab clears its badge and refills the list, because `refresh` reads the selection
  // from `tabs_`.
  TabBar tabs_{*this, {"cbox1", "cbox2", "cbox3"}, [this](int tab) {
                 tabs_.setBadge(tab, false);
                 refresh();
               }};
  TableList<Value> techs_{*this,
                          "panel_list",
                          "Image_Item",
                          [this](Row& row, const Value& tech) { fill(row, tech); },
                          {.empty = "nothingHereYet"_text}};
};

void archManualLayer::init() {
  closeOn({"close"});
  explain(*this, "Button_Tips", "relicBooksExplained"_text);
  tabs_.select(0);
  const Value marks = takeArchRedPoints();
  // Marks are keyed by the chapter number as text, counted from 1, while tabs count from 0: tab 1
  // looks for the key "2".
  for (int tab = 1; tab < 3; tab++)  // the first is open
    tabs_.setBadge(tab, marks.has(std::to_string(tab + 1)));
  shows(build::MSG_BOOK_TECH_MENU());
  shows([this] { refresh(); });
}

void archManualLayer::refresh() {
  std::vector<Value> techs;
  // Tabs count from 0 and `typeid` from 1, so tab 0 gathers the techs whose menu row has `typeid`
  // 1.
  for (const Value& tech : techState().arch_tech_book.items())
    if (cfgStore().row(CfgType::BOOK_TECH_MENU, tech["id"])["typeid"].toInt() == tabs_.selected() + 1)
      techs.push_back(tech);
  techs_.setRecords(std::move(techs));
}

void archManualLayer::fill(Row& row, const Value& tech) {
  // The menu row belongs to the tech as a whole and says how many books open it; the other row is
  // found by `techId` and holds the level, its texts and the exp it takes.
  const Value &menu = cfgStore().row(CfgType::BOOK_TECH_MENU, tech["id"]),
              &def = cfgStore().row(CfgType::BOOK_TECH, tech["techId"]);
  row.setText("Text_Title", menu["name"].toText());
  row.setText("Text_tech_name", def["name"].toText() + " " + getLvPrefix() + def["level"].toText());
  row.setText("Text_tech_pro", def["desc"].toText() + " " + def["beforetxt"].toText());

  const double found = tech["active"].toNumber(), needed = menu["unlockneednum"].toNumber(),
               exp = tech["exp"].toNumber(), most = def["exp"].toNumber();
  // A level that takes no exp counts as the highest, but only once the tech is open. With 3 books
  // found of 5 needed, the text and the bar show 3 of 5 whatever the exp is.
  const bool isOpen = found >= needed, isHighest = isOpen && most <= 0;
  auto& icon = row.widget<Image>("Image_tech_icon");
  icon.setPicture(techIcon(def["icon"]));
  icon.setGrey(!isOpen);
  row.setText("Text_process", !isOpen     ? formatText("booksFound"_text, found, me::formatThousands(needed))
                              : isHighest ? "highestLevel"_text
                                          : me::formatThousands(exp) + "/" + me::formatThousands(most));
  auto& bar = row.widget<Bar>("tech_loadbar");
  isHighest ? bar.setFraction(1) : isOpen ? bar.setFraction(exp, most) : bar.setFraction(found, needed);
  me::setBtnEnabled(row.widget("Button_LevelUp"), isOpen);
  row.onClick("Button_LevelUp", [id = tech["id"].toInt()] { openTechLevel(id); });

  for (int place = 0; const Value& book : tech["book"].items()) {
    // Each entry is a pair: the book's id first, then whether it is found.
    const int64_t id = book[0].toInt();
    const bool isFound = book[1].toBool();
    Node& cell = row.widget("books").add(cloneOf("book"));
    cell.tag = place++;
    viewOn<bookCell>(cell).showFound(id, isFound);
    cell.onClick([id, isFound] {
      winMgr::openOnce<archManualInfo>([&](archManualInfo& window) { window.setBook(id, isFound); });
    });
  }
}

}  // namespace

void openManual() { winMgr::openOnce<archManualLayer>(); }
