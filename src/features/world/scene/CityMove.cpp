/*
 * Lets the player choose a new place for his city on the map and pay for the move. open() puts up
 * a small window and a footprint on the ground and hides the usual panels; close() undoes all
 * this. In between, moving the map changes `tile_`, and place() moves the footprint there, colours
 * its four blocks by groundAt() and enables the OK button only if all are good. confirm() takes
 * the payment and then sends the move.
 */
#include "world/scene/CityMove.h"

#include <fmt/format.h>

#include "common/blocks/gems.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/placePictures.h"
#include "tables/goods.h"
#include "world/lands/ownLand.h"

static constexpr std::string_view good = "cursor_green.png", taken = "cursor_red.png",
                                  tooNear = "cursor_gray.png";

/// The tiles of a city, as its picture numbers them.
static constexpr Tile blocks[] = {{0, 0}, {0, -1}, {-1, -1}, {-1, 0}};

/// The server tells of the land only once the player is there.
void CityMove::init() {
  // Tiles without data count as taken, so the footprint is judged again when the map's data
  // arrives.
  onScene({MsgType::WORLD_MAP_VIEW, MsgType::WORLD_POINT}, [this] {
    if (isOpen()) place(tile_);
  });
}

void CityMove::open(Tile tile) {
  close();
  auto view = makeView<View>("CityMoveView");
  view->node().setWindow(false);
  view->onClick("btn_cancel", own([this] { close(); }));
  view->onClick("btn_ok", own([this] { confirm(); }));
  auto& cost = view->widget<Text>("text_num");
  const CityMoveOffer offer = cityMoveOffer(tile);
  cost.setText(offer.withItem ? cfgStore().row(CfgType::ETC, ITEM_MOVE_CITY)["name"].toText()
               : offer.gems   ? formatText("someGems"_text, me::formatThousands(offer.gems))
                              : "free"_text);
  cost.setColor(offer.gems <= user().diamond ? Color{234, 195, 92} : Color{217, 56, 13});
  view_ = *view;
  node().add(view.release(), me::Z_POPUP);

  auto footprint = engine().layouts.load("cityFootprint");
  widgetBelow<Image>(*footprint, "img_city").setPicture(ownCityPicture());
  footprint_ = map().ground().layer(MapLayer::troops).add(std::move(footprint), me::Z_POPUP);
  for (const char* part : {"ui_bar", "btnPanel", "mapPanel"}) widget(part).setVisible(false);
  map().jumpTo(tile);
  // Comes last, since it needs both the window and the footprint.
  place(tile);
}

void CityMove::close() {
  if (!isOpen()) return;
  view_->close();
  if (footprint_) footprint_->remove();
  for (const char* part : {"ui_bar", "btnPanel", "mapPanel"}) widget(part).setVisible(true);
}

void CityMove::confirm() {
  // The tile is fixed here, so that the price and the command are for the same place even if
  // `tile_` changes before the player agrees.
  const Tile tile = tile_;
  spendGems(cityMoveOffer(tile).gems, own([this, tile] {
              close();
              sendCommand(build::WORLD_MAP_MOVE_CITY(tile.x, tile.y));
            }));
}

/// The city keeps its place on the screen while the land slides under it.
void CityMove::onMove(Vec2) {
  // Judges the ground again only when another tile reaches the centre, not at every small step of
  // a drag.
  if (isOpen() && map().ground().centre() != tile_) place(map().ground().centre());
}

void CityMove::onRest() {
  // The map may stop between two tiles; this brings it back onto the chosen one.
  if (isOpen()) map().jumpTo(tile_);
}

void CityMove::place(Tile tile) {
  tile_ = tile;
  footprint_->setPosition(map().ground().pointOf(tile) +
                          Vec2{0, map().ground().land().tileSize().height / 2});
  bool mayStand = true, isNear = false;
  for (size_t i = 0; i < std::size(blocks); i++) {
    // For tile {10, 10} the blocks are {10, 10}, {10, 9}, {9, 9} and {9, 10}, shown by
    // "img_block_1" to "img_block_4".
    const std::string_view ground = groundAt({tile.x + blocks[i].x, tile.y + blocks[i].y});
    view_->widgetBelow<Image>(*footprint_, fmt::format("img_block_{}", i + 1)).setPicture(ground);
    mayStand &= ground == good;
    isNear |= ground == tooNear;
  }
  auto& tip = view_->widget<Text>("text_tip");
  tip.setText(isNear ? "notNearRoadOrEdge"_text : "chooseOwnFreeLand"_text);
  tip.setColor(isNear ? Color{238, 0, 0} : Color{255, 255, 255});
  me::setBtnEnabled(view_->widget("btn_ok"), mayStand);
}

/// Free land of the player's own, away from roads and the edge.
std::string_view CityMove::groundAt(Tile tile) const {
  constexpr int64_t fromEdge = 3, fromRoad = 4;
  const MapGround& ground = map().ground();
  const auto isRoad = [&ground](Tile at) {
    // A lit one is a road as well.
    const int number = ground.floor().number(at);
    return (number >= 41 && number <= 75) || number >= 241;
  };
  // Two opposite corners stand for the whole square around the tile: {10, 10} tests {7, 7} and
  // {13, 13}.
  for (const Tile corner : {Tile{-fromEdge, -fromEdge}, {fromEdge, fromEdge}})
    if (!ground.land().has({tile.x + corner.x, tile.y + corner.y})) return tooNear;
  // Looks along both axes, up to four tiles each way and at the tile itself. This comes before the
  // question of ownership, so land near a road is gray whoever owns it.
  for (int64_t away = -fromRoad; away <= fromRoad; away++)
    if (isRoad({tile.x + away, tile.y}) || isRoad({tile.x, tile.y + away})) return tooNear;
  const auto cell = getCellData(tile);
  // A cell that is not known yet is not free.
  const bool isFree = cell && cell->getOccState() == OCC_STATE_OWN && cell->pointType == POINT_LAND &&
                      !cell->hasBoss() && !cell->hasEvent();
  return isFree ? good : taken;
}
