// A level more of an honour technology, and the reset of all.
#include <fmt/format.h>

#include "common/blocks/ItemCell.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "lord/windows.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/honour.h"
#include "rules/icons.h"
#include "tables/goods.h"

namespace {

/// Any of up to three prices pays for the next level.
class hornorLevelUp final : public View {
 public:
  using View::View;
  void setTech(int64_t id) {
    id_ = id;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void showLevel(std::string_view place, const HonourTech& tech, int64_t level, const std::string& gain);
  void addPrice(const Value& price);

  int64_t id_ = 0;
};

void hornorLevelUp::init() {
  closeOn({"close", "fixLayout"});
  onMessage(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL, [this] {
    wordEffect("EFFECT_WORD_LEVELUP_COMPLETE");
    if (!findHonourTech(id_).canRise()) close();
  });
}

void hornorLevelUp::refresh() {
  const HonourTech tech = findHonourTech(id_);
  const Value& next = tech.next();
  setText("Text_Title", tech.row["name"].toText());
  showLevel("item_bg1", tech, tech.lv, tech.lv == 0 ? "0" : tech.row["successtxt"].toText());
  showLevel("item_bg2", tech, tech.lv + 1, next["successtxt"].toText());
  widget("prices").removeChildren();
  const Value prices = parsePairs(next["needItemTxt"].toText());
  for (const Value& price : prices.items()) addPrice(price);
}

void hornorLevelUp::showLevel(std::string_view place, const HonourTech& tech, int64_t level,
                              const std::string& gain) {
  Node& card = widget(place);
  widgetBelow<Image>(card, "icon").setPicture(techIcon(tech.row["icon"]));
  widgetBelow<Text>(card, "Text_Item_num").setText(fmt::format("{}/{}", level, tech.maxLv));
  widgetBelow<Text>(card, "Text_Item_Per").setText(gain);
}

void hornorLevelUp::addPrice(const Value& price) {
  Node& prices = widget("prices");
  auto& button = prices.add(cloneOf<Button>("Button_Level"));
  button.setName("Button_Level" + std::to_string(prices.children().size()));
  const int64_t item = price[0].toInt();
  const bool canPay = getItemCount(item) >= price[1].toInt();
  widgetBelow<Image>(button, "Image_7").setPicture(itemIcon(item));
  auto& count = widgetBelow<Text>(button, "Text_Num");
  count.setText(price[1].toText());
  count.setColor(canPay ? COLOR_WHITE : COLOR_RED);
  canPay ? button.setPictures("button_gold.png", "button_gold_pressed.png")
         : button.setPictures("button_grey.png", "button_grey_pressed.png");
  button.onClick([canPay, item, order = build::MSG_CITY_HONOUR_TECH_UP_LEVEL(id_, price[0])] {
    canPay ? request(order) : showTip(tooLittleOf(item));
  });
}

/// Everything is forgotten, and part of its price comes back.
class resetHornorLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
};

void resetHornorLayer::init() {
  closeOn({"close", "fixLayout"});
  onClick("btn_ok", [this] {
    close();
    request(build::MSG_CITY_HONOUR_TECH_RESET());
  });
  shows([this] { refresh(); });
}

void resetHornorLayer::refresh() {
  constexpr double gems = 20'000;
  const auto refund = honourRefund();
  if (refund.empty()) return close();  // it is done already
  for (const int64_t item : {959, 960, 961})
    if (Node* place = optional("Button_" + std::to_string(item))) {
      const auto back = refund.find(item);
      back == refund.end() ? place->remove() : viewOn<ItemCell>(*place).setItem(item, back->second);
    }
  const bool hasItem = getItemCount(ITEM_HONOUR_RESET) > 0;
  widget<Image>("Image_item")
      .setPicture(hasItem ? itemIcon(ITEM_HONOUR_RESET) : "gongyong_tubiao_zuanshi.png");
  setText("Text_Need_num", hasItem ? "1" : me::formatThousands(gems));
}

}  // namespace

void openHonourLevelUp(int64_t tech) {
  winMgr::openOnce<hornorLevelUp>([tech](hornorLevelUp& window) { window.setTech(tech); });
}
void openHonourReset() { winMgr::openOnce<resetHornorLayer>(); }
