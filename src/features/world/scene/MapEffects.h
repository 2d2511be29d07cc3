#pragma once

#include <deque>

#include "world/scene/WorldMapView.h"

/// What battles and finds show over the land: smoke, losses, words and gains.
class MapEffects final : public MapPart {
 public:
  using MapPart::MapPart;

 private:
  void init() override;
  void onHide() override;
  void playBattle(const Value& c, bool verdict);
  void showLoss(Vec2 at, int64_t damage, Callback<void()> then);
  void showVerdict(Vec2 at, bool won);
  void showHeroWord(const Value& c);
  void showNextHeroWord();
  void floatHeroDamage(const Value& c);
  Node& sky() const { return map().ground().layer(MapLayer::troops); }

  int smokes_ = 0;
  std::deque<Value> words_;
  bool wordShown_ = false;
};
