// Taxes, which a lord collects a few times a day, and what his lands bring him.
#include "practice/Feature.h"

namespace {

const Amounts yield = {{FOOD, 12'000}, {WOOD, 12'000}, {STONE, 6'000}, {GOLD, 3'000}};

class Taxes final : public Feature {
 public:
  explicit Taxes(Lord& lord) : Feature(lord) {
    lord.takeFromAccount(MsgType::CITY_TAX_INFO);
    on(MsgType::CITY_TAX_INFO, [this](const Value&) { show(false); });
    on(MsgType::CITY_TAX_GET, [this](const Value& c) { collect(c); });
  }
  void signIn() override { show(true); }

 private:
  static constexpr int64_t most = 10, gems = 20, score = 10;

  void show(bool first) const {
    const int64_t atOnce = std::min(score_ / score, most - free_ - paid_);
    Value info = Value::table();
    for (const auto& [name, id] : {std::pair{"food", 0}, {"wood", 1}, {"stone", 2}, {"gold", 3}})
      info.set(name, yield[size_t(id)].second);
    const Value points = Value::list({Value::table({{"name", "tid90608"}, {"num", 4}}),
                                      Value::table({{"name", "tid90609"}, {"num", 2}}),
                                      Value::table({{"name", "tid90654"}, {"num", 2}})});
    Value content = Value::table({{"maxCount", most},
                                  {"newFreeCount", free_},
                                  {"newPayCount", paid_},
                                  {"payNeed", gems},
                                  {"freeNeed", score},
                                  {"quickNeedScore", atOnce * score},
                                  {"quickTimes", atOnce},
                                  {"score", score_},
                                  {"info", info},
                                  {"influence", Value::table({{"id", 3},
                                                              {"exp", 120},
                                                              {"maxExp", 400},
                                                              {"times", 0},
                                                              {"maxTimes", 28'800},
                                                              {"points", points}})}});
    if (first) content.set("init", true);
    lord.tell(MsgType::CITY_TAX_INFO, content);
  }

  void collect(const Value& c) {
    const bool forGems = c["useGem"].toBool();
    const int64_t left = most - free_ - paid_,
                  wanted = c["quick"].toBool() ? std::min(score_ / score, left) : 1;
    if (left < 1 || wanted < 1 || (!forGems && score_ < score)) return lord.refuse("TAX_SCORE_NOT_ENOUGHT");
    if (forGems && !lord.pay({{GEMS, gems}})) return;
    (forGems ? paid_ : free_) += wanted;
    if (!forGems) score_ -= wanted * score;
    Amounts taxes = yield;
    for (auto& [id, amount] : taxes) amount *= wanted;
    lord.give(taxes);
    lord.tell(MsgType::CITY_TAX_GET, Value::table({{"quick", c["quick"]}}));
    show(false);
    lord.did({Deed::taxed});
  }

  int64_t free_ = 1, paid_ = 0, score_ = 60;
};

const Registered<Taxes> registered;

}  // namespace
