/*
 * Builds the panel that tells what lies on a map tile. makeTileInfo() creates the view and calls
 * fill() once, which looks at the cell's type and lets the fill methods append lines for owner,
 * fort, land, boss or event. Every line goes through add(), which also fits the panel's height, so
 * the order of calls is the order on screen. Bosses and events show a header above the lines as
 * well. Lines with a time remove themselves when it runs out.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Image.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/records/map.h"
#include "model/records/tasks.h"
#include "model/state/heroes.h"
#include "model/state/runes.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "rules/icons.h"
#include "rules/march/MarchPlan.h"
#include "rules/relicBooks.h"
#include "tables/formulas.h"
#include "world/actions/tilePanels.h"

namespace {

constexpr double width = 310;
// Each is a colour and a text size. Dim is for gains that exist but do not reach the player.
constexpr colorPreset plain{"dbc794", 20}, dim{"a0a0a0", 20}, heading{"fedb63", 20};

/// Pictures of lines, "icon_mapopt_6.png"; the tables name them too.
enum LineIcon : int64_t { lordIcon = 6, allianceIcon, guardIcon, masterIcon = 18 };

class tileInfo final : public View {
 public:
  using View::View;
  void fill(Tile tile);
  // Counts lines only; a visible header does not make the panel count as filled.
  bool isEmpty() const { return lines_.children().empty(); }

 private:
  // ---- lines
  void add(std::unique_ptr<Node> line) {
    lines_.add(std::move(line));
    fit();
  }
  void text(const std::string& markup) {
    if (!markup.empty()) add(std::make_unique<richTextLabel>(markup, width));
  }
  // The number becomes part of the picture's name, so guardIcon, which is 8, shows
  // icon_mapopt_8.png.
  void line(int64_t icon, std::string_view said, colorPreset look = plain) {
    text(Markup().picture(fmt::format("icon_mapopt_{}.png", icon)).text(" ").text(said, look));
  }
  /// "1:Food:+60|2:Wood:+60": a picture and two texts each.
  void table(const Value& list, colorPreset look = plain);
  void countdown(std::string_view icon, const std::string& what, Deadline until);
  void rewards(const Value& pairs) {
    // No rewards means no row at all, so that no empty strip takes up height.
    if (pairs.size() == 0) return;
    auto row = cloneOf("Panel_Reward");
    RewardRow(viewOn<View>(*row), "items", {.scale = 0.4}).show(pairs);
    add(std::move(row));
  }
  void fit() {
    const double above = event_.visible() ? 80 : 0;
    lines_.setPins({.edges = Pins::left | Pins::top, .at = {.left = 15, .top = 12 + above}});
    node().setSize({node().size().width, lines_.size().height + 24 + above});
  }

  // ---- kinds of places
  void fillOwner(const overLordData& owner);
  void fillFort(const mapCellData& cell);
  void fillLand(Tile tile);
  void fillBoss(const bossData& boss);
  void fillEvent(const mapCellData& cell);
  void fillBuffs(const mapCellData& cell);
  void showHeader(const std::string& name, const std::string& icon, Deadline until);

  Node& lines_ = widget("lines");
  Node& event_ = widget("event");
};

void tileInfo::table(const Value& list, colorPreset look) {
  for (const std::string_view entry : me::splitStr(list.text(), '|')) {
    const auto parts = me::splitStr(entry, ':');
    // An entry needs a picture number and one text; parts after the third are ignored.
    if (parts.size() < 2) continue;
    std::string said(parts[1]);
    // A space is put before the third part unless it starts with a slash: "1:Food:+60" reads "Food
    // +60", while "1:Food:/60" reads "Food/60".
    if (parts.size() > 2) said += (parts[2].starts_with('/') ? "" : " ") + std::string(parts[2]);
    line(Value(parts[0]).toInt(), said, look);
  }
}

/// The line goes with the time.
void tileInfo::countdown(std::string_view icon, const std::string& what, Deadline until) {
  // A time already past gives no line, so callers can pass any deadline without checking it.
  if (until.left() <= 0) return;
  auto row = cloneOf("mapOptInfoItem");
  View& view = viewOn<View>(*row);
  view.widget("icon").setVisible(!icon.empty());
  if (!icon.empty()) view.widget<Image>("icon").setPicture(icon);
  view.setText("Text_info", what);
  // This moves the pointer, not the node, so view still refers to the row, which now belongs to
  // lines_.
  add(std::move(row));
  // At the end the row closes and the panel is fitted again; without that the gap would stay, as
  // otherwise only add() fits.
  countDown(view.widget<Text>("Text_time"), until, {.onEnd = own([this, &view] {
                                                      view.close();
                                                      fit();
                                                    })});
}

void tileInfo::fillOwner(const overLordData& owner) {
  const Value& centre = cfgStore().row(CfgType::BUILDING, owner.centerId);
  // Without a camp and a family name both parts are empty, and the text for no alliance takes
  // their place.
  std::string alliance = owner.camp + owner.familyName;
  if (alliance.empty()) alliance = "noAlliance"_text;
  line(lordIcon, owner.name, heading);
  line(allianceIcon, alliance);
  // A centre that the building table does not know leaves this line out. The era picks the
  // picture, so era 3 gives icon_mapopt_9_3.png.
  if (centre)
    text(Markup()
             .picture(fmt::format("icon_mapopt_9_{}.png", centre["era"].toInt()), {24, 24})
             .text(" ")
             .text(fmt::format("{} {}{}", eraName(centre["era"].toInt()), getLvPrefix(),
                               centre["level"].toInt()),
                   plain));
}

void tileInfo::fillFort(const mapCellData& cell) {
  const auto fort = cell.getFortData();
  // Covers both a missing fort record and a fort without an alliance; only the second goes on to
  // the gains and guards.
  if (!fort || !fort->famdata) line(allianceIcon, "heldByNoAlliance"_text);
  if (!fort) return;
  const auto& family = fort->famdata;
  const bool isAway = journey().isAway(), isOurs = family && family->mine == 1;
  if (family) line(allianceIcon, family->camp + family->name, heading);
  // The colour depends on ownership alone, while the heading below has a wording of its own for a
  // journey.
  const colorPreset look = isOurs ? plain : dim;
  text(Markup().text(formatText(isAway   ? "gainsIt"_text
                                : isOurs ? "yourAllianceGains"_text
                                         : "whoeverHoldsItGains"_text),
                     heading));
  table(fort->getDef()["desc"], look);

  const bool isInReach = isOurs && isHelpedFrom(fort->getFortPoint(), user().majorCityCrood);
  // The hero in the fort counts first; with heroId 0 the gains of heroDefId are shown instead.
  const Value& grants =
      cfgStore().row(CfgType::HERO, fort->heroId ? fort->heroId : fort->heroDefId)["landClassdesc"];
  // What the hero grants to cities is left out on a journey. It is in full colour only if the fort
  // is the player's alliance's and his city lies within its reach; owning it is not enough.
  if (grants && !isAway) {
    text(Markup().text(formatText(isInReach ? "itsHeroHelpsYourCity"_text : "heroHelpsNearbyCities"_text),
                       heading));
    table(grants, isInReach ? plain : dim);
  }

  // Only in these two states does the present number differ from the full one. With npc at 300 and
  // srcNpc at 500 the line says 300 of 500, and in any other state 500 of 500.
  const bool isWeakened = fort->oType == FORT_AT_PEACE || fort->oType == FORT_ATTACKED;
  const std::string now = (isWeakened ? fort->npc : fort->srcNpc).toText(), most = fort->srcNpc.toText();
  // An empty text or a lone dash in the data stands for no guards, and the line is dropped.
  if (!most.empty() && most != "-") line(guardIcon, formatText("guardsOfMost"_text, now, most));
  // All three states count down to the same dtime; only the words and the picture differ. Other
  // states have no line.
  switch (fort->oType) {
    case FORT_AT_PEACE:
      return countdown("waicheng_tubiao_mianzhan.png", "atPeace"_text, fort->dtime);
    case FORT_ATTACKED:
      return countdown("", "underAttack"_text, fort->dtime);
    case FORT_REPAIRED:
      return countdown("icon_mapopt_5.png", "repairs"_text, fort->dtime);
  }
}

void tileInfo::fillLand(Tile tile) {
  const Value& land = getMapEventAt(tile);
  text(Markup().text(fmt::format("{}{} {}", getLvPrefix(), land["landlv"].toInt(), land["name"].toText()),
                     heading));
  table(land["extdesc"]);
  // The finds are told only for land that names a tool, and only once taskState() lists
  // BTN_ID_ARCH.
  if (land["toolId"].toInt() > 0 && taskState().newBtnIDs.contains(BTN_ID_ARCH)) {
    text(Markup().text("canBeFoundHere"_text, heading));
    rewards(parsePairs(land["kaoguItems"].text()));
    const colorPreset missing{"ff6a5a", 17};
    text(Markup()
             .picture(itemIcon(land["toolId"].toInt()), {24, 24})
             .text(" ")
             .text(formatText("bestToolIs"_text, cfgStore().row(CfgType::ETC, land["toolId"])["name"]),
                   isToolQualityMet(land["toolId"].toInt()) ? plain : missing));
  }
  line(guardIcon,
       formatText("strengthOfGuards"_text, me::formatThousands(strengthOf(parsePairs(land["npc"].text())))));
}

/// What heroes do for the city.
void tileInfo::fillBuffs(const mapCellData& cell) {
  // On the player's own places the buffs come from his hero state, elsewhere from the cell. Those
  // that have run out are dropped by countdown().
  const auto& buffs = cell.ownerId == user().uid ? heroState().heroBuffList : cell.buffs;
  for (const auto& buff : buffs) {
    const Value& skill = cfgStore().row(CfgType::HERO_SKILL, buff->id);
    countdown(heroSkillIcon(skill["skillicon"]), skill["skillname"].toText(), buff->tm);
  }
}

// ---------------------------------------------------------------- monsters and events

void tileInfo::showHeader(const std::string& name, const std::string& icon, Deadline until) {
  // The room for the header is made by fit(), which runs with the next line added, so lines have
  // to follow this call.
  event_.setVisible(true);
  widget<Image>("Image_EventIcon").setPicture(icon);
  setText("Text_EventName", name);
  countDown(widget<Text>("Text_Time"), until);
}

/// Many monsters share a picture.
std::string bossIcon(int64_t number) {
  // The narrow range has to be tested first, or 81 to 86 would fall under 51 and above. So 84
  // keeps its own picture, 60 and 90 share 97, 40 takes 98, 10 takes 99, and 7 keeps its own.
  const int64_t shown = number >= 81 && number <= 86 ? number
                        : number >= 51               ? 97
                        : number >= 31               ? 98
                        : number >= 8                ? 99
                                                     : number;
  return fmt::format("boss_{}.png", shown);
}

void tileInfo::fillBoss(const bossData& boss) {
  const Value& def = boss.getDef();
  showHeader(def["name"].toText(), bossIcon(def["icon"].toInt()), boss.bossTime);
  text(Markup().text(def["desc"].toText(), plain));
  if (boss.bossType == BOSS_OF_RUNES) {
    // The same comparison by which attackBossAt() refuses, told here in advance: a boss of level 6
    // warns a player at rune level 5, one of level 5 does not.
    if (const int64_t level = runeState().Rune_Create_info_level; def["level"].toInt() > level)
      text(Markup().text(formatText("runeLevelTooLow"_text, level), {"ff6a5a", 17}));
    text(Markup().text(formatText(boss.fk ? "firstVictory"_text : "mayBring"_text), heading));
    // The heading above and the column here both hang on fk and must be changed together.
    rewards(parsePairs(def[boss.fk ? "extReward" : "rewardShow"].text()));
  } else if (!boss.bossUn.empty()) {
    line(lordIcon, formatText("calledBy"_text, boss.bossUn));
  }
}

void tileInfo::fillEvent(const mapCellData& cell) {
  // From this type on the whole reward is shown; exactly this type also has a line about its
  // guards.
  constexpr int64_t guarded = 5;
  const Value& def = cell.getEventDef();
  showHeader(fmt::format("{}{} {}", getLvPrefix(), getMapEventAt(cell.crood)["landlv"].toInt(),
                         def["name"].toText()),
             randEventIcon(def), cell.etime);
  if (const auto owner = cell.getOverLordData())
    line(lordIcon, formatText("allianceAndName"_text,
                              owner->shorName.empty() ? "noAlliance"_text : owner->shorName, owner->name));
  text(Markup().text(def["desc"].toText(), plain));

  const Value reward = parsePairs(def["reward"].text());
  // Once troops hold the place, their progress takes the place of the reward.
  if (const auto march = cell.getEventTroop()) {
    line(lordIcon, formatText("heldByWhom"_text, march->name));
    // The speed is per second, so 0.5 is shown as 1800 an hour.
    line(5, formatText("gathersAnHour"_text, me::formatThousands(march->cSpeed * 3600)));
    auto row = cloneOf("mapOptInfoItem");
    View& view = viewOn<View>(*row);
    view.widget<Image>("icon").setPicture("icon_mapopt_4.png");
    view.setText("Text_info", "leftLabel"_text);
    // The closure holds the march itself, so the count goes on from that record. The rest is kept
    // from going below 0 and rounded down: 12.7 shows as 12.
    const auto show = [&view, march] {
      view.setText("Text_time", me::formatThousands(std::floor(std::max(march->getLeftData(), 0.0))));
    };
    // Fills the text once at the start, before the first tick.
    show();
    view.every(0.1, [show](double, bool) { show(); });
    add(std::move(row));
  } else if (def["type"].toInt() >= guarded) {
    rewards(reward);
  } else if (cell.data && reward.size()) {
    // Takes the kind from the first reward and the amount from the cell: with a first pair of 7
    // and 1000 and 400 in the cell, the row shows 400 of item 7. Further pairs are not shown.
    rewards(Value::list({Value::list({reward[0][0], cell.data})}));  // what is left of it
  }
  if (def["type"].toInt() == guarded)
    line(guardIcon,
         formatText("strengthOfGuards"_text, me::formatThousands(strengthOf(parsePairs(def["npc"].text())))));
}

// ---------------------------------------------------------------- any tile

void tileInfo::fill(Tile tile) {
  const auto cell = getCellData(tile);
  // A tile without cell data is plain land from the tables, with no owner, peace or contact button
  // to tell of.
  if (!cell) return fillLand(tile);
  const bool isAway = journey().isAway();
  const auto owner = cell->getOverLordData();
  // On a journey the owner's record can be missing while the cell still names the master, so the
  // cell's own fields are used then.
  if (isAway && !owner && !cell->cityMasterName.empty())
    line(masterIcon, formatText("captiveOf"_text, cell->masterCamp + cell->cityMasterName));
  else if (owner && owner->hasCityMaster())
    line(masterIcon, formatText("captiveOf"_text, owner->masterCamp + owner->cityMasterName));
  // A type without a case adds no lines here, which can leave the panel empty.
  switch (cell->pointType) {
    case POINT_CITY:
    case POINT_CITY_PART:
    case POINT_STRONGHOLD:
      if (owner) fillOwner(*owner);
      fillBuffs(*cell);
      break;
    case POINT_STATION:
      if (owner) fillOwner(*owner);
      break;
    case POINT_FORT:
    case POINT_FORT_PART:
      fillFort(*cell);
      break;
    case POINT_LAND:
      // A boss goes before an event, and neither the owner nor the land is told beside it.
      if (const auto boss = cell->getBossData()) {
        fillBoss(*boss);
      } else if (cell->hasEvent()) {
        fillEvent(*cell);
        if (!owner) fillLand(tile);  // it has to be taken first
      } else {
        if (owner) fillOwner(*owner);
        fillLand(tile);
      }
      break;
  }
  // The end of the peace is shown only on the player's own places.
  if (cell->isWarFree() && cell->getOccState() == OCC_STATE_OWN)
    countdown("waicheng_tubiao_mianzhan.png", "atPeace"_text, cell->gtime);

  // The button to write is for other players only: not for the player himself, not for owners with
  // a uid of 0 or less, and not on a journey.
  if (!owner || owner->uid == user().uid || owner->uid <= 0 || isAway) return;
  widget("contactBtn").setVisible(true);
  // The name is copied, so a later click does not need the owner's record.
  onClick("contactBtn", [name = owner->name] { writeMailTo(name); });
}

}  // namespace

std::unique_ptr<Node> makeTileInfo(Tile tile) {
  auto info = makeView<tileInfo>();
  info->fill(tile);
  // Null tells the caller that there is nothing to show for this tile; otherwise the node passes
  // to the caller.
  return info->isEmpty() ? nullptr : info.release();
}
