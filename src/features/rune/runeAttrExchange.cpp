/*
 * Shows two runes side by side and asks the server to swap their bonuses. The caller supplies the
 * left one, and the player picks the right one from the partners that fit it. A refresh fetches
 * both anew and notes why the price can't be paid, which is looked at before the player is asked
 * to confirm.
 */
#include "common/blocks/runeIconCell.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "protocol/build.h"
#include "rune/RuneLineList.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// Two runes with as many stars swap their own bonuses.
class runeAttrExchange final : public View {
 public:
  using View::View;
  void setData(const Rune& rune) {
    source_ = rune;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void pick();
  void exchange();
  static RuneLines linesOf(const Rune& rune) {
    RuneLines lines{{RuneLine::title, "ofItsOwn"_text}};
    append(lines, appendedLines(runeStrength(*rune), rune->apt, true));
    return lines;
  }

  Rune source_, target_;
  std::string lacking_;  // why they can't be exchanged
  runeIconCell &left_ = viewOn<runeIconCell>(widget("srcRuneIcon")),
               &right_ = viewOn<runeIconCell>(widget("targetRuneIcon"));
  RuneLineList leftLines_{*this, "srcPropertyList"}, rightLines_{*this, "targetPropertyList"};
};

void runeAttrExchange::init() {
  closeOn({"close", "fixLayout"});
  onClick("clickArea", [this] { pick(); });
  onClick("okBtn", [this] { exchange(); });
}

void runeAttrExchange::refresh() {
  // The rune held here may be out of date, for instance after an exchange, so the current one is
  // fetched before anything is drawn.
  source_ = currentRune(source_);
  left_.setData(source_);
  leftLines_.show(linesOf(source_));
  // Until a target is picked, its card gives way to the button and the hint.
  right_.node().setVisible(target_ != nullptr);
  for (const char* part : {"selectRuneBtn", "tipsTxt"}) widget(part).setVisible(!target_);
  if (target_) {
    target_ = currentRune(target_);
    right_.setData(target_);
    rightLines_.show(linesOf(target_));
  }
  // The price depends on the stars of the source alone, so it can be shown before there is a
  // target.
  lacking_ = showRuneCosts(*this, cfgStore().row(CfgType::RUNE_STAR, source_->star)["cost"]);
}

void runeAttrExchange::pick() {
  Runes runes = exchangePartners(*source_);
  // An empty choice would be a dead end, so the player gets a tip instead.
  if (runes.empty()) return showTip("noRuneForIt"_text);
  chooseRune(std::move(runes), own([this](const Rune& rune) {
               target_ = rune;
               refresh();
             }));
}

void runeAttrExchange::exchange() {
  // An unpaid price is named first, even if no target has been chosen either. Past both checks the
  // two ids can be read without a null rune.
  if (!lacking_.empty()) return showTip(lacking_);
  if (!target_) return showTip("chooseRuneWithAsManyStars"_text);
  confirmThenSend("askExchangeBonuses"_text, build::RUNE_ATTR_EXCHANGE(source_->id, target_->id), "",
                  [](const Value&) { wordEffect("EFFECT_WORD_EXCHANGE"); });
}

}  // namespace

void openRuneExchange(const Rune& rune) {
  winMgr::openOnce<runeAttrExchange>([&](runeAttrExchange& window) { window.setData(rune); });
}
