#pragma once

#include <string>
#include <vector>

#include "common/blocks/ClaimButton.h"
#include "common/blocks/TableList.h"

/// A reward and what it takes.
struct RewardStep {
  std::string title;
  ClaimState state = ClaimState::locked;
  Value items;  // [[9001, 500], [9008, 10]]
  Message claim;
  int64_t have = 0, need = 0;  // "350/500", unless nothing is needed
  /// Leads to where the rest can be earned: the button, while there is nothing to claim.
  Callback<void()> go = {};
  TextId goCaption = "go"_text;
};

/// The rewards of an activity, one below the other, each with the button that claims it. The layout includes
/// "rewardLadder".
///
///   RewardLadder ladder_{*this};
///   ...
///   ladder_.show(std::move(steps), RewardLadder::claimableFirst);
class RewardLadder {
 public:
  explicit RewardLadder(View& panel)
      : steps_(panel, "steps", "step", fill, {.empty = "nothingHereYet"_text}) {}

  /// Steps of equal rank keep the order in which they are given.
  enum Order { asGiven, claimedLast, claimableFirst };
  void show(std::vector<RewardStep> steps, Order order = claimedLast);

 private:
  static void fill(Row& row, const RewardStep& step);

  TableList<RewardStep> steps_;
};
