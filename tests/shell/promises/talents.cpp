#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

/// The lord of these tests has a little of each bonus, so that a price or time that forgets one is wrong.
class Talents final : public Feature {
 public:
  using Feature::Feature;
  void grant(Bonuses& grant) const override {
    if (lord.account == "somebody")
      for (const Value& bonus : rows("lord_info").items())
        if (bonus["typeId"].toInt() <= 4)
          grant.add(bonus["key"].text(), bonus["isPercent"].toInt() ? 0.1 : 5);
  }
};
const Registered<Talents> talents;

}  // namespace
