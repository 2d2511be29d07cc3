// Five weeks of a newcomer who comes by three times a day and does whatever the game asks of him. What he
// hasn't had by then, nobody ever gets. Where the tables alone tell what can't be had, sources.cpp does.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "practice/Alliances.h"
#include "practice/features/Kingdom.h"
#include "tables/shops.h"
#include "tables/tasks.h"
#include "tests/practice/Newcomer.h"

namespace {

using enum MsgType;

// Adds to Newcomer a full visit, in which he does a bit of everything, and the errands that only a
// longer stay needs.
class Resident : public Newcomer {
 public:
  explicit Resident(int64_t culture) : Newcomer(culture) { waits = false; }

  // Gifts, mail and harvest come first, because the building and buying after them spend what they
  // bring. What he can't afford today is tried again at the next visit.
  void visit() {
    come();
    lord.signIn();
    claim();
    order(ROLE_MAIL_ALL_GET_ITEM);
    openChests();
    bringIn();
    fillFields();
    heal();
    buildShips();  // before all wood is spent
    for (const char* type : {"lumber", "food", "stone", "house", "altar"}) build(type);
    // Works on a copy, since reaching one step can change the list of steps while the loop is
    // still going through it.
    const Value chapter = steps.copy();
    for (const Value& step : chapter.items())
      if (step["status"].toInt() == CHAPTER_RUNS) reach(row("caphter_task", step["id"].toInt()));
    for (const Value& task : rows("task_list").items()) reach(task);
    raise("center");
    makeBooks();
    buy(SHOP_HORN, ITEM_HORN, 1);  // for technologies of the watchtower
    donate();
    meetHero();
    leave();
  }

 private:
  // Does nothing if he already has enough; otherwise he orders the full number and not just the
  // difference. With 1 in hand and 3 wanted he ends up with 4, if he can pay.
  void buy(int64_t shop, int64_t item, int64_t number) {
    if (lord.owned(item) >= number) return;
    order(SHOP_INIT, {{"shopId", shop}});
    // Held apart from told, which the answers to the purchases below write to.
    const Value wares = told[SHOP_INIT]["list"];
    for (const Value& ware : wares.items())
      if (ware["itemDefId"] == item)
        order(SHOP_BUY, {{"shopId", shop}, {"defId", ware["id"]}, {"buyAmount", number}});
  }
  void buildShips() {
    for (const Value& ship : rows("ship_data").items()) {
      const int64_t type = ship["type"].toInt();
      // Only the first level of a type he lacks is built, and only once he has a dock. If the
      // timber can't be bought, the type stays missing and the next visit tries again.
      if (ship["lv"].toInt() > 1 || lord.warships.contains(type) || !count("boat")) continue;
      for (const auto& [timber, number] : contentsOf(ship["needItem"])) buy(SHOP_BOAT, timber, number);
      order(MSG_WARSHIP_BUILD, {{"type", type}});
    }
  }
  void donate() {
    for (const Value& tech : rows("tech_family").items())
      if (tech["level"].toInt() == 1)
        lord.hear({FAMILY_TECH_GIVEN, Value::table({{"techId", tech["techid"]}, {"resourceId", FOOD}})});
  }
  void meetHero() {
    for (const auto& [fort, holder] : world.part<Land>().forts)
      if (isHeldBy(lord, fort)) {
        order(WORLD_FORT_HERO_OPEN, {{"x", fort.x}, {"y", fort.y}});
        march(TROOP_STATE_FORT_TRIAL, fort);
        // One trial a visit is enough: he marches to the first fort that his side holds and looks
        // no further.
        return;
      }
  }
};

class Month : public testing::TestWithParam<int64_t> {};

}  // namespace

TEST_P(Month, bringsWhateverTheGamePromises) {
  // The pause is 8 hours, so 35 days, or 50,400 minutes, give about 105 visits.
  constexpr int days = 35, pause = 8 * 3600;
  // A fixed seed keeps chance the same in each run, so a failure can be repeated.
  serverChance().seed(1);
  Resident player(GetParam());
  while (player.minutes() < days * 24 * 60) player.visit(), player.wait(pause);
  // The loop ends with a wait, so he comes once more to see where things stand by now.
  player.come();
  Lord& lord = player.lord;

  constexpr int64_t chapters = 9;  // the later ones take longer
  const int64_t chapter = player.chapter["id"].toInt();
  EXPECT_GE(chapter, chapters) << "the next one has never begun";
  // Steps still running are a failure only in chapter 9 itself; from chapter 10 on they may be
  // unfinished.
  for (const Value& step : player.steps.items())
    EXPECT_TRUE(chapter > chapters || step["status"].toInt() != CHAPTER_RUNS) << fmt::format(
        "chapter {}: \"{}\" {} of {}", chapter, row("caphter_task", step["id"].toInt())["gole"].text(),
        step["value"].toInt(), step["maxValue"].toInt());
  for (const Value& task : rows("task_list").items())
    EXPECT_TRUE(lord.deeds[Deed::finished].contains(task["id"].toInt()))
        << "he has never done the task \"" << task["name"].text() << '"';

  const Alliance* alliance = player.world.part<Alliances>().of(lord);
  ASSERT_TRUE(alliance);
  // Looks for technologies that are paid for but idle. With a price of 1,000 points, an inactive
  // one may stand at 999 but not at 1,000.
  for (const auto& [id, tech] : alliance->techs)
    if (const Value& level = row("tech_family", tech.id); !tech.active)
      EXPECT_LT(tech.point, level["point"].toInt())
          << "his alliance has paid for \"" << level["name"].text() << "\", and nobody studies it";

  // Starts with the kinds he has made. The loop below then inserts the kind of each book, and an
  // insert that succeeds means it was missing. As it is now in the set, it is reported only once.
  std::set<int64_t> kinds;  // of relic books
  for (const auto& [book, sum] : lord.deeds[Deed::composed])
    kinds.insert(row("etc", book)["useType"].toInt());
  for (const Value& book : rows("book").items())
    if (const Value& item = row("etc", book["id"].toInt()); kinds.insert(item["useType"].toInt()).second)
      ADD_FAILURE() << "of all his relics he could make no \"" << item["name"].text() << '"';

  for (const Value& ship : rows("ship_data").items())
    if (ship["lv"].toInt() == 1)
      EXPECT_TRUE(lord.warships.contains(ship["type"].toInt()))
          << "he could build no \"" << ship["name"].text() << '"';
  constexpr int64_t tenthLevel = 1, twentiethLevel = 2, fiftyLands = 7, manyFinds = 11;
  // Asks to wear each title, as the order succeeds only for one he has won.
  for (const int64_t title : {tenthLevel, twentiethLevel, fiftyLands, manyFinds})
    EXPECT_TRUE(player.order(UPDATE_ROLE_TITLE, {{"title", title}}))
        << "he has not won the title \"" << row("role_title", title)["name"].text() << '"';
  player.order(WORLD_FORT_HERO_IDENTIFY_LIST);
  EXPECT_GT(player.told[WORLD_FORT_HERO_IDENTIFY_LIST]["list"].size(), 0u)
      << "no hero has given him his card, as his alliance has never held a fort";
  EXPECT_NE(player.world.part<Kingdom>().state(), Kingdom::closed)
      << "the throne has been closed for " << days << " days";
}

// The end of the range is left out, so the cultures are 1 to 5.
INSTANTIATE_TEST_SUITE_P(OfCulture, Month, testing::Range<int64_t>(1, 6));
