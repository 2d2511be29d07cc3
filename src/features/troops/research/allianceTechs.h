// What the windows about the alliance's technologies share.
#pragma once

#include <string_view>

#include "common/View.h"
#include "tables/goods.h"

/// Members give the resource of the present quarter of an hour.
const Resource& resourceOfNow();

/// What a gift or a speed-up adds to the player's contribution.
int64_t contributionFor(const Value& row);
/// The leader and the vice chiefs decide what is studied.
bool decidesOnTechs();

/// The technology of a TECH_FAMILY row.
int64_t techidOf(int64_t row);

/// Shows on "Image_recomendTag" whether the alliance recommends a technology, and lets those who may change
/// that.
class RecommendTag final : public View {
 public:
  using View::View;

  /// `recommended`: the TECH_FAMILY row that the leaders have marked, at whatever level it was then.
  void show(int64_t techid, int64_t recommended, bool mayChange);

 private:
  void init() override;
  bool isRecommended() const { return techidOf(recommended_) == techid_; }
  void mark();

  int64_t techid_ = 0, recommended_ = 0;
  bool mayChange_ = false;
};
