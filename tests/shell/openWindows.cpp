// An open window tells the truth: after a broken link and at midnight it shows what it would show if the
// player opened it just then.
#include <deque>
#include <random>
#include <regex>

#include "activity/activity.h"
#include "alliance/alliance.h"
#include "arch/arch.h"
#include "arena/arena.h"
#include "city/city.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "mail/mail.h"
#include "model/time.h"
#include "practice/Lord.h"
#include "practice/World.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rune/rune.h"
#include "ship/ship.h"
#include "tables/shops.h"
#include "task/task.h"
#include "tests/Stage.h"
#include "tests/practice/lies.h"
#include "troops/troops.h"
#include "world/world.h"

namespace {

/// A window, and those that its buttons open.
struct Door {
  const char* name;
  void (*open)();
  std::vector<const char*> buttons = {};
};
#define DOOR(call) #call, [] { call; }

const Door doors[] = {
    {DOOR(openActivities(1))},
    {DOOR(openActivities(2))},
    {DOOR(openActivities(3))},
    {DOOR(openOffers())},
    {DOOR(openKingRoad())},
    {DOOR(openMaze()), {"btn_box"}},
    {DOOR(openHolyLand())},
    {DOOR(openContestPrizes(1))},
    {DOOR(openMine(57, 1))},
    {DOOR(openAlliance()),
     {"Button_manage", "Button_alliance_activity", "Button_fort", "Button_log", "Button_alliance_manage"}},
    {DOOR(openAllianceHelp())},
    {DOOR(openAllianceTechs())},
    {DOOR(openAlliancePolicies())},
    {DOOR(openArchaeology()), {"Button_manual", "Button_dress"}},
    {DOOR(openArena()), {"btn_formation"}},
    {DOOR(openArena(true)), {"btn_race", "btn_report"}},
    {DOOR(openArenaPrizes())},
    {DOOR(openBuildShop()), {"descBtn"}},
    {DOOR(openAllotment())},
    {DOOR(openUnlockPreview())},
    {DOOR(openFortIdentify())},
    {DOOR(openHeroLevels()), {"gotoBtn"}},
    {DOOR(openHeroSkills())},
    {DOOR(openBackpack()), {"Button_user"}},
    {DOOR(openWaysToGet(80))},
    {DOOR(openShop()), {"Button_buy"}},
    {DOOR(openAllianceShop())},
    {DOOR(openVipShop())},
    {DOOR(openDiscountShop())},
    {DOOR(openScoreShop(SHOP_CITY_SKIN))},
    {DOOR(openQuickShop(SHOP_BOAT))},
    {DOOR(openStaminaItems())},
    {DOOR(openMazeMaps())},
    {DOOR(openArmyBuffs())},
    {DOOR(openVipView())},
    {DOOR(openMonthCards())},
    {DOOR(openRecharge())},
    {DOOR(openPayShop())},
    {DOOR(openCrossBattle()), {"Button_History", "Button_Reward"}},
    {DOOR(openCrossContests()), {"Cross_one_rank_button"}},
    {DOOR(openFlagRewards())},
    {DOOR(openKingdom())},
    {DOOR(openLord()), {"Button_setting", "Button_Look", "img_1"}},
    {DOOR(openLordPage(2))},
    {DOOR(openLordPage(3)), {"btn_shenqi_chakan"}},
    {DOOR(openLordPage(4))},
    {DOOR(openGemExchange())},
    {DOOR(openCitySkins())},
    {DOOR(openHonourTechs()), {"Button_Level"}},
    {DOOR(openBuffs())},
    {DOOR(openTaxBuffs())},
    {DOOR(openMail())},
    {DOOR(openChat())},
    {DOOR(openEvents())},
    {DOOR(openRankings(1))},
    {DOOR(openAchievements())},
    {DOOR(openRuneAltar(1)), {"clickArea1", "allAttrBtn", "texinBtn", "handbookBtn"}},
    {DOOR(openRuneAltar(2)), {"btn_qianghua", "btn_xl", "btn_fengjie", "btn_fengjie_batch"}},
    {DOOR(openRuneAltar(3))},
    {DOOR(openRuneSearch()), {"detailBtn"}},
    {DOOR(openSailing()), {"btn_dispatch"}},
    {DOOR(openWarships()), {"btn_tupo", "btn_fleet", "Button_Refit"}},
    {DOOR(openWarshipBattle()), {"Button_config", "Image_daygift"}},
    {DOOR(openTasks())},
    {DOOR(openChapterTasks())},
    {DOOR(openWorldTasks())},
    {DOOR(openArmy()), {"Button_add"}},
    {DOOR(openTaxes())},
    {DOOR(openGuards()), {"Button_Setting"}},
    {DOOR(openGuardPatrol())},
    {DOOR(openWallDefence())},
    {DOOR(openLands())},
    {DOOR(openWarnings())},
    {DOOR(openRallies()), {"Button_record"}},
    {DOOR(openFlags())},
    {DOOR(openTargetSearch(1))},
};

class OpenWindows : public testing::Test, public Stage {
 protected:
  using Lines = std::vector<std::string>;

