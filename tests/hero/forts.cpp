// The heroes of forts, their trials and soldiers.
#include "model/records/forts.h"

#include <fmt/format.h>

#include "common/Shown.h"
#include "hero/hero.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/records/heroes.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

/// Four forts of the hero 3, of which the alliance holds one.
class FortHeroes : public testing::Test {
 protected:
  // A fort's id is made of its place, x * 10000 + y: Oakwatch at x 200, y 50 is 2000050. The
  // answers below name forts by x and y, so both have to agree. Three rows have the herotype 3 and
  // Coldmoor has 1. The rows are laid out first, so that initFortDatas finds them.
  FortHeroes() {
    stage.rows("fortdata", R"([
      {"id": 2000050, "name": "Oakwatch", "icon": 1, "herotype": 3},
      {"id": 1000050, "name": "Wolfgate", "icon": 2, "herotype": 3},
      {"id": 3000050, "name": "Ravenhill", "icon": 3, "herotype": 3},
      {"id": 4000050, "name": "Coldmoor", "icon": 4, "herotype": 1}])");
    initFortDatas();
  }
  // Hero 2032 is idle with st 0, while 2011 is in a trial at x 400, y 50, which is Coldmoor. Its
  // tm is in milliseconds and leaves 60.2 seconds.
  static constexpr const char* heroes = R"({"list": [
    {"id": 2032, "lv": 2, "st": 0, "initNm": 8000, "exp": 540},
    {"id": 2011, "lv": 1, "st": 1, "stid": 2012, "x": 400, "y": 50, "tm": 60200, "nm": 2600, "hp": 50000, "exp": 100}]})";
  // A fort with mine 1 is held by the own alliance: Oakwatch and Coldmoor. Wolfgate belongs to
  // somebody else.
  static constexpr const char* forts = R"({"list": [
    {"x": 200, "y": 50, "type": 1, "mine": 1, "name": "OAK"}, {"x": 100, "y": 50, "type": 1, "mine": 0, "name": "WLF"},
    {"x": 300, "y": 50, "type": 0}, {"x": 400, "y": 50, "type": 1, "mine": 1}]})";
  // Gives both answers the window waits for. Tests call it again whenever something has made the
  // window ask anew.
  void answer() {
    stage.receive(MsgType::WORLD_FORT_HERO_GENERAL, heroes);
    stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, forts);
    stage.wait(0.6);
  }
  // With a fort's id the window shows the hero of that fort. With 0 it chooses by itself, and
  // given these answers it turns to the running trial.
  void open(int64_t fort = 0) {
    openFortGeneral(fort);
    answer();
  }
  Stage stage;
};

TEST_F(FortHeroes, aTrialOpensAtAFortOfTheAlliance) {
  open(3000050);
  EXPECT_EQ(stage.text("next_name"), "Tovar");
  EXPECT_EQ(stage.text("up_table_cell[0]/up_fort_name"), "Oakwatch");  // the own one, then those of others
  EXPECT_EQ(stage.text("up_table_cell[1]/up_fort_name"), "Wolfgate");
  EXPECT_EQ(stage.text("next_general_blood_value"), "Health: 100%");
  stage.shot("fortExperiment");
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_GENERAL));
  answer();
  stage.wait(3);  // for the news that the link is back
  stage.tap("up_table_cell[1]");
  EXPECT_EQ(stage.text("tip"), "Another alliance holds this fort.");
  stage.tap("up_table_cell[0]");
  stage.tap("Button_open");
  // The place sent is that of Oakwatch, the first cell; the tap on Wolfgate before it gave a tip
  // and chose nothing.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_OPEN), R"({"x":200,"y":50})");
  stage.sent.clear();
  stage.receive(MsgType::WORLD_FORT_HERO_OPEN, R"({"x": 200, "y": 50, "st": 1})");
  stage.wait(2);
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_GENERAL));
  // The answer still says that another hero is in a trial, and the window must not jump to him
  // from the one the player looks at.
  answer();
  EXPECT_EQ(stage.text("next_name"), "Tovar");  // still chosen
}

