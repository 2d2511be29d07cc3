/*
 * Prepares a small world of relics for the tests: two books, their recipes and the items these
 * name. The constructor fills the tables and places the player in the city; own then hands out
 * items through the same message the server would send. Recipes refer to items by the ids of the
 * etc table, so the tables must be changed together.
 */
#pragma once

#include "arch/arch.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/records/items.h"
#include "model/records/tasks.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

/// Clay (1) is dug up, ink (2) is made; a pot (3) and a bowl (4) are made of them, and a crown (5), of which
/// there is only one. Spades (11, 12) and a hero (13) are worn, a shell (14) is a find of kind 12.
struct RelicsTest : testing::Test {
  Stage stage;
  RelicsTest() {
    stage.rows("bookmenu", R"([{"id": 1, "name": "Old", "icon": 1}, {"id": 2, "name": "Older", "icon": 2}])");
    // A recipe lists item:count pairs, so the pot takes two clay and one ink. By "order" the bowl
    // comes before the pot. Entry 6 is not open, and 7 belongs to the second book.
    stage.rows("book", R"([
        {"id": 3, "bookId": 1, "order": 2, "open": 1, "recipe": "1:2,2:1", "buttonname": 2},
        {"id": 4, "bookId": 1, "order": 1, "open": 1, "recipe": "1:1"},
        {"id": 5, "bookId": 1, "order": 3, "open": 1, "num": 1, "recipe": "1:1", "upNeed": "1|1:2;2|1:99"},
        {"id": 6, "bookId": 1, "order": 4, "open": 0, "recipe": "1:1"},
        {"id": 7, "bookId": 2, "order": 1, "open": 1, "recipe": "1:1"}])");
    // Bars divide "describe" into one text per level. The crown has three, one more than the parts
    // of its upNeed.
    stage.rows("etc", R"([
        {"id": 1, "name": "Clay", "icon": "pot", "quality": 1, "useType": 102, "bookskillType": 1},
        {"id": 2, "name": "Ink", "icon": "potion", "quality": 2, "useType": 102},
        {"id": 3, "name": "Pot", "icon": "pot", "quality": 2, "useType": 102, "describe": "Holds water."},
        {"id": 4, "name": "Bowl", "icon": "pot", "quality": 2, "useType": 102, "describe": "Holds soup."},
        {"id": 5, "name": "Crown", "icon": "crown", "quality": 3, "useType": 5, "describe": "+1%|+2%|+3%"},
        {"id": 11, "name": "Spade", "icon": "shovel", "quality": 2, "useType": 1, "describe": "Digs|Digs well"},
        {"id": 12, "name": "Gold Spade", "icon": "shovel", "quality": 5, "useType": 1, "describe": "Digs best"},
        {"id": 13, "name": "Card", "icon": "card_pass", "quality": 3, "useType": 10, "describe": "Rides|Leads"},
        {"id": 14, "name": "Shell", "icon": "pot", "quality": 3, "useType": 102, "bookskillType": 12}])");
    change(user()).curSceneId = SCENE_CITY;
    change(user()).majorCityCrood = {30, 40};
  }
  /// uid, item, count, level, and the place where it is worn.
  void own(int64_t uid, int64_t item, int64_t count, int64_t level = 0, int64_t place = -1) {
    // A place below 0 means not worn and sends locValue 1, any other place sends 2. So own(1, 1,
    // 5) gives five clay of level 0, with equipLoc -1 and locValue 1.
    stage.receive(MsgType::ROLE_BOOK_ITEM_CHANGE,
                  toJson(Value::table({{"iteminfo", Value::table({{"uid", uid},
                                                                  {"defId", item},
                                                                  {"count", count},
                                                                  {"level", level},
                                                                  {"equipLoc", place},
                                                                  {"locValue", place < 0 ? 1 : 2}})}})));
  }
};
