/*
 * Breaks spare parts of ships, either a single one or all of the chosen qualities. Both windows
 * send MSG_SHIP_REFIT_BREAK: the first with the id of a part and false, the second with a list of
 * qualities and true. The single part goes without a question, while a choice that includes
 * precious qualities has to be confirmed first.
 */
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/blocks/RewardRow.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "model/constants.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"
#include "ship/windows.h"

namespace {

// Qualities run from 1 to 6, and 5 and 6 count as precious.
constexpr int qualities = 6, firstPrecious = 5;

/// A spare part, and what is left of it.
class warshipBreakView final : public View {
 public:
  using View::View;
  void initWithData(int64_t part, int64_t defId);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

// The two ids aren't interchangeable: part is the player's own piece and goes into the order,
// defId is its row in SHIP_REFIX_SKILL and supplies all that is shown.
void warshipBreakView::initWithData(int64_t part, int64_t defId) {
  const Value& row = cfgStore().row(CfgType::SHIP_REFIX_SKILL, defId);
  widget<Image>("Image_Qua").setPicture(qualityFrame(row["quality"].toInt()));
  widget<Image>("Image_icon").setPicture(refitSkillIcon(defId));
  setText("Text_Name", row["name"].toText());
  setText("Text_level", getLvPrefix() + row["level"].toText());
  // The column holds pairs as text, which have to be parsed before they can be shown as rewards.
  RewardRow(*this, "list", {.perRow = 4}).show(parsePairs(row["decompose"].text()));
  onClick("btn_takeoff", [this, part] {
    sendCommand(build::MSG_SHIP_REFIT_BREAK(part, {}, false));
    close();
  });
}

/// All spare parts of some qualities, as long as nobody has improved them.
class warshipAutoBreakView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void breakThem();
  // The boxes c1 to c6 are the only record of the choice; breakThem() reads it from them.
  CheckBox& box(int quality) { return widget<CheckBox>(fmt::format("c{}", quality)); }
};

void warshipAutoBreakView::init() {
  closeOn({"close", "fixLayout"});
  for (int quality = 1; quality <= qualities; ++quality) {
    widget(fmt::format("name{}", quality)).setColor(qualityColor(quality));
    // The area around a box switches it too, by setting the opposite of its present state.
    onClick(fmt::format("quality{}", quality),
            [this, quality] { box(quality).setChecked(!box(quality).checked()); });
  }
  onClick("Button_takeoff", [this] { breakThem(); });
  shows(build::MSG_SHIP_REFIT_BAG(0, 0));
  // The counts are written in a refill of their own, so they follow the bag when its answer
  // arrives or parts are broken.
  shows([this] {
    for (int quality = 1; quality <= qualities; ++quality)
      setText(fmt::format("Text_Nums{}", quality), fmt::format("({})", spareParts(quality)));
  });
}

void warshipAutoBreakView::breakThem() {
  Value chosen = Value::list();
  bool isPrecious = false;
  for (int quality = 1; quality <= qualities; ++quality) {
    if (!box(quality).checked()) continue;
    chosen.push(quality);
    // One precious quality is enough: 2 and 5 together lead to the question, 2 and 4 don't.
    isPrecious |= quality >= firstPrecious;
  }
  // The server might take an empty list for all of them.
  if (chosen.size() == 0) return showTip("chooseAQuality"_text);
  // Built before the question is asked, so what gets confirmed is the choice made at the click,
  // even if boxes are switched meanwhile. The order holds all it needs and doesn't depend on this
  // window.
  const Message order = build::MSG_SHIP_REFIT_BREAK({}, chosen, true);
  if (!isPrecious) return sendCommand(order);
  confirmThen("askBreakValuableParts"_text, ownerless([order] { sendCommand(order); }));
}

}  // namespace

void openPartBreaking(int64_t part, int64_t defId) {
  winMgr::openOnce<warshipBreakView>([=](warshipBreakView& window) { window.initWithData(part, defId); });
}
void openPartBreakingOfMany() { winMgr::openOnce<warshipAutoBreakView>(); }
