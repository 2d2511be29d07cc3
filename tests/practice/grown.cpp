// Who signs in as "player" is a lord that could have grown that way.
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "folders.h"
#include "practice/Battle.h"
#include "practice/Feature.h"
#include "practice/Land.h"
#include "practice/tables.h"

namespace {

// Each test gets a new world with one recorded lord who has signed in and entered the map, and
// compares what he has with the tables and with the messages he was told. `told` is declared
// before `lord`, whose link writes into it, and `world` before `lord`, who is built upon it;
// another order would let them be used before they are built.
struct Grown : testing::Test {
  Grown() {
    setServerNow(1'800'000'000'000);
    // The link must stand before the sign-in, since the tests read their limits from those
    // messages. A later message of the same type replaces the earlier one.
    lord.link = [this](const Message& message) { told[message.t] = message.c; };
    lord.signIn();
    lord.enterMap();
  }
  int64_t level(const char* type) const { return lord.building(lord.plotOf(type))["level"].toInt(); }

  std::map<MsgType, Value> told;
  World world{1};
  Lord lord{world, "somebody", 7, info()};

 private:
  static Value info() {
    std::ifstream file(PRACTICE_DIR + "/data/players.json");
    const Value players = parseJson(std::string(std::istreambuf_iterator<char>(file), {}));
    for (const Value& one : players["player"]["lords"].items())
      if (one["name"].text() == "Sigrun") return one;
    return {};
  }
};

}  // namespace

TEST_F(Grown, hasTheCityThatItsBuildingsNeed) {
  Bonuses allowed;
  // "ext" of the town centre says how many buildings of a type may stand. With 4 for a type, a
  // fifth one fails; a type that is not named there may stand once.
  allowed.addAll(lord.building(lord.plotOf("center"))["ext"]);
  std::map<std::string, int> count;
  for (const auto& [plot, id] : lord.buildings) {
    const Value& def = lord.building(plot);
    for (const char* needs : {"buildLevel", "openLevel"})
      EXPECT_TRUE(lord.meets(def[needs])) << def["name"].toText() << ' ' << plot;
    ++count[def["type"].toText()];
  }
  for (const auto& [type, number] : count)
    EXPECT_LE(number, allowed.all().contains(type) ? int(allowed[type]) : 1) << type;
  EXPECT_GE(lord.idleWorkers(), 0);
  for (const Resource& resource : resources) {
    // A resource called "food" is looked up as "maxFood" in the city's message.
    const std::string name =
        "max" + std::string(1, char(std::toupper(resource.name[0]))) + std::string(resource.name.substr(1));
    EXPECT_LE(lord.owned(resource.id), told[MsgType::CITY_UPDATE][name].toInt()) << name;
  }
}

TEST_F(Grown, knowsAndCommandsWhatThatCityAllows) {
  // All levels are gathered first, because a technology may need one that comes later in the list.
  // One he lacks counts as level 0.
  std::map<int64_t, int64_t> techs;
  for (const Value& id : told[MsgType::CITY_TECH_INIT]["old"].items()) {
    const Value& tech = row("tech_update", id.toInt());
    techs[tech["techid"].toInt()] = tech["level"].toInt();
  }
  for (const Value& id : told[MsgType::CITY_TECH_INIT]["old"].items()) {
    const Value& tech = row("tech_update", id.toInt());
    EXPECT_TRUE(lord.meets(tech["buildLevel"])) << tech["name"].toText();
    for (const auto& [needed, level] : contentsOf(tech["needtekId"]))
      EXPECT_GE(techs[needed], level) << tech["name"].toText();
  }
  std::set<int64_t> trained;
  // "show" pairs a soldier with a number, and he counts as trainable where that number is 0. One
  // building that shows him so is enough.
  for (const auto& [plot, id] : lord.buildings)
    for (const auto& [soldier, level] : contentsOf(lord.building(plot)["show"]))
      if (level == 0) trained.insert(soldier);
  for (const auto& [soldier, number] : lord.soldiers)
    EXPECT_TRUE(!number || trained.contains(soldier)) << row("cfg_soldier", soldier)["name"].toText();
  EXPECT_LE(sizeOf(lord.wounded), bedsOf(lord));

  // Land without a hold, or of another owner, is passed over here; the limit on all his land
  // follows below.
  for (const auto& [tile, place] : world.part<Land>().owned())
    if (place.hold && place.owner == &lord) {
      EXPECT_LE(sizeOf(place.hold->soldiers), row("bastion_data", place.hold->level)["num"].toInt())
          << place.hold->name;
    }
  EXPECT_LE(double(world.part<Land>().sizeOf(lord)), lord.property("LandNumAdd"));
}

TEST_F(Grown, hasWhatHeCouldHaveMade) {
  const auto check = [&](const Value& runes) {
    for (const Value& rune : runes.items())
      EXPECT_LE(row("rune_strength", rune["glv"].toInt())["level"].toInt(), level("altar")) << toJson(rune);
  };
  check(told[MsgType::RUNE_BACKPACK]["list"]);
  for (const Value& plan : told[MsgType::RUNE_INFO]["list"].items()) check(plan["list"]);
  for (const auto& [type, ship] : lord.warships) EXPECT_LE(ship.level()["lv"].toInt(), level("boat")) << type;
  // Experience lies below what the next level asks. For VIP levels with bounds at 100 and 200, 100
  // to 199 would pass.
  EXPECT_LT(lord.exp, row("level", lord.level + 1)["exp"].toInt());
  EXPECT_GE(lord.vipExp, row("vip_df", lord.vipLevel)["exp"].toInt());
  EXPECT_LT(lord.vipExp, row("vip_df", lord.vipLevel + 1)["exp"].toInt());
  for (const MsgType others : {MsgType::FAMILY_INIT, MsgType::FAMILY_MEMBER})
    EXPECT_FALSE(told.contains(others)) << "he is in no alliance";
}
