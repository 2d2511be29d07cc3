#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "common/request.h"
#include "engine/core/Node.h"

/// What windows show, and when that is old. Each says it once, with `View::shows`; this fills and asks anew.
class Shown : public Living {
 public:
  Shown();
  ~Shown() override;

  /// `place`: another fill from there takes this one's place.
  void fill(View& view, std::type_index place, Callback<void()> f);
  void ask(View& view, const Inquiry& question, Callback<void(const Value&)> take, Asking how);

  /// Calls `add` with the window as soon as all that it has asked is answered. Until then it is nowhere to be
  /// seen; where no answer comes, it never is.
  void open(std::unique_ptr<Node> window, Owned<void(std::unique_ptr<Node>)> add);
  /// What servers were asked may have another answer now: an order was lost, and may have been carried out,
  /// or the player wants to see a window that is open already.
  void outdate();

  /// Whether a window is being filled anew by itself: what the player has chosen, typed or scrolled to stays.
  static bool isRefilling();

  /// In each frame, and after messages.
  void update();

 private:
  struct Fill;
  struct Question;
  struct Opening;

  void hear(const Message& message);
  void ask(Question& question, Asker asker);
  void take(Question& question, const Value& answer);
  void askForOld();
  void openAnswered();
  template <class Which>
  void refill(Which isMeant);
  void run(Fill& fill);
  /// The questions without whose answers it doesn't open.
  std::vector<std::shared_ptr<Question>> awaitedBy(const Node& window) const;

  std::vector<std::shared_ptr<Fill>> fills_;          // in the order in which they were first called
  std::vector<std::shared_ptr<Question>> questions_;  // the newest of each kind in a view
  std::vector<Opening> openings_;
  int64_t halfHour_ = 0, newsHeard_ = 0;
};
