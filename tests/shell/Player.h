// Somebody who plays, and his lord on the practice server: whether his game shows what is true.
#pragma once

#include <deque>
#include <random>
#include <regex>
#include <string>
#include <vector>

#include "common/blocks/TableList.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/PageView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TableView.h"
#include "engine/ui/TextField.h"
#include "model/time.h"
#include "practice/Alliances.h"
#include "practice/Answers.h"
#include "practice/Lord.h"
#include "practice/World.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Shops.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "tests/practice/lies.h"

/// One who has played for long, and is king.
struct OldLord : testing::Test {
  OldLord() {
    constexpr int64_t anEvening = 1'700'000'000'000;
    setServerNow(anEvening);
    serverChance().seed(uint32_t(chance_()));
    lord.signIn();
    auto& alliances = world.part<Alliances>();
    alliances.join(lord, *alliances.named("Silver Tide"));
    alliances.appoint(lord, LEADER);
    world.part<Merchants>().until[&lord] = anEvening + 1000 * day;
    giveOrders();
    auto& kingdom = world.part<Kingdom>();
    kingdom.officers = {{Kingdom::KING, &lord}};
    kingdom.reignEnds = anEvening + 1000 * day;
    setServerNow(anEvening + hour);  // his armies have been where he sent them
    world.poll();
    giveOrders();
  }
  /// What the scripts of demo/ do; nobody hears what comes of it. An ally comes to help him, and somebody
  /// attacks.
  void giveOrders() {
    using enum MsgType;
    constexpr MsgType left[] = {
        FAMILY_MEMBER_ESC,         // he stays in his alliance
        UPLOAD_GUIDE_INDEX,        // needs no lessons
        CITY_GET_RESOURCE,         // of which only his own game knows
        FAMILY_TECH_UPDATING,      // these two change what a button opens
        WORLD_STRONG_HOLD_UPlEVEL  //
    };
    const auto link = std::exchange(lord.link, {});
    std::vector<Message> orders = sampleOrders();
    std::ranges::shuffle(orders, chance_);
    for (const Message& order : orders)
      if (!std::ranges::count(left, order.t) && msgName(order.t).find("CROSS") == std::string::npos)
        lord.hear(order);
    for (const auto& [name, status] :
         {std::pair{"Tovar", TROOP_STATE_REINFORCE}, {"Vilgard", TROOP_STATE_ATTACK}}) {
      Lord& other = *world.lordNamed(name);
      Value army = Value::list();
      for (const auto& [id, count] : other.soldiers)
        if (count > 0) army.push(Value::table({{"id", id}, {"num", std::min<int64_t>(count, 10)}}));
      other.hear({WORLD_ARMY_DP, Value::table({{"ox", other.x},
                                               {"oy", other.y},
                                               {"x", lord.x},
                                               {"y", lord.y},
                                               {"status", status},
                                               {"army", army}})});
    }
    lord.link = link;
  }

  World world{1};
  Lord lord{world, "somebody", 7,
            Value::table(
                {{"name", "Freya"}, {"country", 1}, {"level", 28}, {"x", 612}, {"y", 488}, {"moveCity", 2}})};

 private:
  std::mt19937 chance_{1};
};

/// His game. What it shows can be compared with what another one does.
class Player : public Stage {
 public:
  template <class... Options>
  explicit Player(Lord& lord, Options... options) : Stage(std::move(options)...), lord_(lord) {
    client.hearsMore = true;
    keepUp();
    gameConn().onSend = [this](const Message& message) { orders_.push_back(message); };
    lord.link = [this](const Message& message) {
      keepUp();
      Message told = message;
      if (tellsNews && told.c.kind() == Value::Kind::table) {
        told.c = told.c.copy();
        told.c.set("nobodyReadsThis", ++tellsNews);
      }
      gameConn().receive(told);
    };
    lord.home = this;
  }
  ~Player() {
    lord_.link = {};
    lord_.home = nullptr;
  }

