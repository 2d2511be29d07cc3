// A restless player in the lord's windows, and a server that answers what nobody has asked.
#include "lord/looks/skinView.h"
#include "lord/lord.h"
#include "lord/windows.h"
#include "model/PlayerData.h"
#include "tests/restless.h"

namespace {

using enum MsgType;

/// Some are as they should be, in others the numbers are not.
constexpr std::pair<MsgType, const char*> said[] = {
    {MSG_STATISTICS, R"({"heroPlan": 2, "heros": [3, 4, 0, 0, 0], "winNum": 3})"},
    {MSG_STATISTICS, R"({"heroPlan": 99, "heros": 7, "winNum": "x"})"},
    {MSG_ARCH_HERO_EQUIP_PLAN, R"({"data": [1e18, -4]})"},
    {MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, R"({"plan": 1, "index": 9, "uid": 3})"},
    {MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, R"({"plan": -3})"},
    {ROLE_BOOK_ITEM,
     R"({"list": [{"uid": 3, "defId": 421, "locValue": 1, "level": 1e9}, {"uid": 4, "defId": 416,
                         "locValue": 2, "level": -5}, {"uid": 5, "defId": 77777, "locValue": 2}]})"},
    {ROLE_BOOK_ITEM_CHANGE, R"({"processValue": 53, "iteminfo": {"uid": 4, "defId": 416, "locValue": 1}})"},
    {MSG_SHENQI_LIST,
     R"({"list": [{"id": 1, "strengthen": 1010, "breakId": 11}, {"id": 4, "strengthen": 4030, "breakId": 43}]})"},
    {MSG_SHENQI_LIST, R"({"list": [{"id": 99, "strengthen": -1, "breakId": 1e17}, 5]})"},
    {MSG_SHENQI_LIST, "{}"},
    {MSG_SHENQI_STRENGTHEN, R"({"id": 1, "strength": 77})"},
    {MSG_SHENQI_BREAK, R"({"id": 4, "breakId": 0})"},
    {MSG_ADORNMENT_LIST, R"({"curr": 0, "list": [{"id": 1, "status": 0, "duration": -1, "strengthen": 114}],
                             "armySkin": [{"id": 31, "status": 1, "duration": 5, "strengthen": 9}]})"},
    {MSG_ADORNMENT_UPDATE,
     R"({"curr": 1e300, "list": 4, "totem": [{"id": 11, "status": 7, "strengthen": "x"}]})"},
    {MSG_SKIN_LEVEL_STAR, "{}"},
    {MSG_CITY_HONOUR_TECH,
     R"({"totalHonour": 500, "rankList": [{"rankNeed": 0, "techList": [{"defId": 1101, "lv": 8,
                               "maxLv": 8}, {"defId": 5, "lv": 1}]}, {"rankNeed": 5e18, "techList": [{"defId": 2101}]}]})"},
    {MSG_CITY_HONOUR_TECH, R"({"rankList": []})"},
    {MSG_CITY_HONOUR_TECH_UP_LEVEL, R"({"beforeDefId": 1101, "defId": -1, "lv": 1e12, "totalHonour": {}})"},
    {MSG_CITY_HONOUR_TECH_RESET, "{}"},
    {MSG_TITLE_LIST,
     R"({"list": [{"id": 2, "duration": 0}, {"id": 777, "duration": 5}, {"id": 7, "duration": -9}]})"},
    {UPDATE_ROLE_TITLE, R"({"title": 400})"},
    {GET_HEAD_LIST, R"({"list": [{"id": 1}, {"id": 9}]})"},
    {GET_LORD_IMAGE_LIST, R"({"list": 3})"},
    {CHANGE_HEAD, R"({"id": 3000})"},
    {LORD_RENAME, R"({"name": true})"},
    {ROLE_BUFF_UPDATE,
     R"({"list": [{"id": 1, "countDown": 900}, {"id": 17, "countDown": 1e300}, {"id": -8}]})"},
    {ERROR_ALERT, R"({"alert": "ITEM_NOT_ENOUGH"})"},
};

// What this adds to playRestlessly is the end: after all the tapping and talking the lord's page
// must still open and show a name. Besides sound messages the table holds strings and objects
// where numbers belong, negative levels, and values such as 1e300 that fit no integer.
TEST(lordWindows, surviveWhateverIsTappedAndSaid) {
  Stage stage;
  // One plan of heroes in page.cpp asks for VIP 10, so at 9 that one stays shut here.
  change(user()).vip = 9;
  change(user()).diamond = change(user()).gold = 1'000'000;
  // The array holds plain function pointers, which carry neither arguments nor defaults. Hence the
  // lambdas, even for openBuffs, which elsewhere is called without a number; they may capture
  // nothing, or they would not convert.
  constexpr void (*doors[])() = {openLord,         [] { openLordPage(3); }, [] { openBuffs(1); },
                                 openCitySkins,    openHonourTechs,         openTitles,
                                 openAvatarChoice, openPortraitChoice,      openRename,
                                 openGemExchange,  [] { openSkinStars(1); }};
  // The stage is not renewed after this, so the check below runs on whatever state the messages
  // have left behind.
  playRestlessly(stage, 5, said, doors);
  // The name is set only now because the table's LORD_RENAME carries true in place of a name.
  change(user()).name = "Aldric";
  openLord();
  stage.wait(0.6);
  // Only the end is compared, since the level stands before the name, as in "Lv.31 Aldric", and
  // the test does not fix the level.
  EXPECT_TRUE(stage.text("text_user_name").ends_with("Aldric"));
}

}  // namespace
