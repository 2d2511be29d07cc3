#pragma once

#include "common/View.h"

/// A building that the build shop offers.
class bShopItem final : public View {
 public:
  using View::View;

  /// A BUILDING_SHOP row.
  void setData(const Value& goods);

 private:
  void refresh();
  void build();
  int64_t allowed() const;
  int64_t built() const;

  Value goods_, row_;  // BUILDING row of its first level
};
