/*
 * Checks a table that makes nodes just for the rows in view, through a 300 x 100 window at the
 * screen's origin. A row source gives the count, a factory and a size per row; the factory tags a
 * node with its row number and counts it, so tests compare what is in view and what was made after
 * a scroll or reload. The y axis points up, so offset {0, 0} shows the end of a long list, not its
 * start.
 */
#include "engine/ui/TableView.h"

#include "tests/EngineStage.h"

namespace {

/// 300 x 100 points; counts the rows that it has made.
struct Table {
  explicit Table(EngineStage& stage, ScrollView::Way way = ScrollView::vertical)
      : view(stage.engine.scene().make<TableView>(way)) {
    view.setAnchor({0, 0});
    view.setSize({300, 100});
  }
  // Both lambdas are independent members, so a test may replace one and keep the other. The
  // factory holds this, so the Table must outlive its use.
  TableView::Rows rows(int count, Size size = {300, 20}) {
    return {.count = count,
            .make =
                [this, size](int row) {
                  made++;
                  auto node = std::make_unique<Node>();
                  node->setSize(size);
                  node->tag = row;
                  return node;
                },
            .size = [size](int) { return size; }};
  }
  std::vector<int> inView() {
    std::vector<int> rows;
    for (auto& row : view.inner().children()) rows.push_back(int(row->tag));
    std::sort(rows.begin(), rows.end());
    return rows;
  }

  TableView& view;
  int made = 0;
};

}  // namespace

TEST(TableView, makesOnlyTheRowsInView) {
  EngineStage stage;
  Table table(stage);
  table.view.setRows(table.rows(1000));
  EXPECT_EQ(table.inView(), (std::vector{0, 1, 2, 3, 4}));
  EXPECT_EQ(table.view.row(0)->toScreen({0, 0}), Vec2(0, 80));
  table.view.scrollTo({0, 0});
  EXPECT_EQ(table.inView(), (std::vector{995, 996, 997, 998, 999}));
  EXPECT_EQ(table.view.row(999)->toScreen({0, 0}), Vec2(0, 0));
  // 5 rows at the top and 5 at the end; scrolling past the 990 between them makes none.
  EXPECT_EQ(table.made, 10);
}

TEST(TableView, reloadKeepsThePlaceOrTakesTheGivenRow) {
  EngineStage stage;
  Table table(stage);
  table.view.setRows(table.rows(50));
  struct Case {
    int count;
    std::optional<int> first;
    int firstSeen;
  };
  // Rows 0 to 4 are in view, so row 14 comes in at the bottom edge and row 10 becomes the first.
  table.view.scrollToRow(14);
  // Without a given row the place is kept as far as it exists: of 12 rows the last five are 7 to
  // 11, hence 7.
  for (auto [count, first, firstSeen] :
       std::vector<Case>{{50, {}, 10}, {60, {}, 10}, {12, {}, 7}, {12, 0, 0}, {50, 20, 20}, {3, {}, 0}}) {
    int before = table.made;
    table.view.setRows(table.rows(count), first);
    EXPECT_EQ(table.inView().front(), firstSeen);
    EXPECT_EQ(table.made - before, std::min(count, 5));
  }
  EXPECT_EQ(table.view.offset().y, 40);  // short content rests at the top
  table.view.setRows({});
  EXPECT_TRUE(table.inView().empty());
}

TEST(TableView, laysOutRowsOfAllSizesGridsAndStrips) {
  EngineStage stage;
  Table mixed(stage);
  auto rows = mixed.rows(6, {100, 40});
  rows.grid = true;
  rows.size = [](int row) { return row == 0 ? Size{300, 20} : Size{100, 40}; };  // a headline above cells
  mixed.view.setRows(rows);
  // The factory still makes 100 x 40 nodes, so the headline's node is centred in its 300 x 20
  // place: x = (300 - 100) / 2 = 100, y = 90 - 20 = 70.
  for (auto [row, x, y] : {std::tuple{0, 100.0, 70.0}, {1, 0.0, 40.0}, {3, 200.0, 40.0}, {4, 0.0, 0.0}})
    EXPECT_EQ(mixed.view.row(row)->toScreen({0, 0}), Vec2(x, y)) << row;

  Table strip(stage, ScrollView::horizontal);
  strip.view.setGap(10);
  strip.view.setRows(strip.rows(10, {90, 100}));
  EXPECT_EQ(strip.inView(), (std::vector{0, 1, 2}));
  strip.view.scrollToRow(9);
  // Row 9 ends flush with the view: 300 - 90 = 210.
  EXPECT_EQ(strip.view.row(9)->toScreen({0, 0}), Vec2(210, 0));
}

TEST(TableView, aRowUnderTheFingerStaysUntilItLetsGo) {
  EngineStage stage;
  Table table(stage);
  int clicks = 0;
  auto rows = table.rows(50);
  // The old factory is copied into the lambda; held by reference, it would be the lambda itself
  // and call itself without end.
  rows.make = [&, make = rows.make](int row) {
    auto node = make(row);
    node->onClick([&] {
      clicks++;
      table.view.reload();
    });
    return node;
  };
  table.view.setRows(rows);
  Weak<Node> pressed = table.view.row(2);
  stage.engine.touches.began(0, {100, 50});
  table.view.reload();  // as a message from the server may do at any time
  table.view.scrollTo({0, 0});
  EXPECT_TRUE(pressed);
  table.view.scrollToRow(0);
  stage.wait(0.1);
  EXPECT_EQ(table.view.row(2), pressed.get());
  stage.engine.touches.ended(0, {100, 50});
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(pressed);
  // The row kept for the finger must not remain beside its replacement.
  EXPECT_EQ(table.inView().size(), 5u);
}

TEST(TableView, whatScrollsInARowKeepsItsPlace) {
  EngineStage stage;
  Table outer(stage), inner(stage, ScrollView::horizontal);
  auto rows = outer.rows(2, {300, 50});
  rows.make = [&](int) {
    auto row = std::make_unique<Node>();
    row->setSize({300, 50});
    auto& strip = row->make<TableView>(ScrollView::horizontal);
    strip.setSize({300, 50});
    strip.setRows(inner.rows(10, {100, 50}));
    return row;
  };
  const auto strip = [&](int row) {
    return dynamic_cast<TableView*>(outer.view.row(row)->children()[0].get());
  };
  outer.view.setRows(rows);
  // Row 7 ends at 800, so the offset becomes 300 - 800 = -500. The strip is looked up anew after a
  // reload, since its row may be another node.
  strip(1)->scrollToRow(7);
  outer.view.reload();
  EXPECT_EQ(strip(0)->offset().x, 0);
  EXPECT_EQ(strip(1)->offset().x, -500);
  outer.view.reload(0);  // with something else
  EXPECT_EQ(strip(1)->offset().x, 0);
}

TEST(TableView, aRowMayChangeTheTableWhileItIsFilled) {
  EngineStage stage;
  Table table(stage);
  auto rows = table.rows(50);
  rows.make = [&, once = false](int row) mutable {
    // The flag is set before setRows runs. The row made by this outer call is tagged -1 and would
    // show up below if it were kept.
    if (!std::exchange(once, true)) table.view.setRows(table.rows(2));
    auto node = std::make_unique<Node>();
    node->tag = -1;
    return node;
  };
  table.view.setRows(rows);
  stage.wait(0.1);
  EXPECT_EQ(table.inView(), (std::vector{0, 1}));
}
