// The campaign as a player sees it.
#include <fmt/format.h>

#include "minigame/minigame.h"
#include "model/PlayerData.h"
#include "tests/Stage.h"

namespace {

class Campaign : public testing::Test {
 protected:
  Campaign() { user().countryId = 1; }
  /// Won stages of the first map.
  void open(const char* points, int64_t max = 15) {
    openCampaign(parseJson(fmt::format(R"({{"mapId": 4, "points": {}, "max": {}}})", points, max)));
    stage.wait(0.5);
  }
  Stage stage{{}, 590};
};

TEST_F(Campaign, looks) {
  open("[401, 402, 404, 405, 408, 409, 407]", 7);
  stage.shot("campaign590");
  for (int64_t map : {1, 2, 3, 5, 6}) {
    closeCampaign();
    openCampaign(parseJson(fmt::format(R"({{"mapId": {}, "points": [{}01, {}02], "max": 90}})", map, map, map)));
    stage.wait(0.5);
    stage.shot("campaign" + std::to_string(map));
  }
}

}  // namespace
