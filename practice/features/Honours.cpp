// What a lord earns: honour technologies and artifacts.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

// Turns medals, items and a growing town into lasting bonuses, by two features that do not touch
// each other. Honour technologies are raised by one level at a time, and the honour of all levels
// together opens the higher ranks. Artifacts appear with the level of the town centre and are
// strengthened up to a limit, which a breakthrough then lifts. In both, a request is checked, then
// paid, then written down, and lord.recount follows where the bonuses in grant have changed.
class HonourTechs final : public Feature {
 public:
  explicit HonourTechs(Lord& owner) : Feature(owner) {
    on(MsgType::MSG_CITY_HONOUR_TECH, [this](const Value&) { show(); });
    on(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL,
       [this](const Value& c) { raise(c["techId"].toInt(), c["itemId"].toInt()); });
    on(MsgType::MSG_CITY_HONOUR_TECH_RESET, [this](const Value&) { reset(); });
  }

  void grant(Bonuses& grant) const override {
    // Levels of 0 must be skipped: show and raise leave such entries behind, and level() would
    // answer with the row of level 1.
    for (const auto& [tech, lv] : levels_)
      if (lv) grant.addAll(level(tech, lv)["property"]);
  }

 private:
  static constexpr int64_t medals[] = {BRONZE_HONOUR, SILVER_HONOUR, GOLD_HONOUR};
  // The index is the rank less one, and the rank is the technology divided by 10: technology 21 is
  // of rank 2 and needs 120.
  static constexpr int64_t needs[] = {0, 120, 400, 1000};  // total honour of each rank

  /// 0 is the first one as well: it shows what is to come.
  static const Value& level(int64_t tech, int64_t lv) {
    // Technology 21 at level 3 is row 2103; at level 0 it is row 2101, the same as at level 1.
    return row("hornor_tech", tech * 100 + std::max<int64_t>(lv, 1));
  }
  int64_t honour() const {
    int64_t total = 0;
    // A level is worth 15 times its rank, so technology 21 at level 3 gives 3 * 2 * 15 = 90.
    for (const auto& [tech, lv] : levels_) total += lv * (tech / 10) * 15;
    return total;
  }
  void addTotals(Value& content) const {
    content.set("totalHonour", honour());
    for (const auto& [key, medal] : {std::pair{"cu", medals[0]}, {"silver", medals[1]}, {"gold", medals[2]}})
      content.set(key, lord.owned(medal));
  }

  void show() {
    std::map<int64_t, Value> ranks;
    for (const Value& row : rows("hornor_tech").items()) {
      // Each technology has a row for every level, and the first stands for it, so it is listed
      // once.
      if (row["level"].toInt() != 1) continue;
      const int64_t tech = row["techid"].toInt(), lv = levels_[tech];
      // Follows the rows until one has no next; the levels of a technology must therefore lie one
      // after the other without a gap.
      int64_t highest = 1;
      while (level(tech, highest)["nextid"].toInt()) ++highest;
      Value& techs = ranks[tech / 10];
      techs.push(Value::table({{"defId", level(tech, lv)["id"]}, {"lv", lv}, {"maxLv", highest}}));
    }
    Value list = Value::list();
    for (const auto& [rank, techs] : ranks)
      list.push(Value::table({{"rankNeed", needs[rank - 1]}, {"techList", techs}}));
    Value content = Value::table({{"rankList", list}});
    addTotals(content);
    lord.tell(MsgType::MSG_CITY_HONOUR_TECH, content);
  }

  void raise(int64_t tech, int64_t item) {
    const int64_t lv = levels_[tech];
    // At level 0 both are the first row, as nothing has been reached yet and that row holds the
    // first price. At the highest level the next row is empty and the request is refused.
    const Value &before = level(tech, lv), &next = lv ? row("hornor_tech", before["nextid"].toInt()) : before;
    // The prices are alternatives: the item that the client names picks one, and only that one is
    // paid.
    const Amounts prices = contentsOf(next["needItemTxt"].toText());
    const auto price = std::ranges::find(prices, item, &Amounts::value_type::first);
    // The order matters: a technology without a row is refused before its number is used as an
    // index into needs.
    if (!next || price == prices.end() || honour() < needs[tech / 10 - 1])
      return lord.refuse("LEVEL_NOT_ENOUGH");
    if (!lord.pay({*price})) return;
    levels_[tech] = lv + 1;
    lord.recount();
    Value content = Value::table({{"beforeDefId", before["id"]}, {"defId", next["id"]}, {"lv", lv + 1}});
    addTotals(content);
    lord.tell(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL, content);
  }

  void reset() {
    constexpr int64_t gems = 20'000;
    if (!lord.payEither({ITEM_HONOUR_RESET, 1}, {GEMS, gems})) return;
    // Only the row of the level he has reached says what comes back, so it must stand for the
    // lower ones too. This has to happen before the levels are forgotten.
    for (const auto& [tech, lv] : levels_)
      if (lv) lord.give(contentsOf(level(tech, lv)["backItem"].toText()));
    levels_.clear();
    lord.recount();
    lord.tell(MsgType::MSG_CITY_HONOUR_TECH_RESET);
  }

