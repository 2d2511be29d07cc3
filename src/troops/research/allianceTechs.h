// What the windows about the alliance's technologies share.
#pragma once

#include <string_view>

#include "common/View.h"

/// Members give the resource of the present quarter of an hour.
struct HourResource {
  std::string_view kind;  // also the column of a TECH_FAMILY row
  int64_t item;
};
HourResource resourceOfNow();

/// What a gift or a speed-up adds to the player's contribution.
int64_t contributionFor(const Value& row);
/// The leader and the vice chiefs decide what is studied.
bool decidesOnTechs();

/// Shows on "Image_recomendTag" whether the alliance recommends a technology, and lets those who may change
/// that. It goes by TECH_FAMILY rows.
class RecommendTag final : public View {
 public:
  using View::View;

  void show(int64_t row, int64_t recommended, bool mayChange);

 private:
  void init() override;
  void mark();

  int64_t row_ = 0, recommended_ = 0;
  bool mayChange_ = false;
};
