/*
 * Puts a rune into a slot of a plan, after the player has compared it with the one worn there.
 * chooseRuneFor first lets him pick from the wearable runes and passes the pick to wearRune, which
 * opens the comparison. The request is sent when he agrees.
 */
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "protocol/build.h"
#include "rune/RuneLineList.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// The rune of a slot beside the one that may take its place.
class runeGongfengDetail final : public View {
 public:
  using View::View;
  void setData(const Rune& worn, const Rune& candidate, Callback<void()> agreed);

 private:
  void init() override { closeOn({"close", "cancelBtn", "fixLayout"}); }

  RuneLineList left_{*this, "srcPropertyList"}, right_{*this, "targetPropertyList"};
};

// `worn` is null for an empty slot. Then there is nothing to compare: the left icon is hidden, and
// the right list shows the candidate's base bonuses followed by the appended ones.
void runeGongfengDetail::setData(const Rune& worn, const Rune& candidate, Callback<void()> agreed) {
  const auto formOf = [](const Rune& rune) { return ComparedRune{runeStrength(*rune), rune->apt}; };
  viewOn<runeIconCell>(widget("targetRuneIcon")).setData(candidate);
  widget("srcRuneIcon").setVisible(worn != nullptr);
  if (worn) {
    viewOn<runeIconCell>(widget("srcRuneIcon")).setData(worn);
    auto [left, right] = comparedLines(formOf(worn), formOf(candidate), true);
    left_.show(std::move(left));
    right_.show(std::move(right));
  } else {
    RuneLines lines = baseLines(runeStrength(*candidate));
    append(lines, appendedLines(runeStrength(*candidate), candidate->apt, true));
    right_.show(std::move(lines));
  }
  onClick("okBtn", [this, agreed = std::move(agreed)] {
    agreed();
    close();
  });
}

}  // namespace

void wearRune(int64_t plan, int64_t slot, const Rune& rune, Owned<void()> done) {
  if (!isWearable(*rune)) return showTip("spiritRunesAreNotWorn"_text);
  winMgr::openOnce<runeGongfengDetail>([&](runeGongfengDetail& window) {
    // The handler copies what it needs, as it runs long after wearRune has returned.
    window.setData(wornRune(plan, slot), rune, [=] {
      request(build::RUNE_EQUIP(slot, rune->id, plan), {}, {.answer = MsgType::RUNE_INFO});
      // Called right after sending, so the plan may not yet contain the rune.
      done();
    });
  });
}

void chooseRuneFor(int64_t plan, int64_t slot, Owned<void()> done) {
  Runes runes = wearableRunes();
  if (runes.empty()) return showTip("noRuneForIt"_text);
  // The selection closes before it reports the pick, so the comparison doesn't open on top of it.
  chooseRune(std::move(runes), ownerless([=](const Rune& rune) { wearRune(plan, slot, rune, done); }));
}
