/*
 * Decides which buttons of the HUD are shown, where they stand and what time they tell. refresh()
 * fills the columns first, then writes the times and then the offers, which depend on whether
 * promotionBtn came out visible. lineUp() has to come after it, because it closes the gaps that
 * hidden buttons leave in each row. onSecond() repeats both, so an offer disappears when its time
 * is up and its neighbours move over.
 */
#include "hud/ActivityButtons.h"

#include <fmt/format.h>

#include "common/blocks/RedPoint.h"
#include "common/me.h"
#include "engine/ui/Text.h"
#include "hud/accountBinding.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/guide.h"
#include "model/records/activities.h"
#include "model/records/alliance.h"
#include "model/records/tasks.h"
#include "model/state/activities.h"
#include "model/state/alliance.h"
#include "model/state/heroes.h"
#include "model/state/payments.h"
#include "model/state/ranks.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "rules/icons.h"

namespace {

/// A function that opens as the player gets on, and its button.
struct FunctionButton {
  ButtonId function;
  std::string_view button;
  bool isOpen() const { return taskState().newBtnIDs.contains(function); }
};
constexpr FunctionButton inColumns[] = {{BTN_ID_PAY, "payBtn"},
                                        {BTN_ID_PROMOTION, "promotionBtn"},
                                        {BTN_ID_ACTIVITY_GROUP3, "btn_activity_group3"},
                                        {BTN_ID_RANK, "rank_Btn"}},
                         besideMail[] = {{BTN_ID_BATTLE, "guildBtn"},
                                         {BTN_ID_ARCH, "Button_Arch"},
                                         {BTN_ID_RELIC, "relicBtn"}};

// In milliseconds; an activity that is not shown counts as having no time left.
int64_t timeOf(int64_t activity) {
  const auto shown = activityState().activity_buttons_show[activity];
  return shown ? shown->countdown.left() : 0;
}

/// Buttons side by side: those that are shown, from the place of the first one on.
struct Row {
  // Added to x for each visible button, so a negative distance makes the row grow to the left.
  double apart;
  std::array<std::string_view, 7> buttons;
};
constexpr Row rows[] = {
    {-119, {"mailBtn", "guildBtn", "Button_Arch", "relicBtn"}},
    {-86,
     {"act_btn_firstpay", "btn_limitGift", "btn_limitTimeGift", "act_btn_king", "act_btn_maze",
      "act_btn_citymove", "act_btn_101"}},
    {72,
     {"Image_vip_g", "btn_buff_1", "btn_buff_2", "btn_buff_3", "icon_protected", "icon_mergeCountdown",
      "Button_warning"}},
    {84, {"Button_heroSkill", "elevenBtn", "unlockPrompt"}},
};

/// Something on offer for a while.
struct Offer {
  std::string_view button, label;
  // A function and not a number, because the table is constant while the time is asked for at each
  // refresh.
  int64_t (*left)();  // milliseconds; 0 where there is none
};
constexpr Offer offers[] = {
    {"btn_limitGift", "text_limitGift_time", [] { return paymentState().limitGiftBtnPush.left(); }},
    {"btn_limitTimeGift", "text_limitTimeGift_time",
     [] { return paymentState().limitTimeGiftBtnPush.left(); }},
    {"act_btn_king", "Text_btn_Name", [] { return timeOf(77); }},
    {"act_btn_maze", "Text_btn_Name", [] { return timeOf(90); }},
    {"act_btn_citymove", "Text_Act_time",
     [] { return allianceState().familyCityMoveData->countdown.left(); }},
    {"act_btn_101", "Text_Act_time", [] { return timeOf(101); }},
};

}  // namespace

std::string timeOnButton(double seconds) {
  std::string text = me::formatActTimeLeft(seconds);
  // From a whole day on the last three characters are cut, so the text must have at least that
  // many. 86399 seconds keeps the full text, 86400 does not.
  if (seconds >= 24 * 3600) text.resize(text.size() - 3);
  return text;
}

void ActivityButtons::init() {
  shows([this] { refresh(); });
  shows([this] { lineUp(); }, hudStep + 1);  // once all know which of theirs are there
}

void ActivityButtons::onSecond() {
  refresh();
  lineUp();
}

