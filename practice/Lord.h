// A lord on the practice server: what he owns, his city and what he has begun. Here alone goods are paid and
// given, and his client hears of it. The features of the game (Feature.h) carry his orders out.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "practice/Amounts.h"
#include "practice/Bonuses.h"
#include "practice/Deed.h"
#include "practice/Role.h"
#include "practice/Warship.h"
#include "practice/moment.h"
#include "protocol/Message.h"
#include "tables/goods.h"

class Feature;
class Memory;
class World;
/// What a web request says.
using WebQuery = std::function<std::string(const char* key)>;

class Lord : public Role {
 public:
  using Link = std::function<void(const Message&)>;

  /// `role`: fields of an old player, who has a grown city.
  Lord(World& world, std::string account, int64_t uid, Value role = {});
  ~Lord();

  World& world;
  const std::string account;
  const int64_t uid;
  bool isOld() const { return grown_ && !returns_; }
  /// Nobody plays him; Regent.cpp gives his orders.
  bool isNeighbour() const { return account.empty(); }
  std::string token;  // lets the player in; each login makes a new one
  /// An old player's account as practice/day.h has it. A feature that keeps such a thing itself takes it at
  /// its start, and tells it at each sign-in; nothing for a new player.
  Value takeFromAccount(MsgType type);

  // ---- messages
  /// Nobody hears it while the player is away: what lasts is told at the next sign-in.
  void tell(MsgType type, std::initializer_list<Value::Field> content = {}) const {
    send(type, Value::table(content));
  }
  /// `auto`: braces always mean fields.
  void tell(MsgType type, const std::same_as<Value> auto& content) const { send(type, content); }
  /// The client says why: `alert` is a name from src/protocol/errors.cpp.
  void refuse(std::string_view alert) const;
  /// The same of what nobody has ordered just now.
  void warn(std::string_view alert) const;
  /// Refuses in words, where no such name says enough: "tid94656@30", a text and what stands in it.
  void refuseSaying(std::string_view words) const;
  /// None: nobody hears him, and an answer that takes long need not be made.
  Link link;
  const void* home = nullptr;  // whose link it is
  /// The same for the map of another server, while he is there: the client takes news of it from there alone.
  Link linkThere;
  const void* there = nullptr;
  bool asksThere = false;  // by that link came what he orders at the moment
  void tellThere(MsgType type, const Value& content) const {
    if (linkThere) linkThere({type, content});
  }
  /// While he signs in: his game has only lost its links, and he is still where he was.
  bool goesOn = false;
  /// When he has given an order for the last time; 0 while he plays.
  int64_t lastSeen() const { return home ? 0 : heardAt_; }
  bool hasPlayedSince(int64_t time) const { return home || heardAt_ >= time; }
  /// Who else plays on the same server at the moment.
  std::vector<Lord*> others() const;

  // ---- deeds
  /// Told once by whoever carries it out; all that counts deeds hears of it.
  void did(const Deed& deed);
  Deeds deeds;  // all so far
  /// Those of a kind together.
  DeedSum done(Deed::Kind kind) const;
  /// Midnight has come.
  void newDay();

  // ---- goods
  int64_t owned(int64_t id) const;
  /// Whether he has it all.
  bool owns(const Amounts& goods) const;
  /// What lies in that place of the backpack; 0: nothing.
  int64_t itemAt(int64_t uid) const;
  void lookAt(int64_t uid) {
    if (const auto known = backpack_.find(uid); known != backpack_.end()) known->second.redPoint = false;
  }
  /// Takes it all, or refuses and takes nothing. `isSpent`: rewards for spent gems count it.
  [[nodiscard]] bool pay(const Amounts& price, bool isSpent = true);
  /// The second one where he hasn't got the first.
  [[nodiscard]] bool payEither(Amounts::value_type one, Amounts::value_type other) {
    return pay({owned(one.first) >= one.second ? one : other});
  }
  /// For what is had at once: gems pay for the time, and for the resources that are lacking. `timeKind`: a
  /// PriceKind.
  [[nodiscard]] bool payAtOnce(const Amounts& price, int64_t timeKind, double seconds);
  /// `process`: the cause, of which some are shown (tables/process.h).
  void give(const Amounts& goods, int64_t process = 0);
  /// What his stores hold of a resource.
  int64_t storeFor(int64_t resource) const;
  /// What raiders may find of it: what lies neither in his vaults nor in his stores. Neighbours have none.
  int64_t atRisk(int64_t resource) const;
  /// So much of a resource lies in his vaults from now on, if he has that much.
  void hide(int64_t resource, int64_t amount);

