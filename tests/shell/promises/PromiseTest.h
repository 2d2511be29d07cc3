// What windows promise comes: the real client before a lord of the practice server. A test reads a window,
// gives its order with a tap, and compares. PROMISES=1 prints the table.
#pragma once

#include <fmt/format.h>

#include <deque>

#include "model/PlayerData.h"
#include "model/records/items.h"
#include "model/records/techs.h"
#include "model/state/items.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "model/time.h"
#include "practice/Lord.h"
#include "practice/World.h"
#include "practice/tables.h"
#include "tests/newestTip.h"

/// What changes hands, by item, and how long it takes.
struct Deal {
  std::map<int64_t, double> goods = {};
  double seconds = 0;

  std::string text() const {
    std::string text;
    for (const auto& [id, count] : goods)
      if (const auto whole = std::llround(count))
        text += fmt::format("{:+} {}, ", whole, id == STAMINA ? "Stamina" : row("etc", id)["name"].toText());
    if (const auto whole = int64_t(seconds + 1e-3)) text += fmt::format("{} s, ", whole);
    return text.empty() ? "nothing" : text.substr(0, text.size() - 2);
  }
};
inline Deal operator+(Deal deal, const Deal& more) {
  for (const auto& [id, count] : more.goods) deal.goods[id] += count;
  deal.seconds += more.seconds;
  return deal;
}
inline Deal gains(const Amounts& goods) {
  Deal deal;
  for (const auto& [id, count] : goods) deal.goods[id] += double(count);
  return deal;
}
inline Deal costs(const Amounts& goods) {
  Deal deal = gains(goods);
  for (auto& [id, count] : deal.goods) count = -count;
  return deal;
}

class PromiseTest : public testing::Test, public Stage {
 protected:
  PromiseTest() {
    setServerNow(me::nowMs());
    gameConn().onSend = [this](const Message& message) { orders_.push_back(message); };
    lord.link = [this](const Message& message) {
      heard[message.t] = message.c;
      const int64_t gems = user().diamond;
      gameConn().receive(message);
      paid_ += std::max<int64_t>(gems - user().diamond, 0);
      won_ += std::max<int64_t>(user().diamond - gems, 0);
    };
    lord.hear({MsgType::ROLE_INFO, Value::table({{"opt", 0}})});
    lord.enterMap();
    play(0.1);
  }

  // ---- the player
  /// Lets both sides play on for a moment.
  void play(double seconds = 0.5) {
    for (int i = std::max(int(seconds * 10), 1); i > 0; --i) {
      answer();
      wait(0.1);
    }
  }
  /// Leaps ahead; what is due on the way is done in its time. `alone`: what others do meanwhile comes later.
  void pass(double seconds, bool alone = false) {
    answer();
    const int64_t end = me::nowMs() + int64_t(1000 * seconds);
    for (int64_t due; (due = std::min(lord.due(), alone ? end + 1 : world.due())) <= end;) {
      skip(double(std::max<int64_t>(due - me::nowMs(), 0)) / 1000);
      setServerNow(std::max(me::nowMs(), due));
      lord.poll();
      if (!alone) world.poll();
    }
    skip(double(std::max<int64_t>(end - me::nowMs(), 0)) / 1000);
    answer();
  }
  void tap(std::string_view path) {
    Stage::tap(path);
    play();
  }
  /// To the question that follows the tap.
  void tapAndAgree(std::string_view path) {
    tap(path);
    tap(shows("onceADayBox") ? "onceADayBox/btn_ok" : "MessageBox/btn_ok");
  }
  /// What can be read there: "1,200", "18.0k", "x5"; of "900/22" what is needed.
  double number(std::string_view path) {
    std::string digits = text(path);
    if (const size_t slash = digits.find('/'); slash != digits.npos) digits.erase(0, slash + 1);
    const double unit = digits.ends_with('k') ? 1e3 : digits.ends_with('m') ? 1e6 : 1;
    std::erase_if(digits, [](char letter) { return !std::isdigit(uint8_t(letter)) && letter != '.'; });
    EXPECT_NE(digits, "") << path;
    return unit * std::atof(digits.c_str());
  }
  /// What it costs, by the widgets that say how many of what.
  Deal price(std::initializer_list<std::pair<int64_t, std::string>> widgets) {
    Deal price;
    for (const auto& [id, path] : widgets) price.goods[id] -= number(path);
    return price;
  }
  /// "Takes 0:20:00".
  double time(std::string_view path) {
    const std::string said = text(path);
    int hours = 0, minutes = 0, seconds = 0;
    const size_t at = said.find_first_of("0123456789");
    EXPECT_EQ(std::sscanf(at == said.npos ? "" : &said[at], "%d:%d:%d", &hours, &minutes, &seconds), 3)
        << said;
    return 3600 * hours + 60 * minutes + seconds;
  }

