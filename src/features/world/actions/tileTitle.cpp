/*
 * Works out the line over a tile: banner, name, level and how much of the defence is left.
 * tileTitle starts from the defaults of TileTitle, a full bar and "100%", puts in the owner if
 * there is one, and then lets the kind of place replace what it knows better. What a case doesn't
 * set therefore keeps its default or the owner's name.
 */
#include <fmt/format.h>

#include <cmath>

#include "model/Journey.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "world/actions/tilePanels.h"

namespace {

/// The player sees his own defence in full and of others only how much is left. More than all of it is
/// nothing that he could make sense of, so the title stays as it was.
void setDefence(TileTitle& title, double now, double most, bool exact) {
  // Without a known maximum the text turns to question marks and the bar stays full.
  if (most <= 0) {
    title.defenceText = "????";
    return;
  }
  const double part = now / most;
  if (part < 0 || part > 1) return;
  title.defence = part;
  // The percentage is rounded up, so a place with anything left never shows 0%: 1 of 300 gives 1%,
  // and 333 of 1000 gives 34%.
  title.defenceText = exact ? fmt::format("{}/{}", me::formatThousands(now), me::formatThousands(most))
                            : fmt::format("{}%", int64_t(std::ceil(part * 100)));
}

void setLand(TileTitle& title, Tile tile) {
  const Value& land = getMapEventAt(tile);
  title.name = land["name"].toText();
  // Level 0 means none, and the text stays empty.
  if (const int64_t level = land["landlv"].toInt()) title.level = getLvPrefix() + std::to_string(level);
}

// Runs after setLand and replaces its name and level.
void setBoss(TileTitle& title, const bossData& boss) {
  const Value& def = boss.getDef();
  title.name = def["name"].toText();
  title.level = getLvPrefix() + def["level"].toText();
  // Without hp in its definition, an invader loses its level and keeps the full bar, while another
  // boss keeps its level and gets an empty bar without text.
  if (const double most = def["hp"].toNumber(); most > 0) {
    setDefence(title, double(boss.bossHp), most, false);
  } else if (boss.bossType == BOSS_INVADER) {
    title.level.clear();
  } else {
    title.defence = 0;
    title.defenceText.clear();
  }
}

}  // namespace

TileTitle tileTitle(Tile tile) {
  TileTitle title;
  const auto cell = getCellData(tile);
  // Without data of the cell, the tile is titled as plain land.
  if (!cell) {
    setLand(title, tile);
    return title;
  }
  const auto owner = cell->getOverLordData();
  if (owner) {
    title.name = owner->name;
    if (owner->nationIcon > 0)
      title.banner = cfgStore().row(CfgType::FAMILY_BANNER_LIST, owner->nationIcon)["icon"].toText() + ".png";
  }
  const bool isOwn = cell->getOccState() == OCC_STATE_OWN;
  switch (cell->pointType) {
    case POINT_LAND:
      setLand(title, tile);
      if (const auto boss = cell->getBossData()) setBoss(title, *boss);
      break;
    case POINT_FORT:
    case POINT_FORT_PART:
      title.name = cell->getFortDef()["name"].toText();
      // The check of srcDefense keeps a fort without a maximum at "100%" instead of question
      // marks.
      if (const auto fort = cell->getFortData(); fort && fort->srcDefense > 0)
        setDefence(title, double(fort->defense), double(fort->srcDefense),
                   fort->famdata && fort->famdata->mine == 1);
      break;
    case POINT_THRONE:
    case POINT_THRONE_PART:
      if (const auto throne = cell->getThroneData(); throne && journey().isOnMap()) {
        title.name = textOrTid(throne->name);
        setDefence(title, double(throne->cityDefense), double(throne->cityMaxDefense), false);
      }
      break;
    case POINT_STRONGHOLD: {
      const bool isAway = journey().isAway();
      const Value& row =
          cfgStore().row(isAway ? CfgType::CROSS_STRONG_HOLD : CfgType::BASTION_DATA, cell->strongHoldLv);
      // A negative strongHoldDef stands for an unknown defence: it makes the maximum 0, which
      // setDefence turns into question marks.
      if (row)
        setDefence(title, double(cell->strongHoldDef),
                   cell->strongHoldDef < 0 ? 0 : row["defense"].toNumber(), isOwn);
      break;
    }
    case POINT_CITY:
    case POINT_CITY_PART:
      if (owner && owner->cityMaxDefense > 0)
        setDefence(title, double(owner->cityDefense), double(owner->cityMaxDefense), isOwn);
      break;
  }
  return title;
}
