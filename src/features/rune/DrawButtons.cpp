/*
 * Offers one draw or ten and settles how it is paid. A tap goes to draw, which sends at once if
 * the draw is free or the tokens suffice; otherwise askForGems puts up a box, and agreeing there
 * leads to the same send. That orders the runes, leaves showing them to the reply handler and
 * calls told_ without waiting for it. The taps work from pool_, so show has to come first.
 */
#include "rune/DrawButtons.h"

#include <fmt/format.h>

#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rune/windows.h"
#include "tables/goods.h"

void DrawButtons::init() {
  onClick("searchOneBtn", [this] { draw(true); });
  onClick("searchTenBtn", [this] { draw(false); });
}

void DrawButtons::show(const DrawPool& pool) {
  pool_ = pool;
  const auto showCost = [this](const char* icon, const Value& need) {
    widget<Image>(icon).setPicture(itemIcon(need[0].toInt()));
    widgetBelow<Text>(widget(icon), "costTxt").setText(need[1].toNumber());
  };
  showCost("costIcon1", pool_.c["singleNeed"]);
  showCost("costIcon2", pool_.c["tenNeed"]);
  showFree();
}

// While free draws are left, their counter replaces the token price, even if the next one must
// still be waited for. In that case a countdown runs to nextFree and calls this again at its end.
void DrawButtons::showFree() {
  const bool hasFree = pool_.hasFree();
  widget("costIcon1").setVisible(!hasFree);
  for (const char* part : {"freeTxt", "free"}) widget(part).setVisible(hasFree);
  if (!hasFree) return;
  const int64_t free = pool_.c["free"].toInt();
  // What is left of the whole: with free 3 and freeNum 1 this reads 2/3.
  setText("todayFreeTimes", fmt::format("{}/{}", free - pool_.c["freeNum"].toInt(), free));
  auto& text = widget<Text>("freeTxt");
  // A countdown from an earlier call would go on writing over the text set below.
  stopCountdown(text);
  if (pool_.isFreeNow()) return text.setText("free"_text);
  countDown(text, pool_.nextFree,
            {.text = [](double seconds) { return formatText("freeIn"_text, me::formatTimeLeft(seconds)); },
             .onEnd = own([this] { showFree(); })});
}

void DrawButtons::draw(bool single) {
  const Value& need = pool_.c[single ? "singleNeed" : "tenNeed"];
  // Just the single draw can be free; ten go by the tokens even while isFreeNow holds.
  const bool isFree = single && pool_.isFreeNow();
  if (isFree || getItemCount(need[0].toInt()) >= need[1].toInt()) return send(single);
  askForGems(single);
}

void DrawButtons::askForGems(bool single) {
  const int64_t token = pool_.c[single ? "singleNeed" : "tenNeed"][0].toInt(),
                count = single ? pool_.c["singleNeed"][1].toInt() : pool_.c["tenNeedItem"].toInt(),
                currency = pool_.c[single ? "singleNeedType" : "tenNeedType"].toInt(),
                price = pool_.c[single ? "singleNeedGem" : "tenNeedGem"].toInt();
  auto made = makeView<View>("zzuaa.csb");
  View& box = *made;
  box.setText("msg", cfgStore().row(CfgType::ETC, token)["name"].toText());
  box.widget<Image>("costIcon1").setPicture(itemIcon(token));
  box.widget<Image>("costIcon2").setPicture(itemIcon(currency));
  box.setText("costTxt2", me::formatThousands(price));
  box.setText("costTxt1", std::to_string(count));
  box.closeOn({"btn_cancel", "fixLayout"});
  box.onClick("btn_ok", [&box, agreed = own([this, single, currency, price] {
                                 // The two gem currencies are checked against the stock here, and
                                 // a shortage leads to recharging in place of the order.
                                 const bool isMoney = currency == GEMS || currency == PAID_GEMS;
                                 if (isMoney && getItemCount(currency) < price)
                                   return askGoRecharge(currency == PAID_GEMS ? 1 : 2);
                                 send(single);
                               })]() mutable {
    box.close();
    agreed();
  });
  me::showPopup(std::move(made));
}

void DrawButtons::send(bool single) {
  constexpr int64_t byPlayer = 1;
  // The reply handler touches no member and has its own copy of the pool, so it doesn't depend on
  // these buttons, and clearing "free" there leaves pool_ as it was.
  request(build::RUNE_SEARCH_REQUEST(byPlayer, pool_.c["id"], single ? 1 : 0),
          ownerless([pool = pool_.c.copy()](const Value& c) mutable {
            pool.set("free", 0);  // until the server has told how many there are now, and when
            showDrawn(pool, c["list"]);
          }));
  told_();
}