  /// He is answered. Nothing else happens on the server meanwhile.
  void look(double seconds) {
    for (int i = std::max(int(std::lround(seconds * 10)), 1); i > 0; --i) {
      answer();
      skip(0.1);
    }
  }
  /// Time passes; what others do comes at its end.
  void pass(double seconds) {
    const int64_t end = me::nowMs() + int64_t(1000 * seconds);
    for (int64_t due; (due = std::min(lord_.due(), midnight_)) <= end;) {
      setServerNow(std::max(due, serverNow()));
      if (due < midnight_) {
        lord_.poll();
      } else {
        midnight_ += day;
        for (Lord* one : lord_.world.lords) one->newDay();
        lord_.world.poll();
      }
      answer();
    }
    setServerNow(end);
    lord_.world.poll();
    keepUp();
    look(4);
  }
  /// The link breaks, and comes back once that has happened.
  void breakLink(const std::function<void()>& meanwhile) {
    const auto link = std::exchange(lord_.link, {});
    const auto home = std::exchange(lord_.home, nullptr);
    const auto onSend = std::exchange(gameConn().onSend, [](const Message&) {});
    gameConn().report(NET_EVT_RECONNECTING);
    meanwhile();
    lord_.link = link;
    lord_.home = home;
    gameConn().onSend = onSend;
    gameConn().report(NET_EVT_CONNECTED);
    gameConn().receive({MsgType::AUTH_SIGN_RELOGIN, Value::table({{"v", 0}})});
    look(1);
  }

  /// What he has asked since is lost with the link.
  void loseLink() {
    orders_.clear();
    breakLink([] {});
  }

  /// Answers differ from earlier ones, so that windows are filled anew, though nothing has happened.
  int64_t tellsNews = 0;

  using Lines = std::vector<std::string>;
  /// What he has chosen in a window: rows, tabs, amounts, ticks, texts, and which part of a list he sees.
  static Lines choices(Node& node) {
    Lines lines;
    seeChoices(node, "", lines);
    return lines;
  }
  /// Chooses something else wherever he can.
  void chooseOthers(Node& window) {
    std::vector<Weak<Node>> all;
    collect(window, all);
    for (const Weak<Node>& one : all) {
      if (!one || !one->running()) continue;
      if (auto* slider = dynamic_cast<Slider*>(one.get()))
        pull(slider->toScreen(slider->thumbAt(slider->percent())),
             slider->toScreen(slider->thumbAt(slider->percent() > 50 ? 0 : 100)));
      else if (auto* field = dynamic_cast<TextField*>(one.get()))
        type(*field);
      else if (auto* pages = dynamic_cast<PageView*>(one.get()))
        pull(middleOf(*pages), middleOf(*pages) - Vec2{pages->size().width * 0.7, 0});
      else if (auto* table = dynamic_cast<TableView*>(one.get()))
        tapLastRow(*table);
      else if (isTab(*one, false))
        touch(*one);
    }
  }
  static Lines see(const Node& node) {
    Lines lines;
    see(node, "", lines);
    return lines;
  }
  /// What only one of two has.
  static std::string difference(const Lines& old, const Lines& anew) {
    return without(old, anew, "- ") + without(anew, old, "+ ");
  }

