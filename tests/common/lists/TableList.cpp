/*
 * Fills a small table from records and checks what its rows show, which record a tap reaches and
 * how a selection outlasts new records. Listing builds the window by hand, with the row templates
 * inside a TableView, and a list is then made on its view by the names of table and template.
 * Records come with the constructor or later through setRecords, and the function given to the
 * list writes each row. Taps go through the stage at points counted from the lower left corner of
 * the table.
 */
#include "common/blocks/TableList.h"

#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "tests/EngineStage.h"

namespace {

struct Rank {
  std::string name;
  int power;
};

/// A window with a table of 300 x 100 points and templates of 300 x 20 and 100 x 50.
struct Listing {
  Listing() {
    auto& area = root.make<TableView>();
    area.setName("list_rank");
    // With the anchor in the corner and no position set, points of the table are also points of
    // the screen, which the taps rely on.
    area.setAnchor({0, 0});
    area.setSize({300, 100});
    area.takeChild(rowTemplate("rank_item", {300, 20}), 0);
    area.takeChild(rowTemplate("cell", {100, 50}), 0);
  }
  static std::unique_ptr<Node> rowTemplate(std::string name, Size size) {
    auto row = std::make_unique<Node>();
    row->setName(std::move(name));
    row->setTemplate(true);
    row->setSize(size);
    row->make<Text>().setName("name");
    return row;
  }
  std::vector<std::string> texts() {
    std::vector<std::string> texts;
    for (auto& row : area().inner().children())
      if (auto* text = dynamic_cast<Text*>(row->find("name"))) texts.push_back(text->text());
    return texts;
  }
  TableView& area() { return view.widget<TableView>("list_rank"); }

  // The order of these three matters: root is made in the scene of stage and view on root. The
  // constructor's body needs all of them.
  EngineStage stage;
  Node& root = stage.engine.scene().make<Node>();
  View& view = viewOn<View>(root);
};

const std::vector<Rank> ranks{{"Ann", 5}, {"Bo", 4}, {"Cy", 3}};

}  // namespace

TEST(TableList, showsARowPerRecordAndTellsWhichWasTapped) {
  Listing window;
  std::string tapped;
  // The list is a temporary and gone after this statement, yet the tap below still works, so rows
  // and callbacks must live on with the window.
  TableList(window.view, "list_rank", "rank_item", ranks,
            [](Row& row, const Rank& rank) { row.setText("name", rank.name); },
            {.tap = [&](Row& row, const Rank& rank) { tapped = rank.name + std::to_string(row.index); }});
  EXPECT_EQ(window.texts(), (std::vector<std::string>{"Ann", "Bo", "Cy"}));
  // Rows are 20 high and start at the top, at 100. Ann takes 100 to 80 and Bo 80 to 60, so 70 hits
  // Bo, at index 1.
  window.stage.tap({100, 70});
  EXPECT_EQ(tapped, "Bo1");
}

TEST(TableList, theSelectionFollowsItsKey) {
  Listing window;
  TableList<Rank> list(
      window.view, "list_rank", "rank_item",
      [](Row& row, const Rank& rank) { row.setText("name", rank.name + (row.selected ? "!" : "")); },
      {.tap = [&](Row&, const Rank& rank) { list.select(rank.name); },
       .key = [](const Rank& rank) { return Value(rank.name); }});
  list.setRecords(ranks);
  EXPECT_EQ(list.selected(), -1);
  window.stage.tap({100, 70});
  EXPECT_EQ(list.selected(), 1);
  // Bo moves from index 1 to 2 and stays selected, because the key is compared and not the place.
  list.setRecords({{"Dee", 9}, {"Ann", 5}, {"Bo", 4}});
  EXPECT_EQ(window.texts(), (std::vector<std::string>{"Dee", "Ann", "Bo!"}));
}

TEST(TableList, saysWhenThereIsNothing) {
  Listing window;
  TableList<Rank> list(window.view, "list_rank", "rank_item", [](Row&, const Rank&) {},
                       {.empty = "No one yet"});
  // Before the first setRecords even the message is missing, so a list still waiting for its
  // records does not claim to be empty.
  EXPECT_EQ(window.area().inner().children().size(), 0u);
  list.setRecords({});
  auto* text = dynamic_cast<Text*>(window.area().inner().children().at(0).get());
  EXPECT_EQ(text->text(), "No one yet");
  EXPECT_EQ(text->toScreen({text->size().width / 2, 0}).x, 150);
  list.setRecords(ranks);
  // Three and not four: the message has made room for the rows.
  EXPECT_EQ(window.area().inner().children().size(), 3u);
}

TEST(GridList, mixesKindsOfRows) {
  Listing window;
  GridList(window.view, "list_rank", "cell", ranks,
           [](Row& row, const Rank& rank) { row.setText("name", rank.name); },
           {.kind = [](const Rank& rank) { return rank.power == 5 ? "rank_item" : ""; }});
  // Ann's row is 20 high and starts at 100 - 20 = 80. The cells of 50 follow at 80 - 50 = 30, Bo
  // at x 0 and Cy beside him at 100.
  EXPECT_EQ(window.area().row(0)->toScreen({0, 0}), Vec2(0, 80));
  EXPECT_EQ(window.area().row(2)->toScreen({0, 0}), Vec2(100, 30));
}

TEST(TableList, aRowHeldByAFingerKeepsItsOwnRecord) {
  Listing window;
  std::string tapped;
  TableList<Rank> list(window.view, "list_rank", "rank_item", [](Row&, const Rank&) {},
                       {.tap = [&](Row&, const Rank& rank) { tapped = rank.name; }});
  list.setRecords(ranks);
  // Height 50 lies in the third row, from 60 to 40, which is Cy's. The records are cleared before
  // the finger lifts, so the row must hold its record itself.
  window.stage.engine.touches.began(0, {100, 50});
  list.setRecords({});
  window.stage.engine.touches.ended(0, {100, 50});
  EXPECT_EQ(tapped, "Cy");
}
