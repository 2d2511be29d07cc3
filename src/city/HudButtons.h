/*
 * Declares the city part for the HUD's buttons, set up in init, with callbacks attached to widgets
 * by name.
 */
#pragma once

#include "city/CityPart.h"

/// What the buttons of the HUD do.
class HudButtons final : public CityPart {
 public:
  using CityPart::CityPart;

 private:
  void init() override;
  void bind(std::string_view name, Callback<void(Node&)> tap);
  void explain(std::string_view icon, Callback<std::string_view()> textId);
  void goToWorld();
  void openRuneMenu();
  void initRedPackets();
};
