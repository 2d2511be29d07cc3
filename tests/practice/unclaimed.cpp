// What a lord has earned in an event and not claimed comes by mail, once its time is over.
#include <gtest/gtest.h>

#include "practice/Activity.h"
#include "practice/features/Mails.h"
#include "practice/features/activities/maze.h"
#include "practice/tables.h"
#include "tables/goods.h"
#include "tables/tasks.h"
#include "tests/practice/PracticeTest.h"

namespace {

using enum MsgType;
using Goods = std::map<int64_t, int64_t>;

// In days since 1 January 1970, a Thursday: 20,003 divided by 7 leaves 4, and four days after a
// Thursday is a Monday.
constexpr int64_t aMonday = 20'003;
// The first is how the content of such a letter begins, by which letters() knows it. The second
// has to be the title of the letter about tasks, because claim() books their rewards under it and
// openLetters() books by title.
const std::string letter = "tid94664", tasks = "tid94665";

/// Somebody who does each day all that events ask for.
class Participant {
 public:
  Participant() {
    // The clock is set before begin(), so that the world starts on that Monday too. All
    // participants share this clock.
    setServerNow(aMonday * day + 10 * hour);
    begin();
    order(AUTH_SELECT_COUNTRY, {{"id", 1}});
    lord().signIn();
    lord().give({{GEMS, 10'000'000}, {ITEM_MAZE_MAP, 100}});
    for (const int64_t id : {401, 7, 302, 3002})  // the advanced sign-in, cards, and the pass
      lord().offers.at(id).sold();
  }
  /// What each event has brought him, by the text that names it.
  std::map<std::string, Goods> gains;

  // A day has a fixed order: deeds at ten, claims at eleven in the evening, and the change of day
  // at midnight. Claims have to come before newDay(), or they would fall into the next day.
  void play(int64_t days, bool claims) {
    for (; days > 0; --days) {
      setServerNow(today() * day + 10 * hour);
      work();
      setServerNow(today() * day + 23 * hour);
      if (claims) claim();
      setServerNow(tomorrow());
      lord().newDay();
    }
  }
  void claim() {
    gain(tasks, [this] {
      for (const Value& task : rows("task_list").items())
        if (task["type"].toInt() != TASK_ONCE) order(TASK_COMPLETE, {{"taskDefId", task["id"]}});
    });
    // Events that run for ever are passed over, as nothing of them would come by mail and the two
    // lords could not be compared.
    for (const RunningActivity& one : runningActivities())
      if (Activity* activity = runningFor(lord(), one.id); activity && endsSometimes(one))
        gain(nameOf("activity_list", one.id), [&] { claimOf(*activity); });
  }
  /// Letters for what he has not claimed, one for each event.
  void openLetters() {
    // Adds up what the letters hold without taking it out. The purse stays as it is, so a later
    // claim() does not count the same goods again.
    for (const Value& mail : letters()) {
      Goods& all = gains[mail["title"].toText()];
      for (const auto& [id, count] : amountsFrom(mail["item"])) all[id] += count;
    }
  }
  std::vector<Value> letters() {
    std::vector<Value> all;
    // The lord answers while order() runs, so a link set for that moment catches the list. It
    // refers to a local variable and has to be taken off before this returns.
    lord().link = [&all](const Message& message) {
      for (const Value& mail : message.c["list"].items())
        if (mail["content"][0].text() == letter) all.push_back(mail);
    };
    order(ROLE_MAIL_INFO, {{"type", NOTICE}});
    lord().link = {};
    return all;
  }
  void changeRelease() {
    // The state goes through text and back, as between two programs: what JSON cannot carry would
    // be lost here. It has to be taken before begin(), which destroys the old world.
    const Value left = parseJson(toJson(world_->handOver()));
    begin();
    world_->restore(left);
    lord().signIn();
  }
  void order(MsgType type, std::initializer_list<Value::Field> content = {}) {
    lord().hear({type, Value::table(content)});
  }
  Lord& lord() { return *lord_; }

