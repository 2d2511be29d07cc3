#include "minigame/scene/GameParams.h"
#include "tests/Stage.h"

TEST(battleScreen, looks) {
  Stage stage;
  int i = 0;
  for (int64_t map : {10000, 5, 9, 20, 80}) {
    enterGame({.map_id = map, .map_name = "Oak Harbour", .skill_id = 101, .country_camps = {1, 3, 4}});
    stage.wait(1.5);
    stage.shot("battle" + std::to_string(++i) + "a");
    stage.wait(25);
    stage.shot("battle" + std::to_string(i) + "b");
  }
}