TEST_F(FortHeroes, theChosenFortStaysWhenAnotherIsLost) {
  open(3000050);
  // Gives all three forts of the hero to the alliance, or all but Wolfgate. Only that one number
  // is filled in, so every other brace is doubled for fmt.
  const auto hold = [this](int wolfgate) {
    stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, fmt::format(R"({{"list": [
      {{"x": 100, "y": 50, "type": 1, "mine": {}}}, {{"x": 200, "y": 50, "type": 1, "mine": 1}},
      {{"x": 300, "y": 50, "type": 1, "mine": 1}}]}})",
                                                                   wolfgate));
  };
  hold(1);
  stage.tap("up_table_cell[1]");
  // Own forts are listed first, so Wolfgate drops to the end and Oakwatch moves from cell 1 to
  // cell 0. A choice kept as the number of a cell would now send another fort.
  hold(0);
  stage.tap("Button_open");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_OPEN), R"({"x":200,"y":50})");
}

TEST_F(FortHeroes, noOtherFortTakesThePlaceOfAChosenOneThatIsGone) {
  open(2000050);
  // Oakwatch, chosen when the window opened, comes without mine and so counts as not held.
  // Wolfgate has become an own fort, but it may be opened only after the player has tapped it.
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, R"({"list": [
      {"x": 100, "y": 50, "type": 1, "mine": 1}, {"x": 200, "y": 50, "type": 1}]})");
  stage.tap("Button_open");
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_FORT_HERO_OPEN));
  stage.tap("up_table_cell[0]");
  stage.tap("Button_open");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_OPEN), R"({"x":100,"y":50})");
}

TEST_F(FortHeroes, theWindowClosesWithAPageThatIsRefused) {
  open();
  stage.tap("Button_order");
  stage.receive(MsgType::WORLF_FORT_HERO_SOLDIER, R"({"list": []})");
  // Makes what is shown ask for its data again. The window itself gets its answers just below, so
  // the refusal that follows is meant for the page of soldiers.
  client().shown->outdate();
  stage.wait(0.1);
  answer();
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "ACTIVITY_NO_OPEN"})");
  EXPECT_FALSE(stage.shows("fortGeneralView"));
}

TEST_F(FortHeroes, aRunningTrialCountsDownAndLeadsToItsFort) {
  open();
  // The 60.2 seconds less the 0.6 of waiting in answer leave 59.6, which are shown as a full
  // minute.
  EXPECT_EQ(stage.text("next_conent"), "The trial ends in 0:01:00");
  EXPECT_EQ(stage.text("next_general_blood_value"), "Health: 25.00%");  // of the hero who fights there
  EXPECT_TRUE(stage.shows("up_table_cell[0]/up_fort_exper"));
  stage.shot("fortExperiment_trial");
  stage.tap("Button_friend");
  stage.shot("fortExperiment_help");
  stage.tap("Button_friend");
  EXPECT_FALSE(stage.shows("friend_Info_bg"));

  stage.tap("right_bg_icon");
  stage.wait(0.5);
  EXPECT_EQ(stage.find("hardstar")->children().size(), 2u);  // four halves
  stage.shot("fortHeroInfo");
  stage.tap("fortHeroInfo/close");
  // While a trial runs, this button leads to the fort instead of opening a trial. It asks first,
  // and the window closes once the player agrees.
  stage.tap("Button_open");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_FALSE(stage.shows("fortGeneralView"));
}

