// The game's own tables: they can be read, and what a row refers to is there.
#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <set>
#include <tuple>

#include "model/dataFiles.h"
#include "model/techMgr.h"
#include "model/text.h"
#include "tests/model/ModelTest.h"

namespace fs = std::filesystem;

namespace {

/// How a column names rows.
enum Form {
  one,     // 17, or nothing or 0 for none
  ids,     // "17,18" or "17:18"
  counts,  // "17:5,18:1"
};

// Each entry says that a column of one kind names rows of the target, written in the given form. A
// new column that refers to rows needs only a line here to be checked. Where the column is "id",
// the row must have a partner with the same id, as each HERO has in CFG_SOLDIER. A column may also
// point into its own kind, as the next level of a building does.
const struct {
  CfgType kind;
  const char* column;
  Form form;
  CfgType target;
} references[] = {
    {CfgType::BUILDING, "nextlvid", one, CfgType::BUILDING},
    {CfgType::BUILDING, "openLevel", one, CfgType::BUILDING},
    {CfgType::BUILDING, "buildLevel", ids, CfgType::BUILDING},
    {CfgType::BUILDING_SHOP, "buildingId", one, CfgType::BUILDING},
    {CfgType::TECH_UPDATE, "nextid", one, CfgType::TECH_UPDATE},
    {CfgType::TECH_UPDATE, "buildLevel", ids, CfgType::BUILDING},
    {CfgType::TECH_FAMILY, "nextid", one, CfgType::TECH_FAMILY},
    {CfgType::RUNE_DATA, "needRunLevel", ids, CfgType::RUNE_DATA},
    {CfgType::RUNE_DATA, "needItem", counts, CfgType::ETC},
    {CfgType::RUNE_DATA, "basePro", counts, CfgType::LORD_INFO},
    {CfgType::RUNE_PROPERTY, "property", counts, CfgType::LORD_INFO},
    {CfgType::RUNE_STRENGTH, "nextId", one, CfgType::RUNE_STRENGTH},
    {CfgType::RUNE_STRENGTH, "property", counts, CfgType::LORD_INFO},
    {CfgType::RUNE_STRENGTH, "upNeed", counts, CfgType::ETC},
    {CfgType::RUNE_STRENGTH, "decomGet", counts, CfgType::ETC},
    {CfgType::RUNE_STRENGTH, "decomGet2", counts, CfgType::ETC},
    {CfgType::RUNE_MAP, "id", one, CfgType::ETC},
    {CfgType::RUNE_MAP, "destID", one, CfgType::RUNE_MAP},
    {CfgType::RUNE_MAP, "needItem", counts, CfgType::RUNE_MAP},
    {CfgType::RUNE_AWAKEN_NEED, "needitem", counts, CfgType::ETC},
    {CfgType::RUNE_STAR, "cost", counts, CfgType::ETC},
    {CfgType::SHIP_DATA, "nextid", one, CfgType::SHIP_DATA},
    {CfgType::SHIP_DATA, "needItem", counts, CfgType::ETC},
    {CfgType::SHIP_SKILL, "nextlvid", one, CfgType::SHIP_SKILL},
    {CfgType::SHIP_SKILL, "needItem", counts, CfgType::ETC},
    {CfgType::SHIP_TECH, "nextid", one, CfgType::SHIP_TECH},
    {CfgType::SHIP_TECH, "itemType", counts, CfgType::ETC},
    {CfgType::FORTDATA, "capNpc", counts, CfgType::CFG_SOLDIER},
    {CfgType::FORTDATA, "ext", counts, CfgType::LORD_INFO},
    {CfgType::HERO_BOOK, "herobookid", one, CfgType::HERO_BOOK_TYPE},
    {CfgType::HERO_BOOK_TYPE, "nextbookid", one, CfgType::HERO_BOOK_TYPE},
    {CfgType::HERO_BOOK_TYPE, "openskill", one, CfgType::HERO_SKILL},
    {CfgType::HERO_BOOK_TYPE, "skilltips", ids, CfgType::HERO_SKILL},
    {CfgType::HERO_BOOK_TYPE, "needitem", counts, CfgType::ETC},
    {CfgType::HERO_BOOK_TYPE, "needsource", counts, CfgType::ETC},
    {CfgType::HERO_MATERIAL, "soureid", one, CfgType::ETC},
    {CfgType::HERO_MATERIAL, "destid", ids, CfgType::ETC},
    {CfgType::HERO, "nextid", one, CfgType::HERO},
    {CfgType::HERO, "id", one, CfgType::CFG_SOLDIER},
    {CfgType::HEROLEVEL_BASE, "npc", counts, CfgType::CFG_SOLDIER},
    {CfgType::HEROLEVEL_BASE, "basereward", counts, CfgType::ETC},
    {CfgType::HEROLEVEL_BASE, "bonusreward", counts, CfgType::ETC},
    {CfgType::HOLELAND, "reward1", counts, CfgType::ETC},
    {CfgType::HOLELAND, "reward2", counts, CfgType::ETC},
    {CfgType::ACHIEVEMENT, "awards", counts, CfgType::ETC},
    {CfgType::BASTION_DATA, "nextlvid", one, CfgType::BASTION_DATA},
    {CfgType::CROSS_STRONG_HOLD, "nextlvid", one, CfgType::CROSS_STRONG_HOLD},
    {CfgType::BOOK, "id", one, CfgType::ETC},
    {CfgType::BOOK, "bookId", one, CfgType::BOOKMENU},
    {CfgType::BOOK, "recipe", counts, CfgType::ETC},
    {CfgType::BOSS_DATA, "extReward", counts, CfgType::ETC},
    {CfgType::BOSS_DATA, "rewardShow", counts, CfgType::ETC},
    {CfgType::CITY_BUFF, "stype", one, CfgType::LORD_INFO},
    {CfgType::CITY_SKIN, "item", ids, CfgType::ETC},
    {CfgType::SKIN_STRENGTHEN, "typeid", one, CfgType::CITY_SKIN},
    {CfgType::SKIN_STRENGTHEN, "nextlv", one, CfgType::SKIN_STRENGTHEN},
    {CfgType::SKIN_STRENGTHEN, "stype", one, CfgType::LORD_INFO},
    {CfgType::MAP_EVENT_DATA, "toolId", one, CfgType::ETC},
    {CfgType::MAP_EVENT_DATA, "kaoguItems", counts, CfgType::ETC},
    {CfgType::MAP_RAND_EVENT_DATA, "reward", counts, CfgType::ETC},
    {CfgType::MAP_RAND_EVENT_DATA, "npc", counts, CfgType::CFG_SOLDIER},
    {CfgType::BUILDING, "show", counts, CfgType::CFG_SOLDIER},
    {CfgType::CFG_SOLDIER, "skill", ids, CfgType::CFG_SOLDIER_SKILL},
    {CfgType::TECH_UPDATE, "item", counts, CfgType::ETC},
    {CfgType::ARMYTECH, "next", one, CfgType::ARMYTECH},
    {CfgType::ARMYTECH, "need", counts, CfgType::ETC},
    {CfgType::ETC, "gainType", ids, CfgType::ITEM_FROM},
    {CfgType::BARBARIAN_INVASION, "bossid", one, CfgType::BOSS_DATA},
    {CfgType::BARBARIAN_INVASION, "killReward", counts, CfgType::ETC},
    {CfgType::MINI_GAME_GATE_AWARD, "reward", counts, CfgType::ETC},
    {CfgType::MINI_GAME_MAP, "areaAdjacent", ids, CfgType::MINI_GAME_MAP},
};

// Gives the keys that a cell names. The text is split at commas and each part at colons; with
// counts only the first piece of a part is a key. So "17:5,18:1" gives 17 and 18 as counts, and
// "17:18" gives both as ids. A single id takes the same way as a list.
std::vector<std::string> named(const Value& cell, Form form) {
  const std::string text = cell.toText();
  // Only a cell that is 0 as a whole names nothing. A 0 within a list is kept as a key and must
  // have its row.
  if (text.empty() || text == "0") return {};
  std::vector<std::string> keys;
  for (std::string_view part : me::splitStr(text, ','))
    for (std::string_view key : me::splitStr(part, ':')) {
      keys.emplace_back(key);
      // Leaves the inner loop only, so the next part after a comma is still read.
      if (form == counts) break;
    }
  return keys;
}

}  // namespace

