#pragma once

#include "common/View.h"

/// The splash picture; then the terms where they must be accepted, and on to the update check or the login.
class LogoLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void askForConsent();
  void goOn();
};
