// What is shown to the player first, or waits for him.
#include "model/PlayerData.h"
#include "rules/runes.h"
#include "rules/tasks.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, theChaptersTaskToShow) {
  EXPECT_FALSE(getCurChapterTask());
  user().taskCaphterData =
      parseJson(R"([{"id": 1, "status": 3}, {"id": 2, "status": 1}, {"id": 3, "status": 2}])");
  EXPECT_EQ(getCurChapterTask()["id"].toInt(), 3);
  user().taskCaphterData = parseJson(R"([{"id": 1, "status": 3}, {"id": 2, "status": 1}])");
  EXPECT_EQ(getCurChapterTask()["id"].toInt(), 2);
}

TEST_F(ModelTest, aFreeRuneDraw) {
  EXPECT_FALSE(isRuneFreeSearchReady());
  for (auto [search, ready] : {std::pair{R"({"free": 2, "freeNum": 1, "freeTime": 0})", true},
                               {R"({"free": 2, "freeNum": 2, "freeTime": 0})", false},
                               {R"({"free": 2, "freeNum": 1, "freeTime": 9})", false}}) {
    user().runeNormalSearch = std::make_shared<runeSearchData>(runeSearchData{parseJson(search)});
    EXPECT_EQ(isRuneFreeSearchReady(), ready) << search;
  }
}
