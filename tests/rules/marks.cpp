// What is shown to the player first, or waits for him.
#include "model/records/techs.h"
#include "rules/city.h"
#include "rules/runes.h"
#include "rules/tasks.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, theChaptersTaskToShow) {
  EXPECT_FALSE(getCurChapterTask());
  // Status 2 goes before status 1 although it stands later in the list, and status 3 is passed
  // over. Without a 2, the task with status 1 is shown.
  user.taskCaphterData =
      parseJson(R"([{"id": 1, "status": 3}, {"id": 2, "status": 1}, {"id": 3, "status": 2}])");
  EXPECT_EQ(getCurChapterTask()["id"].toInt(), 3);
  user.taskCaphterData = parseJson(R"([{"id": 1, "status": 3}, {"id": 2, "status": 1}])");
  EXPECT_EQ(getCurChapterTask()["id"].toInt(), 2);
}

TEST_F(ModelTest, aFreeRuneDraw) {
  EXPECT_FALSE(isRuneFreeSearchReady());
  // A draw is free while freeNum is below free and no freeTime is left; either one alone is not
  // enough.
  for (auto [search, ready] : {std::pair{R"({"free": 2, "freeNum": 1, "freeTime": 0})", true},
                               {R"({"free": 2, "freeNum": 2, "freeTime": 0})", false},
                               {R"({"free": 2, "freeNum": 1, "freeTime": 9})", false}}) {
    user.runeNormalSearch = std::make_shared<runeSearchData>(runeSearchData{parseJson(search)});
    EXPECT_EQ(isRuneFreeSearchReady(), ready) << search;
  }
}

TEST_F(ModelTest, whatTheCultureHasResearched) {
  // Players' techs are kept by row id, not by techid, so the first row of the techid is looked up;
  // 0 means there is none.
  const auto rowOf = [](int64_t techid) {
    for (const Value& row : cfgStore()[CfgType::TECH_UPDATE].items())
      if (row["techid"].toInt() == techid) return row["id"].toInt();
    return int64_t(0);
  };
  const int64_t ofCulture = rowOf(22003), other = rowOf(501);
  // Both must hold: the tech is of the culture, and its status is TECH_USED.
  for (auto [row, status, studied] : {std::tuple{other, TECH_USED, false},
                                      {ofCulture, TECH_TECHING, false},
                                      {ofCulture, TECH_UNUSED, false},
                                      {ofCulture, TECH_USED, true}}) {
    // Emptied for each case, or the tech of the case before would still count.
    user.techServerDatas.clear();
    user.techServerDatas.put(row, std::make_shared<techData>(row, status));
    EXPECT_EQ(hasStudiedTech22(), studied);
  }
}
