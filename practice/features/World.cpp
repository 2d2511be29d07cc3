// The land around a place of the world map, with who lives there.
#include "practice/Feature.h"

namespace {

class World final : public Feature {
 public:
  explicit World(Lord& lord) : Feature(lord), known_(lord.takeFromAccount(MsgType::WORLD_MAP_VIEW)) {
    constexpr int64_t ownInAccount = 1;
    for (const char* list : {"list", "plist"})
      for (Value entry : known_[list].items())
        if (entry["uid"].toInt() == ownInAccount) entry.set("uid", lord.uid);
    on(MsgType::WORLD_MAP_VIEW, [this](const Value& c) { look(c["x"].toInt(), c["y"].toInt()); });
    on(MsgType::WORLD_MARK_LIST, [&lord](const Value&) {
      lord.tell(MsgType::WORLD_MARK_LIST, Value::table({{"list", Value::list()}}));
    });
  }

 private:
  void look(int64_t x, int64_t y) {
    constexpr int64_t sight = 16;
    Value points = Value::list();
    for (const Value& point : known_["plist"].items())
      if (std::abs(point["x"].toInt() - x) <= sight && std::abs(point["y"].toInt() - y) <= sight)
        points.push(point);
    lord.tell(MsgType::WORLD_MAP_VIEW, Value::table({{"list", known_["list"]}, {"plist", points}}));
  }

  Value known_;
};

const Registered<World> registered;

}  // namespace
