#include "activity/draws/DrawPanel.h"

#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "tables/goods.h"
#include "troops/troops.h"

enum Reply : int64_t { drawn, seen, refused, boxChanged };
enum BoxState : int64_t { filling, full };

void DrawPanel::init() {
  isRead_ = true;
  onClick("Button_Run", [this] { draw(1); });
  onClick("Button_Run10", [this] { draw(10); });
  gift_ = &viewOn<ItemCell>(widget("btn_box"), ItemCell::Widgets{.tip = "Button_bg"});
}

void DrawPanel::refresh() {
  const Value& c = content();
  showPrice("Button_Run", c["onceNeed"], c["nomOnceNeed"]);
  showPrice("Button_Run10", c["tenNeed"], c["nomTenNeed"]);
  showBox();
}

void DrawPanel::showPrice(std::string_view name, const Value& price, const Value& usual) {
  Node& button = widget(name);
  widgetBelow<Image>(button, "item_icon").setPicture(itemIcon(price[0].toInt()));
  widgetBelow<Text>(button, "text_new").setText(me::formatThousands(price[1].toNumber()));
  const bool isCheaper = content()["discount"].toBool() && usual[1].toInt() != price[1].toInt();
  auto& old = widgetBelow<Text>(button, "text_old");
  old.setText(isCheaper ? me::formatThousands(usual[1].toNumber()) : "");
  old.setVisible(isCheaper);
  me::setBtnEnabled(button, !plays_ && content()["open"].toBool(true));
}

void DrawPanel::showBox() {
  const Value &c = content(), &gift = c["gotItems"][0];
  const int64_t state = c["gotStatus"].toInt();
  for (const char* part : {"img_box_bg", "hint"})
    widget(part).setVisible(c.has("max") && (state == filling || state == full));
  HaveNeedBar(*this, {.text = "text_pro", .bar = "bar_pro"}).show(c["score"].toInt(), c["max"].toInt());
  gift_->setItem(gift[0].toInt(), gift[1].toInt());
  widget("aniNode").setVisible(state == full);
  if (state == full) gift_->onClick("Button_bg", own([this] { send(claim(0, 0, -1), "btn_box"); }));
}

/// Other prices than in gems are left to the server.
void DrawPanel::draw(int times) {
  const Value& price = content()[times == 1 ? "onceNeed" : "tenNeed"];
  const int64_t money = price[0].toInt();
  if ((money == GEMS || money == PAID_GEMS) && getItemCount(money) < price[1].toInt())
    return askGoRecharge(money == PAID_GEMS ? 1 : 0);
  request(claim(0, 0, times), {},
          {.fits = ownerless([id = activityId](const Value& c) {
             return c["activityId"].toInt() == id && c["type"].toInt() != boxChanged;
           }),
           .button = node()});
}

void DrawPanel::update(const Value& c) {
  const int64_t type = c["type"].toInt();
  const Value& prizes = c["items"];
  if (type == refused) showTip("cantBeDrawnNow"_text);
  if (type == boxChanged) keepRedPoint(c["gotStatus"].toInt() == full);
  if (type == drawn && prizes.size() == 1) {
    plays_ = true;
    play(prizes[0]["id"].toInt());
  } else if (type == drawn && prizes.size() > 1) {
    Value items = Value::list();
    for (const Value& prize : prizes.items()) items.push(prize["item"]);
    openAwards(items, "yourPrizes"_text);
  }
}

void DrawPanel::finish() {
  plays_ = false;
  sendCommand(claim(0, 0, 0));
  refresh();
}