TEST_F(ModelTest, everyTableCanBeReadAndNamesARowOnce) {
  std::set<std::string> kinds = {"preload"};  // which is no table
  for (std::string name : {
// Turns the list of kinds into their names as text. An INDEX adds nothing, so a file named after
// an index counts as unknown.
#define KIND(name, number) #name,
#define INDEX(name, number, source)
#include "model/kinds.def"
       }) {
    // The kinds are written in capitals and the files in small letters.
    std::ranges::transform(name, name.begin(), [](char letter) { return char(std::tolower(letter)); });
    kinds.insert(name);
  }
  // Shared by all files, as one kind may be spread over several of them.
  std::set<std::string> ids;
  for (const std::string& file : engine.files.list("config", ".json")) {
    if (file.starts_with("config/cn/") || file.starts_with("config/linegame/")) continue;  // no kinds
    // The two folders are both searched for resources, so a table in both would have two sources
    // that can drift apart.
    EXPECT_FALSE(fs::exists(fs::path(RESOURCE_DIR) / file) &&
                 fs::exists(fs::path(GENERATED_RESOURCE_DIR) / file))
        << file << " is written by hand and made by a tool";
    // The prefix "config/" has 7 letters, and the kind ends at the next slash or dot:
    // "config/etc.json" gives "etc", "config/city_skin/lord.json" gives "city_skin".
    const std::string kind = file.substr(7, file.find_first_of("/.", 7) - 7);
    EXPECT_TRUE(kinds.contains(kind)) << file << ": there is no such kind";
    const Value rows = me::readDataFile(file);
    // An empty table would pass the loop below without a single check.
    EXPECT_GT(rows.size(), 0u) << file;
    for (const Value& row : rows.items()) {
      if (!row.has("id")) continue;
      // The kind is part of the entry, so two kinds may use the same id, but two files of one kind
      // may not. insert() tells by its second value whether the entry is new.
      EXPECT_TRUE(ids.insert(kind + " " + row["id"].toText()).second) << file << ": " << toJson(row);
    }
  }
}

