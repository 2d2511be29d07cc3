/*
 * Keeps the player's own marks and those of the alliance in two maps keyed by tile id, and draws
 * them, together with the king's, as named images on the labels layer. What the server tells
 * changes the maps at once, while the drawing waits for a timer and then does everything anew:
 * drawAll removes the signs by name and makes them again from the maps. The finds of a search go
 * their own way: showFound puts pulsing images on the ground layer, and endSearch takes them off
 * and sets the button back.
 */
#include "world/scene/MapMarks.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/userSettings.h"
#include "engine/ui/Button.h"
#include "model/Ask.h"
#include "model/Journey.h"
#include "model/UserDataModel.h"
#include "model/mapGeometry.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "protocol/Connection.h"
#include "protocol/build.h"

/// The server tells of marks through the player's state.
void MapMarks::init() {
  // Wraps each change so that it is made at once but drawn later. The first one sets isDue_ and
  // schedules drawAll; the next ones find it set and schedule nothing, so a clear followed by
  // twenty additions is drawn once.
  const auto answer = [this]<class... A>(const Question<void(A...)>& what, auto change) {
    client().answer(what, own([this, change](const A&... with) {
                      change(with...);
                      if (!std::exchange(isDue_, true)) after(0, [this] { drawAll(); });  // many come at once
                    }));
  };
  answer(Ask::clearSignPoints, [this] { own_.clear(); });
  answer(Ask::addSignPoint, [this](Tile tile, const std::string& name) {
    // The key is the tile, so marking the same tile again replaces the old mark, and the fresh
    // number moves it to the front of newestFirst.
    own_[me::tileToFortId(tile)] = {.tile = tile, .name = name, .number = ++made_};
  });
  answer(Ask::removeSignPoint, [this](Tile tile) { own_.erase(me::tileToFortId(tile)); });
  answer(Ask::clearAllianceMarks, [this] { alliance_.clear(); });
  answer(Ask::addAllianceMark, [this](const Value& c) {
    alliance_[me::tileToFortId(me::tileOf(c))] = {.tile = me::tileOf(c),
                                                  .name = c["name"].toText(),
                                                  .type = c["type"].toInt(),
                                                  .read = c["read"].toInt(1) != 0,
                                                  .number = ++made_};
  });
  answer(Ask::removeAllianceMark, [this](Tile tile) { alliance_.erase(me::tileToFortId(tile)); });
  answer(Ask::readAllianceMark, [this](const Value& c) {
    // Looked up with find, since operator[] would make an empty mark on a tile that has none.
    if (const auto mark = alliance_.find(me::tileToFortId(me::tileOf(c))); mark != alliance_.end())
      mark->second.read = c["read"].toInt(1) != 0;
  });

  onScene({MsgType::MAP_MARK_KING}, [this] { drawAll(); });
  onScene(MsgType::MSG_RUNE_FIND_GUARD, [this](const Value& c) { showFound(c); });
  onScene({MsgType::AUTH_SIGN_RELOGIN}, [this] { endSearch(); });
  // Marks that were made before the server kept them.
  onBuild(hudStep, "marks", [] {
    client().settings.uploadMapMarks([](const std::vector<Tile>& marks) {
      Value list = Value::list();
      for (const Tile tile : marks)
        list.push(Value::table({{"x", tile.x}, {"y", tile.y}, {"name", ""}, {"type", 0}}));
      sendCommand(build::WORLD_MARK_ADD(list), SERVER_MAIN);
      // Tells the settings whether the main server was connected once the command had been handed
      // over.
      return connectionTo(SERVER_MAIN).isConnected();
    });
  });
}

std::vector<MapMarks::Mark> MapMarks::newestFirst(const Marks& marks) {
  std::vector<Mark> sorted;
  for (const auto& [key, mark] : marks) sorted.push_back(mark);
  // Numbers 3, 7 and 5 come out as 7, 5, 3. made_ only grows, also from one land to the next, so
  // no two marks share a number.
  std::ranges::sort(sorted, std::greater(), &Mark::number);
  return sorted;
}

bool MapMarks::hasUnread() const {
  return std::ranges::any_of(alliance_, [](const auto& mark) { return !mark.second.read; });
}

// ---------------------------------------------------------------- signs

void MapMarks::drawAll() {
  // Reset before drawing, so that the next change schedules a drawing again. If drawAll is called
  // directly while one is still due, the signs are just made twice.
  isDue_ = false;
  for (const char* kind : {"ownMark", "allianceMark", "kingMark"}) removeSigns(kind);
  for (const auto& [key, mark] : own_) draw("ownMark", mark.tile, "waicheng_tubiao_dingwei_wai.png", {50, 0});
  // The type is held to 0 to 3 and then raised by one: 0 takes alliance_mark_b_1.png, and 3 or
  // anything higher takes alliance_mark_b_4.png.
  for (const auto& [key, mark] : alliance_)
    draw("allianceMark", mark.tile,
         fmt::format("alliance_mark_b_{}.png", std::clamp<int64_t>(mark.type, 0, 3) + 1), {}, 1.5);
  for (const auto& [key, mark] : kingdomState().markKingPos)
    draw("kingMark", {mark->x, mark->y}, "waicheng_tubiao_qizhi.png", {30, 0});
}

void MapMarks::draw(std::string_view kind, Tile tile, const std::string& picture, Vec2 offset, double scale) {
  auto& sign = map().ground().layer(MapLayer::labels).make<Image>(picture);
  sign.setName(std::string(kind));
  sign.tag = me::tileToFortId(tile);
  sign.setAnchor({0.5, 0});
  sign.setScale(scale);
  sign.setPosition(map().ground().pointOf(tile) + offset);
}

void MapMarks::removeSigns(std::string_view kind) {
  // Marks hang on the labels layer and finds on the ground layer, so both are searched. find gives
  // one node at a time, hence the loop until none of that name is left.
  for (const MapLayer layer : {MapLayer::labels, MapLayer::ground})
    while (Node* sign = map().ground().layer(layer).find(kind)) sign->remove();
}

// ---------------------------------------------------------------- what was found

void MapMarks::showFound(const Value& c) {
  constexpr int64_t found = -8;
  // Comes before the check of the type, so any answer clears the earlier finds. It also has to
  // come before showsFound_ is set, which it resets.
  endSearch();
  if (c["type"].toInt() != found) return;
  showsFound_ = true;
  widget<Button>("rune_Btn").setPictures("hud_search_off.png");
  widget("ArmatureNode_rune").setVisible(true);
  for (const Value& place : c["list"].items()) {
    auto& sign = map().ground().layer(MapLayer::ground).make<Image>("cursor_select1.png");
    sign.setName("foundMark");
    sign.setPosition(map().ground().pointOf(me::tileOf(place)));
    sign.run(Action::pulse());
  }
}

void MapMarks::endSearch() {
  showsFound_ = false;
  widget<Button>("rune_Btn").setPictures("hud_search.png");
  widget("ArmatureNode_rune").setVisible(false);
  removeSigns("foundMark");
}

/// Marks are told anew by each server.
void MapMarks::onLeaveLand() {
  // Nothing is drawn here: WorldMapView::showLand calls onNewLand once the other land is in place,
  // and drawAll works from the emptied maps then.
  endSearch();
  own_.clear();
  alliance_.clear();
}
