#pragma once

#include "common/View.h"

/// Between the login and the city.
class loadingLayer final : public View {
 public:
  loadingLayer(Node& node, bool firstInCity) : View(node), fisrtInCity(firstInCity) {}

  const bool fisrtInCity;

 private:
  void init() override;
};
