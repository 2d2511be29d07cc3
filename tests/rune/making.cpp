/*
 * Plays through the rune windows the way a player would, by tapping nodes, and compares the texts,
 * tips and outgoing messages with literal ones. The server's half is written out by hand: own(),
 * wear() and receive() bring what it would tell, often as the answer to an order checked just
 * before. Each test is one long session in which later steps build on runes, materials and open
 * windows left by earlier ones, so steps can't be swapped or dropped singly.
 */
#include "tests/rune/RuneTest.h"

namespace {

TEST_F(RuneTest, aRuneIsMadeOfOthers) {
  // Runes 1 and 2 can go into the sword. Rune 3 fits but is locked, and 4 is never chosen, so two
  // of the three places can be filled.
  own({entry(1, 101, 4, 3), entry(2, 111, 1, 2), entry(3, 101, 1, 6, R"(, "lock": true)"), entry(4, 201)});
  openRuneAltar();
  stage.wait(0.5);
  // The list has the order that composeItemsOf(1) gives in rules.cpp, 103, 113, 102, 112, 101, so
  // index 2 is rune 102 and index 4, used further down, is 101.
  tap("hecengItem[2]");  // a fine sword: three plain ones
  stage.shot("runeComposeView2nd");
  EXPECT_EQ(stage.text("runeComposeView2nd/numsTxt1"), "3");
  tap("autoPlayBtn");
  EXPECT_EQ(tip(), "You don't have enough runes that fit.");
  tap("slot3/clickArea");
  tap("btn_select");
  EXPECT_EQ(tip(), "This rune is locked.");
  tap("runeSelectView/close");
  tap("Button_compose");
  EXPECT_EQ(tip(), "Choose the runes that go into it.");
  // Chances are asked for only once all places are taken; with two of three filled nothing may go
  // out.
  EXPECT_FALSE(stage.hasSent(MsgType::RUNE_PROBABILITY));
  // RUNE_UPDATE adds to the runes already there: 1 and 2 are still chosen along with the new 5.
  own({entry(5, 101)}, MsgType::RUNE_UPDATE);
  tap("autoPlayBtn");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_PROBABILITY), R"({"target":102,"ids":"1:2:5"})");
  // Text n stands for star n - 1, so star 2 goes to probabilityTxt3. Star 4 is not in the list,
  // which leaves "-" in probabilityTxt5, and the entry for star 9 must do no harm.
  receive(MsgType::RUNE_PROBABILITY,
          R"({"list": [{"star": 2, "per": 70}, {"star": 3, "per": 30}, {"star": 9, "per": 1}]})");
  stage.shot("runeComposeView2nd 2");
  EXPECT_EQ(stage.text("probabilityTxt3"), "70.00%");
  EXPECT_EQ(stage.text("probabilityTxt5"), "-");
  // An emptied place makes the chances void at once, without waiting for the server.
  tap("slot1/Image_cancel");
  EXPECT_EQ(stage.text("probabilityTxt3"), "-");
  tap("slot1/clickArea");
  tap("runeSelectView/RuneItem[1]");
  tap("btn_select");
  tap("slot1/Image_cancel");
  tap("autoPlayBtn");
  // Two choices were completed in a row, so two answers are due. An answer names neither target
  // nor runes, so only the order tells them apart, and the chance of the last choice has to be the
  // one that stays.
  receive(MsgType::RUNE_PROBABILITY, R"({"list": [{"star": 2, "per": 60}]})");  // of the choice before
  receive(MsgType::RUNE_PROBABILITY, R"({"list": [{"star": 2, "per": 80}]})");
  EXPECT_EQ(stage.text("probabilityTxt3"), "80.00%");
  tap("Button_compose");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_COMPOUND), R"({"target":102,"ids":"1:2:5"})");
  receive(MsgType::RUNE_REMOVE, R"({"ids": [1, 2, 5]})");
  receive(MsgType::RUNE_COMPOUND, R"({"id": 9, "defId": 102, "glv": 1201, "star": 3, "items": [[2100, 4]]})");
  EXPECT_EQ(tip(), "What was left over:\nStrengthening Stone x4");
  // The runes were used up, so the places must be empty again before the next round.
  EXPECT_FALSE(stage.shows("slot1/equip"));
  stage.wait(3);
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 2})");  // the crystals
  // Three runes fill the places again, so the tip that follows can only come from the missing
  // crystals.
  own({entry(5, 101), entry(6, 101), entry(7, 111)}, MsgType::RUNE_UPDATE);
  tap("autoPlayBtn");
  tap("Button_compose");
  EXPECT_EQ(tip(), "You have too few materials.");
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");  // the link was broken, and one rune is gone since
  // After signing in again the list is a whole one: rune 7 is not in it and has to leave the third
  // place.
  own({entry(5, 101), entry(6, 101)});
  EXPECT_FALSE(stage.shows("slot3/equip"));
  tap("runeComposeView2nd/Button_cancel");
  // The crystals were removed above and two runes are too few for three places, so the sword is no
  // longer marked.
  EXPECT_FALSE(stage.shows("hecengItem[2]/hecengFlag"));
}

