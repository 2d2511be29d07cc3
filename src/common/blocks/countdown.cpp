/*
 * Keeps a text, and a bar if there is one, in step with a deadline. countDown() reuses the
 * Counting view that already sits on the text or puts one there, so that a text has one countdown
 * at a time.
 */
#include "common/blocks/countdown.h"

#include "common/View.h"

namespace {

class Counting final : public View {
 public:
  using View::View;

  void start(Deadline until, Countdown how) {
    stop();
    until_ = until;
    how_ = std::move(how);
    // No real count is -1, so the first show() writes the text even if the number is the same as
    // before.
    shown_ = -1;
    show();
    timer_ = every(0, [this](double, bool) {
      show();
      if (until_.left() > 0) return;
      stop();
      how_.onEnd();
    });
  }
  void stop() { engine().timers.stop(std::exchange(timer_, {})); }

 private:
  void show() {
    // Rounds up, so that 1 ms left still reads as one second and 0 appears only at the end: 1001
    // ms gives 2.
    const int64_t left = until_.left(), seconds = (left + 999) / 1000;
    // The text is set only when the whole second changes; the bar moves on every call, by
    // milliseconds.
    if (seconds != std::exchange(shown_, seconds)) self<Text>().setText(how_.text(double(seconds)));
    const double rest = double(left) / 1000;
    if (how_.bar) how_.bar->setFraction(how_.drains ? rest : how_.wholeSeconds - rest, how_.wholeSeconds);
  }

  Deadline until_;
  Countdown how_;
  int64_t shown_ = -1;
  Timer timer_;
};

}  // namespace

void countDown(Text& text, Deadline until, Countdown how) {
  auto* counting = viewAt<Counting>(&text);
  (counting ? *counting : viewOn<Counting>(text)).start(until, std::move(how));
}

void stopCountdown(Text& text) {
  if (auto* counting = viewAt<Counting>(&text)) counting->stop();
}
