/*
 * Shows a part that sits on a ship, what its next level would give and what that costs. place_
 * says which part is meant; refresh() brings its defId up to date from itemState() and derives the
 * texts, pictures and costs from that row. Taking the part off closes the window at once, whereas
 * raising it waits for the answer and closes only when no further level is left.
 */
#include "ship/refit/refitPartsInfo.h"

#include <fmt/format.h>

#include "common/blocks/RequirementList.h"
#include "common/effects/effectAni.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "ship/refit/shipItemGetView.h"

namespace {

/// A part on a ship: it can be taken off, or raised to its next level.
class refitPartsInfo final : public View {
 public:
  using View::View;
  // The place is stored first, because refresh() reads it.
  void setPartInfo(const PartPlace& place) {
    place_ = place;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void improve();
  void refresh();
  void showCosts();

  PartPlace place_;
  RequirementList costs_{*this, "list"};
};

void refitPartsInfo::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_Un", [this] {
    // The reply to wait for is MSG_SHIP_REFIT, not one of the same type as the order.
    request(build::MSG_SHIP_REFIT_UNEQUIP(place_.ship, place_.number), {},
            {.answer = MsgType::MSG_SHIP_REFIT});
    close();
  });
  onClick("Button_Level", [this] { improve(); });
}

void refitPartsInfo::improve() {
  // The answer names the row of the level just reached. If that row leads to no next one, there is
  // nothing more to do here and the window closes.
  request(build::MSG_SHIP_REFIT_LEVELUP(place_.ship, place_.part), own([this](const Value& c) {
            wordEffect("EFFECT_WORD_LEVELUP_COMPLETE");
            const Value& level = cfgStore().row(CfgType::SHIP_REFIX_SKILL, c["shipComboSkillId"]);
            if (!level["nextId"].number()) close();
          }));
}

void refitPartsInfo::refresh() {
  // Both keys are texts: the id of the ship's row, then the number of the place.
  const Value& part = itemState().shipRefixData[place_.ship.toText()][std::to_string(place_.number)];
  // The row is renewed only while the place still holds the same part. Once it is empty or holds
  // another, the window keeps the last known row instead of turning to a different part.
  if (part["id"].toInt() == place_.part) place_.defId = part["defid"].toInt();
  const Value& row = cfgStore().row(CfgType::SHIP_REFIX_SKILL, place_.defId);
  // After the last level this is an empty value, which hides the preview and the button for
  // raising.
  const Value& next = cfgStore().row(CfgType::SHIP_REFIX_SKILL, row["nextId"]);
  widget<Image>("icon").setPicture(refitSkillIcon(place_.defId));
  setText("Text_Name", fmt::format("{} {}{}", row["name"].toText(), getLvPrefix(), row["level"].toInt()));
  setText("desc", row["desc"].toText());
  setText("desc_level", next["desc"].toText());
  widget("next").setVisible(bool(next));
  widget("Button_Level").setVisible(bool(next));
  showCosts();
}

/// Those of its next level; the server decides whether they can be paid.
void refitPartsInfo::showCosts() {
  // Read from the row of the present level, not of the next: needItem is what leaving this level
  // takes.
  const Value pairs = parsePairs(cfgStore().row(CfgType::SHIP_REFIX_SKILL, place_.defId)["needItem"].text());
  std::vector<Requirement> costs;
  for (const Value& pair : pairs.items()) {
    // A pair is an item and its count. With 20 needed and 12 owned, the text has the 20 before the
    // 12 and the requirement isn't met; with exactly 20 owned it is.
    const int64_t item = pair[0].toInt(), count = pair[1].toInt(), owned = getItemCount(item);
    costs.push_back({.icon = itemIcon(item),
                     .text = fmt::format("{}/{}", me::formatShortNumber(count), me::formatShortNumber(owned)),
                     .isMet = owned >= count,
                     .button = "getMoreOfIt"_text,
                     .go = [item, count] { getPartMaterial(item, count); }});
  }
  costs_.show(std::move(costs));
}

}  // namespace

void openPartInfo(const PartPlace& place) {
  winMgr::openOnce<refitPartsInfo>([&](refitPartsInfo& window) { window.setPartInfo(place); });
}
