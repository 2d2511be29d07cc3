/*
 * Promotes soldiers of one kind to a higher one. Opening the window requests an offer from the
 * server; setOffer shows both kinds and passes price, time and largest count to batch_, which
 * calls order with the count the player settles on. offer_ keeps the whole answer, because order
 * takes the building and the old kind from it.
 */
#include "common/blocks/gems.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "troops/BatchOrder.h"
#include "troops/troops.h"

namespace {

/// Soldiers become a higher kind: what both can do, how many, and what it takes.
class soldierLevelUpLayer final : public View {
 public:
  using View::View;
  void setSoldier(int64_t plot, int64_t soldier) {
    shows(build::CITY_UP_SOLDIER_INIT(plot, soldier), [this](const Value& offer) { setOffer(offer); },
          {.fits = [](const Value& offer) { return offer.has("nid"); }});
  }

 private:
  void init() override {
    closeOn({"close"});
    widget<Button>("btn_train").setTitle("promote"_text);
  }
  void setOffer(const Value& offer);
  void showKind(std::string_view panel, const Value& id, const Value& count);
  void order(int64_t count, bool atOnce);

  Value offer_;
  BatchOrder batch_{*this, own([this](int64_t count, bool atOnce) { order(count, atOnce); })};
};

void soldierLevelUpLayer::setOffer(const Value& offer) {
  offer_ = offer;
  showKind("s1", offer["oid"], offer["onum"]);
  showKind("s2", offer["nid"], offer["nnum"]);
  // The stock goes in the order food, wood, stone, gold. Time comes in milliseconds and is passed
  // on in seconds, so 30000 becomes 30.
  batch_.offer(offer["oid"].toInt(),
               {.stock = {offer["needFood"].toNumber(), offer["needWood"].toNumber(),
                          offer["needStone"].toNumber(), offer["needGold"].toNumber()},
                .time = offer["time"].toNumber() / 1000,
                .index = PRICE_JOB_TIME},
               {.least = 1, .most = offer["tranum"].toInt()});
}

void soldierLevelUpLayer::showKind(std::string_view name, const Value& id, const Value& count) {
  const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, id);
  Node& panel = widget(name);
  // Both panels hold texts of the same names, so each is looked up below its own panel and not in
  // the whole window.
  const auto show = [&](std::string_view text, std::string value) {
    widgetBelow<Text>(panel, text).setText(std::move(value));
  };
  widgetBelow<Image>(panel, "sicon").setPicture(cfgRowIcon(soldier));
  show("Text_Name", soldier["name"].toText());
  show("s_num", me::formatThousands(count.toNumber()));
  for (auto [text, column] : {std::pair{"att", "attack"},
                              {"def", "defense"},
                              {"hp", "hp"},
                              {"speed", "speed"},
                              {"weight", "carry"},
                              {"range", "atkRange"}})
    show(text, soldier[column].toText());
}

void soldierLevelUpLayer::order(int64_t count, bool atOnce) {
  const Message order = build::CITY_UP_SOLDIER(offer_["bid"], offer_["oid"], count, int(atOnce));
  // A refusal leaves the choice. What is done at once has no answer of its own.
  if (!atOnce)
    return request(order, own([this](const Value&) { close(); }), {.answer = MsgType::CITY_P_SOLDIER});
  // The message was built before this and is copied into the callback, so it keeps the count it
  // was built with even if the choice changes before it is sent.
  spendGems(batch_.gems(), own([this, order] {
              sendCommand(order);
              close();
            }));
}

}  // namespace

void openPromotion(int64_t plot, int64_t soldier) {
  winMgr::openOnce<soldierLevelUpLayer>(
      [=](soldierLevelUpLayer& window) { window.setSoldier(plot, soldier); });
}
