/*
 * Covers what the server tells about heroes: trials at forts and their rankings, hero cards,
 * skills, quests and soldiers for hire. The card tests share a fixture whose three tables link a
 * hero type to its card and the card to its levels; the server's list is then laid over them. Many
 * updates carry only part of a record, so the tests check which fields change and which stay.
 */
#include "model/records/heroes.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, aFortsTrialIsCountedDownAndRanked) {
  receive(MsgType::WORLD_FORT_HERO_RANK,
          R"({"id": 3, "tm": 60000, "cd": 5000, "list": [{"rk": 1, "nm": "Ada"}],
                                            "mrk": {"rk": 9, "nm": "Bo", "ht": 0.5}})");
  wait(10);
  const auto& trial = user.fortheroRankList;
  // After ten seconds 60000 is down to 50000, while the 5000 of cd has run out and stops at 0
  // instead of going negative.
  EXPECT_EQ(trial->tm.left(), 50000);
  EXPECT_EQ(trial->cd.left(), 0);
  EXPECT_EQ(trial->list[0].nm, "Ada");
  ASSERT_TRUE(trial->myRank);
  // The player's own row reads "me" whatever name was sent with it.
  EXPECT_EQ(trial->myRank->nm, "me");
  EXPECT_EQ(trial->myRank->ht, 0.5);
}

TEST_F(ModelTest, theLastTrialListsItsPlayers) {
  rows("hero", R"([{"id": 3, "name": "Falcon"}])");
  // Each row is text split at commas, but a name may hold a comma too. The numbers are therefore
  // counted from the end: in the third row 200 is the last but one, and "Smith, John" is what
  // remains after the uid. A row with only uid and name is still listed.
  receive(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL,
          R"({"id": 3, "kn": 2, "dt": ["77,Ada,9,1500,30", "78,Bo", "79,Smith, John,8,200,5"]})");
  const auto& last = user.fortheroHistoryRankList;
  EXPECT_EQ(last->heroName, "Falcon");
  ASSERT_EQ(last->list.size(), 3u);
  EXPECT_EQ(last->list[0].HurtPercent, 1500);
  // The ranking is the place in the list, counted from one.
  EXPECT_EQ(last->list[1].Ranking, 2);
  EXPECT_EQ(last->list[1].name, "Bo");
  EXPECT_EQ(last->list[2].name, "Smith, John");
  EXPECT_EQ(last->list[2].HurtPercent, 200);
  // Without an id there has been no trial, so the row that comes along is not listed.
  receive(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL, R"({"dt": ["77,Ada,9,1500,30"]})");
  EXPECT_EQ(last->id, 0);
  EXPECT_TRUE(last->list.empty());
}

class HeroCardTest : public ModelTest {
 protected:
  HeroCardTest() {
    // Two heroes; the first has a second level.
    rows("hero_book_type", R"([
      {"id": 11, "herobookid": 1, "herobooklv": 1, "atkplus": 1000, "defplus": 20, "dmgplus": 3, "fight": 50},
      {"id": 12, "herobookid": 1, "herobooklv": 2, "atkplus": 2500, "defplus": 25, "dmgplus": 3, "fight": 80},
      {"id": 21, "herobookid": 2, "herobooklv": 1, "atkplus": 7}])");
    // Each hero starts at its first card, 11 or 21, and needherotypeid leads to the rows of the
    // hero table with that herotype.
    rows("hero_book", R"([{"id": 1, "herobookid": 11, "needherotypeid": 1},
                          {"id": 2, "herobookid": 21, "needherotypeid": 2}])");
    rows("hero", R"([{"id": 5, "herotype": 1, "bookstar": 5}, {"id": 6, "herotype": 1, "bookstar": 6}])");
    // The server names card 11 only, so the second card has to come from the tables.
    receive(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, R"({"list": [{"herobookId": 11, "herobookStatus": 1}]})");
  }
  // This refers to the live record, so the tests see each later message through it without
  // fetching it again.
  const heroBookList& cards = user.worldIdentifyList;
};

TEST_F(HeroCardTest, thereIsACardForEachHero) {
  ASSERT_EQ(cards.heroList.size(), 2u);
  EXPECT_EQ(cards.getBookStatus(11), Hero_Activating);
  EXPECT_EQ(cards.heroList[1]->defId, 21);
  EXPECT_EQ(cards.getBookStatus(21), Hero_NoEnough);
  // Card 12 is the second level of the hero whose card is now 11, and its stars are found all the
  // same. Of the two heroes of type 1 the one with bookstar 5 counts.
  EXPECT_EQ(cards.getBookStars(12), 5);
  // The hero table has no hero of type 2, hence no stars.
  EXPECT_EQ(cards.getBookStars(21), 0);
}