TEST_F(RuneTest, somethingOfMaterialsOnlyCanBeMadeAtOnce) {
  openRuneAltar();
  stage.wait(0.5);
  tap("hecengItem[4]");
  // With no places to fill, the choice is complete from the start: the chances are asked for on
  // opening, with empty ids.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_PROBABILITY), R"({"target":101,"ids":""})");
  EXPECT_FALSE(stage.shows("autoPlayBtn"));
  tap("Button_compose");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_COMPOUND), R"({"target":101,"ids":""})");
}

TEST_F(RuneTest, materialsAreMadeOneByOneOrAtOnce) {
  openRuneAltar(3);
  stage.wait(0.5);
  tap("cailiaoItem[3]");  // plain crystals
  stage.shot("materialWarehousePage");
  // The first number is what he has, the second what one piece of the next material takes.
  EXPECT_EQ(stage.text("clNumsTxt1") + stage.text("clNumsTxt2"), "20/4");
  tap("materialWarehousePage/btn_heceng");
  // BOX_REMAKE names the material to be made and how many of it, not what is used up.
  EXPECT_EQ(stage.lastSent(MsgType::BOX_REMAKE), R"({"id":2512,"num":1})");
  receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 1, "defId": 2511, "count": 16}})");
  receive(MsgType::BOX_REMAKE, R"({"id": 2512, "num": 1})");
  EXPECT_EQ(tip(), "Made: Fine Crystal x1");
  tap("btn_heceng_duoge");
  tap("maxBtn");
  stage.shot("runeMaterialUse");
  tap("btn_ok");
  // The most he can make is 16 / 4 = 4.
  EXPECT_EQ(stage.lastSent(MsgType::BOX_REMAKE), R"({"id":2512,"num":4})");
  // No change of the bag comes with this answer, so the game still counts 16 plain crystals, and
  // the next order says so.
  receive(MsgType::BOX_REMAKE, R"({"id": 2512, "num": 4})");

  tap("btn_heceng_style");
  tap("runeMaterialStyle/okBtn");
  EXPECT_EQ(tip(), "Choose how far to go.");
  tap("cell2/panel");
  stage.shot("runeMaterialStyle");
  tap("runeMaterialStyle/okBtn");
  // Here id and num are what is put in and tid is how far to go, the other way round from
  // BOX_REMAKE.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_COMPOUND_STYLE), R"({"id":2511,"num":16,"tid":2513})");
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 1})");
  // 16 plain crystals give 4 of 2512; with the 41 there already that is 45, enough for 11 of 2513.
  receive(MsgType::RUNE_COMPOUND_STYLE, R"({"id": 2513, "num": 11})");
  EXPECT_FALSE(stage.shows("runeMaterialStyle"));
  // The chosen material is used up, so the page falls back to the first in its list.
  EXPECT_EQ(stage.text("clTxt"), "Refining Stone") << "the first one";
  EXPECT_EQ(stage.text("hint"), "There is no better material than this one.");

  receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 3, "defId": 80, "count": 7}]})");
  receive(MsgType::ROLE_INFO);
  EXPECT_EQ(stage.text("cailiaoItem[0]"), "7") << "after a broken link";
}