  // ---- soldiers and buildings
  /// Who is at home, who lies in the hospital, and who can only be revived.
  Army soldiers, wounded, dead;
  Army digging;  // in the mine war
  Army guards;   // of his city, who never march
  /// More are at home, or fewer.
  void addSoldiers(int64_t defId, int64_t count);
  std::map<int64_t, int64_t> buildings;  // "building" rows by plot
  std::map<int64_t, int64_t> workers;    // who work in them, and at the orchards
  int64_t idleWorkers() const;
  std::map<int64_t, Warship> warships;  // by type
  const Value& building(int64_t plot) const;
  /// The first plot with a building of that type; 0 if there is none.
  int64_t plotOf(std::string_view type) const;
  const Value& townCentre() const { return building(plotOf("center")); }
  /// Whether such buildings stand, or higher ones: "10105:10601", rows of "building".
  bool meets(const Value& needed) const;
  /// What all that he has grants him together, such as "BuildTime".
  double property(std::string_view name) const { return bonuses_[name]; }
  /// Some of it has changed, or workers have moved: sums it up again, and tells him. `proudly`: if he is
  /// stronger now, he sees it.
  void recount(bool proudly = false);
  /// Soldiers in a march, and in a rally that he leads: his own and those of his allies.
  int64_t marchSize() const;
  int64_t rallySize() const;
  /// Seconds of building that need no gems.
  double freeTime() const { return property("FreeTime"); }
  /// What he may buy for money, by id.
  struct Offer {
    std::string price;
    int64_t gems = 0;
    Amounts goods = {};
    std::function<bool()> isLeft = {};  // whether he may buy it, or buy it again
    std::function<void()> sold = {};    // what he gets for it
  };
  std::map<int64_t, Offer> offers;
  static constexpr int64_t vigourOfADay = 200;
  int64_t vigour = vigourOfADay;          // what is left of the last days'
  std::map<int64_t, int64_t> friendship;  // with the heroes of forts, in whose trials it grows

  /// Whether something waits to be claimed, by the name of its red point. Activities say so themselves.
  std::map<std::string, std::function<bool()>> gifts;
  /// Whether an open step of his chapter asks for that: "pvpDefVic".
  std::function<bool(std::string_view condition)> seeks = [](std::string_view) { return false; };

  // ---- what takes time
  struct Job {
    MsgType end = {};  // tells the kinds apart: what the client hears once it is done
    int64_t plot = 0;  // of the building that does it; 0 for what nobody can speed up
    int64_t time = 0;  // milliseconds
    int64_t what = 0;  // a row: the building that it will be, a technology, a voyage
    int64_t builders = 0;
    Value content = {};  // what `running` tells of it
    std::function<void(const Job&)> done = {};
    int64_t until = 0;  // by the server's clock; from now on unless given
    /// How long it takes with so many workers, where they may come and go.
    std::function<double(double workers)> seconds = {};
    /// In place of `done`, if he thinks better of it.
    std::function<void(const Job&)> calledOff = {};
    /// Once he has asked his allies for help: who has helped.
    std::optional<std::set<int64_t>> helpers = {};
    int64_t left() const { return leftUntil(until); }
    bool isSite() const { return builders > 0; }
  };
  void schedule(Job job);
  std::list<Job> jobs;
  /// What the building there does; none if it rests.
  Job* jobOn(int64_t plot);
  /// By so many milliseconds; it is what its building does.
  void shorten(Job& job, int64_t by);
  /// Jobs of that kind as a sign-in tells them: their content with "countdown" and "ptime", what has passed.
  Value running(MsgType end) const;

  // ---- for the server
  /// What ROLE_INFO tells of him.
  Value told() const;
  bool hasBegun() const { return country; }
  Value noted = Value::table();  // by answers that need no code (Answers.h)
  /// What his player orders, or who plays him. False if no feature knows it.
  bool hear(const Message& order);
  /// His part of a feature. Only its own file knows the class `T`; it offers functions to all others, such as
  /// addVip in features/Vip.h.
  template <class T>
  T& feature();
  /// The answer to a web request that concerns him, if a feature has one.
  Value browse(std::string_view path, const WebQuery& query);
  /// What comes before ROLE_INFO.
  void signIn();
  /// What the world map needs besides the land.
  void enterMap();
  /// What is due by then; what was finished or takes no time always is.
  void poll(int64_t until = serverNow());
  /// When he next has something done.
  int64_t due() const;
  /// All that he has begun is done at the next poll.
  void finishJobs();
  /// What he and his features have.
  void keep(Memory& memory);

 private:
  void send(MsgType type, const Value& content) const;
  void enter();
  void recountSilently();
  void addItems(int64_t defId, int64_t count, int64_t process);
  void tellProperties() const;
  /// His soldiers come and go much more often than what else makes him strong.
  void tellPower(bool proudly = false);
  void addExperience(int64_t amount, int64_t process);
  void recover();

  const bool grown_;      // has played before the server began
  bool returns_ = false;  // and gets what he had then, not what such players begin with
  std::vector<std::unique_ptr<Feature>> features_;
  std::map<MsgType, std::function<void(const Value&)>> orders_;
  std::map<std::string, std::function<Value(const WebQuery&)>, std::less<>> pages_;
  Bonuses bonuses_;
  int64_t heardAt_ = 0;
  std::vector<Message> account_;  // what no feature has taken
  struct Stack {
    int64_t defId = 0, count = 0;
    bool redPoint = false;  // he hasn't looked at it yet
    Value told(int64_t uid) const;
    void keep(Memory& memory) { memory("defId", defId)("count", count)("redPoint", redPoint); }
  };
  std::map<int64_t, Stack> backpack_;  // by uid
};

/// What somebody may call himself or what is his: no other name looks the same. `marks`: what it can't have;
/// records and mails have these between the names of lords and alliances.
bool isName(std::string_view text, std::string_view marks = ",@");

/// The order for a map of lords that somebody goes through: addresses differ when the server recalls it all.
struct ByAge {
  bool operator()(const Lord* a, const Lord* b) const { return a->uid < b->uid; }
};