TEST_F(FortHeroes, theLastTrialIsRanked) {
  // A row of the ranking begins with the player's uid, so this marks the row "7,Me" as one's own.
  // The fourth part of a row is the damage, 1234 in that case.
  change(user()).uid = 7;
  open();
  stage.tap("Button_rank");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL), R"({"type":1})");
  stage.receive(
      MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL,
      R"({"id": 2012, "tm": 1699990000, "kn": 3, "dt": ["5,Kenji,30,91000,500", "6,Tovar,28,41000,420",
                    "8,Itzel,28,40000,400", "7,Me,20,1234,100"]})");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("kill_num"), "3/6");
  EXPECT_EQ(stage.text("rank_cell[3]/R_cell_Damage_num"), "1,234");
  EXPECT_TRUE(stage.shows("rank_cell[3]/rank_pitch_hint"));
  EXPECT_FALSE(stage.shows("rank_cell[2]/rank_pitch_hint"));
  stage.shot("fortRankView");
  // As many rows as before, but the last now belongs to uid 9. Its mark must go even if the cell
  // is used again for the new row.
  stage.receive(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL,
                R"({"id": 2012, "dt": ["5,Kenji,30,9,9", "6,Tovar,28,8,8", "8,Itzel,28,7,7", "9,Sten,28,6,6"]})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("rank_cell[3]/rank_pitch_hint")) << "he was not in the next one";
  stage.tap("Button_cancel");
  stage.tap("Button_rank");
  // An id without rows is a trial in which nobody did damage; the empty answer further down means
  // that there was no trial at all. The two must not be shown alike.
  stage.receive(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL, R"({"id": 2012, "tm": 1699990000, "kn": 0})");
  stage.wait(0.6);
  EXPECT_TRUE(stage.shows("kill_num"));
  EXPECT_FALSE(stage.shows("not_exper_rank")) << "there was one, though nobody did any damage";
  stage.tap("Button_cancel");
  stage.tap("Button_rank");
  stage.receive(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL);
  stage.wait(0.6);
  EXPECT_TRUE(stage.shows("not_exper_rank"));
  EXPECT_FALSE(stage.shows("kill_num"));
}

TEST_F(FortHeroes, whatIsOverIsAskedForAnew) {
  open(4000050);
  stage.sent.clear();
  // News about the fort of the running trial may mean that the trial is over, so the window asks
  // for the heroes again. Until an answer comes it goes on showing the trial as it was.
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, R"({"x": 400, "y": 50, "type": 1, "mine": 1})");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_GENERAL));  // its last foe has fallen
  EXPECT_TRUE(stage.text("Button_open").starts_with("Go there"));
  stage.sent.clear();
  // Longer than the 60.2 seconds that the trial had left at most, so its countdown has run out and
  // must cause a request by itself.
  stage.wait(61);
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_GENERAL));

  stage.tap("Button_order");
  stage.receive(MsgType::WORLF_FORT_HERO_SOLDIER, R"({"list": [{"id": 2024, "sd": 2}]})");
  stage.tap("Right_hero_cell[0]");
  stage.receive(
      MsgType::WORLD_FORT_RECURIT_SOLDIER,
      R"({"id": 2, "cn": 9, "cd": 3000, "list": [{"id": 104, "nm": 40, "tp": 1, "nd": [[9001, 9]]}]})");
  stage.sent.clear();
  // The offers hold for 3000 milliseconds, so after 4 seconds new ones have been asked for.
  stage.wait(4);
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_RECURIT_SOLDIER), R"({"type":2})");
}

