// What a lord's city and armies may wear.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

/// The `type` of city_skin rows, with the list that tells them and the field that says what is worn.
constexpr struct {
  int64_t type;
  std::string_view list, worn, field;
} kinds[] = {{1, "list", "adornment", "id"},
             {2, "totem", "totem", "totem"},
             {3, "armyAdornment", "armyAdornment", "armyAdornment"},
             {4, "armySkin", "armySkin", "armySkin"}};

class Looks final : public Feature {
 public:
  explicit Looks(Lord& lord) : Feature(lord) {
    on(MsgType::MSG_ADORNMENT_LIST, [this](const Value&) { show(); });
    on(MsgType::MSG_ADORNMENT_EQUIPT, [this](const Value& c) { putOn(c["id"].toInt()); });
    on(MsgType::MSG_SHOW_TOTEM, [this, &lord](const Value& c) {
      lord.info().set("showTotem", c["show"]);
      lord.tell(MsgType::MSG_SHOW_TOTEM, Value::table({{"showTotem", c["show"]}}));
    });
  }

 private:
  /// He owns the first two of each kind.
  void show() const {
    Value content =
        Value::table({{"showTotem", lord.info()["showTotem"]}, {"curr", lord.info()["adornment"].toInt()}});
    for (const auto& kind : kinds) {
      Value owned = Value::list();
      for (const Value& skin : rows("city_skin").items()) {
        const int64_t id = skin["id"].toInt();
        if (skin["type"].toInt() != kind.type || id == 0 || owned.size() == 2) continue;
        int64_t level = 0;
        for (const Value& one : rows("skin_strengthen").items())
          if (one["typeid"].toInt() == id && one["lv"].toInt() == 1) level = one["id"].toInt();
        owned.push(Value::table({{"id", id},
                                 {"status", int(lord.info()[kind.worn].toInt() == id)},
                                 {"duration", -1},
                                 {"strengthen", level}}));
      }
      content.set(kind.list, owned);
    }
    lord.tell(MsgType::MSG_ADORNMENT_LIST, content);
  }

  void putOn(int64_t id) {
    const int64_t type = id ? row("city_skin", id)["type"].toInt() : 1;
    Value content = Value::table();
    for (const auto& kind : kinds) {
      if (kind.type == type) lord.info().set(kind.worn, id);
      content.set(kind.field, lord.info()[kind.worn].toInt());
    }
    lord.tell(MsgType::MSG_ADORNMENT_EQUIPT, content);
  }
};

const Registered<Looks> registered;

}  // namespace
