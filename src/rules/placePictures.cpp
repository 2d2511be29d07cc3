/*
 * Chooses file and animation names for what stands on a map cell, from the cell's record, the
 * configuration tables and the journey the player is on. Special looks are tested before ordinary
 * ones, so the order of the returns decides which picture wins. During a war away from home some
 * places look different, and each function names the wars that count for it.
 */
#include "rules/placePictures.h"

#include <fmt/format.h>

#include "model/UserDataModel.h"
#include "model/records/buildings.h"
#include "model/records/cross.h"
#include "model/state/buildings.h"
#include "model/state/looks.h"
#include "protocol/codes.h"

static bool isAway() { return journey().isAway(); }
static bool isInWar(std::initializer_list<int64_t> wars) {
  // At home this is false without a look at the event, so the war pictures appear only on a
  // journey.
  return isAway() && std::ranges::count(wars, journey().event()) > 0;
}

std::string centrePicture(const Value& row) {
  // The era counts from 0 and the file names from 1: country 2 with era 2 gives "m2_3.png". An
  // empty row gives the default picture.
  return row ? fmt::format("m{}_{}.png", row["countryId"].toInt(), row["era"].toInt() + 1) : "m1000.png";
}

static std::string ofSkin(int64_t adornment) {
  return fmt::format("cityskin{}.png", cfgStore().row(CfgType::SKIN_STRENGTHEN, adornment)["icon"].toText());
}

std::string cityPicture(const mapCellData& cell) {
  // A skin hides everything else, even the special picture for a lord of origin 1.
  if (cell.adornment != 0) return ofSkin(cell.adornment);
  const auto lord = cell.getOverLordData();
  if (!lord) return "m1000.png";
  if (lord->origin == 1)
    return isInWar({CROSS_ACT_ALLIANCE_WAR_A, CROSS_ACT_ALLIANCE_WAR_C}) ? "waicheng_cross_alliance_war.png"
                                                                         : "wangzuo_diji_huangdi.png";
  // The centre's id may be negative; its size alone finds the row.
  return centrePicture(cfgStore().row(CfgType::BUILDING, std::abs(lord->centerId)));
}

std::string ownCityPicture() {
  if (looksState().adornment.toInt() != 0) return ofSkin(looksState().adornment.toInt());
  // Before the town centre is known an empty row stands in, which gives the default picture.
  return centrePicture(buildingState().centerBuild ? buildingState().centerBuild->getDef() : Value());
}

std::string fortPicture(const mapCellData& fort) {
  const std::string icon = fort.getFortDef()["icon"].toText();
  if (isInWar({CROSS_ACT_ALLIANCE_WAR_A, CROSS_ACT_ALLIANCE_WAR_B}) && icon == "12") return "cross_wz.png";
  return fmt::format("waicheng_yaosai_shijie_{}.png", icon.empty() ? "1" : icon);
}

std::string thronePicture(const mapCellData& throne) {
  constexpr Tile centreCity{122, 75};
  if (isInWar({CROSS_ACT_ALLIANCE_WAR_B})) return "allianceWar_city10.png";
  // In these two wars only the throne at the centre tile looks different; the war tested above
  // changes every throne.
  if (isInWar({CROSS_ACT_ALLIANCE_WAR_A, CROSS_ACT_ALLIANCE_WAR_C}) && throne.crood == centreCity)
    return "allianceWar_city20.png";
  return "wz.png";
}

std::string strongholdPicture(const mapCellData& stronghold) {
  return stronghold.strongHoldNew ? "waicheng_tubiao_yaosai_jianzhao.png" : "fortImg.png";
}

std::string stationPicture(const mapCellData& station) {
  const auto lord = station.getOverLordData();
  const Value& centre = cfgStore().row(CfgType::BUILDING, lord ? std::abs(lord->centerId) : 0);
  // Without a lord row 0 is looked up. A country below 1 is raised to 1, so the name never becomes
  // "post_0.png".
  return fmt::format("post_{}.png", std::max<int64_t>(1, centre["countryId"].toInt()));
}

std::string bossAnimation(const mapCellData& cell) {
  constexpr int64_t greatDragon = 85;
  const auto boss = cell.getBossData();
  if (!boss) return "";
  const auto icon = boss->getDef()["icon"].number();
  // The icon may be missing: it then differs from the dragon's number, and the line below uses 1.
  if (icon == greatDragon) return "xinmian_nianshou_dalong";
  return fmt::format("boss_bing_{}", icon ? int64_t(*icon) : 1);
}

std::string eventAnimation(const mapCellData& cell) {
  const Value& row = cell.hasEvent() ? cell.getEventDef() : Value();
  if (!row) return "";
  switch (row["type"].toInt()) {
    case EVENT_BANDITS:
      return fmt::format("boss_bing_{}", row["landitem"].toInt());
    case EVENT_GUARDED_ITEM:
      return "bing_shijian_daoju";
    default:
      // Event types other than the two fights are drawn as a wagon, and the cell itself says which
      // of the two.
      return cell.wagon == 1 ? "boss_wagon" : "wagon";
  }
}

// The views point to string literals, so they stay valid after the call.
std::string_view tintPicture(int64_t occState) {
  switch (occState) {
    case OCC_STATE_HOSTILE:
      return "hostility.png";
    case OCC_STATE_OWN:
      return "own.png";
    case OCC_STATE_ALLIED:
      return isAway() ? "allied.png" : "allied_c.png";
    case OCC_STATE_LXM:
      return "lxm.png";
    case OCC_STATE_LX:
      return "cursor_lx.png";
    case OCC_STATE_ZS:
      return "cursor_zs.png";
    default:
      return "";
  }
}
