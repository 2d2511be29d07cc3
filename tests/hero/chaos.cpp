// A restless player in the windows about heroes, and a server that answers what nobody has asked.
#include "hero/hero.h"
#include "model/PlayerData.h"
#include "model/records/forts.h"
#include "tests/restless.h"

namespace {

using enum MsgType;

/// Some are as they should be, in others the numbers are not.
constexpr Said said[] = {
    {WORLD_FORT_HERO_IDENTIFY_LIST,
     R"({"list": [{"herobookId": 108, "herobookStatus": 2}, {"herobookId": 201, "herobookStatus": 1}]})"},
    {WORLD_FORT_HERO_IDENTIFY_LIST, R"({"list": [{"herobookId": 99999, "herobookStatus": 7}, 5, "x"]})"},
    {WORLD_FORT_HERO_ACTIVITION, R"({"herobookId": 201, "herobookStatus": 2})"},
    {WORLD_FORT_HERO_UPGRADE_DETIAL, R"({"heroBookId": 108, "advancedValue": 1e300, "time": -5})"},
    {WORLD_FORT_HERO_UPGRADE, R"({"heroBookId": 108, "advancedValue": 40, "voluntarily": 1})"},
    {WORLD_FORT_HERO_UPGRADE_FINISH, R"({"heroBookId": 109})"},
    {MSG_SHENJIANG_DUIHUAN,
     R"({"list": [{"tid": 6102, "can": 5, "scale": 0}, {"tid": -1, "can": 1e18, "scale": -3}]})"},
    {WORLD_FORT_HERO_EXCHANGE, R"({"result": 1})"},
    {WORLD_FORT_HERO_SKILL_LIST,
     R"({"list": [{"id": 12, "tm": 2000}, {"id": 777}], "totem": [{"id": 201, "aTime": -1}]})"},
    {WORLD_FORT_HERO_USE_SKILL, R"({"id": 12, "tm": 5000})"},
    {WORLD_FORT_HERO_GENERAL,
     R"({"list": [{"id": 2011, "st": 1, "stid": 2012, "tm": 3000}, {"id": 2032}, {"id": -4, "st": 1}]})"},
    {WORLD_FORT_HERO_GENERAL, R"({"list": []})"},
    {WORLD_FORTRESS_FAMILY_INIT,
     R"({"list": [{"x": 600, "y": 500, "type": 1, "mine": 1}, {"x": 650, "y": 500, "mine": 9, "type": 1}]})"},
    {WORLD_FORT_HERO_OPEN, R"({"x": 600, "y": 500, "st": 1})"},
    {WORLD_FORT_HERO_HOSTORY_GENERAL, R"({"id": 2012, "dt": ["a,b", ",,,,,,", "1,Kenji,3,4,5"]})"},
    {WORLF_FORT_HERO_SOLDIER, R"({"list": [{"id": 2024, "sd": 2}, {"id": 5, "sd": 500}]})"},
    {WORLD_FORT_RECURIT_SOLDIER,
     R"({"id": 2, "list": [{"id": 104, "nm": 5, "tp": 2, "nd": [[9008, 1]]}, {"id": 0, "nd": 7}]})"},
    {WORLD_FORT_SOLDIER_BUY, R"({"dx": 1e9, "tm": 0})"},
    {MSG_HEROLEVEL_INDEXDATA, R"({"currentLv": 3, "rank": {"rank": 4, "list": [{"item": []}, 6]}})"},
    {MSG_HEROLEVEL_CONQUER,
     R"({"currentLv": 3, "currentPosi": 1, "max": 9, "cleanAble": true, "history": {"3": [2]}})"},
    {MSG_HEROLEVEL_CONQUER, R"({"currentLv": 1e15, "currentPosi": -8, "max": "x", "history": 4})"},
    {MSG_HEROLEVEL_CONQUER_RESULT,
     R"({"isWin": true, "currentLv": 4, "currentPosi": 2, "history": {"4": [0, 2, 0]}, "ItemList": [[9001, 5]]})"},
    {MSG_HEROLEVEL_CONQUER_RESULT, R"({"isWin": false, "currentLv": -5, "currentPosi": 1e12, "revert": 1})"},
    {MSG_HEROLEVEL_CONQUER_RESULT, R"({"isWin": true, "currentLv": 9e17, "currentPosi": 9e17})"},
    {MSG_HEROLEVEL_SAODANG_RESULT, R"({"currentLv": 6, "itemList": [[9001, 5], 3, [6101]]})"},
    {MSG_HEROLEVEL_RESET, "{}"},
    {ERROR_ALERT, R"({"alert": "ITEM_NOT_ENOUGH"})"},
};

// Most of what is tested is that nothing breaks on the way: the messages above, sound and
// senseless ones mixed, arrive while windows are opened and tapped. The checks after it show that
// the client is still of use and not merely alive.
TEST(heroWindows, surviveWhateverIsTappedAndSaid) {
  Stage stage;
  initFortDatas();
  change(user()).vip = 9;
  change(user()).vipTime = Deadline(1e9);
  // The doors are plain function pointers without arguments. openFortGeneral takes a fort, so it
  // is wrapped in a lambda, which must capture nothing or it would not turn into such a pointer.
  // The fort 6000500 is the one at x 600, y 500, since 600 * 10000 + 500 = 6000500, and the
  // messages above speak of that place too.
  constexpr void (*doors[])() = {openFortIdentify, openHeroLevels, openHeroSkills,
                                 [] { openFortGeneral(6000500); }};
  playRestlessly(stage, 3, said, doors);
  // Nobody knows which windows the restless player has left open or closed, so the one to be
  // checked is opened once more.
  openFortIdentify();
  // The first entry of the table has to stay a sound list with card 108 raised, as it is used here
  // by its place. It must win over whatever the senseless lists have left behind.
  stage.receive(WORLD_FORT_HERO_IDENTIFY_LIST, said[0].second);
  stage.wait(0.6);
  // The name belongs to the raised card 108, so it appears only if the sound list was taken in and
  // its first card chosen.
  EXPECT_EQ(stage.text("Text_generalName"), "Aldric");
}

}  // namespace
