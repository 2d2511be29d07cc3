#include "city/screens.h"
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "protocol/build.h"

namespace {

/// A shield over the city: it is raised, it lasts for some hours, and then it has to rest.
class ProtectedView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  /// A line of text, and the bar below it, which fills up while the time runs out.
  void count(std::string_view label, std::string_view bar, TextId text);
  void lower();
  /// Gems for what is left of the rest.
  int64_t price() const;

  bool raised_ = false;
  Button& button_ = widget<Button>("Button_study");
  Button& restButton_ = widget<Button>("Button_study_0");
};

void ProtectedView::init() {
  onClick("close", [this] { close(); });
  button_.onClick(
      own([this] { raised_ ? lower() : request(build::ROLE_PROTECTED(), {}, {.button = button_}); }));
  restButton_.onClick(own([this] {
    spendGems(price(),
              own([this] { request(build::ROLE_CLEAN_PROTECTED_COUNTDONW(), {}, {.button = restButton_}); }));
  }));
  every(1, [this](double, bool) { setText("price", me::formatThousands(price())); });
  shows([this] { refresh(); });
}

void ProtectedView::refresh() {
  const bool runs = looksState().protectedTime.left() > 0;
  const bool rests = runs && looksState().protectedType == PROTECT_TYPE_NEG2;
  const bool isSafe = runs && looksState().protectedType >= PROTECT_TYPE_0;
  raised_ = isSafe && looksState().protectedType == PROTECT_TYPE_2;
  const bool needsNone = isSafe && !raised_;  // as a new lord, or after an attack

  for (auto [label, text] :
       {std::pair{"Text_1", rests ? "shieldIsDown"_text : "whatShieldDoes"_text},
        {"Text_1_0", needsNone ? "thenYouCanRaiseShield"_text : "afterwardsItHasToRest"_text}}) {
    stopCountdown(widget<Text>(label));
    setText(label, text);
  }
  widget<Bar>("bar_lv").setPercent(100);
  widget<Bar>("bar_hong").setPercent(isSafe ? 0 : 100);
  if (isSafe) count("Text_1", "bar_lv", "yourCityIsSafeFor"_text);
  if (rests) count("Text_1_0", "bar_hong", "shieldIsReadyAgainIn"_text);

  button_.setVisible(!rests);
  button_.setBright(!needsNone);
  restButton_.setVisible(rests);
  setText("price", me::formatThousands(price()));
  setText("title", raised_ ? "lowerShield"_text : "raiseShield"_text);
  button_.setPictures(raised_ ? "ui_ty_button_cheng_213x63.png" : "ui_ty_button_lv_213x63.png");
}

void ProtectedView::count(std::string_view label, std::string_view bar, TextId text) {
  constexpr double whole = 9 * 3600;  // of the shield, and of its rest
  countDown(widget<Text>(label), looksState().protectedTime,
            {.text = [text](double seconds) { return formatText(text, me::formatTimeLeft(seconds)); },
             .bar = widget<Bar>(bar),
             .wholeSeconds = whole});  // the HUD asks what follows
}

int64_t ProtectedView::price() const {
  return gemsFor({.time = double(looksState().protectedTime.left()) / 1000, .index = PRICE_JOB_TIME});
}

/// Only a shield that has just been raised can be taken back.
void ProtectedView::lower() {
  constexpr int64_t least = 8 * 3'600'000;
  if (looksState().protectedTime.left() <= least) return showTip("tooLateToLowerShield"_text);
  confirmThenSend("askLowerShield"_text, build::ROLE_CANCEL_PROTECTED());
}

}  // namespace

void openProtection() { winMgr::openOnce<ProtectedView>(); }