void ActivityButtons::refresh() {
  if (scene().isCity()) widget("battleBtn").setVisible(taskState().newBtnIDs.contains(BTN_ID_BATTLE));
  widget("taskBtn").setVisible(taskState().newBtnIDs.contains(BTN_ID_TASK));
  for (const FunctionButton& one : besideMail) widget(one.button).setVisible(one.isOpen());
  widget("Button_heroSkill").setVisible(heroState().heroSkillStatus);
  // Closing the mini game hides it only below centre level 4: closed at level 3 it is gone, at
  // level 4 it is back.
  widget("btn_mini_game").setVisible(!user().closeMiniGame || getCenterLevel() >= 4);
  fillColumns();
  showTimesLeft();
  showOffers();
}

void ActivityButtons::fillColumns() {
  // There must be a node Node_actBtn_1 to Node_actBtn_11 in the layout. The order of the calls to
  // place() is the order of rank: when all eleven are taken, later buttons are hidden.
  constexpr int places = 11;
  const bool inCity = scene().isCity(), isNew = guideHelper::isNewLord();
  int taken = 0;
  auto place = [&](std::string_view name, bool due, bool forNewLords = false) {
    Node& button = widget(name);
    due = due && taken < places;
    // A button kept from a new lord still takes its place. If payBtn is due, it stays hidden at
    // place 1 and the next one goes to place 2, so nothing shifts when it appears later.
    button.setVisible(due && (forNewLords || !isNew));
    if (due) button.setPosition(widget(fmt::format("Node_actBtn_{}", ++taken)).position());
  };
  for (const FunctionButton& one : inColumns) place(one.button, one.isOpen());
  if (inCity) place("popularize_Btn", taskState().newBtnIDs.contains(BTN_ID_POPULARIZE));
  place("serverTaskBtn", true);
  place("btn_google_bind", showGoogleBindBtn(), true);
  place("hongbao_btn", paymentState().hongBao_openState == 1, true);
  for (const int id : activityBtnIds)
    place(fmt::format("act_btn_{}", id), activityState().activity_buttons_show[id] != nullptr);
  const bool away = journey().isAway();
  // The city offers the throne; outside it two buttons of the server battle come instead, shown
  // only while the player is away.
  if (inCity)
    place("Cross_throne", journey().isThroneFought());
  else
    for (const char* button : {"netbattleBtn_gift", "netbattleBtn_rank"}) place(button, away, true);
}

void ActivityButtons::showTimesLeft() {
  for (const int id : activityBtnIds) {
    Node& button = widget(fmt::format("act_btn_{}", id));
    const int64_t left = timeOf(id);
    constexpr int arena = 65;  // always there, often without a time of its own
    // The time's background is shown for the arena even at 0, where the text reads as its name
    // instead of a time.
    widgetBelow(button, "time_di").setVisible(left > 0 || id == arena);
    widgetBelow<Text>(button, "Text_Act_time")
        .setText(left > 0 ? timeOnButton(double(left) / 1000) : "arena"_text);
  }
  RedPoint::set(widget("act_btn_104"), hasRedPoint("promotionBtn", "104"));
}

void ActivityButtons::showOffers() {
  // Reads what fillColumns has just set, so it must run after it. For a new lord, or without a
  // free place, promotionBtn is hidden, and most offers go with it.
  const bool shown = widget("promotionBtn").visible();
  widget("act_btn_firstpay")
      .setVisible(shown && scene().isCity() &&
                  activityState().activity_buttons_down_show[ACTIVITY_ID_FIRST_BUY] != nullptr);
  for (const Offer& offer : offers) {
    Node& button = widget(offer.button);
    const int64_t left = offer.left();
    // Outside the city only btn_limitGift can be shown.
    const bool here = scene().isCity() || offer.button == "btn_limitGift";
    // The alliance waits for nobody.
    button.setVisible(here && left > 0 && (shown || offer.button == "act_btn_citymove"));
    widgetBelow<Text>(button, offer.label).setText(timeOnButton(double(left) / 1000));
  }
  RedPoint::set(widget("btn_limitTimeGift"), paymentState().limitTimeGiftBtnRead.toBool());
}

void ActivityButtons::lineUp() {
  for (const Row& row : rows) {
    // The first button marks where the row begins, even while it is hidden; the next visible one
    // then takes its place.
    const Node& first = widget(row.buttons[0]);
    Vec2 at = first.position();
    for (std::string_view name : row.buttons) {
      // Rows with fewer than seven names end in empty ones.
      if (name.empty()) continue;
      Node& button = widget(name);
      if (!button.visible()) continue;
      if (&button != &first) button.setPosition(at);
      // Only visible buttons move the place on. With mailBtn at x 1000 and guildBtn hidden,
      // Button_Arch stands at 881 and relicBtn at 762.
      at.x += row.apart;
    }
  }
}