  void keep(Memory& memory) override { memory("levels", levels_); }
  std::map<int64_t, int64_t> levels_;
};

// An artifact has a strength and a stage. The strength alone brings bonuses; the stage sets how
// far it may go. So strengthen and breakThrough take turns: the one stops at the limit, the other
// asks that it be reached.
class Artifacts final : public Feature {
 public:
  explicit Artifacts(Lord& owner) : Feature(owner) {
    // This comes first, so that artifact 1 has its initial strength before the levels of an old
    // lord are added.
    findNew();
    if (lord.isOld()) own_[1].level += 8;
    on(MsgType::MSG_SHENQI_LIST, [this](const Value&) {
      Value list = Value::list();
      for (const auto& [id, own] : own_)
        list.push(Value::table({{"id", id}, {"strengthen", own.level}, {"breakId", own.stage}}));
      lord.tell(MsgType::MSG_SHENQI_LIST, {{"list", list}});
    });
    on(MsgType::MSG_SHENQI_STRENGTHEN, [this](const Value& c) { strengthen(c["id"].toInt()); });
    on(MsgType::MSG_SHENQI_BREAK, [this](const Value& c) { breakThrough(c["id"].toInt()); });
  }

  void hearOf(const Deed& deed) override {
    if (deed.kind != Deed::raised) return;
    // A raised building may be the town centre, and a new artifact brings bonuses at once, so the
    // recount has to come after the search.
    findNew();
    lord.recount();
  }
  void grant(Bonuses& grant) const override {
    for (const auto& [id, own] : own_) grant.addAll(row("god_weapon_strengthen", own.level)["property"]);
  }

 private:
  struct Own {
    int64_t level, stage;  // rows of "god_weapon_strengthen" and "god_weapon_break"
    void keep(Memory& memory) { memory("level", level)("stage", stage); }
  };

  /// They come one after the other while the town grows.
  void findNew() {
    // Artifacts that he has already keep their strength and stage. A new one starts at the first
    // stage of its own ten: artifact 3 at 31.
    for (const Value& one : rows("god_weapon").items())
      if (const int64_t id = one["id"].toInt();
          one["centerLevel"].toInt() <= lord.townCentre()["level"].toInt())
        own_.try_emplace(id, Own{one["initStrength"].toInt(), id * 10 + 1});
  }

  void strengthen(int64_t id) {
    const auto own = own_.find(id);
    if (own == own_.end()) return lord.refuse("ITEM_NOT_FOUND");
    const Value& level = row("god_weapon_strengthen", own->second.level);
    if (!level["nextId"].toInt()) return lord.refuse("ALREADY_MAX_LEVEL");
    // The limit belongs to the stage. The artifact has to break through before it can go on.
    if (level["level"].toInt() >= row("god_weapon_break", own->second.stage)["maxLevel"].toInt())
      return lord.refuse("GODWEAPON_STRENGTH_MAX");
    // The price stands in the row of the present strength, while a breakthrough is priced in the
    // row of the stage to come.
    if (!lord.pay(contentsOf(level["strengthItems"].toText()))) return;
    own->second.level = level["nextId"].toInt();
    lord.recount();
    lord.tell(MsgType::MSG_SHENQI_STRENGTHEN, {{"id", id}, {"strength", own->second.level}});
  }

  void breakThrough(int64_t id) {
    const auto own = own_.find(id);
    if (own == own_.end()) return lord.refuse("ITEM_NOT_FOUND");
    // Stages follow each other by number, 31 then 32, and a missing row means that the last one is
    // reached.
    const Value &now = row("god_weapon_break", own->second.stage),
                &next = row("god_weapon_break", own->second.stage + 1);
    if (!next) return lord.refuse("GODWEAPON_BREAK_MAX");
    if (row("god_weapon_strengthen", own->second.level)["level"].toInt() < now["maxLevel"].toInt())
      return lord.refuse("GODWEAPON_STRENGTH_NOTENOUTH");
    if (lord.townCentre()["level"].toInt() < next["condition"].toInt())
      return lord.refuse("CENTER_LEVEL_NOT_ENOUGHT");
    if (!lord.pay(contentsOf(next["breakItems"].toText()))) return;
    ++own->second.stage;
    // No recount is needed, as grant reads nothing from the stage.
    lord.tell(MsgType::MSG_SHENQI_BREAK, {{"id", id}, {"breakId", own->second.stage}});
  }

  void keep(Memory& memory) override { memory("own", own_); }
  std::map<int64_t, Own> own_;
};

const Registered<HonourTechs> honour;
const Registered<Artifacts> artifacts;

}  // namespace
