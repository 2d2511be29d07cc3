/*
 * Builds a banner with the first camp on the left and a copied panel for each other camp on the
 * right, then zooms it in, holds it and removes it. What is to follow is passed in and runs near
 * the end.
 */
#include "minigame/scene/GameStartLayer.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

void GameStartLayer::fill(Node& side, int64_t camp, int64_t country) {
  side.setColor(campColors(camp).bright);
  widgetBelow<Text>(side, "text_name").setText(countryName(country));
}

void GameStartLayer::show(Node& parent, const GameParams& params, Owned<void()> then) {
  constexpr double shrinks = 0.3, stays = 3;
  auto made = makeView<GameStartLayer>();
  GameStartLayer& banner = *made;
  banner.fill(banner.widget("img_left"), 1, params.getCampCountry(1));
  // With three camps this adds 3, then 2; with one or none the right side gets no copies.
  for (int64_t camp = std::ssize(params.country_camps); camp > 1; --camp)  // the first one lowest
    banner.fill(banner.widget("panel_right").add(banner.cloneOf("img_base")), camp,
                params.getCampCountry(camp));

  Node& node = parent.add(made.release());
  node.setPins({.offset = {0, 110}});
  node.setScale(10);
  // The callback runs after 0.3 + 2.7 = 3 seconds, before the banner shrinks away.
  node.run(Action::sequence({Action::scaleTo(shrinks, 1, Ease::in), Action::delay(stays - shrinks),
                             Action::call(std::move(then)), Action::scaleTo(0.1, 0), Action::removeSelf()}));
}
