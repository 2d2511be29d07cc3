#pragma once

#include "city/workers/WorkerPicker.h"
#include "common/View.h"

/// The player sets the workers of one building, or the builders of one site, and sees what that many make of
/// it.
class allotPopOver final : public View {
 public:
  using View::View;

  void initWithData(Workplace place);

 private:
  void init() override;
  void showEffect();
  void send();

  Workplace place_;
  WorkerPicker picker_{*this, {}, [this] { showEffect(); }};
};

/// Opens it.
void openWorkers(const Workplace& place);
