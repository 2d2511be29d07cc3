/*
 * Moves the city map with simulated fingers and by calls, then checks the plots on it against the
 * configuration tables. Ground runs a bare map as the scene, and place() reads how far it is
 * shifted: (0, 0) at one corner, the screen's size less the map's at the other. flick() moves the
 * finger frame by frame, because the map goes by the finger's speed as well as its distance. The
 * last test enters a whole city instead, since it needs buildings.
 */
#include "city/mapLayer.h"

#include <fmt/format.h>

#include "common/me.h"
#include "model/CfgStore.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "tests/city/CityStage.h"

namespace {

class Ground : public testing::Test {
 protected:
  Ground() {
    auto view = makeView<mapLayer>();
    // The pointer is taken before release() gives the view away; the fixture only borrows the map
    // from then on.
    map = &*view;
    engine().runScene(view.release());
    stage.wait(0.1);
  }
  Vec2 place() const { return map->mNode().position(); }
  /// So far each frame, and the finger leaves.
  void flick(Vec2 perFrame, int frames) {
    Vec2 at{640, 360};
    engine().touches.began(0, at);
    for (int i = 0; i < frames; i++) {
      engine().touches.moved(0, at += perFrame);
      // One frame for each move, so that perFrame is also the speed with which the finger leaves.
      stage.wait(1.0 / 60);
    }
    engine().touches.ended(0, at);
  }