TEST_F(RuneTest, theBagHasRunesAndMaterials) {
  own({entry(1, 101, 2), entry(2, 103, 1, 0, R"(, "lock": true)"), entry(3, 103, 5)});
  wear({});
  openRuneWindow("bag");
  stage.wait(0.5);
  stage.shot("runeBagView");
  // Rune 3 is shown first: the better kind goes before the plainer one, and of the two 103 the
  // higher level leads. Cell 1 is therefore the locked rune 2.
  EXPECT_EQ(stage.text("Text_set_name"), "Level 5");
  tap("runeCell[1]");
  tap("btn_takeoff");
  EXPECT_EQ(tip(), "This rune is locked.");
  tap("btn_puton");
  tap("okBtn");
  // A lock forbids the step before, but not wearing the rune.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_EQUIP), R"({"index":1,"nid":2,"plan":1})");
  wear({});
  openRuneWindow("material");
  stage.wait(0.5);
  stage.shot("runeMaterInfo");
  tap("runeMaterInfo/Button_2");
  EXPECT_EQ(stage.text("clTxt"), "Plain Crystal");
  tap("btn_composite");
  tap("selectNumberView/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::BOX_REMAKE), R"({"id":2512,"num":1})");
}

TEST_F(RuneTest, allRunesOfATypeAreListed) {
  openRuneWindow("compose");
  stage.wait(0.5);
  tap("Button_rune_type4");
  stage.shot("runeComposeView");
  EXPECT_EQ(stage.text("hecengItem[0]/nameTxt"), "Plain Bow Rune");
}

TEST_F(RuneTest, theHandbookShowsWhatStarsBring) {
  openRuneAltar();
  stage.wait(0.5);
  tap("handbookBtn");
  receive(MsgType::RUNE_HANDBOOK_ACTIVE,
          R"({"list": [{"defId": 101, "star": 5, "isNew": true}, {"defId": 111, "star": 4}]})");
  stage.wait(0.5);
  stage.shot("runeHandbookView");
  // The stars of both known runes are added: 5 + 4.
  EXPECT_EQ(stage.text("cellpanel[0]/cateStarTxt"), "9");
  tap("cellpanel[0]/runeIcon[2]");
  EXPECT_EQ(stage.text("activeTxt"), "You have never had this rune.");
  const std::string name = stage.text("runeHandbookDetail/nameTxt");
  tap("cell1/btn_goto");
  stage.shot("runeAltarView at a rune");
  EXPECT_TRUE(stage.text("tbl_node").starts_with(name)) << "the altar begins with it";
  tap("runeAltarView/close");
  tap("runeHandbookDetail/close");
  tap("cellpanel[0]/runeIcon[0]");
  stage.shot("runeHandbookDetail");
  tap("cell3/btn_goto");
  stage.receive(MsgType::ACTIVITY_LIST);
  stage.wait(0.5);
  EXPECT_EQ(stage.text("promotionView/title"), "Events");
  tap("promotionView/close");
  // For this rune the same button leads straight to the window where it is made, while the one he
  // never had led to the altar's list.
  tap("cell1/btn_goto");
  EXPECT_TRUE(stage.shows("runeComposeView2nd"));
  // Forgets the request made when the handbook was opened, so that the check below needs a new
  // one.
  stage.sent.clear();
  receive(MsgType::RUNE_HANDBOOK_NEW);  // one was made
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::RUNE_HANDBOOK_ACTIVE));
  // The rune is new again, but it arrives while the handbook is open, which counts as seen.
  receive(MsgType::RUNE_HANDBOOK_ACTIVE, R"({"list": [{"defId": 101, "star": 6, "isNew": true}]})");
  for (const char* window : {"runeComposeView2nd", "runeHandbookDetail", "runeHandbookView"})
    winMgr::removeWindowByName(window);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("handbookBtn/redpoint")) << "he has seen it there";
}

}  // namespace
