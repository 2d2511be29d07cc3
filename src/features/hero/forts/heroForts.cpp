/*
 * Finds the forts on the world map whose definition names a given hero, and fills a cell for one
 * of them. fortsOfHero joins the map's forts with what is known about their holders and puts them
 * in order. The `mine` that it stores with each fort later picks the colours and signs in
 * showHeroFort.
 */
#include "hero/forts/heroForts.h"

#include <fmt/format.h>

#include "common/gotoTile.h"
#include "engine/ui/Button.h"
#include "model/WorldMapData.h"
#include "model/records/forts.h"
#include "model/state/forts.h"

Tile HeroFort::tile() const { return fort->getFortPoint(); }

std::vector<HeroFort> fortsOfHero(int64_t herotype) {
  enum Rank { own, others, nobodys };
  std::vector<std::pair<Rank, HeroFort>> found;
  for (const auto& [id, fort] : worldMapData().fortDatas) {
    if (fort->getDef()["herotype"].toInt() != herotype) continue;
    const auto known = fortState().fortWorldData[id];
    const int64_t mine = known ? known->mine : -1;
    // A fort without a record, or with a `vType` of 0 or 3, counts as held by nobody.
    const bool isHeld = known && known->vType != 0 && known->vType != 3;
    // Held forts need a `mine` of 0 or 1 to be listed; one with -1 is left out.
    if (isHeld && mine != 0 && mine != 1) continue;
    found.push_back({isHeld ? (mine == 1 ? own : others) : nobodys, {fort, mine}});
  }
  // Sorts by rank, then from low to high x: an own fort at x 900 comes before another's at x 100.
  std::ranges::stable_sort(found, {},
                           [](const auto& entry) { return std::pair(entry.first, entry.second.tile().x); });
  std::vector<HeroFort> forts;
  for (const auto& [rank, fort] : found) forts.push_back(fort);
  return forts;
}

void showHeroFort(View& cell, const HeroFort& fort) {
  const Value& row = fort.fort->getDef();
  const Tile tile = fort.tile();
  const auto [colour, sign] = fort.mine == 1   ? std::pair("lan", 27)
                              : fort.mine == 0 ? std::pair("hong", 26)
                                               : std::pair("hui", 25);
  cell.widget<Image>("up_fort_bg").setPicture(fmt::format("shengjiang_beijing_yaosai_{}.png", colour));
  cell.widget<Image>("up_fort_type_icon").setPicture(fmt::format("yaosai_{}.png", sign));
  cell.widget<Image>("up_fort_icon")
      .setPicture(fmt::format("shengjiang_yaosai_xiao_{}.png", row["icon"].toText()));
  cell.setText("up_fort_name", row["name"].toText());
  cell.widget<Button>("up_fort_point").setTitle(fmt::format("({},{})", tile.x, tile.y));
  cell.onClick("up_fort_point", [tile] { jumpToWorldPos(tile); });
}