  Stage stage;
  mapLayer* map;
};

TEST_F(Ground, followsTheFingerAndStopsAtItsEdges) {
  const Vec2 before = place();
  flick({-4, 0}, 30);  // slowly
  // 30 steps of 4 make 120. Up to dragThreshold may be lost before the drag begins, and 4 more for
  // one step.
  EXPECT_NEAR(place().x, before.x - 120, Touches::dragThreshold + 4);
  EXPECT_EQ(place().y, before.y);
  const Vec2 after = place();
  stage.wait(1);
  // At 4 a frame the finger is too slow to set the map gliding.
  EXPECT_EQ(place(), after);

  // 60 steps of 90 make 5400, more than the 3360 the map measures, so each way ends in a corner.
  // The far one lies at 1280 - 3360 = -2080 across.
  for (auto [way, corner] : {std::pair{Vec2{90, 90}, Vec2{0, 0}},
                             {Vec2{-90, -90}, Vec2{1280 - 3360, me::screenSize().height - 3360}}}) {
    flick(way, 60);
    stage.wait(1);
    EXPECT_EQ(place(), corner);
  }
}

TEST_F(Ground, glidesOnAfterAFlickUntilItIsTouched) {
  flick({-30, 0}, 8);
  const double left = place().x;
  stage.wait(0.1);
  EXPECT_LT(place().x, left - 60);
  // The touch holds the map but does not use up its speed, so the glide can go on when the finger
  // leaves without having moved.
  engine().touches.began(0, {640, 360});
  const double caught = place().x;
  stage.wait(0.5);
  EXPECT_EQ(place().x, caught);
  engine().touches.ended(0, {640, 360});  // and lets it go on
  stage.wait(1);
  EXPECT_LT(place().x, caught);
  // Steps that begin at 30 and shrink to five sixths each time add up to less than 30 / (1 - 5/6)
  // = 180.
  EXPECT_GT(place().x, left - 30 * 6);  // each step is a sixth shorter
}

TEST_F(Ground, restsOnceABuildingWasTappedWhileItGlided) {
  // A large node that takes clicks, so that the tap meets it although the map is still moving.
  Node& building = map->mNode().make<Node>();
  building.setSize({3000, 3000});
  building.onClick([] {});
  flick({-30, 0}, 8);
  stage.wait(0.05);
  stage.tap(Vec2{640, 360});
  // Now the second tap meets the bare map. It must not wake the rest of the glide, as lifting a
  // finger does in the test before.
  building.remove();
  stage.wait(0.5);
  const Vec2 rests = place();
  stage.tap(Vec2{640, 360});  // which closes the building's options
  stage.wait(0.5);
  EXPECT_EQ(place(), rests);
}

TEST_F(Ground, aSecondFingerChangesNothing) {
  const Vec2 before = place();
  engine().touches.began(0, {640, 360});
  engine().touches.began(1, {700, 360});
  // Finger 0 goes 40 to the left and the map follows at once, before any frame. The 300 that
  // finger 1 travels must not count.
  engine().touches.moved(0, {600, 360});
  engine().touches.moved(1, {900, 360});
  engine().touches.moved(1, {1000, 360});
  EXPECT_EQ(place(), before + Vec2(-40, 0));
}

TEST_F(Ground, bringsThingsIntoTheMiddle) {
  Node& centre = map->widget("bPace4_1");
  auto middle = [&] { return centre.toScreen({centre.size().width / 2, centre.size().height / 2}); };
  map->centerOnNode(centre);
  EXPECT_EQ(middle(), Vec2(640, me::screenSize().height / 2));

  std::string calls;
  // A result above 0 means that the move has begun. While it runs, a second focusNode() returns 0
  // and its callback is dropped.
  EXPECT_GT(map->focusNode(map->widget("bPace3_6"), ownerless([&] { calls += "harbour "; })), 0);
  EXPECT_EQ(map->focusNode(centre, ownerless([&] { calls += "never "; })), 0);  // it moves already
  stage.wait(1);
  EXPECT_EQ(calls, "harbour ");

  // Of two that are asked for, the later one is shown, and both callers go on.
  map->moveToNode(map->widget("bPace2_1"), ownerless([&] { calls += "quarry "; }));
  map->moveToNode(centre, ownerless([&] { calls += "centre"; }));
  stage.wait(2);
  EXPECT_EQ(middle(), Vec2(640, me::screenSize().height / 2));
  // Only the length is compared, so both callbacks must have run once, in whichever order.
  EXPECT_EQ(calls.size(), std::string("harbour quarry centre").size());
  EXPECT_GT(map->moveToPoint({0, 0}), 0);
  stage.wait(2);
  EXPECT_EQ(place(), Vec2(0, 0));
}

TEST_F(CityTest, everyBuildingHasAPlotAndAWayToIt) {
  enterRichCity();
  mapLayer& map = city().maplayer();
  std::map<int64_t, int64_t> plots;  // how many of each kind
  for (const auto& plot : city().buildLayer().children()) {
    int kind = 0, number = 0;
    // Other children of the layer give fewer than two numbers and are passed over.
    if (std::sscanf(plot->name().c_str(), "bPace%d_%d", &kind, &number) != 2) continue;
    plots[kind]++;
    for (int culture = 1; culture <= 5; culture++) {
      const std::string path = cfgStore().row(CfgType::CITY_PATH, culture, plot->name())["path"].toText();
      EXPECT_NE(path, "") << plot->name();
      // Ends up as the last point of the path, given as numbers such as 3,7 that name the widgets
      // paht_p3 and paht_p7.
      Vec2 last;
      for (std::string_view point : me::splitStr(path, ','))
        last = map.widget(fmt::format("paht_p{}", point)).position();
      const Vec2 way = plot->box().centre() - last;
      // Height counts double: 300 across and 200 up make hypot(300, 400) = 500, which is still
      // near enough.
      EXPECT_LT(std::hypot(way.x, way.y * 2), 600) << plot->name();
    }
  }

  const Value& limits = cfgStore().row(CfgType::BUILDING_COUNTRY_LIST, 1, 30)["extValue"];
  for (const Value& row : cfgStore()[CfgType::BUILDING].items()) {
    // One row for each type is enough, so the higher levels are skipped.
    if (row["level"].toInt() > 1) continue;
    const int64_t kind = row["iconWeight"].toInt(), number = row["posi"].toInt();
    // A type with a number has one fixed plot, which must exist. The others may stand on any plot
    // of their kind, so there must be exactly as many plots as the limit allows.
    if (number) {
      EXPECT_TRUE(map.optional(fmt::format("bPace{}_{}", kind, number))) << row["type"].toText();
    } else {
      EXPECT_EQ(plots[kind], limits[row["type"].text()].toInt()) << row["type"].toText();
    }
  }
  for (const auto& [plot, building] : buildingState().building) {
    const Value& def = building->getDef();
    // Plot 4001 splits into 4 and 1 and belongs on bPace4_1.
    EXPECT_EQ(plot / 1000, def["iconWeight"].toInt());
    if (def["posi"].toInt()) {
      EXPECT_EQ(plot % 1000, def["posi"].toInt());
    }
    EXPECT_TRUE(map.optional(fmt::format("bPace{}_{}", plot / 1000, plot % 1000))) << plot;
  }
}

}  // namespace
