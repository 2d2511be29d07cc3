#pragma once

#include <map>

#include "city/CityPart.h"
#include "city/resMoudle.h"

/// Orchards and mines that the server lets appear in the city.
class ResourceSpots final : public CityPart {
 public:
  using CityPart::CityPart;

  const std::map<int64_t, resMoudle*>& resMoudles() const { return spots_; }  // by place

  void onShow() override { initResourcePoint(); }

 private:
  void init() override;
  void initResourcePoint();

  std::map<int64_t, resMoudle*> spots_;
  bool shown_ = false;  // some may have been there before the player came
};
