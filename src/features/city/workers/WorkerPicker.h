#pragma once

#include "city/workers/workplaces.h"
#include "common/blocks/AmountPicker.h"

/// The player sets how many workers a place gets. A number that cannot be had turns red and says why; when he
/// lets go of the slider, the nearest one that can be had takes its place.
class WorkerPicker {
 public:
  /// Their names in the layout; an empty one is not there. The count is a text, or a field to type into.
  struct Widgets {
    std::string_view slider = "Slider_worker", count = "Text_EditBox", most = "Text_maxWorker";
    std::string_view plus = "btn_add", minus = "btn_reduce";
    AmountPicker::Rounding rounding = AmountPicker::Rounding::up;
  };
  /// `onChanged` hears of every other count that the player chooses.
  WorkerPicker(View& window, const Widgets& widgets, Callback<void()> onChanged);
  WorkerPicker(const WorkerPicker&) = delete;

  void set(const WorkerLimits& limits, int64_t count);
  /// As many as there are, but what the player has chosen since it was last set stays: for news.
  void suggestMost(const WorkerLimits& limits);
  int64_t count() const { return count_; }
  bool canBeHad() const { return refusal_ == WorkerLimits::none; }

 private:
  void slideTo(int64_t count);
  void letGo();
  void step(int by);
  void typed();
  void choose(int64_t count, WorkerLimits::Refusal refusal = WorkerLimits::none);
  void show();
  void showSlider();
  void explain(WorkerLimits::Refusal refusal) const;

  Slider& slider_;
  Text& mostText_;
  Text* text_ = nullptr;
  TextField* field_ = nullptr;
  Callback<void()> changed_;
  WorkerLimits limits_;
  int64_t count_ = 0, given_ = 0;
  bool isChosen_ = false;
  WorkerLimits::Refusal refusal_ = WorkerLimits::none;
};