  OpenWindows() {
    setServerNow(me::nowMs());
    gameConn().onSend = [this](const Message& message) { orders_.push_back(message); };
    lord.link = [](const Message& message) { gameConn().receive(message); };
    lord.home = this;
    giveOrders();
    lord.hear({MsgType::ROLE_INFO, Value::table({{"opt", 0}})});
    lord.enterMap();
    play(0.1);
  }

  // ---- the player
  void play(double seconds) {
    for (int i = std::max(int(seconds * 10), 1); i > 0; --i) {
      for (; !orders_.empty(); orders_.pop_front()) {
        setServerNow(me::nowMs());
        lord.hear(orders_.front());
      }
      wait(0.1);
    }
  }
  void open(const Door& door, const char* button) {
    winMgr::removeAllWindows();
    engine.scene().removeChildren();
    while (Node* box = find("MessageBox")) box->remove();  // what he has been told meanwhile
    door.open();
    play(0.6);
    if (!button) return;
    Stage::tap(button);
    play(0.6);
  }

  // ---- what happens
  /// All that the scripts of demo/ do; nobody hears what comes of it. He stays at home and in his alliance.
  void giveOrders() {
    const auto link = std::exchange(lord.link, {});
    std::vector<Message> orders = sampleOrders();
    std::ranges::shuffle(orders, chance_);
    for (const Message& order : orders)
      if (order.t != MsgType::FAMILY_MEMBER_ESC && msgName(order.t).find("CROSS") == std::string::npos)
        lord.hear(order);
    lord.link = link;
  }
  /// Nobody else does anything meanwhile.
  void pass(double seconds) {
    constexpr int64_t day = 86'400'000;
    const int64_t end = serverNow() + int64_t(1000 * seconds), midnight = (serverNow() / day + 1) * day;
    const auto until = [&](int64_t time) {
      for (int64_t due; (due = lord.due()) <= time;) {
        setServerNow(std::max(serverNow(), due));
        lord.poll();
      }
      setServerNow(time);
    };
    if (midnight <= end) {
      until(midnight);
      lord.newDay();
    }
    until(end);
    skip(double(std::max<int64_t>(serverNow() - me::nowMs(), 0)) / 1000);
  }
  /// The link breaks, and comes back once that has happened.
  void breakLink(const std::function<void()>& meanwhile) {
    const auto link = std::exchange(lord.link, {});
    const auto onSend = std::exchange(gameConn().onSend, [](const Message&) {});
    gameConn().report(NET_EVT_RECONNECTING);
    meanwhile();
    lord.link = link;
    gameConn().onSend = onSend;
    gameConn().report(NET_EVT_CONNECTED);
    gameConn().receive({MsgType::AUTH_SIGN_RELOGIN, Value::table({{"v", 0}})});
    play(1);
  }

  // ---- what he sees
  static void see(const Node& node, const std::string& above, Lines& lines) {
    if (!node.visible() || node.isTemplate() || node.opacity() < 1) return;
    if (node.name() == "giftmark") return;  // prizes that roll
    static const std::regex time(R"((\d+d )?\d+:\d\d(:\d\d)?|\d+ (h|days) ago|Just now|Yesterday)");
    const std::string name = above + "/" + node.name();
    std::string line = std::regex_replace(node.shownText(), time, "#");
    if (const auto* image = dynamic_cast<const Image*>(&node)) line += " <" + image->picture() + ">";
    if (!node.enabled()) line += " off";
    if (node.grey()) line += " grey";
    if (!line.empty()) lines.push_back(name + ": " + line);
    for (const auto& child : node.children()) see(*child, name, lines);
  }
  Lines see() {
    Lines lines;
    for (const auto& child : engine.scene().children()) see(*child, "", lines);
    return lines;
  }
  static std::string without(Lines some, const Lines& others, const char* mark) {
    for (const auto& line : others)
      if (const auto found = std::ranges::find(some, line); found != some.end()) some.erase(found);
    std::string text;
    for (const auto& line : some) text += "\n  " + (mark + line);
    return text;
  }
  void compare(const std::function<void()>& happen) {
    for (const Door& door : doors) {
      std::vector<const char*> buttons = door.buttons;
      buttons.insert(buttons.begin(), nullptr);
      for (const char* button : buttons) {
        open(door, button);
        happen();
        const Lines old = see();
        open(door, button);
        if (old.empty()) continue;  // it has closed
        const Lines anew = see();
        EXPECT_EQ(without(old, anew, "- ") + without(anew, old, "+ "), "")
            << door.name << ' ' << (button ? button : "");
      }
    }
    takeProblems();
  }

  World world{1};
  Lord lord{world, "somebody", 7,
            Value::table(
                {{"name", "Freya"}, {"country", 1}, {"level", 28}, {"x", 612}, {"y", 488}, {"moveCity", 2}})};

 private:
  std::deque<Message> orders_;
  std::mt19937 chance_{1};
};

TEST_F(OpenWindows, showWhatHappenedWhileTheLinkWasBroken) {
  compare([this] {
    breakLink([this] {
      pass(3600);
      giveOrders();
    });
  });
}

TEST_F(OpenWindows, beginTheNewDayAtMidnight) {
  compare([this] {
    pass(86'400);
    play(4);
  });
}

}  // namespace
