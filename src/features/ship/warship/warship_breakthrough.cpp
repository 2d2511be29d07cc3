/*
 * Shows what a ship needs to break through its level cap, and sends the order. refresh takes the
 * ship from runeState(), gathers the trained level, the item and the resources into one list, and
 * enables the button if all are met. The window closes once the request has been answered.
 */
#include <fmt/format.h>

#include "common/blocks/RequirementList.h"
#include "common/effects/effectAni.h"
#include "common/request.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"
#include "ship/windows.h"

namespace {

/// A ship that can't rise any more breaks through to its next levels: what that takes.
class warship_breakthrough final : public View {
 public:
  using View::View;
  void setShip(int64_t type) {
    type_ = type;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();

  int64_t type_ = 0;
  RequirementList needs_{*this, "nlist_2"};
};

void warship_breakthrough::init() {
  closeOn({"close", "fixLayout"});
  onClick("breakthroughBtn", [this] {
    request(build::MSG_SHIP_OVERFULL(type_), own([this](const Value&) {
              wordEffect("EFFECT_WORD_BREAKTHROUGH");
              close();
            }));
  });
}

void warship_breakthrough::refresh() {
  constexpr int64_t levelsToNextCap = 5;
  const Ship ship = runeState().warshipData[type_];
  // No ship, or no further breakthrough, leaves next empty: both levels read as a dash, the list
  // is empty and the button is off.
  const Value next = ship ? nextBreakthrough(*ship) : Value();
  // The cap is the level just below the one that next describes: with lv 11 the window shows 10
  // now and 15 afterwards.
  const int64_t cap = next["lv"].toInt() - 1;
  setText("nowLv", next ? std::to_string(cap) : "-");
  setText("nextLv", next ? std::to_string(cap + levelsToNextCap) : "-");
  std::vector<Requirement> needs;
  if (next) {
    needs = neededResources(next);
    const auto [item, count] = Amount(next["needItem"]);
    const int64_t owned = getItemCount(item);
    // The level and the item go in front of the resources. The level requirement has no button,
    // while the item leads to the ways to get more of it.
    needs.insert(needs.begin(),
                 {{.icon = warshipPicture(type_),
                   .text = formatText("trainedLevel"_text, cap),
                   .isMet = canBreakThrough(*ship, next)},
                  {.icon = itemIcon(item),
                   .text = fmt::format("{}/{}", me::formatThousands(owned), me::formatThousands(count)),
                   .isMet = owned >= count,
                   .button = "getMoreOfIt"_text,
                   .go = [item = item] { openWaysToGet(item); }}});
  }
  // show has to stand first: with next in front, && would skip it for a ship without a further
  // breakthrough, and the old list would stay.
  me::setBtnEnabled(widget("breakthroughBtn"), needs_.show(std::move(needs)) && next);
}

}  // namespace

void openShipBreakthrough(int64_t type) {
  winMgr::openOnce<warship_breakthrough>([type](warship_breakthrough& window) { window.setShip(type); });
}