 private:
  static Vec2 middleOf(const Node& node) {
    return node.toScreen({node.size().width / 2, node.size().height / 2});
  }
  void pull(Vec2 from, Vec2 to) {
    engine.touches.began(0, from);
    for (int i = 1; i <= 4; ++i) engine.touches.moved(0, from + (to - from) * (i / 4.0));
    look(0.2);
    engine.touches.ended(0, to);
    look(0.5);
  }
  void type(TextField& field) {
    field.focus();
    field.selectAll();
    field.type("3");
    field.unfocus();
    look(0.2);
  }
  void touch(Node& node) {
    if (!engine.touches.reaches(node, middleOf(node))) return;
    EngineStage::tap(middleOf(node));
    look(0.3);
  }
  void tapLastRow(TableView& table) {
    for (int row = table.count() - 1; row >= 0; --row)
      if (Node* last = table.row(row); last && engine.touches.reaches(*last, middleOf(*last)))
        return touch(*last);
  }
  /// Tabs are known by the colour of their names.
  static bool isTab(Node& node, bool isChosen) {
    auto* button = dynamic_cast<Button*>(&node);
    return button && button->titleText().color() == (isChosen ? Color{246, 237, 207} : Color{161, 152, 144});
  }
  static void collect(Node& node, std::vector<Weak<Node>>& all) {
    if (!node.visible() || node.isTemplate() || !node.enabled()) return;
    all.emplace_back(node);
    for (const auto& child : node.children()) collect(*child, all);
  }
  static void collectText(const Node& node, std::string& text) {
    if (!node.visible() || node.isTemplate()) return;
    text += node.shownText() + ' ';
    for (const auto& child : node.children()) collectText(*child, text);
  }
  static void seeChoices(Node& node, const std::string& above, Lines& lines) {
    if (!node.visible() || node.isTemplate()) return;
    const std::string name = above + "/" + node.name();
    const auto add = [&](const std::string& what) { lines.push_back(name + ": " + what); };
    if (const Row* row = viewAt<Row>(&node); row && row->selected) {
      std::string text;
      collectText(node, text);
      add(text);
    }
    if (const auto* slider = dynamic_cast<const Slider*>(&node))
      add(slider->percent() > 50 ? "much" : "little");
    if (const auto* field = dynamic_cast<const TextField*>(&node)) add(field->text());
    if (const auto* box = dynamic_cast<const CheckBox*>(&node)) add(box->checked() ? "ticked" : "not ticked");
    if (isTab(node, true)) add("chosen");
    if (const auto* pages = dynamic_cast<const PageView*>(&node)) add(std::to_string(pages->page()));
    for (const auto& child : node.children()) seeChoices(*child, name, lines);
  }
  void answer() {
    for (; !orders_.empty(); orders_.pop_front()) {
      const Message& order = orders_.front();
      if (!lord_.hear(order))
        answers_.give(msgName(order.t), order.c, &lord_, [](std::string_view name, const Value& answer) {
          gameConn().receive({msgNamed(name).value(), answer});
        });
    }
  }
  /// His clock goes with the server's.
  void keepUp() {
    if (serverNow() > me::nowMs()) skip(double(serverNow() - me::nowMs()) / 1000);
  }
  static void see(const Node& node, const std::string& above, Lines& lines) {
    if (!node.visible() || node.isTemplate() || node.opacity() < 1) return;
    static const std::regex time(
        R"((\d+d )?\d+:\d\d(:\d\d)?|\d+ (min|h|days|mo) ago|Just now|Yesterday|\d+%)");
    const std::string name = above + "/" + node.name();
    for (const std::string_view one : {
             "/giftmark",                   // prizes that roll
             "/mysticalShipCell//tipsTxt",  // one of several
             "/Infor_open_hint_bg",         // how much news was told since he signed in
         })
      if (name.ends_with(one)) return;
    std::string line = std::regex_replace(node.shownText(), time, "#");
    if (const auto* image = dynamic_cast<const Image*>(&node)) line += " <" + image->picture() + ">";
    if (!node.enabled()) line += " off";
    if (node.grey()) line += " grey";
    if (!line.empty()) lines.push_back(name + ": " + line);
    for (const auto& child : node.children()) see(*child, name, lines);
  }
  static std::string without(Lines some, const Lines& others, const char* mark) {
    for (const auto& line : others)
      if (const auto found = std::ranges::find(some, line); found != some.end()) some.erase(found);
    std::string text;
    for (const auto& line : some) text += "\n  " + (mark + line);
    return text;
  }

  Lord& lord_;
  int64_t midnight_ = tomorrow();
  const Answers answers_{PRACTICE_DIR + "/data/game"};
  std::deque<Message> orders_;
};