  /// A better building, as if he had raised it before.
  void raise(int64_t plot, int64_t defId) {
    lord.buildings[plot] = defId;
    lord.recount();
    lord.signIn();
  }
  static double property(std::string_view name) { return user().propertyValue[name].toNumber(); }

  // ---- the table
  /// `act` gives the order that the window offers. Where that takes time, all is compared once it is done.
  void expect(std::string_view order, const Deal& said, const std::function<void()>& act) {
    pass(0, true);
    const auto before = owned();
    const size_t jobs = lord.jobs.size();
    paid_ = won_ = 0;
    act();
    pass(0, true);                     // what is done at once
    const int64_t begun = orderedAt_;  // windows ask for more meanwhile
    Deal came;
    if (said.seconds > 0 && lord.jobs.size() > jobs) {
      const int64_t plot = lord.jobs.back().plot;
      int64_t end = 0;
      const auto follow = [&](const Lord::Job& job) {
        end = job.until;
        pass(double(end - me::nowMs()) / 1000, true);
      };
      follow(lord.jobs.back());
      while (plot && lord.jobOn(plot)) follow(*lord.jobOn(plot));  // one soldier after the other
      came.seconds = double(end - begun) / 1000;
    }
    came.goods = owned();
    for (const auto& [id, count] : before) came.goods[id] -= count;
    // Luck brings more than anybody can say, and events reward all deeds.
    std::erase_if(came.goods,
                  [&](const auto& one) { return one.second > 0 && !said.goods.contains(one.first); });
    const auto gems = said.goods.find(GEMS);
    came.goods[GEMS] = gems != said.goods.end() && gems->second > 0 ? double(won_) : -double(paid_);
    compare(order, said, came);
  }
  void compare(std::string_view order, const Deal& said, const Deal& came) {
    EXPECT_EQ(came.text(), said.text()) << order << "; the player has been told: " << newestTip(*this)
                                        << (shows("MessageBox") ? text("MessageBox") : "");
    if (std::getenv("PROMISES"))
      std::printf("%-36s%-76s%s\n", std::string(order).c_str(), said.text().c_str(), came.text().c_str());
  }

  int64_t orderedAt() const { return orderedAt_; }

  std::map<MsgType, Value> heard;  // the last of each
  World world{1};
  Lord lord{world, "somebody", 7,
            Value::table(
                {{"name", "Freya"}, {"country", 1}, {"level", 28}, {"x", 612}, {"y", 488}, {"moveCity", 2}})};

 private:
  void answer() {
    for (; !orders_.empty(); orders_.pop_front()) {
      setServerNow(orderedAt_ = me::nowMs());
      lord.hear(orders_.front());
    }
  }
  /// What the player sees of his goods, but for gems: events give some back.
  static std::map<int64_t, double> owned() {
    const PlayerData& u = user();
    std::map<int64_t, double> all = {{FOOD, u.food},
                                     {WOOD, u.wood},
                                     {STONE, u.stone},
                                     {GOLD, u.gold},
                                     {PAID_GEMS, u.paygem},
                                     {STAMINA, u.currentPower},
                                     {CONTRIBUTION, techState().allianceGivenData->gongxian}};
    const ItemState& items = itemState();
    std::set<int64_t> counted;  // some lie in two lists
    for (const auto* bag : {&items.pkg, &items.materBackpack, &items.metaRefitBackpack})
      for (const auto& [uid, item] : *bag)
        if (counted.insert(uid).second) all[item->defId] += double(item->count);
    for (const auto* books : {&items.bookPkg, &items.bookEquip})
      for (const auto& [uid, book] : *books) all[book->defId] += double(book->count);
    return all;
  }

  std::deque<Message> orders_;
  int64_t paid_ = 0, won_ = 0, orderedAt_ = 0;
};
