#pragma once

#include "common/View.h"
#include "model/time.h"

/// The state of a place where runes are drawn, as RUNE_SEARCH_RIGHT_INIT told it.
struct DrawPool {
  DrawPool(Value c = {})
      : c(std::move(c)),
        closes(Deadline::seconds(this->c["time"])),
        nextFree(Deadline::seconds(this->c["freeTime"])) {}
  Value c;
  Deadline closes, nextFree;

  bool hasFree() const { return c["freeNum"].toInt() < c["free"].toInt(); }
  bool isFreeNow() const { return hasFree() && nextFree.left() == 0; }
};

/// One draw or ten, on the layout "runeDrawButtons": free, for tokens, or for gems if the player agrees.
class DrawButtons final : public View {
 public:
  using View::View;
  void show(const DrawPool& pool);
  /// A draw has been ordered; what it brings opens by itself.
  void onDraw(Callback<void()> told) { told_ = std::move(told); }

 private:
  void init() override;
  void showFree();
  void draw(bool single);
  void askForGems(bool single);
  void send(bool single);

  DrawPool pool_;
  Callback<void()> told_;
};
