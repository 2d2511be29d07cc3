// The game's own tables: what a building costs, how long a soldier trains, what an item is called.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "model/CfgType.h"
#include "protocol/Value.h"

/// Rows by kind and id. A kind is read when it is first asked for, from "config/etc.json" or all that stands
/// in "config/etc"; its rows are shared by all who read them. Their texts are in the player's language, as
/// far as "config/cn/etc.json" has them by id:
/// {"101": {"name": "..."}}.
class CfgStore {
 public:
  /// All rows of a kind in the order of its file: for (const Value& row : cfgStore()[CfgType::ETC].items())
  const Value& operator[](CfgType kind);

  /// One row, or nothing: row(CfgType::ETC, 9001). Kinds with several keys take them in turn:
  /// row(CfgType::BUILDING_INFO_CFG, countryId, "house", 3).
  template <class... Keys>
  const Value& row(CfgType kind, const Keys&... keys) {
    const Value* found = &(*this)[kind];
    ((found = &(*found)[std::string_view(Key(keys))]), ...);
    return *found;
  }

  const Value& constant(int64_t number) { return row(CfgType::CFG_CONST, number)["data"]; }

  /// Reads a kind (again): its rows replace those of the same id.
  void load(CfgType kind);

 private:
  struct Key {  // ids are kept as text
    Key(std::string_view text) : text(text) {}
    Key(const char* text) : text(text) {}
    Key(const std::string& text) : text(text) {}
    Key(const Value& value) : text(value.toText()) {}
    Key(int64_t number) : text(std::to_string(number)) {}
    Key(int number) : text(std::to_string(number)) {}
    operator std::string_view() const { return text; }
    std::string text;
  };

  void read(CfgType kind, const std::string& file);
  void put(CfgType kind, std::initializer_list<Key> keys, const Value& row);

  std::map<CfgType, Value> kinds_;
};

CfgStore& cfgStore();

// ---- the `type` of BUILDING rows
inline constexpr std::string_view BUILDING_TYPE_CENTER = "center", BUILDING_TYPE_HOUSE = "house",
                                  BUILDING_TYPE_DOOR = "door", BUILDING_TYPE_TOWER = "tower",
                                  BUILDING_TYPE_BARRACK = "barrack", BUILDING_TYPE_RANGE = "range",
                                  BUILDING_TYPE_HORSE = "horse", BUILDING_TYPE_BLACKSMITH = "blacksmith",
                                  BUILDING_TYPE_SIEGE = "siege", BUILDING_TYPE_ABBEY = "abbey",
                                  BUILDING_TYPE_CASTLE = "castle", BUILDING_TYPE_COLLEGE = "college",
                                  BUILDING_TYPE_FOOD = "food", BUILDING_TYPE_LUMBER = "lumber",
                                  BUILDING_TYPE_MARKET = "market", BUILDING_TYPE_WONDER = "wonder",
                                  BUILDING_TYPE_STONE = "stone", BUILDING_TYPE_BOAT = "boat",
                                  BUILDING_TYPE_ALTAR = "altar", BUILDING_TYPE_MONK = "monk",
                                  BUILDING_TYPE_HALL = "hall";
