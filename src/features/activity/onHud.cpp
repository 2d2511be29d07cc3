/*
 * Connects the HUD with the activity windows through a table of named buttons, one further button
 * for each id in activityBtnIds but one, and popups that open once the scene is ready for them. It
 * also adds the red packet rain to the HUD's scene, where messages from the server begin and end
 * it and its own buttons close it or lead to the offers. Static objects do the registration at
 * start-up, so no other code has to call anything here by name.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "common/AtStart.h"
#include "common/Client.h"
#include "common/effects/hongBaoRain.h"
#include "common/request.h"
#include "hud/Hud.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/guide.h"
#include "model/records/activities.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What gems cost.
void openRecharge() { openOffers(); }

/// Red packets that rain over the HUD for a while.
class RedPackets final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  /// The end came while nobody heard of it here.
  void onShow() override {
    if (paymentState().hongBao_openState == 0) showHongBaoRain(panel_, false);
  }
  void begin();
  void end();

  Node& panel_ = widget("Panel_HongBao");
};

void RedPackets::init() {
  scene().part<Hud>().bind("hongbao_btn", [this](Node&) {
    // Opening by hand passes true and Button_close passes false, while Button_send hides the rain
    // without touching this choice.
    showNextHongBao(true);
    widget("hongbao_red_hint").setVisible(false);
    showHongBaoRain(panel_, true);
  });
  onClick("Button_close", [this] {
    showNextHongBao(false);
    showHongBaoRain(panel_, false);
  });
  onClick("Button_send", [this] {
    showHongBaoRain(panel_, false);
    openRecharge();
  });
  // The state may have changed unheard before a new login, so the check of onShow() is repeated.
  onScene({MsgType::AUTH_SIGN_RELOGIN}, [this] { onShow(); });
  onScene({MsgType::REDBAO_OPEN}, [this] { begin(); });
  onScene({MsgType::REDBAO_CLODE}, [this] { end(); });
}

void RedPackets::begin() {
  if (paymentState().hongBao_openState == 0) return;  // another scene is about to open
  widget("Image_hongbao_bg").setVisible(false);
  widget("hongbao_red_hint").setVisible(true);
  // The hint appears with each rain that begins, but the rain starts by itself only with
  // hongBao_State 1; otherwise the player has to press the button.
  if (paymentState().hongBao_State == 1) showHongBaoRain(panel_, true);
}

void RedPackets::end() {
  // Names and sum come from the payment state and not from the message, so the state must be up to
  // date when REDBAO_CLODE is handled.
  const PaymentState& u = paymentState();
  setText("Text_hongBao_name", u.hongBao_union.empty()
                                   ? u.hongBao_name
                                   : formatText("allianceAndName"_text, u.hongBao_union, u.hongBao_name));
  setText("Text_Hongbao_Zhuanshi", me::formatThousands(u.hongBao_nums));
  widget("Image_hongbao_bg").setVisible(true);
  showHongBaoRain(panel_, false, true);
}

/// Advertisements wait for the clouds, and for the end of the tutorial.
void showPopups() {
  // Both the popup message and cityReady lead here. A call that comes too early does nothing, and
  // a later one can still open them.
  if (user().scenePopupsReady && !guideHelper::runs()) openActivityPopups();
}

constexpr HudButton buttons[] = {
    {"promotionBtn", [] { openActivities(eventGroup); }},
    {"Button_Shop", [] { openActivities(shopGroup); }},
    {"btn_activity_group3", [] { openActivities(festivalGroup); }},
    {"payBtn", [] { openActivities(offerGroup); }},
    {"allotBtn_paygem", openRecharge},
    {"rechargeBtn", openRecharge},
    {"act_btn_firstpay", [] { openActivities(offerGroup, ACTIVITY_ID_FIRST_BUY); }},
    {"popularize_Btn", openSharing},
    {"btn_limitGift", openGiftList},
    {"btn_limitTimeGift", [] { openTimeGifts(); }},
    {"act_btn_king", openKingRoad},
    {"act_btn_maze", openMaze},
    {"act_btn_101", openHolyLand},
};

const OnHud shown([](Hud& hud) {
  constexpr int arena = 65;  // which has a window of its own
  hud.bind(buttons);
  // The button is found by the id in its name: 57 would bind act_btn_57. The id is captured by
  // value, because the handler runs long after the loop.
  for (const int id : activityBtnIds)
    if (id != arena)
      hud.bind(fmt::format("act_btn_{}", id), [id](Node&) {
        openActivities(id == ACTIVITY_ID_MYSTICAL_SHIP ? offerGroup : eventGroup, id);
      });
  hud.onScene({MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN}, showPopups);
  hud.onEvent(News::cityReady, [] { showPopups(); });
  hud.scene().add<RedPackets>();
});

const AtStart answers([] {
  client().answer(Ask::openSingleActivityView, openOffers);
  client().answer(Ask::openPushedGifts, openPushedGifts);
});

}  // namespace
