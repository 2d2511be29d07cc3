#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

/// Prizes that run past from right to left: faster and faster, then at full speed, and slower until the drawn
/// one stands in the middle. A few cells do for any number of prizes.
class Strip {
 public:
  static constexpr double cellWidth = 125, width = 850;  // points; the middle is right for just these
  struct Cell {
    double x;   // of its middle
    int prize;  // from 0
  };

  explicit Strip(int prizes) : prizes_(std::max(prizes, 1)) {
    const double first = std::fmod(width / 2, cellWidth);  // so that one is in the middle
    for (int i = 0; i < int(cells_.size()); ++i) cells_[size_t(i)] = {first + cellWidth * i, i % prizes_};
  }
  const std::array<Cell, 10>& cells() const { return cells_; }

  void start(int prize) {
    runs_ = true;
    steps_ = 0;
    speed_ = 1;
    slowing_ = false;
    // So many cells pass while it slows down.
    constexpr int passing = 35;
    lastFast_ = ((prize - passing) % prizes_ + prizes_) % prizes_;
  }
  bool runs() const { return runs_; }

  /// One step of the game's clock. The number of the cell that shows another prize now, if there is one.
  std::optional<int> step() {
    if (speed_ == 0) return settle(), std::nullopt;
    for (Cell& cell : cells_) cell.x -= speed_;
    const auto changed = moveFirstToEnd();
    constexpr int fastest = 30, fastSteps = 240;
    if (++steps_ < fastSteps)
      speed_ = std::min(speed_ + 2, fastest);
    else if (!slowing_ && changed && cells_[last_].prize == lastFast_)
      slowing_ = true, waited_ = 1, wait_ = 2;
    else if (slowing_ && ++waited_ == wait_)
      --speed_, ++wait_, waited_ = 1;
    return changed;
  }

 private:
  std::optional<int> moveFirstToEnd() {
    const size_t first = (last_ + 1) % cells_.size();
    if (cells_[first].x >= -cellWidth - 100) return {};
    cells_[first] = {cells_[last_].x + cellWidth, (cells_[last_].prize + 1) % prizes_};
    last_ = first;
    return int(first);
  }
  /// It has stopped some points beside the middle.
  void settle() {
    const auto beside = [](const Cell& cell) { return cell.x - width / 2; };
    const double off = beside(
        *std::ranges::min_element(cells_, {}, [&](const Cell& cell) { return std::abs(beside(cell)); }));
    for (Cell& cell : cells_) cell.x -= std::clamp(off, -1.0, 1.0);
    runs_ = off != 0;
  }

  int prizes_;
  std::array<Cell, 10> cells_;
  size_t last_ = cells_.size() - 1;  // at the right end
  int steps_ = 0, speed_ = 0;        // points a step
  int lastFast_ = 0;                 // the prize that comes in as it begins to slow down
  bool runs_ = false, slowing_ = false;
  int waited_ = 0, wait_ = 0;  // steps since it has become slower, and until it does so again
};
