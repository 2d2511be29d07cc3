/*
 * Shows one plan of heroes and lets the player look at another or put the shown one in force.
 * shown_ is the plan on screen and active_ the one in force; they differ while the player looks
 * around. Taps send commands and leave these members alone: heroes_, shown_ and active_ change
 * when an answer or MSG_STATISTICS arrives, and fillHeroPlanTab draws from them.
 */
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

// Joins the heroes of bookEquip and bookPkg by uid, so that one lookup finds a hero in either.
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
  onClick("btn_select", [this] { showPlanList(!widget("node_plan").visible()); });
  onClick("panel_plan", [this] { showPlanList(false); });
  onClick("btn_active", [this] { sendCommand(build::MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN(shown_)); });
  showPlanList(false);

  using enum MsgType;
  onMessage(MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
    const int64_t index = c["index"].toInt(), uid = c["uid"].toInt();
    // heroes_ belongs to shown_, so a change to another plan is dropped, as is an index outside 1
    // to 5.
    if (c["plan"].toInt() != shown_ || index < 1 || index > int64_t(heroes_.size())) return;
    heroes_[size_t(index - 1)] = uid;
    fillHeroPlanTab();
    showTip(uid ? "heroJoinsPlan"_text : "heroLeavesPlan"_text);
  });
  onMessage(MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
    active_ = c["plan"].toInt();
    fillHeroPlanTab();
    wordEffect("EFFECT_WORD_RUNE_CASE_ACTIVE");
  });
  shows([this] { fillHeroPlanTab(); });
}

/// Another plan that the player has chosen to look at stays.
void heroPlanTab::setStatistics(const Value& counts) {
  const int64_t plan = counts["heroPlan"].toInt(1);
  // Compared before active_ takes the new plan; the other way round, a player who follows the plan
  // in force would seem to be looking at another one.
  if (shown_ == active_) setHeroes(plan, counts["heros"]);
  active_ = plan;
}

void heroPlanTab::setHeroes(int64_t plan, const Value& uids) {
  shown_ = plan;
  for (size_t i = 0; i < heroes_.size(); i++) heroes_[i] = uids[i].toInt();
}

void heroPlanTab::fillHeroPlanTab() {
  const auto owned = ownHeroes();
  std::set<int64_t> taken(heroes_.begin(), heroes_.end());
  // 0 marks an empty place and would otherwise count as a hero.
  taken.erase(0);
  // With 7 heroes owned and 5 taken a place can still be given another hero, yet the badge below
  // stays off because no place is empty.
  const bool canFill = owned.size() > taken.size();
  for (int64_t position = 1; const int64_t uid : heroes_)
    places_.show({.useType = USE_HERO_CARD,
                  .position = position++,
                  .worn = owned[uid],
                  .taken = taken,
                  .plan = shown_},
                 canFill);
  badge_(canFill && taken.size() < heroes_.size());
  widget("btn_active").setVisible(shown_ != active_);
  setText("text_title_btn", formatText("plan"_text, active_));
  fillPlanList();
}

// ---------------------------------------------------------------- the list of plans

void heroPlanTab::showPlanList(bool on) {
  for (const char* part : {"node_plan", "panel_plan"}) widget(part).setVisible(on);
  widget("img_arrow").setRotation(on ? 90 : 0);
}

void heroPlanTab::fillPlanList() {
  for (int64_t number = 1; const Plan& plan : plans) {
    Node& row = onClick("node_" + std::to_string(number), [this, number] { choosePlan(number); });
    std::string name = plan.name;
    // At VIP 3 the third plan has " (V5)" behind its name; the first two need level 0 and stay
    // bare.
    if (user().vip < plan.vip) name += " (V" + std::to_string(plan.vip) + ")";
    const bool isActive = number == active_;
    widgetBelow(row, "img_select").setVisible(number == shown_);
    auto& text = widgetBelow<Text>(row, "text_name");
    text.setText(isActive ? formatText("planInUse"_text, name) : name);
    text.setColor(isActive ? COLOR_GOLD : COLOR_BEIGE);
    number++;
  }
}

void heroPlanTab::choosePlan(int64_t plan) {
  // Plans count from 1 and the table from 0; fillPlanList passes 1 to 4, which keeps the index in
  // range.
  const int64_t vip = plans[plan - 1].vip;
  if (plan == shown_) return;
  if (user().vip < vip) return showTip(formatText("planOpensAtVip"_text, vip));
  // shown_ moves with the answer, so the plan and its heroes change together.
  shows(build::MSG_ARCH_HERO_EQUIP_PLAN(plan), [this, plan](const Value& c) { setHeroes(plan, c["data"]); });
}