TEST_F(ModelTest, everyTranslationHasItsRow) {
  for (const std::string& file : engine.files.list("config/cn", ".json")) {
    // Cutting the 9 letters of "config/cn" leads from a translation to its table:
    // "config/cn/etc.json" becomes "config/etc.json".
    const Value texts = me::readDataFile(file), rows = me::readDataFile("config" + file.substr(9));
    std::set<std::string> ids;
    for (const Value& row : rows.items()) ids.insert(row["id"].toText());
    EXPECT_GT(texts.size(), 0u) << file;
    // Checked in this direction only: a row without a translation is allowed, a translation
    // without a row is not.
    for (const auto& [id, columns] : texts.fields())
      EXPECT_TRUE(ids.contains(std::string(id))) << file << " " << id;
  }
}

TEST_F(ModelTest, everyRowFindsWhatItRefersTo) {
  // Goes through the store and not the files, so targets are looked up by the same keys as in the
  // game.
  for (const auto& [kind, column, form, target] : references) {
    for (const Value& row : cfgStore()[kind].items())
      for (const std::string& key : named(row[column], form))
        if (!cfgStore().row(target, key)) {
          ADD_FAILURE() << fmt::format("{} {}: {} has no row {}", int(kind), toJson(row), column, key);
          // Ends the whole test at the first missing row, so that one wrong table does not bury
          // the log in failures.
          return;
        }
  }
}

/// By use type: packs and choices name items, some items a soldier, a rune or a buff.
TEST_F(ModelTest, everyItemGivesWhatExists) {
  for (const Value& item : cfgStore()[CfgType::ETC].items()) {
    const int64_t use = item["useType"].toInt();
    const bool isBox = use == 100 || use == 132 || use == 139;
    // Other use types are passed over, as their effect is not checked as a list of rows.
    if (!isBox && use != 122 && use != 133 && use != 138) continue;
    // The three types of boxes are what is left for the last case, thanks to the check above.
    const CfgType target = use == 138   ? CfgType::CFG_SOLDIER
                           : use == 133 ? CfgType::RUNE_DATA
                           : use == 122 ? CfgType::CITY_BUFF
                                        : CfgType::ETC;
    const std::string effect = item["useEffect"].toText();
    // Choices are parted by a bar, and each is a list with counts: "17:5|18:1,19:2" names 17, then
    // 18 and 19. The failures do not end the test, so one run lists all items that are wrong.
    for (std::string_view choice : me::splitStr(effect, '|'))
      for (const std::string& key : named(choice, counts))
        EXPECT_TRUE(cfgStore().row(target, key)) << toJson(item) << " has no " << key;
  }
}

TEST_F(ModelTest, everyCultureHasTheTechnologiesThatItsOthersNeed) {
  // Country, technology and level of each row. They are collected in a pass of their own because a
  // row may need one that stands further down in the table.
  std::set<std::tuple<int64_t, int64_t, int64_t>> levels;
  for (const Value& row : cfgStore()[CfgType::TECH_UPDATE].items())
    levels.insert({row["countryId"].toInt(), row["techid"].toInt(), row["level"].toInt()});
  // A need names a technology and a level but no country, so it is looked up in the country of the
  // row itself. If a row of country 2 needs technology 5 at level 3, then (2, 5, 3) must exist;
  // the same technology in country 1 does not count.
  for (const Value& row : cfgStore()[CfgType::TECH_UPDATE].items())
    for (auto [techid, level] : techMgr::parseTechNeeds(row["needtekId"]))
      ASSERT_TRUE(levels.contains({row["countryId"].toInt(), techid, level})) << toJson(row);
}
