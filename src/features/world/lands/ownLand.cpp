// What becomes of a tile that the player owns.
#include <fmt/format.h>

#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/mapGeometry.h"
#include "model/records/buildings.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "tables/gameConstants.h"
#include "tables/goods.h"
#include "world/lands/lands.h"
#include "world/lands/ownLand.h"
#include "world/scene/WorldMapView.h"

// Judges the cases in order, and the first that fits decides: a lord's tile on another server,
// then home, then the flag battle. On any other server the default offer comes back, with may
// false.
CityMoveOffer cityMoveOffer(Tile tile) {
  constexpr int64_t unitPrice = 500;
  const PlayerData& u = user();
  // A movecity of 0 or 1 means a free move. Above that the price grows by one unit with each step.
  const bool hasItem = getItemCount(ITEM_MOVE_CITY) > 0, isFree = u.movecity <= 1;
  const auto cell = getCellData(tile);
  const bool isAway = journey().isAway(), isLordPoint = cell && cell->origin == 1;
  if (isAway && isLordPoint) {
    const bool may = u.movecity_canable && u.movecity_cd.left() > 0 && u.movecity_num < 1;
    return {.may = may, .withItem = may && hasItem};
  }
  // At home an item takes the place of gems, and a free move uses neither. With movecity 3 and no
  // item the price is (3 - 1) * 500 = 1000 gems; with an item it is 0.
  if (!isAway)
    return {.may = true,
            .withItem = !isFree && hasItem,
            .gems = isFree || hasItem ? 0 : (u.movecity - 1) * unitPrice};
  if (!journey().isAt(CROSS_ACT_FLAG)) return {};
  int64_t unit = unitPrice;
  // "1:1:500,3:1:800": gems, by the kind of the battle.
  const std::string prices = cfgStore().constant(PRICES_OF_CROSS_MOVES).toText();
  // Entries with fewer than three parts are passed over. Of "3:1:800" the first part is compared
  // with CROSS_ACT_FLAG and the third is the unit price. If no entry fits, the unit stays at 500,
  // and if several do, the last one counts.
  for (const std::string_view entry : me::splitStr(prices, ','))
    if (const auto parts = me::splitStr(entry, ':');
        parts.size() > 2 && Value(parts[0]).toInt() == CROSS_ACT_FLAG)
      unit = Value(parts[2]).toInt(unitPrice);
  // The item is not offered here. With movecity 3 and a unit of 800 the move costs 1600 gems.
  return {.may = true, .gems = isFree ? 0 : (u.movecity - 1) * unit};
}

// Zero as long as the town centre is not known.
int64_t strongholdsAllowed() {
  const auto centre = buildingState().centerBuild;
  return centre ? centre->getDef()["extValue"]["city"].toInt() : 0;
}

namespace {

class fortLayer final : public View {
 public:
  using View::View;
  void setPoint(Tile tile);

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
  void showStronghold(Tile tile);
  void showMove(Tile tile);
};

void fortLayer::setPoint(Tile tile) {
  // Both halves are drawn from current data each time this runs, so the tile is captured and no
  // result is kept in the window.
  shows([this, tile] {
    showStronghold(tile);
    showMove(tile);
  });
  const bool isNetBattle = journey().isAt(CROSS_ACT_NETBATTLE);
  setText("Text_Info", formatText(isNetBattle ? "cityOnlyOnOwnLand"_text : "strongholdsOnlyOnOwnLand"_text));
}

void fortLayer::showStronghold(Tile tile) {
  constexpr int64_t from = 5;
  const auto cell = getCellData(tile);
  const bool isLordPoint = journey().isAway() && cell && cell->origin == 1;
  const bool isOpen = isPlainPoint(tile) && getCenterLevel() >= from, may = isOpen && !isLordPoint;
  widget("ico").setGrey(!may);
  setText("border_num",
          !isOpen       ? "townCentreNeedsLevelFive"_text
          : isLordPoint ? "notBesideLordsSeat"_text
                        : fmt::format("({}/{})", worldMapData().bastionData.size(), strongholdsAllowed()));
  // The button stays active when building is refused, so that a tap can explain it with a tip;
  // only the picture turns grey.
  onClick("Button_bastion", [this, tile, may] {
    if (!may) return showTip("cantBuildStrongholdHere"_text);
    close();
    openStrongholdCost(tile);
  });
}

void fortLayer::showMove(Tile tile) {
  const CityMoveOffer offer = cityMoveOffer(tile);
  auto& city = widget<Image>("ico1");
  if (const auto centre = buildingState().centerBuild) city.setPicture(getEraIcon(centre->getDef()));
  city.setGrey(!offer.may);
  widget("Text_not_factor").setVisible(!offer.may);
  // Free means allowed with neither item nor gems, so at most one of the free text, the item and
  // the diamond is visible.
  widget("Text_free").setVisible(offer.may && !offer.withItem && !offer.gems);
  widget("Image_prop").setVisible(offer.withItem);
  widget("Image_diamond").setVisible(offer.gems > 0);
  setText("Text_3", "x" + std::to_string(offer.gems));
  onClick("Button_Move", [this, tile, may = offer.may] {
    if (!may) return showTip("cityCantMoveHereNow"_text);
    close();
    // Being captive is not part of the offer, so it is tested at the tap, before gems are spent or
    // the next window opens.
    if (isCityHeld()) return showTip("captiveCantMoveCity"_text);
    // On another server the move is paid and ordered from here, with the price worked out again at
    // the tap and not taken from the drawing. At home openCityMove takes over.
    if (journey().isAway())
      spendGems(cityMoveOffer(tile).gems,
                ownerless([tile] { sendCommand(build::WORLD_MAP_MOVE_CITY(tile.x, tile.y)); }));
    else
      openCityMove(tile);
  });
}

}  // namespace

void openOwnLand(Tile tile) {
  winMgr::openOnce<fortLayer>([&](fortLayer& window) { window.setPoint(tile); });
}
