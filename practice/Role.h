// Who a lord is: what ROLE_INFO tells of him, under its names.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "practice/Memory.h"
#include "tables/goods.h"

/// What he may wear on his city or his armies.
struct Look {
  static constexpr int64_t forever = -1;
  int64_t strengthen = 0;  // a "skin_strengthen" row
  int64_t until = 0;       // by the server's clock
  bool isHis() const;
  void keep(Memory& memory) { memory("strengthen", strengthen)("until", until); }
};

struct Role {
  static constexpr int64_t fullStamina = 100;

  std::string name;
  int64_t country = 0;  // his culture; 0 until he has chosen one, with which he begins to play
  int64_t level = 1, exp = 0, fightPower = 0;
  int64_t head = 1, image = 1, title = 0;
  int64_t x = 0, y = 0;  // of his city; 0 until the land has a place for it

  int64_t familyUid = 0, familyDegree = 0;  // his alliance, and his AllianceRank there; 0: in none
  std::string familyName, shorName;

  int64_t vipLevel = 1, vipExp = 0, todayExp = 0, vipUntil = 0;
  std::set<int64_t> buy;  // the levels whose pack he has bought today
  bool daily = false;     // has had today's gift
  bool showVip = true;

  std::map<int64_t, Look> looks;                                      // his, by "city_skin" row
  int64_t adornment = 0, totem = 0, armyAdornment = 0, armySkin = 0;  // what he wears, as `strengthen`
  bool showTotem = true;

  int64_t moveCity = 2;    // the price of his next move goes by it
  bool updateName = true;  // his next name is free
  bool bindingReward = false;
  int64_t guideIndex = 0;  // how far the tutorial has led him

  // Their features keep these:
  int64_t upgradLv = 0, upgradMax = 0;  // the trials of the heroes: today's level, and the highest
  bool hss = false;                     // the heroes of forts lend him their skills

  /// What he has no place in his backpack for, by GoodsId.
  std::map<int64_t, int64_t> purse = {
      {FOOD, 2000}, {WOOD, 2000},   {STONE, 3000},          {GOLD, 500},
      {GEMS, 100},  {PAID_GEMS, 0}, {STAMINA, fullStamina}, {CONTRIBUTION, 0}};
  std::map<int64_t, int64_t> vaults = {{FOOD, 0}, {WOOD, 0}, {STONE, 0}, {GOLD, 0}};  // hidden from raiders
  void keep(Memory& memory);
};

/// What messages call something of his purse.
std::string_view purseName(int64_t id);
