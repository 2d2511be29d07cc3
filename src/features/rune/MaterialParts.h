#pragma once

#include "common/blocks/ItemCell.h"
#include "model/records/items.h"
#include "rules/runes.h"

using Material = std::shared_ptr<const itemData>;

/// What a material can be made into, and how many of the parts are there. The layout includes
/// "materialParts".
class MaterialParts {
 public:
  explicit MaterialParts(View& window);
  /// Nothing if there is no better one.
  NextMaterial show(const Material& material);

 private:
  View& window_;
  ItemCell& made_;
};
