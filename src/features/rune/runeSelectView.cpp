/*
 * Lets the player pick one rune from a list given by the caller and hands it back through a
 * callback. chooseRune opens the window and setRunes stores the list, the rules and the callback.
 * From then on refresh filters the list by the selected tab for the browser, and choose checks the
 * lock, closes the window and reports the pick.
 */
#include "common/blocks/TabBar.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "model/state/runes.h"
#include "rune/RuneBrowser.h"
#include "rune/windows.h"

namespace {

/// The player picks one of the runes that another window offers.
class runeSelectView final : public View {
 public:
  using View::View;
  void setRunes(Runes runes, RuneChoice how, Callback<void(const Rune&)> chosen);

 private:
  void init() override;
  void refresh();
  void choose();

  Runes runes_;
  RuneChoice how_;
  Callback<void(const Rune&)> chosen_;
  RuneBrowser& browser_ = viewOn<RuneBrowser>(widget("browser"));
  TabBar types_{*this,
                {"cateAllBtn", "cate1Btn", "cate2Btn", "cate3Btn", "cate4Btn", "cate5Btn"},
                [this](int) { refresh(); }};
};

void runeSelectView::init() {
  closeOn({"close", "fixLayout"});
  onClick("btn_select", [this] { choose(); });
  types_.select(0);
}

void runeSelectView::setRunes(Runes runes, RuneChoice how, Callback<void(const Rune&)> chosen) {
  runes_ = std::move(runes);
  how_ = how;
  chosen_ = std::move(chosen);
  if (!how.hasLock) browser_.hideLock();
  shows([this] { refresh(); });
}

/// What may be chosen is up to the other window; only the locks follow.
void runeSelectView::refresh() {
  Runes shown;
  for (Rune& rune : runes_) {
    // Takes over the bag's current record, and with it the lock. A rune that the bag doesn't have
    // stays as it was offered.
    if (const Rune now = runeState().runeBackpack[rune->id]) rune = now;
    // Tab 0 shows all; the others stand for the rune type of the same number, so the order of the
    // buttons matters.
    if (const int type = types_.selected(); type == 0 || runeType(*rune) == type) shown.push_back(rune);
  }
  browser_.show(std::move(shown));
}

void runeSelectView::choose() {
  const Rune rune = browser_.chosen();
  // Refused before closing, so the player can pick another one.
  if (rune && !how_.takesLocked && rune->lock.toBool()) return showTip("runeIsLocked"_text);
  close();
  // The callback runs after close, so it can open the next window. With nothing picked, the button
  // merely closes.
  if (rune) chosen_(currentRune(rune));
}

}  // namespace

void chooseRune(Runes runes, Owned<void(const Rune&)> chosen, RuneChoice how) {
  winMgr::openOnce<runeSelectView>(
      [&](runeSelectView& window) { window.setRunes(std::move(runes), how, std::move(chosen)); });
}
