// A part of the game on the practice server: a class in a file of its own below practice/features, an object
// for each lord. It hears orders, keeps what belongs to it alone, and answers. Nothing else needs to know it:
//
//   // practice/features/Shrine.cpp
//   #include "practice/Feature.h"
//
//   namespace {
//
//   class Shrine final : public Feature {
//    public:
//     explicit Shrine(Lord& owner) : Feature(owner) {
//       on(MsgType::SHRINE_OFFER, &Shrine::offer);
//     }
//     void signIn() override { lord.tell(MsgType::SHRINE_OFFER, {{"blessing", blessing_}}); }
//     void keep(Memory& memory) override { memory("blessing", blessing_); }  // for the next release
//
//    private:
//     void offer(const Value& c) {
//       const int64_t gold = c["gold"].toInt();
//       if (!lord.pay({{GOLD, gold}})) return;  // the client has been told
//       blessing_ += gold;
//       lord.schedule({.time = minute, .done = [this](const Lord::Job&) { lord.give({{GEMS, 5}}); }});
//       lord.tell(MsgType::SHRINE_OFFER, {{"blessing", blessing_}});
//     }
//     int64_t blessing_ = 0;
//   };
//
//   const Registered<Shrine> shrine;
//
//   }  // namespace
//
// What he has are structs. Rules read their fields, and one function, told(), writes them as messages have
// them: see Rune in features/Runes.cpp.
//
// Orders come from players alone. What other features need of it is a function in a header beside the file
// (features/Vip.h), which finds the lord's Shrine with lord.feature<Shrine>().
//
// What he has done is told with lord.did (Deed.h), what befalls him with tellNews (news.h). What lords share
// lies in lord.world (World.h), what the tables of the game say in tables.h. An answer that needs no code
// goes into practice/data/game/FEATURE.json instead (Answers.h). `src/protocol/messages.def` has what a
// command carries, `src/protocol/answers.def` what an answer does. A command that nobody answers fails every
// demo that sends it; one that can't be carried out is refused, as the player waits for it.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <functional>
#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

#include "practice/Deed.h"
#include "practice/Lord.h"
#include "practice/World.h"

class Feature {
 public:
  explicit Feature(Lord& lord) : lord(lord) {}
  Feature(const Feature&) = delete;
  virtual ~Feature() = default;

  /// Tells what the client must know from the beginning.
  virtual void signIn() {}
  /// The same of the world map, each time that the player comes there.
  virtual void enterMap() {}
  /// He has done something, whoever carried it out.
  virtual void hearOf(const Deed& deed) {}
  /// What he has of this that makes him faster, stronger or richer: grant.add("BuildTime", 0.05), with names
  /// from LORD_INFO, or others that only the server needs. "fightPower" without his soldiers, his workers
  /// ("farmer") and those who are busy ("workFarmer") are added up as well. Whenever that changes, call
  /// lord.recount().
  virtual void grant(Bonuses& grant) const {}
  /// The sums are others now.
  virtual void recounted() {}
  /// The last moment of each day: what can't be claimed any more on the next one goes to sendUnclaimed
  /// (features/Mails.h).
  virtual void endDay() {}
  /// Midnight: daily limits begin anew.
  virtual void newDay() {}
  /// What of it lasts when the server's release changes: memory("blessing", blessing_).
  virtual void keep(Memory& memory) {}

 protected:
  using Order = std::function<void(const Value& content)>;
  void on(MsgType type, Order order) { orders_.emplace_back(type, std::move(order)); }
  template <class T, class Function>
  void on(MsgType type, Function T::*order) {
    on(type, [this, order](const Value& content) { call(order, content); });
  }
  /// A function of the feature, which gets the content last, if it takes it.
  template <class T, class Function, class... More>
  void call(Function T::*order, const Value& content, More&... more) {
    T& own = static_cast<T&>(*this);
    if constexpr (std::invocable<Function T::*, T&, More&..., const Value&>)
      std::invoke(order, own, more..., content);
    else
      std::invoke(order, own, more...);
  }
  /// Answers a web request with JSON. It names the lord by `uid`, or by an `orderId` that begins with it.
  void onWeb(std::string path, std::function<Value(const WebQuery&)> page) {
    pages_.emplace(std::move(path), std::move(page));
  }

  Lord& lord;

 private:
  friend class Lord;
  std::vector<std::pair<MsgType, Order>> orders_;
  std::map<std::string, std::function<Value(const WebQuery&)>, std::less<>> pages_;
};

template <class T>
T& Lord::feature() {
  enter();
  for (const auto& one : features_)
    if (auto* known = dynamic_cast<T*>(one.get())) return *known;
  throw std::logic_error(std::string("practice: there is no ") + typeid(T).name() + " yet");
}

using MakeFeature = std::unique_ptr<Feature> (*)(Lord&);
/// Of all files.
std::vector<MakeFeature>& featureMakers();

/// Adds what a file registers at the start. The order is that of the files' names, however they are compiled
/// and linked, since players see it and the journal relies on it.
template <class T>
void addInOrder(std::vector<T>& all, T one, const std::source_location& from) {
  static std::vector<std::pair<std::string_view, uint32_t>> places;
  // Without the folder of the checkout, as several may share what the compiler has cached.
  std::string_view file = from.file_name();
  file.remove_prefix(std::min(file.rfind("/practice/"), file.size()));
  const std::pair place(file, uint32_t(from.line()));
  const auto at = std::ranges::upper_bound(places, place) - places.begin();
  places.insert(places.begin() + at, place);
  all.insert(all.begin() + at, std::move(one));
}

template <class T>
struct Registered {
  Registered(const std::source_location& from = std::source_location::current()) {
    const MakeFeature make = [](Lord& lord) -> std::unique_ptr<Feature> { return std::make_unique<T>(lord); };
    addInOrder(featureMakers(), make, from);
  }
};
