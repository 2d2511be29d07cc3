#pragma once

#include "common/blocks/TableList.h"
#include "model/records/map.h"
#include "world/scene/WorldMapView.h"

/// The player's own marches in the HUD of the map, the newest first. A tap on one leads to it.
class MarchQueue final : public MapPart {
 public:
  using MapPart::MapPart;

 private:
  using Troop = std::shared_ptr<const worldTroopData>;
  void init() override;
  void onShow() override { unfold(false); }
  void refresh();
  void unfold(bool on);
  bool isCompact() const;

  bool unfolded_ = false;
  std::unique_ptr<TableList<Troop>> rows_;
};
