#include "common/winMgr.h"
#include "task/task.h"
#include "tests/city/CityStage.h"

namespace {

class Ways : public CityTest {
 protected:
  Ways() { enterRichCity(); }
  void go(const char* place) {
    winMgr::removeAllWindows();
    guideHelper::closeGuide();
    sent.clear();
    goToTask(Value::table({{"comConType", place}}));
    stage.wait(2);
  }
};

TEST_F(Ways, everyGoalLeadsToWhatHelps) {
  struct Case {
    const char *place, *shown;
  };
  for (const auto& [place, shown] : {Case{"battleByRoad:", "guideView"},
                                     {"buildStation:", "guideView"},
                                     {"capLand:", "guideView"},
                                     {"detect:", "guideView"},
                                     {"dig:", "guideView"},
                                     {"event:", "guideView"},
                                     {"pillage:", "guideView"},
                                     {"pvpCenterVic:", "guideView"},
                                     {"pvpDefVic:", "guideView"},
                                     {"pvpKillNum:", "guideView"},
                                     {"creBuilding:house|99", "buildShopView"},
                                     {"farmerAllot:", "allotLayer"},
                                     {"dailyTech:", "techView"},
                                     {"studyTech:college|1,505|2,502", "techView"},
                                     {"upTech:blacksmith|1,601", "techView"},
                                     {"upBuilding:college", "buildLevelUpLayer"},
                                     {"upBuildNum:college|20|1", "buildLevelUpLayer"},
                                     {"dailyBuilding:", "buildLevelUpLayer"},
                                     {"relicSearch:", "buildingOptMenuLayer"},
                                     {"relicComp:", "buildingOptMenuLayer"},
                                     {"taxation:", "buildingOptMenuLayer"},
                                     {"itemUse:104", "backpackView"}}) {
    go(place);
    EXPECT_TRUE(stage.shows(shown)) << place;
  }
  for (const auto& [place, command] : {std::pair{"tradeArmy:any", MsgType::CITY_P_SOLDIER_VIEW},
                                       {"soldierUpLevel:barrack|101", MsgType::CITY_P_SOLDIER_VIEW},
                                       {"help:", MsgType::CITY_P_REVERT_SOLDIER_VIEW},
                                       {"compose:", MsgType::BOOK_INIT}}) {
    go(place);
    EXPECT_TRUE(hasSent(command)) << place;
    engine().update();
  }
  go("nowhere:in particular");
  EXPECT_FALSE(winMgr::isAnyOpen());
}

TEST_F(Ways, aStudyIsPointedAtInTheTreeOfOnesCulture) {
  go("studyTech:college|1,505|2,502");
  EXPECT_TRUE(stage.shows("guideView"));
  EXPECT_TRUE(stage.find("tech_505")->covers(stage.find("guideView/finger")->toScreen({})));
}

}  // namespace
