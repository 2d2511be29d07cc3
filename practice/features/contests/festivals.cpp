// A quiz, red packets that fall for all whenever somebody buys something, a merchant, and wars of servers.
#include <fmt/format.h>

#include <algorithm>

#include "practice/Activity.h"
#include "practice/features/FlagBattle.h"
#include "practice/features/Mails.h"
#include "practice/features/Shops.h"
#include "practice/features/StrangeLand.h"
#include "tables/formulas.h"

namespace {

// Each answer comes as a message of its own and is stored under its question's place. The one that
// fills the last gap counts the right ones, sends the mail and pays the gems. The view is built
// from the same array, so a quiz left half done shows what was already chosen.
class Quiz final : public Activity {
 public:
  Quiz(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    on(MsgType::ACTIVITY_QUESTION, [this](const Value& c) {
      // Questions count from 1 on the wire. A qid of 0 becomes -1 and then the greatest size_t, so
      // the one comparison with the size below refuses numbers that are too small as well as too
      // great.
      const auto number = size_t(c["qid"].toInt() - 1);
      const int64_t answer = c["aid"].toInt();
      // The exchange stands last, so a refused number or answer stores nothing. It gives back the
      // old answer: if that isn't 0, the new one is stored but the handler ends here, which keeps
      // the mail and the gems from coming twice.
      if (number >= answers_.size() || answer < 1 || std::exchange(answers_[number], answer)) return;
      if (std::ranges::count(answers_, 0)) return;
      int64_t right = 0;
      for (size_t i = 0; i < answers_.size(); ++i) right += answers_[i] == questions[i].right;
      mailTo(lord, notice("tid94636", fmt::format("tid94637@{}@{}", right, answers_.size())));
      // Two right answers of three bring 6 gems; with none right only the mail comes.
      if (right) award(lord, {{GEMS, 3 * right}});
    });
  }
  Value view() override {
    Value list = Value::list();
    for (size_t i = 0; i < answers_.size(); ++i)
      list.push(Value::table({{"title", questions[i].title},
                              {"answer", listOf(questions[i].answers)},
                              {"uAnswer", answers_[i]}}));
    return lasting(Value::table({{"qustion", list}, {"finish", int64_t(!std::ranges::count(answers_, 0))}}));
  }

 private:
  struct Question {  // ids of texts (res/text/en/mail.txt)
    const char* title;
    std::vector<const char*> answers;
    // Counts from 1 as the aid of the message does, so 2 means the second of the answers above.
    int64_t right;
  };
  static inline const std::array<Question, 3> questions{
      {{"tid94620", {"tid94621", "tid94622", "tid94623"}, 1},
       {"tid94624", {"tid94625", "tid94626", "tid94627", "tid94628"}, 2},
       {"tid94629", {"tid94630", "tid94631"}, 2}}};
  // Answers are kept by place alone. Who reorders the questions gives the kept answers to other
  // ones.
  void keep(Memory& memory) override { memory("answers", answers_); }
  // 0 means not answered yet, which is why an aid below 1 is refused.
  std::array<int64_t, 3> answers_{};
};

/// Packets that fall at the moment, and what each lord has caught.
struct Rain {
  explicit Rain(World& world) : world(world) {}
  void begin(Lord& from) {
    // Something bought during a rain starts no other one and isn't saved up for later. A second
    // start would wipe what has been caught and set a second timer.
    if (isFalling) return;
    isFalling = true;
    caught.clear();
    about = Value::table({{"id", from.uid}, {"name", from.name}, {"union", from.shorName}});
    world.tell(MsgType::REDBAO_OPEN, about);
    world.after(30'000, [this] {
      isFalling = false;
      // Only tells the sum, since the gems were given with each click. Who caught nothing gets an
      // entry of 0 here.
      for (const Lord* lord : world.lords) lord->tell(MsgType::REDBAO_CLODE, {{"gem", caught[lord]}});
    });
  }
  World& world;
  bool isFalling = false;
  Value about;                            // who gives them
  std::map<const Lord*, int64_t> caught;  // gems
};

class Packets final : public Activity {
 public:
  Packets(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    on(MsgType::REDBAO_CLICK, [this](const Value&) {
      constexpr int64_t most = 10;
      int64_t& caught = rain_.caught[&lord];
      // Clicks bring 1, 2, 1, 2, 1, 2 and 1 gems: after 9 caught, the lesser of 1 and 10 - 9 is
      // given, and after 10 it is 0.
      const int64_t gems = rain_.isFalling ? std::min<int64_t>(1 + caught % 3, most - caught) : 0;
      caught += gems;
      if (gems) lord.give({{GEMS, gems}});
      lord.tell(MsgType::REDBAO_CLICK, {{"result", int64_t(gems > 0)}, {"gem", gems}});
    });
  }
  Value view() override { return lasting(Value::table()); }
  /// Who comes later or has lost his link sees them as well.
  void signIn() override {
    if (rain_.isFalling) lord.tell(MsgType::REDBAO_OPEN, rain_.about);
  }
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::bought) rain_.begin(lord);
  }

 private:
  // Shared through the world, so a purchase by one lord opens the rain in which the others click.
  Rain& rain_ = lord.world.part<Rain>();
};

/// The war of servers, for which the lord signs up.
class ServerWar final : public Activity {
 public:
  using Activity::Activity;
  Value view() override { return lasting(Value::table({{"reged", signed_}, {"list", servers()}})); }
  Value obey(const Value&) override {
    // Whatever the order says, it signs him up, and nothing here takes that back.
    signed_ = true;
    return Value::table({{"list", servers()}});
  }

 private:
  Value servers() const {
    Value list = Value::list();
    for (const auto& side : lord.world.part<StrangeLand>().standing())
      list.push(Value::table({{"name", side.name}}));
    return list;
  }
  void keep(Memory& memory) override { memory("signed", signed_); }
  bool signed_ = false;
};

/// The flag battles, for which he signs up in the list of such events.
class FlagWar final : public Activity {
 public:
  using Activity::Activity;
  Value view() override {
    const auto& battle = lord.world.part<FlagBattle>();
    const bool isOver = battle.phase() == FlagBattle::waits;  // for the next one nobody is signed up yet
    return lasting(Value::table({{"join", !isOver && battle.joined.contains(&lord)}}));
  }
};

/// Whose shop is the cheaper the more one has bought there.
class Merchant final : public Activity {
 public:
  Merchant(Lord& owner, const RunningActivity& about) : Activity(owner, about) {
    lord.world.part<Merchants>().until[&lord] = ends;
  }
  Value view() override {
    const int64_t spent = lord.world.part<Merchants>().spent[&lord];
    return lasting(Value::table({{"open", 1},
                                 {"countdown", left() / 1000},
                                 {"notice", "tid44073"},
                                 {"comsume", spent},
                                 {"agio", discountFor(double(spent))}}));
  }
  // Back to nothing spent, so the discount of one visit doesn't go on into the next.
  void finish() override { lord.world.part<Merchants>().spent[&lord] = 0; }
};

const Running<ServerWar> serverWar{{.id = ACTIVITY_ID_NET_BATTLE}};
const Running<FlagWar> flagWar{{.id = ACTIVITY_ID_NET_BATTLE_DUOQI, .group = festivalGroup}};
const Running<Merchant> merchant{{.id = ACTIVITY_ID_MYSTICAL_SHIP, .group = offerGroup}};
const Running<Quiz> quiz{{.id = ACTIVITY_ID_QUIZ, .group = festivalGroup}};
const Running<Packets> packets{{.id = ACTIVITY_ID_HONG_BAO, .group = festivalGroup}};

}  // namespace
