/*
 * Builds picture names from a prefix, an id or a row's field, and the ending; whether such a
 * picture exists is not checked. Quality frames come from a fixed list instead. Era and level are
 * read from the player's town centre, and the era in turn picks among the looks that a row offers.
 */
#include "rules/icons.h"

#include <fmt/format.h>

#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "tables/goods.h"

static std::string picture(std::string_view prefix, const Value& id) {
  return fmt::format("{}{}.png", prefix, id.toText());
}

std::string refitSkillIcon(const Value& id) {
  // A skill without an icon gets item_9898.png.
  return picture("item_", cfgStore().row(CfgType::SHIP_REFIX_SKILL, id)["icon"].toText("9898"));
}
std::string techIcon(const Value& id) { return picture("icon_tech_", id); }
std::string heroFullIcon(const Value& id) { return picture("shengjiang_quansheng_", id); }
std::string heroHeadIcon(const Value& id) { return picture("shengjiang_tou_", id); }
std::string heroSkillIcon(const Value& id) { return picture("shenjiang_jineng_", id); }
std::string achievementIcon(const Value& id) { return picture("chengjiu_", id); }
std::string relicCardIcon(const Value& id) { return picture("relicCard_", id); }
std::string warshipLineIcon(const Value& id) { return picture("zhanjian_hang_tu_", id); }
std::string warshipPicture(const Value& id) { return picture("zhanjian_tupian_zhanjian_", id); }

std::string_view resourceIconById(int64_t itemId) {
  const Resource* resource = findResource(itemId);
  return resource ? resource->picture : "";
}

std::string cfgRowIcon(const Value& row) { return picture("", row["icon"]); }
std::string resIconByType(const Value& row) { return picture("icon_res_", row["type"]); }
std::string randEventIcon(const Value& row) { return picture("revent_", row["type"]); }

std::string getEraIcon(const Value& row) {
  const std::string icon = row["icon"].toText();
  // One look for each era, from 0 on: of "a;b;c", era 1 takes b.png, while era 3 finds none and
  // takes 2032.png. A single name serves every era. The pieces are used while `icon` is still
  // alive.
  const auto icons = me::splitStr(icon, ';');
  if (icons.size() < 2) return picture("", icon);
  // A negative era turns into a huge index here and so takes the fallback too.
  const auto era = size_t(getEra());
  return picture("", era < icons.size() ? icons[era] : "2032");
}
// Prefixed to the finished name, so both sizes follow the same choice: b.png becomes sicon_b.png.
std::string getEraSmallIcon(const Value& row) { return "sicon_" + getEraIcon(row); }

std::string_view qualityFrame(int64_t quality) {
  constexpr std::string_view frames[] = {"beibao_kuang_hui.png",   "beibao_kuang_lv.png",
                                         "beibao_kuang_lan.png",   "beibao_kuang_zi.png",
                                         "beibao_kuang_cheng.png", "beibao_kuang_hong.png"};
  // Quality 1 stands at index 0; the check keeps 0 and 7 from reading outside the list.
  return quality >= 1 && quality <= 6 ? frames[quality - 1] : "";
}
std::string_view getItemQualityFrame(int64_t itemId) {
  const std::string_view frame = qualityFrame(cfgStore().row(CfgType::ETC, itemId)["quality"].toInt());
  // Also covers a known item whose quality lies outside 1 to 6.
  return frame.empty() ? qualityFrame(1) : frame;
}

static int64_t ofTownCentre(std::string_view key) {
  // Era and level both read 0 while there is no town centre.
  return buildingState().centerBuild ? buildingState().centerBuild->getDef()[key].toInt() : 0;
}
int64_t getEra() { return ofTownCentre("era"); }
std::string eraName(int64_t era) {
  constexpr TextId names[] = {"tribalAge"_text, "feudalAge"_text, "castleAge"_text, "imperialAge"_text,
                              "goldenAge"_text};
  // Clamped to the list: -1 reads as the first name, 7 as the last.
  return names[std::clamp<int64_t>(era, 0, std::size(names) - 1)];
}
int64_t getCenterLevel() { return ofTownCentre("level"); }
std::string getLvPrefix() { return "levelLabel"_text; }
