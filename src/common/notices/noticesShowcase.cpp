
/*
 * Registers a screen under the name "notices", on which the info bar, a patch of the land and many
 * figures can be watched. Its buttons hand made-up messages to the model's dispatcher, so that
 * whatever listens there reacts as it does in play. Entering the screen loads the map and places
 * the figures; those that walk start each new walk where the last one ended.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/ScriptScreens.h"
#include "common/effects/flyAnimation.h"
#include "common/gotoTile.h"
#include "common/notices/inforBar.h"
#include "common/winMgr.h"
#include "engine/map/TiledMap.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/mapGeometry.h"

namespace {

class noticesShowcase final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void onEnter() override;
  void tell(const char* content);
  /// There and back, for ever.
  void walk(mAnimation& figure, Vec2 from, Vec2 to, std::string_view action = ACTION_MOVE);

  Node& meadow_ = widget("meadow");
  int notices_ = 0;
};

void noticesShowcase::init() {
  viewOn<inforBar>(widget("hud"));
  onClick("btn_close", [this] { close(); });
  onClick("btn_place", [] { jumpToWorldPos({612, 604}); });
  onClick("btn_notice", [this] {
    constexpr const char* contents[] = {
        R"({"id": 2, "txt": ["", "", "612:604", "16"]})",
        R"({"id": 12, "txt": ["1", "Rich Woodland", "590:611", "3@[[9002,12500],[9008,20]]"]})",
        R"({"id": 1, "txt": ["Aldric of Ravenhold"]})",
    };
    // Presses go round the list: the first three tell ids 2, 12 and 1, and the fourth tells 2
    // again.
    tell(contents[notices_++ % 3]);
  });
  onClick("btn_word", [this] { tell(R"({"id": 97})"); });
  onClick("btn_level", [] {
    const Value next = Value::table({{"level", user().lv + 1}});
    client().model.dispatchMsg({MsgType::ROLE_EXP_UPDATE, next}, SERVER_MAIN);
  });
  onClick("btn_announce", [this] { tell(R"({"id": 501, "txt": ["Aldric", "Ravenhold"]})"); });
}

void noticesShowcase::onEnter() {
  if (auto land = TiledMap::load("maps/map.tmx")) {
    constexpr double scale = 0.5;
    // In the map's own points, before scaling, which is why the position below multiplies it by
    // the scale. In a meadow 1000 wide, a tile at x 3000 puts the map at 500 - 1500 = -1000, so
    // the tile lands at 500, the middle.
    const Vec2 there = land->pointOf({560, 640});
    land->setAnchor({});
    land->setScale(scale);
    land->setPosition(
        {meadow_.size().width / 2 - scale * there.x, meadow_.size().height / 2 - scale * there.y});
    meadow_.add(std::move(land));
  }
  const Vec2 middle{330, meadow_.size().height * 0.58};
  // Steps of 45 spread the eight over the full 360, each walking outwards and back at its own
  // angle.
  for (int i = 0; i < 8; i++) {
    auto& figure = meadow_.make<mAnimation>(i % 2 ? "bing_soldier_1_3" : "nongminAni");
    walk(figure, me::pointOnEllipse(middle, 70, 50, 45 * i), me::pointOnEllipse(middle, 230, 170, 45 * i));
  }
  const std::string_view actions[] = {ACTION_BUILD, ACTION_MINING,  ACTION_WOOD,
                                      ACTION_PLANT, ACTION_COLLECT, ACTION_IDLE};
  for (int row = 0; row < 6; row++)
    for (int direction = DIR_DOWN; direction <= DIR_DOWN_RIGHT; direction++) {
      // Five rows show the same figure at different actions. The last takes "lord" for odd
      // directions and a soldier for even ones: direction 4 gives bing_soldier_2_3.
      auto& figure = meadow_.make<mAnimation>(
          row < 5         ? "nongminAni"
          : direction % 2 ? "lord"
                          : fmt::format("bing_soldier_{}_{}", direction / 2, direction / 2 + 1));
      figure.setPosition({640 + 76.0 * (direction - 1), meadow_.size().height - 130 - 82.0 * row});
      figure.playAction(actions[row], direction);
    }
  for (int i = 0; i < 4; i++)
    walk(meadow_.make<mAnimation>("yang_3634"), {80 + 30.0 * i, 130 + 25.0 * i},
         {420 + 40.0 * i, 150 + 10.0 * i});
  auto& bird = meadow_.make<flyAnimation>("ying_fx");
  walk(bird, {200, 640}, {1100, 240}, "dh");
}

// On arrival it calls itself with the ends swapped, so setting the position makes the figure jump
// only the first time.
void noticesShowcase::walk(mAnimation& figure, Vec2 from, Vec2 to, std::string_view action) {
  figure.setPosition(from);
  figure.moveTo(
      to, [=, this, &figure] { walk(figure, to, from, action); }, action);
}

/// As if the server had sent it.
void noticesShowcase::tell(const char* content) {
  client().model.dispatchMsg({MsgType::ROLE_NOTICE, parseJson(content)}, SERVER_MAIN);
}

}  // namespace

static const ScriptScreens noticeScreens{{"notices", [] { winMgr::openOnce<noticesShowcase>(); }}};
