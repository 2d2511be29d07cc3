#pragma once

#include <string>

#include "common/View.h"
#include "protocol/Message.h"

/// A new player chooses the culture of the city.
class cultureView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void onEnter() override;
  void onExit() override;
  void selectCulture(int culture);
  void enterGame();
  void entered(const Message& message);

  int selectedCulture_ = 0;
  int sound_ = -1;
  uint64_t messageKey_ = 0, stateKey_ = 0;
};
