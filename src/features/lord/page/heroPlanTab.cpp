#include "common/blocks/goodsChanged.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "lord/page/tabs.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/items.h"
#include "model/state/items.h"
#include "protocol/build.h"
#include "tables/goods.h"

namespace {

struct Plan {
  int64_t vip;  // level that opens it
  TextId name;
};
constexpr Plan plans[] = {
    {0, "firstPlan"_text}, {0, "secondPlan"_text}, {5, "thirdPlan"_text}, {10, "fourthPlan"_text}};

ById<itemData> ownHeroes() {
  ById<itemData> heroes;
  for (const auto* owned : {&itemState().bookEquip, &itemState().bookPkg})
    for (const auto& [uid, book] : *owned)
      if (book->getDef()["useType"].toInt() == USE_HERO_CARD) heroes.put(uid, book);
  return heroes;
}

}  // namespace

void heroPlanTab::init() {
  widget<Image>("img_race").setPicture("race_" + std::to_string(user().countryId) + ".png");
  widget("btn_active").setVisible(false);
  onClick("btn_select", [this] { widget("node_plan").visible() ? closePlanList() : openPlanList(); });
  onClick("panel_plan", [this] { closePlanList(); });
  onClick("btn_active", [this] { sendCommand(build::MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN(shown_)); });
  closePlanList();

  using enum MsgType;
  onMessage(MSG_STATISTICS, [this](const Value& c) {
    shown_ = c["heroPlan"].toInt(1);
    setActive(shown_);
    setHeroes(c["heros"]);
  });
  onMessage(MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
    const int64_t index = c["index"].toInt(), uid = c["uid"].toInt();
    if (c["plan"].toInt() != shown_ || index < 1 || index > int64_t(heroes_.size())) return;
    heroes_[size_t(index - 1)] = uid;
    fillHeroPlanTab();
    showTip(uid ? "heroJoinsPlan"_text : "heroLeavesPlan"_text);
  });
  onMessage(MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
    setActive(c["plan"].toInt());
    wordEffect("EFFECT_WORD_RUNE_CASE_ACTIVE");
  });
  onMessage(booksChanged, [this] { fillHeroPlanTab(); });
  fillHeroPlanTab();
}

void heroPlanTab::setActive(int64_t plan) {
  active_ = plan;
  widget("btn_active").setVisible(false);
  setText("text_title_btn", formatText("plan"_text, plan));
}

void heroPlanTab::setHeroes(const Value& uids) {
  for (size_t i = 0; i < heroes_.size(); i++) heroes_[i] = uids[i].toInt();
  fillHeroPlanTab();
}

void heroPlanTab::fillHeroPlanTab() {
  const auto owned = ownHeroes();
  std::set<int64_t> taken(heroes_.begin(), heroes_.end());
  taken.erase(0);
  const bool canFill = owned.size() > taken.size();
  for (int64_t position = 1; const int64_t uid : heroes_)
    places_.show({.useType = USE_HERO_CARD,
                  .position = position++,
                  .worn = owned[uid],
                  .taken = taken,
                  .plan = shown_},
                 canFill);
  badge_(canFill && taken.size() < heroes_.size());
}

// ---------------------------------------------------------------- the list of plans

void heroPlanTab::openPlanList() {
  for (const char* part : {"node_plan", "panel_plan"}) widget(part).setVisible(true);
  widget("img_arrow").setRotation(90);
  for (int64_t number = 1; const Plan& plan : plans) {
    Node& row = onClick("node_" + std::to_string(number), [this, number] { choosePlan(number); });
    std::string name = plan.name;
    if (user().vip < plan.vip) name += " (V" + std::to_string(plan.vip) + ")";
    const bool isActive = number == active_;
    widgetBelow(row, "img_select").setVisible(number == shown_);
    auto& text = widgetBelow<Text>(row, "text_name");
    text.setText(isActive ? formatText("planInUse"_text, name) : name);
    text.setColor(isActive ? COLOR_GOLD : COLOR_BEIGE);
    number++;
  }
}

void heroPlanTab::closePlanList() {
  for (const char* part : {"node_plan", "panel_plan"}) widget(part).setVisible(false);
  widget("img_arrow").setRotation(0);
}

void heroPlanTab::choosePlan(int64_t plan) {
  const int64_t vip = plans[plan - 1].vip;
  if (plan == shown_) return;
  if (user().vip < vip) return showTip(formatText("planOpensAtVip"_text, vip));
  askFor(*this, build::MSG_ARCH_HERO_EQUIP_PLAN(plan), own([this, plan](const Value& c) {
    shown_ = plan;
    setHeroes(c["data"]);
    widget("btn_active").setVisible(shown_ != active_);
    if (widget("node_plan").visible()) openPlanList();
  }));
}
