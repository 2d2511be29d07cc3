/*
 * Lets the player draw runes from several pools. runeSearch lists the pools and asks the server
 * about the one chosen, and the answer reaches showPool, which marks the pool in the list and
 * fills runeSearchRight beside it. That panel is made at the first answer and used again for the
 * others. runeSearchPoolView is a window of its own that lists what a pool holds, from the data
 * the panel already has.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/Shown.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/countdown.h"
#include "common/blocks/itemTips.h"
#include "engine/ui/TableView.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/runes.h"
#include "rune/DrawButtons.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

// Item ids in the order of the widgets: 78 belongs to item1 and searchItemNums1, 79 to item2 and
// searchItemNums2.
constexpr std::array<int64_t, 2> tokens = {78, 79};
constexpr int64_t oldWell = 1;  // the pool with free draws

/// One place where runes are drawn: what it is, what the player has for it, and the ways to draw.
class runeSearchRight final : public View {
 public:
  using View::View;
  void setData(const Value& c);

 private:
  void init() override;

  DrawPool pool_;
  DrawButtons& buttons_ = viewOn<DrawButtons>(node());
};

void runeSearchRight::init() {
  // Reads pool_ at the click, so the contents shown are those of the pool the panel shows then,
  // not of the first one.
  onClick("detailBtn", [this] { openPoolContent(pool_.c); });
  for (size_t i = 0; i < tokens.size(); ++i) {
    widget<Image>(fmt::format("item{}", i + 1)).setPicture(itemIcon(tokens[i]));
    onClick(fmt::format("item{}Click", i + 1),
            [token = tokens[i]] { showItemTip(token, getItemCount(token)); });
  }
  // The same panel serves all pools, so the test asks for the pool as well. Without it the mark
  // for free draws would also appear at pools that have none.
  RedPoint(*this, "searchOneBtn",
           own([this] { return pool_.c["id"].toInt() == oldWell && isRuneFreeSearchReady(); }));
  shows([this] {
    for (size_t i = 0; i < tokens.size(); ++i)
      setText(fmt::format("searchItemNums{}", i + 1), me::formatThousands(getItemCount(tokens[i])));
  });
}

void runeSearchRight::setData(const Value& c) {
  struct Words {
    TextId first, second, third;
  };
  constexpr Words ofWell{"whatOldWellHolds"_text, "threeFreeDrawsADay"_text, "tenAtOnceAreCheaper"_text},
      ofOthers{"betterThanOldWell"_text, "fourStarsNotRareHere"_text, "tenAtOnceAreCheaper"_text};
  constexpr TextId names[] = {"oldWell"_text,    "templeSpring"_text, "dragonsHoard"_text,
                              "hiddenWell"_text, "kingsWell"_text,    "wellOfStars"_text};
  // Stored first, because the buttons, the countdown and the callbacks bound in init all work from
  // pool_.
  pool_ = c;
  buttons_.show(pool_);
  const int64_t id = c["id"].toInt();
  widget<Image>("bg").setPicture(fmt::format("rune_search_bg{}.png", id));
  // Ids count from 1, so id 3 takes names[2]. For an id without a name the four texts stay as they
  // were.
  if (id >= 1 && id <= std::ssize(names)) {
    const Words& words = id == oldWell ? ofWell : ofOthers;
    setText("Text_1", names[id - 1]);
    setText("Text_4", words.first);
    setText("Text_6", words.second);
    setText("Text_7", words.third);
  }
  const int64_t limit = c["max"].toInt();
  // Shows the draws that are left, not those made: with a max of 50 and 12 made today it reads
  // "38/50".
  setText("todaySearchTimes", fmt::format("{}/{}", limit - c["today"].toInt(), limit));
  // A pool with no time left to count has its label hidden and gets no countdown.
  widget("limitTxt").setVisible(pool_.closes.left() > 0);
  if (pool_.closes.left() > 0)
    countDown(widget<Text>("limitTime"), pool_.closes,
              {.text = me::formatActTimeLeft, .onEnd = [] { client().shown->outdate(); }});
}

/// The places where runes are drawn.
class runeSearch final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showPools(const Value& list);
  void ask(int64_t pool);
  void showPool(const Value& c);

  TableList<Value> pools_{
      *this,
      "pools",
      "table_cell",
      [](Row& cell, const Value& pool) {
        constexpr Color chosen{255, 254, 171};
        cell.self<Image>().setPicture(cell.selected ? "huodong_anniu_kuang2.png"
                                                    : "huodong_anniu_kuang1.png");
        cell.widget<Image>("icon").setPicture(fmt::format("rune_search_icon{}.png", pool["id"].toText()));
        cell.setText("nameTxt", cfgStore().row(CfgType::RELIC_SEARCH, pool["id"])["name"].toText());
        cell.widget("nameTxt").setColor(cell.selected ? chosen : COLOR_BEIGE);
      },
      {.tap =
           [this](Row& cell, const Value& pool) {
             // A tap just asks the server. The row becomes selected in showPool when the answer
             // arrives, so list and panel change together. A tap on the selected row asks nothing.
             if (!cell.selected) ask(pool["id"].toInt());
           },
       .key = [](const Value& pool) { return Value(pool["id"].toInt()); }}};
  // Null until the first answer. The node tree owns the panel, so this is just a way to reach it.
  runeSearchRight* panel_ = nullptr;
};

void runeSearch::init() {
  closeOn({"close", "fixLayout"});
  shows(build::RUNE_SEARCH_LEFT_LIST(), [this](const Value& c) { showPools(c["list"]); });
}

void runeSearch::showPools(const Value& list) {
  pools_.setRecords(list.toVector(), 0);
  pools_.keepSelected();
  // Asks again about the pool that is selected after the list was renewed. An empty list has no
  // selection to ask about.
  if (list.size()) ask(pools_.selection()["id"].toInt());
}

/// Of the old well servers tell by themselves as well.
void runeSearch::ask(int64_t pool) {
  // Takes just answers whose id is this pool. A late answer for another pool, or word of the old
  // well that comes unasked, would otherwise replace what the player is looking at.
  shows(build::RUNE_SEARCH_RIGHT_INIT(pool), [this](const Value& c) { showPool(c); },
        {.fits = where("id", pool)});
}

void runeSearch::showPool(const Value& c) {
  // The selection follows the answer, not the tap, so the marked row is the pool whose data the
  // panel gets.
  pools_.select(c["id"].toInt());
  if (!panel_) {
    auto panel = makeView<runeSearchRight>();
    // The panel is part of this window and not a window of its own.
    panel->node().setWindow(false);
    // Taken before release hands the panel over to Panel_right.
    panel_ = &*panel;
    widget("Panel_right").add(panel.release());
  }
  panel_->setData(c);
}

// ---------------------------------------------------------------- what is in a pool

class runeSearchPoolView final : public View {
 public:
  using View::View;
  void setData(const Value& runes, const Value& items);

 private:
  struct Part {
    enum Kind { title, rune, item } kind;
    Value content;
  };
  void init() override { closeOn({"close", "fixLayout"}); }
  static void fill(Row& cell, const Part& part);
};

// Puts both lists into one grid: a title, the runes, a second title, the materials. The kind of a
// part decides both its cell and how fill reads its content. The titles are there even if a list
// is empty.
void runeSearchPoolView::setData(const Value& runes, const Value& items) {
  std::vector<Part> parts{{Part::title, "theRunes"_text}};
  for (const Value& rune : runes.items()) parts.push_back({Part::rune, rune});
  parts.push_back({Part::title, "materials"_text});
  for (const Value& item : items.items()) parts.push_back({Part::item, item});
  GridList<Part>(
      *this, "Panel_1", "title", std::move(parts), fill, {.kind = [](const Part& part) -> std::string {
        // Chooses the cell to copy for a part, and materials use the one named Button_bg. The
        // names must go with the widgets that fill looks for.
        return part.kind == Part::title ? "title" : part.kind == Part::rune ? "runeItem" : "Button_bg";
      }});
}

void runeSearchPoolView::fill(Row& cell, const Part& part) {
  switch (part.kind) {
    case Part::title:
      return cell.setText("titleTxt", part.content.toText());
    case Part::rune:
      // The content of a rune is a pair, with the id at 0 and the stars at 1. That of a material
      // is a bare id.
      return showRuneKind(cell, "Panel", part.content[0], part.content[1].toInt());
    case Part::item:
      auto& item = viewOn<ItemCell>(cell.widget("item"));
      // The 1 merely fills the argument. A pool tells no amounts, so the count is hidden on the
      // next line.
      item.setItem(part.content.toInt(), 1);
      item.showCount(false);
      cell.setText("txt", cfgStore().row(CfgType::ETC, part.content)["name"].toText());
  }
}

}  // namespace

void openRuneSearch() { winMgr::openOnce<runeSearch>(); }
void openPoolContent(const Value& pool) {
  // The materials come from the pool's "ids". The data is passed on as it is and no request is
  // sent.
  winMgr::openOnce<runeSearchPoolView>(
      [&](runeSearchPoolView& window) { window.setData(pool["runes"], pool["ids"]); });
}