TEST_F(HeroCardTest, aCardIsActivatedAndRisesALevel) {
  receive(MsgType::WORLD_FORT_HERO_ACTIVITION, R"({"herobookId": 11, "herobookStatus": 2})");
  // Activation gains the whole row of card 11, as there was no bonus before.
  EXPECT_EQ(host.tips,
            (Lines{"moreHeroAttack(1,000)", "moreHeroDefence(20)", "moreHeroDamage(3)", "morePower(50)"}));
  EXPECT_EQ(cards.getActiveBonus().attack, 1000);

  host.tips.clear();
  // The first message sets the progress to 10.5, the second raises it to 12.75, and the tip shows
  // the 2.25 between them. The second has no time, so the countdown of 9000 stays.
  receive(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL,
          R"({"heroBookId": 11, "advancedValue": "10.5", "time": 9000})");
  receive(MsgType::WORLD_FORT_HERO_UPGRADE, R"({"heroBookId": 11, "advancedValue": 12.75})");
  EXPECT_EQ(host.tips, Lines{"moreProgress(2.25)"});
  EXPECT_EQ(cards.heroList[0]->progress, 12.75);
  EXPECT_EQ(cards.heroList[0]->countTime.left(), 9000);
  EXPECT_EQ(cards.heroList[0]->herobookStatus, Hero_Using);

  host.tips.clear();
  receive(MsgType::WORLD_FORT_HERO_UPGRADE_FINISH, R"({"heroBookId": 12})");
  // A new level shows the difference between the rows: 2500 - 1000 = 1500, 25 - 20 = 5, 3 - 3 = 0
  // and 80 - 50 = 30. A gain of 0 is shown too.
  EXPECT_EQ(host.tips,
            (Lines{"moreHeroAttack(1,500)", "moreHeroDefence(5)", "moreHeroDamage(0)", "morePower(30)"}));
  EXPECT_EQ(cards.heroList[0]->defId, 12);
  EXPECT_EQ(cards.heroList[0]->progress, 0);
  // The higher level replaces the lower one's bonus; adding them would give 3500.
  EXPECT_EQ(cards.getActiveBonus().attack, 2500);
}

TEST_F(ModelTest, aUsedSkillWaitsAgainInTheSameRecord) {
  receive(MsgType::WORLD_FORT_HERO_SKILL_LIST, R"({"list": [{"id": "4", "tm": 0}],
                                                  "totem": [{"id": 5, "tm": 0, "aTime": -1}]})");
  // Both are fetched before the skill is used, so the checks below hold only if the update changes
  // these very records and does not put new ones in their place.
  auto skill = user.heroSkillList[0], totem = user.totemSkillList[0];
  EXPECT_TRUE(totem->endless);
  receive(MsgType::WORLD_FORT_HERO_USE_SKILL, R"({"id": 5, "tm": 2500, "aTime": 1000})");
  EXPECT_EQ(skill->tm.left(), 0);
  EXPECT_EQ(totem->tm.left(), 2500);
  EXPECT_EQ(totem->atime.left(), 1000);
  EXPECT_FALSE(totem->endless);
}

TEST_F(ModelTest, aSkillTellsHowItWent) {
  rows("hero_skill", R"([{"id": 4, "suctips": "Done", "failtips": "Missed"}])");
  // A success shows suctips although a param comes with it. A failure is shown in red, with
  // failtips, or with the text resolved from its param if there is one.
  receive(MsgType::HERO_SKILL_NOTICE, R"({"skillId": 4, "success": true, "param": ["tid1"]})");
  receive(MsgType::HERO_SKILL_NOTICE, R"({"skillId": 4, "success": false})");
  receive(MsgType::HERO_SKILL_NOTICE, R"({"skillId": 4, "success": false, "param": ["tid1", 7]})");
  EXPECT_EQ(host.tips, (Lines{"Done", "ff0000 Missed", R"(ff0000 resolved ["tid1",7])"}));
}

TEST_F(ModelTest, aNewQuestBeginsBelowTheFirstLevel) {
  receive(MsgType::MSG_HEROLEVEL_INDEXDATA, R"({"currentLv": 12, "max": 12})");
  // The reset has no content: the level falls to 0, below the first, and the maximum stays.
  receive(MsgType::MSG_HEROLEVEL_RESET);
  EXPECT_EQ(user.lilian_upgradLv, 0);
  EXPECT_EQ(user.lilian_upgradMax, 12);
}

TEST_F(ModelTest, soldiersAreBoughtFromAFortsHero) {
  receive(
      MsgType::WORLD_FORT_RECURIT_SOLDIER,
      R"({"id": 1, "cn": 3, "cd": 8000, "wonderMax": 50, "list": [{"id": 101, "hs": 1}, {"id": 102, "hs": 0}]})");
  EXPECT_EQ(user.fortRecuritSoldierData->recuritNum, 3);
  EXPECT_EQ(user.fortRecuritSoldierData->CountTime.left(), 8000);
  EXPECT_TRUE(user.fortRecuritSoldierList[0]->halfrecurit);
  EXPECT_FALSE(user.fortRecuritSoldierList[1]->halfrecurit);
  // The dx counts from zero, so 1 marks the second soldier as bought at half. No cd is sent, and
  // the countdown keeps its 8000.
  receive(MsgType::WORLD_FORT_SOLDIER_BUY, R"({"dx": 1, "tm": 2, "curWonder": 20, "wonderMax": 50})");
  EXPECT_TRUE(user.fortRecuritSoldierList[1]->halfrecurit);
  EXPECT_EQ(user.fortRecuritSoldierData->recuritNum, 2);
  EXPECT_EQ(user.fortRecuritSoldierData->CountTime.left(), 8000);
}
