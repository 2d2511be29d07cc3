#pragma once

#include "common/View.h"

struct worldTroopData;

/// What the player can do with an army on the map, above where it is. A touch anywhere else closes it.
class MarchOperationNode final : public View {
 public:
  using View::View;
  void setData(std::shared_ptr<const worldTroopData> march);

 private:
  void init() override;
};
