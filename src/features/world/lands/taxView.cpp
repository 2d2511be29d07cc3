/*
 * Runs a window where the player collects city taxes and claims the gifts that influence over land
 * brings. Incoming messages update a few members here, and the show methods draw the widgets from
 * those members and from user().taxInfo. Collecting or claiming first stores the current stock in
 * before_. When a resource update then shows a gain over that stock, the difference becomes a
 * reward popup whose items fly to the HUD, and the stored stock is dropped. The fixed gift ripens
 * with the clock, so its part is redrawn every second.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "common/MessageBox.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/TableList.h"
#include "common/blocks/rewards.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/text.h"
#include "model/time.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "tables/gameConstants.h"
#include "world/world.h"

namespace {

/// "42s", "5m", "3h": nobody counts seconds of hours.
std::string roughTime(int64_t seconds) {
  // Whole division drops the rest: 59 gives "59s", 119 gives "1m" and 7199 gives "1h".
  if (seconds < 60) return fmt::format("{}s", seconds);
  return seconds < 3600 ? fmt::format("{}m", seconds / 60) : fmt::format("{}h", seconds / 3600);
}

/// Taxes, and what the influence of the player's land brings.
class taxView final : public View {
 public:
  using View::View;

 private:
  enum Tax { free, forced, quick };

  void init() override;
  void setInfluence(const Value& influence);
  void collect(Tax tax);
  void showTaxes();
  void showInfluence();
  void showGift();
  void showYield();
  void claim(const Message& command, bool isReady, TextId notYet);

  // hasFixedGift_ makes the fixed gift ready whatever the clock says; without it, times_ has to
  // grow far enough.
  bool hasLevelGift_ = false, hasFixedGift_ = false;
  int64_t times_ = 0, maxTimes_ = 0;
  double since_ = 0;             // when the server told `times_`
  std::optional<Stock> before_;  // what the player had as he asked for taxes or a gift
  GridList<Value> points_{*this,
                          "list_lands",
                          "panel_base_land_cell",
                          [](Row& row, const Value& point) {
                            row.setText("text_left_name", textOrTid(point["name"]));
                            row.setText("text_num", fmt::format("x{}", point["num"].toInt()));
                          },
                          {.empty = "landBringsInfluence"_text}};
};

void taxView::init() {
  closeOn({"fixLayout", "close"});
  onClick("freeTaxBtn", [this] { collect(free); });
  onClick("forceTaxBtn", [this] { collect(forced); });
  onClick("oneKeyBtn", [this] { collect(quick); });
  onClick("taxJump", openTaxBuffs);
  onClick("Button_question", [] { openVigour(build::CITY_TAX_DETAIL()); });
  onClick("btn_land_lv_box",
          [this] { claim(build::ROLE_INFLUENCE_LEVEL_REWARD(), hasLevelGift_, "nextLevelForGift"_text); });
  // The visible light is itself the state asked here: showGift() sets it from the same test that
  // marks the gift as ready. Hiding or showing node_ani for another reason would change what can
  // be claimed.
  onClick("btn_land_box", [this] {
    claim(build::ROLE_INFLUENCE_FIXED_REWARD(), widget("node_ani").visible(), "giftIsNotReadyYet"_text);
  });
  constexpr int64_t quickFrom = 15;
  if (getCenterLevel() < quickFrom) widget("quickTax").setVisible(false);

  using enum MsgType;
  onMessage(CITY_TAX_INFO, [this](const Value& c) { setInfluence(c["influence"]); });
  onMessage(ROLE_RESOURCE_UPDATE, [this] { showYield(); });
  onMessage(ROLE_INFLUENCE_LEVEL_REWARD, [this] {
    hasLevelGift_ = false;
    removeRedPoint("inf_lv");  // at the town centre
  });
  // The count starts again from zero on the client, with since_ moved along, so that the display
  // is right before the server tells new times.
  onMessage(ROLE_INFLUENCE_FIXED_REWARD, [this] {
    hasFixedGift_ = false;
    times_ = 0;
    since_ = engine().now();
    showGift();
  });
  every(1, [this](double, bool) { showGift(); });
  shows(build::CITY_TAX_INFO());
  shows([this] {
    showTaxes();
    showInfluence();
    showGift();
  });
}

/// What is left out has not changed.
void taxView::setInfluence(const Value& influence) {
  // The old value is passed as the default, so a missing key keeps it.
  hasLevelGift_ = influence["rewardLevel"].toBool(hasLevelGift_);
  hasFixedGift_ = influence["rewardFixed"].toBool(hasFixedGift_);
  // times_ and since_ must change together, because showGift() adds the seconds since since_ to
  // times_. A new since_ with an old times_ would lose the time in between.
  if (influence.has("times")) {
    times_ = influence["times"].toInt();
    since_ = engine().now();
  }
  maxTimes_ = influence["maxTimes"].toInt(maxTimes_);
  if (influence.has("points")) points_.setRecords(influence["points"].toVector());
}

// ---------------------------------------------------------------- taxes

int64_t left(const Value& tax) {
  // Free and paid collections share one allowance: of 10, after 3 free and 2 paid, 5 are left. The
  // result can fall below zero if the maximum is less than what was used, so callers compare with
  // <= 0 and the label is clamped.
  return tax["maxCount"].toInt() - tax["newFreeCount"].toInt() - tax["newPayCount"].toInt();
}

void taxView::showTaxes() {
  const Value& tax = user().taxInfo;
  const int64_t times = left(tax);
  setText("Text_actityScore", me::formatThousands(tax["score"].toNumber()));
  setText("restTime", std::to_string(std::max<int64_t>(times, 0)));
  widget("rest").setVisible(times > 0);
  widget("noTimes").setVisible(times <= 0);
  for (const auto& [text, key] :
       {std::pair{"cost_score", "quickNeedScore"}, {"cost_activity", "freeNeed"}, {"cost", "payNeed"}})
    setText(text, fmt::format("x{}", tax[key].toInt()));
  // Widget names are built from the resource names, so a resource needs a text widget called its
  // name plus "Num".
  for (const Resource& resource : resources)
    setText(std::string(resource.name) + "Num", me::formatThousands(tax["info"][resource.name].toNumber()));
}

// The checks run in order and the first that fails gives the tip. Only after them is a request
// built; a quick collection also has to be confirmed.
void taxView::collect(Tax tax) {
  const auto refuse = [](TextId why) { showTip(why); };
  const Value& told = user().taxInfo;
  if (left(told) <= 0) return refuse("nobodyPaysMoreToday"_text);
  if (tax == free && told["score"].toInt() < told["freeNeed"].toInt()) return refuse("tooLittleVigour"_text);
  if (tax == forced && user().diamond < told["payNeed"].toInt()) return refuse("needMoreGems"_text);
  const int64_t times = told["quickTimes"].toInt();
  if (tax == quick && times == 0) return refuse("tooLittleVigour"_text);
  const Owned<void()> send = own([this, tax] {
    // The stock is noted when the request goes out, not when the button is tapped, so what comes
    // in while the confirmation is open isn't counted as taxes. A failed request drops it again,
    // or the next unrelated gain would pop up as taxes.
    before_ = ownedStock();
    request(build::CITY_TAX_GET(tax == forced ? Value(1) : Value(), tax == quick ? 1 : 0), {},
            {.button = node(), .failed = own([this] { before_.reset(); })});
  });
  if (tax != quick) return send();
  confirmThen(formatText("askSpendVigourOnTaxes"_text, told["quickNeedScore"].toInt(), times), send);
}

/// What came in goes to its place on the HUD.
void flyToHud(Node& item, const std::string& place, bool isLast) {
  constexpr double toRead = 0.8, seconds = 0.5;
  const Node* goal = engine().scene().find(place);
  if (!goal) return;
  // The item moves in its parent's coordinates while the goal sits elsewhere in the scene, so the
  // goal's centre goes through screen coordinates.
  const Vec2 to =
      item.parent()->fromScreen(goal->toScreen({goal->size().width / 2, goal->size().height / 2}));
  item.run(Action::sequence({Action::delay(toRead),
                             Action::parallel({Action::moveTo(seconds, to), Action::fadeTo(seconds, 0)}),
                             Action::call([isLast] {
                               // The items fly at the same time; only the last one calls for the
                               // next rewards, so that this happens once.
                               if (isLast) showNextRewards();
                             })}));
}

/// Nothing else that comes in meanwhile counts as taxes.
void taxView::showYield() {
  if (!before_) return;
  Value rewards = Value::list();
  std::vector<std::string> places;
  const Stock owned = ownedStock();
  // Stocks are compared by index, so ownedStock() must keep the order of resources. From 100 to
  // 250 gives an item of 150; a resource that fell or stayed the same is left out.
  for (size_t i = 0; i < owned.size(); i++)
    if (const double more = owned[i] - (*before_)[i]; more > 0) {
      rewards.push(Value::table({{"defId", resources[i].id}, {"itemNum", int64_t(more)}}));
      places.push_back("allotBtn_" + std::string(resources[i].name));
    }
  // Without a gain before_ stays, so a later update can still bring the taxes.
  if (!rewards.size()) return;
  before_.reset();
  // places has one entry for each reward, in the same order, so the popup's index finds the right
  // HUD button.
  showRewardPopup(rewards, {}, ownerless([places](Node& item, int index) {
                    flyToHud(item, places[size_t(index)], size_t(index) + 1 == places.size());
                  }));
}

// ---------------------------------------------------------------- influence

void taxView::showInfluence() {
  const Value& influence = user().taxInfo["influence"];
  const int64_t exp = influence["exp"].toInt(), most = influence["maxExp"].toInt();
  setText("text_land_total_lv", influence["id"].toText());
  // Where maxExp is 0, the number stands alone and the bar is full, which also avoids a division
  // by zero.
  setText("text_land_lv_info", most ? fmt::format("{}/{}", exp, most) : std::to_string(exp));
  widget<Bar>("loading_land_lv").setFraction(most ? double(exp) : 1, most ? double(most) : 1);
  widget<Image>("img_lv_box")
      .setPicture(hasLevelGift_ ? "images/guard_patrol_box1.png" : "images/chengzhangzhilu_9.png");
  RedPoint::set(widget("btn_land_lv_box"), hasLevelGift_);
}

/// Fills up with time.
void taxView::showGift() {
  const Value needs = parsePairs(cfgStore().constant(LAND_GIFT_AFTER).text());
  // One is added for each second since the server's word, up to the maximum: 3500 told 200 seconds
  // ago with a maximum of 3600 gives 3600.
  const int64_t times = std::min(times_ + int64_t(engine().now() - since_), maxTimes_);
  setText("text_land_num",
          fmt::format(": {}/{}", user().lansize, user().propertyValue["LandNumAdd"].toInt()));
  // Who has no land yet gets none.
  setText("text_land_gift_cd",
          maxTimes_ ? fmt::format("{}/{}", roughTime(times), roughTime(maxTimes_)) : "-");
  // times > 0 keeps a gift from being ready at once if the table asks for 0, or while maxTimes_ is
  // still 0.
  const bool isReady = hasFixedGift_ || (times > 0 && times >= needs[0][0].toInt());
  Node& light = widget("node_ani");
  light.setVisible(isReady);
  RedPoint::set(widget("btn_land_box"), isReady);
}

// Both the answer and a failure drop the stored stock, so only a gain reported before the answer
// is shown as the gift.
void taxView::claim(const Message& command, bool isReady, TextId notYet) {
  if (!isReady) return showTip(notYet);
  before_ = ownedStock();
  const auto answered = own([this] { before_.reset(); });
  request(command, ownerless([answered](const Value&) { answered(); }), {.failed = answered});
}

}  // namespace

void openTaxes() { winMgr::openOnce<taxView>(); }