TEST_F(FortHeroes, friendsOfferSoldiers) {
  // 1000 of each resource and 100 gems pay for the first offer below, at 900 and 10, and for the
  // third, at 50 gems, but not for the second, at 5000.
  change(user()).food = change(user()).wood = change(user()).stone = change(user()).gold = 1000;
  change(user()).diamond = 100;
  open();
  stage.tap("Button_order");
  stage.receive(MsgType::WORLF_FORT_HERO_SOLDIER,
                R"({"list": [{"id": 2011, "sd": 1}, {"id": 2024, "sd": 2}, {"id": 2033, "sd": 3}]})");
  EXPECT_EQ(stage.text("Right_hero_cell[0]/hero_name"), "Maren");
  EXPECT_EQ(stage.text("Right_hero_cell[2]/need_level"), "Needs Rank 3");
  stage.shot("fortrecruit");
  stage.sent.clear();
  stage.tap("Right_hero_cell[2]");
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_FORT_RECURIT_SOLDIER));
  stage.tap("Right_hero_cell[0]");
  // Hero 2024 comes second in the answer, yet the first cell asks for type 2, just as it does
  // where 2024 is alone. The cells don't follow the order of the answer.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_RECURIT_SOLDIER), R"({"type":2})");
  const char* offers =
      R"({"id": 2, "cn": 0, "cd": 3600000, "max": 1000, "curWonder": 1200, "wonderMax": 20000, "list": [
    {"id": 104, "nm": 40, "tp": 1, "nd": [[9001, 900], [9002, 10]], "hs": 0},
    {"id": 303, "nm": 70, "tp": 1, "nd": [[9001, 5000]], "hs": 0},
    {"id": 204, "nm": 100, "tp": 2, "nd": [[9008, 50]], "hs": 0}]})";
  stage.receive(MsgType::WORLD_FORT_RECURIT_SOLDIER, offers);
  stage.wait(0.6);
  stage.shot("fortSoldier");
  stage.tap("soldier_cell[1]");
  stage.tap("btn_imme");
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_FORT_SOLDIER_BUY));
  stage.tap("soldier_cell[2]");
  stage.receive(MsgType::WORLD_FORT_RECURIT_SOLDIER, offers);  // as windows ask anew at each half hour
  // The same offers have come again, so the player's choice has to outlast the cells being filled
  // anew.
  EXPECT_TRUE(stage.shows("soldier_cell[2]/chosen"));
  stage.tap("btn_imme");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("MessageBox/msg"), "Pay 50 gems for Knight x100?");
  stage.tap("MessageBox/btn_ok");
  // The index counts from 0 and is the offer's place in the server's list.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_SOLDIER_BUY), R"({"type":2,"index":2})");
  // dx is the index of the offer that was taken. The 100 knights raise the soldiers of heroes from
  // 1200 to 1300.
  stage.receive(MsgType::WORLD_FORT_SOLDIER_BUY,
                R"({"dx": 2, "tm": 0, "curWonder": 1300, "wonderMax": 20000})");
  EXPECT_TRUE(stage.shows("soldier_cell[2]/already_recruit"));
  EXPECT_FALSE(stage.find("btn_imme")->enabled());
  EXPECT_EQ(stage.text("text_num_limit"), "Soldiers of heroes: 1,300/20,000");

  stage.wait(0.5);
  stage.tap("Button_renvo");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_SOLDIER_UPDATA), R"({"type":2})");
  // The same message as before, but this time the player has asked for other offers. The old
  // choice means nothing among them, so it goes back to the first.
  stage.receive(MsgType::WORLD_FORT_RECURIT_SOLDIER, offers);
  EXPECT_TRUE(stage.shows("soldier_cell[0]/chosen"));
}

TEST_F(FortHeroes, ofTwoOffersThatAreAlikeEachCanBeTaken) {
  change(user()).food = 1000;
  open();
  stage.tap("Button_order");
  stage.receive(MsgType::WORLF_FORT_HERO_SOLDIER, R"({"list": [{"id": 2024, "sd": 2}]})");
  stage.tap("Right_hero_cell[0]");
  // Both offers are the same but for hs, which marks the first as taken. Only their place tells
  // them apart, so the choice and the request have to go by index and not by what is offered.
  stage.receive(MsgType::WORLD_FORT_RECURIT_SOLDIER, R"({"id": 2, "cn": 9, "list": [
      {"id": 104, "nm": 40, "tp": 1, "nd": [[9001, 9]], "hs": 1}, {"id": 104, "nm": 40, "tp": 1, "nd": [[9001, 9]]}]})");
  stage.wait(0.6);
  stage.tap("soldier_cell[1]");
  EXPECT_FALSE(stage.shows("soldier_cell[0]/chosen"));
  stage.tap("btn_imme");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_SOLDIER_BUY), R"({"type":2,"index":1})");
}

// Makes a stage of its own, as that of the fixture has other measures. The window must keep its
// full scale there, and a button in it must still be within reach of a tap.
TEST(heroWindows, becomeLowerRatherThanSmallerOnLongPhones) {
  Stage stage({}, 590);
  openFortGeneral(0);
  stage.receive(MsgType::WORLD_FORT_HERO_GENERAL,
                R"({"list": [{"id": 2032, "lv": 2, "st": 0, "initNm": 8000}]})");
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT);
  stage.wait(0.6);
  EXPECT_EQ(stage.find("fortGeneralView/bg")->scaleY(), 1);
  stage.tap("Button_rank");
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL));
}

}  // namespace