 private:
  void begin() {
    // The lord refers to the world, so he has to go before the world is replaced.
    lord_.reset();
    world_ = std::make_unique<World>(1);
    lord_ = std::make_unique<Lord>(*world_, "somebody", 7);
    lord_->home = this;
  }
  void work() {
    // Repeated so that goals which count deeds as well as those which count amounts are reached
    // within the day.
    for (int i = 0; i < 20; ++i)
      for (const Deed& deed : std::initializer_list<Deed>{{Deed::raised, 10104, 1, 60'000},
                                                          {Deed::researched, 150106, 1, 60'000},
                                                          {Deed::trained, 101, 100},
                                                          {Deed::healed, 101, 500},
                                                          {Deed::harvested, WOOD, 10},
                                                          {Deed::taxed},
                                                          {Deed::won},
                                                          {Deed::killed, 0, 500},
                                                          {Deed::plundered, WOOD, 10},
                                                          {Deed::struck, 5, 5'000},
                                                          {Deed::beaten, 2},
                                                          {Deed::found, 1},
                                                          {Deed::helped},
                                                          {Deed::used, 301},
                                                          {Deed::drew, Deed::runes, 10},
                                                          {Deed::drew, Deed::wheel},
                                                          {Deed::spent, GEMS, 1'000},
                                                          {Deed::bought, 1, 1'000}})
        lord().did(deed);
    lord().addSoldiers(101, 50'000);
    for (int i = 0; i < 20; ++i)
      order(ACTIVITY_UPDATE_DETAIL, {{"activityId", ACTIVITY_ID_TIME_TURNPLATE_ZS}, {"num", 10}});
    lord().give({{STAMINA, 1'000}});  // for a floor of the maze
    for (int tile = 1; tile <= 30; ++tile) order(MSG_MAZE_PLAY, {{"index", tile}});
    fightInMaze(lord(), {{101, 20'000}});
    order(MAZE_SWAP_FLOOR, {{"level", 99}});
  }

  /// The others keep what he has reached, but for the meals.
  static bool endsSometimes(const RunningActivity& one) {
    return one.days != forEver || one.id == ACTIVITY_ID_MONTH_CARD;
  }
  /// By whichever numbers its panel shows.
  void claimOf(Activity& activity) {
    // The panel does not say which of its numbers names a gift, so every one is tried with each
    // type until hasGift() says that nothing is left. The set spares repeated orders.
    std::set<int64_t> numbers;
    collect(activity.view(), numbers);
    for (const int64_t type : {2, 1, 3, 0})
      for (const int64_t number : numbers)
        if (activity.hasGift())
          order(ACTIVITY_UPDATE_DETAIL,
                {{"activityId", activity.id}, {"defid", number}, {"typeid", type}, {"num", -1}});
    if (activity.id == ACTIVITY_ID_HOLY_LAND) {
      order(MSG_HILELAND_GETGIFT, {{"all", true}});
      order(MSG_HOLELAND_BOX, {{"type", 2}});
    }
    for (int floor = 1; activity.id == ACTIVITY_ID_MAZE && floor <= 30; ++floor)
      order(MAZE_FLOOR_GET_BOX, {{"level", floor}});
    // Anything left here would come by mail later and spoil the comparison.
    EXPECT_FALSE(activity.hasGift()) << activity.id;
  }
  static void collect(const Value& content, std::set<int64_t>& numbers) {
    numbers.insert(content.toInt());
    for (const auto& [name, value] : content.fields()) collect(value, numbers);
  }
  // Books the difference that a claim makes in purse and bag. Where nothing has changed no entry
  // is made, so an event that gave nothing does not appear in gains.
  void gain(const std::string& name, const std::function<void()>& claim) {
    Goods before = goods();
    claim();
    for (const auto& [id, count] : goods())
      if (const int64_t more = count - before[id]) gains[name][id] += more;
  }
  Goods goods() {
    Goods all(lord().purse.begin(), lord().purse.end());
    // Looks through the first 299 uids. The amount is assigned and not added, so an item found
    // under two uids is entered once, with what owned() tells.
    for (int64_t uid = 1; uid < 300; ++uid)
      if (const int64_t id = lord().itemAt(uid)) all[id] = lord().owned(id);
    return all;
  }

  std::unique_ptr<World> world_;
  // Declared after the world, and so destroyed before it.
  std::unique_ptr<Lord> lord_;
};

}  // namespace

TEST(unclaimed, isAsMuchAsIfItHadBeenClaimed) {
  constexpr int64_t days = 28;
  Participant diligent, lazy;
  diligent.play(days, true);
  // The clock stands at the midnight after the last day; this takes what that change of day has
  // brought.
  diligent.claim();
  EXPECT_EQ(diligent.letters().size(), 0u);
  // Back to the same Monday, so that the second lord lives through the same 28 days.
  setServerNow(aMonday * day + 10 * hour);
  lazy.play(days / 2, false);
  lazy.changeRelease();
  lazy.play(days / 2, false);
  lazy.openLetters();
  // What has not ended yet has sent no letter and is claimed by hand.
  lazy.claim();
  // A name that the lazy one lacks is created empty by the lookup and fails here. The sizes below
  // then differ if he has names that the diligent one lacks.
  for (const auto& [name, goods] : diligent.gains) EXPECT_EQ(goods, lazy.gains[name]) << name;
  EXPECT_EQ(diligent.gains.size(), lazy.gains.size());
  // Without this the test would pass as well if hardly anything had been earned.
  EXPECT_GT(diligent.gains.size(), 30u);
}

TEST(unclaimed, ofACardIsWhatEachPaidDayBrings) {
  Participant away;
  away.lord().home = nullptr;
  for (int i = 0; i < 3; ++i) {
    // Each step is longer than the cards last, so a single newDay() has to account for all the
    // days skipped.
    setServerNow(serverNow() + 40 * day);
    away.lord().newDay();
  }
  away.openLetters();
  // Thirty days at 20 gems and 2 of item 103, and seven at 12 gems and 1: 684 gems and 67 pieces,
  // though 120 days have gone by.
  EXPECT_EQ(away.gains[nameOf("activity_list", ACTIVITY_ID_MONTH_CARD)],
            (Goods{{GEMS, 30 * 20 + 7 * 12}, {103, 30 * 2 + 7}}));
}

/// The server lives through few of those days.
TEST_F(PracticeTest, whoeverStaysAwayFindsALetterForEachEventInWhichHeTookPart) {
  signIn();
  int64_t gems = 0;  // for his power
  const Value contest = ask(build::ACTIVITY_INIT_VIEW(int64_t(ACTIVITY_ID_STRONGEST_LORD)));
  for (const Value& goal : contest["items"].items())
    if (goal["status"].toInt() == 1) gems += goal["reward"][0][1].toInt();
  server.order("cut");
  // The server has to have let go of him before time passes, or he would not be away.
  runUntil([this] { return !connection.isConnected(); }, connection, server);
  server.order("pass", std::to_string(60 * day / 1000));
  signIn();
  std::map<std::string, Value> letters;
  const Value mails = ask(build::ROLE_MAIL_INFO(int64_t(NOTICE)))["list"];
  // A second letter with the same title makes emplace fail, so this also proves that each event
  // writes once.
  for (const Value& mail : mails.items())
    if (mail["content"][0].text() == letter)
      EXPECT_TRUE(letters.emplace(mail["title"].toText(), mail["item"]).second) << toJson(mail);
  const auto of = [&](int64_t activity) { return letters[nameOf("activity_list", activity)]; };
  EXPECT_EQ(toJson(of(ACTIVITY_ID_SIGN_IN)), "[[9001,2000]]") << "of the day on which he was there";
  EXPECT_EQ(of(ACTIVITY_ID_STRONGEST_LORD)[0][1].toInt(), gems) << "of one contest";
}
