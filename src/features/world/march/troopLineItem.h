#pragma once

#include "common/View.h"

struct worldTroopData;

/// One of the player's marches in the HUD of the map: "troopLineItem", or the lower "troopLineItem2", of
/// "kaaa.csb".
class troopLineItem final : public View {
 public:
  using View::View;
  void setData(std::shared_ptr<const worldTroopData> march);
};
