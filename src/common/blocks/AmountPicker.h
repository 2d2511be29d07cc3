#pragma once

#include "common/View.h"

class Slider;
class TextField;

/// The player chooses a number with a slider, plus and minus buttons and a field, which all show the same
/// count.
///
///   AmountPicker amount_{*this, {.slider = "Slider_worker", .field = "editBoxNum"}, [this](int64_t) {
///   showPrice(); }};
///   ...
///   amount_.setRange(1, owned);
///   amount_.set(owned);
class AmountPicker {
 public:
  enum class Rounding { up, down };  // of a slider that stands between two counts
  /// Which count a slider shows whose 100 percent are the largest one.
  static int64_t countAt(double percent, int64_t most, Rounding rounding);
  /// Their names in the layout; an empty one is not there.
  struct Widgets {
    std::string_view slider, plus = "btn_add", minus = "btn_reduce", field = "";
    std::string_view all = "";  // a button for the largest count
    Rounding rounding = Rounding::up;
  };
  /// `onChanged` hears of every other count that the player chooses, not of what code sets.
  AmountPicker(View& window, const Widgets& widgets, Callback<void(int64_t count)> onChanged = {});
  AmountPicker(const AmountPicker&) = delete;

  /// May change at any time; the count stays as near as it can. Without anything to choose it is 0 and all
  /// rests.
  void setRange(int64_t least, int64_t most);
  int64_t least() const { return least_; }
  int64_t most() const { return most_; }
  int64_t count() const { return count_; }
  void set(int64_t count);
  /// The same, but what the player has chosen since it was last set stays: for news.
  void suggest(int64_t count);
  /// Tells the player why there is nothing to choose as soon as he tries; without it everything rests then.
  void onNothing(Callback<void()> tell);

 private:
  bool any() const { return most_ > 0 && most_ >= least_; }
  void choose(int64_t count, bool moveSlider = true);
  void show(int64_t count, bool moveSlider);
  void step(int by);

  Slider& slider_;
  Node *plus_ = nullptr, *minus_ = nullptr;
  TextField* field_ = nullptr;
  Rounding rounding_;
  Callback<void(int64_t)> changed_;
  Callback<void()> nothing_;
  bool told_ = false;  // since the finger came down
  bool isChosen_ = false;
  int64_t least_ = 0, most_ = 0, count_ = 0;
};
