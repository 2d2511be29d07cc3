/*
 * Writes the player's numbers, name, bars and portrait into the HUD's widgets. A full refresh runs
 * whenever the part shows its data, while the clock and the VIP marks are also renewed every
 * second, since they change with time alone.
 */
#include "hud/HudValues.h"

#include <fmt/format.h>

#include "engine/ui/Bar.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/itemQueries.h"
#include "model/state/looks.h"
#include "model/text.h"
#include "rules/icons.h"

void HudValues::init() {
  shows([this] { refresh(); });
}

void HudValues::refresh() {
  const PlayerData& u = user();
  const bool away = journey().isAway();
  // The limit comes from another field while the player is away from home.
  setText("land",
          fmt::format("{}/{}", u.lansize, away ? u.Maxlansize : u.propertyValue["LandNumAdd"].toInt()));
  const Stock owned = ownedStock();
  // Stock and resources are matched by position, so their order has to agree.
  for (size_t i = 0; i < owned.size(); i++) setText(resources[i].field, me::formatShortNumber(owned[i]));
  for (auto [label, amount] : {std::pair{"paygem", u.paygem}, {"diamond", u.diamond}, {"grade", u.grade}})
    setText(label, me::formatThousands(amount));
  setText("ulevel", std::to_string(u.lv));
  setText("uname", u.name);
  widget<Bar>("exp_loadbar").setFraction(double(u.exp), double(getNextLevelExp(u.lv)));
  widget<Bar>("tili_loadbar").setFraction(double(u.currentPower), double(getMaxPower()));

  const int64_t era = getEra();
  setText("age_times", eraName(era));
  const std::string face = cfgStore().row(CfgType::ROLE_HEAD, looksState().head.toInt())["icon"].toText();
  // A head without an icon in the table falls back to the era's picture, counted from 1: era 0
  // gives lingzhu_icon_1.png.
  widget<Image>("age_icon")
      .setPicture(face.empty() ? fmt::format("lingzhu_icon_{}.png", era + 1) : face + ".png");
  refreshVip();
}

void HudValues::refreshVip() {
  setText("vip", std::to_string(user().vip));
  const bool runs = user().vipTime.left() > 0;
  widget("vipgray_bg").setVisible(!runs);
  // The red point needs both a running VIP time and a free gift not yet taken.
  widget("redpoint_vip").setVisible(runs && !user().iget_free);
}

void HudValues::onSecond() {
  setText("Text_chatTime", me::formatClockTime(double(me::nowMs()) / 1000));
  refreshVip();
}
