#pragma once

#include "common/View.h"

/// All workplaces of the city by job. A tap on one opens its pop-over; a button of each job brings all its
/// places to their fewest or their most workers.
class allotLayer final : public View {
 public:
  using View::View;

 private:
  class JobPanel;
  void init() override;
  void refresh();
  void tellIdle();
  void getMoreWorkers();

  std::vector<JobPanel*> jobs_;  // in the order of WorkerJob
  int64_t idle_ = 0;             // as the player has seen them last
};
