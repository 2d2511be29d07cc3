#pragma once

#include "common/View.h"

/// The city has entered another age: its new town centre in splendour. It closes by itself.
class Layer_Times_Ani final : public View {
 public:
  using View::View;

  /// `onArrival` is called at the height of it.
  void playEraUp(int64_t era, Callback<void()> onArrival);

 private:
  void onEnter() override;
};
