// Offers, month cards, pushed gifts and red packets.
#include "model/records/payments.h"
#include "engine/core/Engine.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/effects.h"
#include "model/families.h"
#include "protocol/codes.h"

namespace {

using U = State;

void pay(const Value&) {
  // The metadata is asked for only on Android; elsewhere the common order mode is used at once.
  const bool isRegional = host().ask(Ask::isAndroid) && host().ask(Ask::getMetaData, "regiontype") == "1";
  host().ask(Ask::pay, isRegional ? PAY_MODE_COMMON_ORDER_REGION : PAY_MODE_COMMON_ORDER);
}

void paid(const Value& c) {
  // Shown from a timer with no delay rather than from within the handler.
  engine().timers.after(
      0, userDataModel().own([] { host().showConfirm(host().text("thanksForPurchase"_text)); }));
  // Test purchases are not reported, nor are those of a build whose promoteid is 0. A missing
  // amount is reported as 0.
  if (!c["test"].toBool() && host().ask(Ask::getMetaData, "cn.kx.sdk.promoteid") != "0")
    host().ask(Ask::reportPayment, c["rmb"].toText("0"));
}

void offers(const Value& c) {
  host().ask(Ask::setProductList, toJson(c["list"]));
  for (const Value& entry : c["list"].items()) {
    auto offer = std::make_shared<rechargeData>(rechargeData{entry});
    // A price set by setStorePrice outlives a new list: the fresh record takes it over along with
    // its flag, so the next list keeps it too.
    if (auto before = state().recharge[offer->id]; before && before->isStorePrice) {
      offer->rmb = before->rmb;
      offer->isStorePrice = true;
    }
    // Nothing is cleared before, so offers missing from a later list stay known.
    state().recharge.put(offer->id, offer);
  }
}

void vipGift(const Value& c) {
  const auto kind = c["daily"].number();
  // Any other value of daily shows no tip.
  if (kind == 0) host().showTip(host().text("receivedVipGift"_text));
  if (kind == 1) host().showTip(host().text("boughtVipPack"_text));
}

// ---- red packets rain on the city and the world map

bool canRain() {
  const int64_t scene = state().curSceneId;
  return scene == SCENE_CITY || scene == SCENE_WORLD || scene == SCENE_CROSS_WORLD;
}

void rainBegins(const Value& c) {
  // A rain that begins in another scene is dropped, not kept for later.
  if (!canRain()) return;
  U& u = state();
  u.hongBao_ID = c["id"].toInt();
  u.hongBao_openState = 1;
  u.hongBao_name = c["name"].toText(host().text("mysteriousLord"_text));
  u.hongBao_union = c["union"].toText();
}

void rainEnds(const Value&) { forgetHongBao(); }

void packetOpened(const Value& c) {
  if (c["result"].toInt() != 1) return host().showTip(host().text("redPacketIsEmpty"_text));
  // The fallback of -1 tells a missing gem field from 0 gems: 0 still shows the tip, a missing
  // field shows none.
  if (c["gem"].toInt(-1) >= 0) host().showTip(host().text("redPacketGems"_text, {c["gem"].toText()}));
  // Separate from the gems, so one packet can show both tips. It needs an item and an amount above
  // 0.
  if (c["itemId"].toInt() > 0 && c["itemNm"].toInt() > 0)
    host().showTip(
        host().text("youReceivedItems"_text,
                    {cfgStore().row(CfgType::ETC, c["itemId"])["name"].toText(), c["itemNm"].toText()}));
}

}  // namespace

void setStorePrice(int64_t offer, const std::string& price) {
  // A price for an unknown offer is lost, so prices have to be set after the offers have come.
  const auto known = state().recharge[offer];
  if (!known) return;
  known->rmb = price;
  // Without this flag the next list of offers would bring back the server's price.
  known->isStorePrice = true;
}
void forgetHongBao() {
  // Only the open state is reset; the id, name and union of the last packet stay until the next
  // rain writes over them.
  state().hongBao_openState = 0;
  showNextHongBao(true);
}
void showNextHongBao(bool on) { state().hongBao_State = on; }

Rules paymentRules() {
  return {
      {MsgType::RECHARGE_CHECK, pay},
      {MsgType::RECHAGE_RESULT, paid},
      {MsgType::RECHARGE, offers},
      {MsgType::VIP_DAY_BUY, vipGift},
      {MsgType::CHECK_MONTH, refill(&U::monthWeekInfos, "list")},
      {MsgType::REWARD_MONTH, [](const Value& c) { showRewards({c["items"]}); }},
      {MsgType::MSG_GIFT_BTN_PUSH, copy({{"push", &U::limitGiftBtnPush}})},
      {MsgType::MSG_TIME_GIFT_BTN_PUSH,
       copy({{"push", &U::limitTimeGiftBtnPush}, {"readable", &U::limitTimeGiftBtnRead}})},
      {MsgType::MSG_TIME_GIFT_READ, copy({{"readable", &U::limitTimeGiftBtnRead}})},
      {MsgType::REDBAO_OPEN, rainBegins},
      {MsgType::REDBAO_CLODE, copy({{"gem", &U::hongBao_nums}}), rainEnds},
      {MsgType::REDBAO_CLICK, packetOpened},
      {MsgType::POPULARIZE_ONFO_DATA, refill(&U::popularizeData, "list", "id")},
      {MsgType::POPULARIZE_SKIP_TIME,
       [](const Value& c) {
         if (auto entry = state().popularizeData[c["id"].toInt()]) entry->status = c["status"].toInt();
       }},
  };
}
