/*
 * Shows what the next level of a technology requires, costs and brings, and sends the order to
 * study it. setTech registers refresh, which picks row_, fills both lists and enables the two
 * buttons by what they report; price and study then work with that same row. describeNextLevel and
 * neededForStudy need nothing but a config row, and the former fills the alliance's window as
 * well.
 */
#include <fmt/format.h>

#include "city/city.h"
#include "common/blocks/RequirementList.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/economy.h"
#include "model/itemQueries.h"
#include "model/records/buildings.h"
#include "model/state/techs.h"
#include "model/techMgr.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "troops/research/windows.h"
#include "troops/troops.h"

namespace {

/// What the next level of a technology takes and brings, and the orders to study it: with time, or at once
/// for gems.
class techDetailView final : public View {
 public:
  using View::View;

  void setTech(int64_t techid) {
    techid_ = techid;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  int64_t price() const;
  void study(const Value& level, bool atOnce);

  int64_t techid_ = 0;
  // Set by refresh; at the highest level it is the row of that level itself.
  Value row_;  // of the level to be studied
  RequirementList needs_{*this, "ListView_Left"}, costs_{*this, "ListView_Right"};
};

void techDetailView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_study", [this] { study(row_["level"], false); });
  // What the player agrees to is this level, even if another one follows while he thinks.
  onClick("Button_now",
          [this] { spendGems(price(), own([this, level = row_["level"]] { study(level, true); })); });
}

void techDetailView::refresh() {
  const int64_t level = techMgr::getTechLevel(techid_), highest = techMgr::getMaxTechLevel(techid_);
  // Level 4 of 10 shows level 5, and 10 of 10 stays at 10 instead of asking for a row beyond the
  // last.
  const int64_t shown = std::min(level + 1, highest);
  // The row also depends on the player's country.
  row_ = cfgStore().row(CfgType::TECH_UPDATE, techMgr::getTechId(techid_, shown, user().countryId));
  describeNextLevel(*this, row_, level, highest);

  const bool isHighest = level >= highest;
  for (const char* part : {"Text_NextPer", "orders"}) widget(part).setVisible(!isHighest);
  // At the highest level both lists are handed nothing, because row_ then describes a level the
  // player already has.
  const bool isPossible = needs_.show(isHighest ? std::vector<Requirement>() : neededForStudy(row_));
  const bool isPaid =
      costs_.show(isHighest ? std::vector<Requirement>() : neededResources(row_, {2, row_["id"]}));
  // Studying at once asks only for the requirements, not for the resources in stock. The slow way
  // also needs the resources, and is barred while this technology is under study.
  me::setBtnEnabled(widget("Button_now"), isPossible);
  me::setBtnEnabled(widget("Button_study"), isPossible && isPaid && !techMgr::getStudiedTech(techid_));
  setText("Text_time", me::formatTimeLeft(techMgr::getResearchTime(row_)));
  setText("Text_money", me::formatThousands(price()));
}

int64_t techDetailView::price() const {
  // Reckoned anew for the label and again at the tap, with the research time of that moment.
  return gemsFor(priceOf(row_, techMgr::getResearchTime(row_), PRICE_TECH_TIME));
}

void techDetailView::study(const Value& level, bool atOnce) {
  // The window closes without waiting for the server's answer.
  sendCommand(build::CITY_TECH_UPLEVEL(techid_, level, techState().curToftid, atOnce ? 1 : 0));
  close();
}

}  // namespace

void describeNextLevel(View& window, const Value& row, int64_t level, int64_t highest) {
  window.setText("Text_TitleName", row["name"].toText());
  window.setText("Text_Destribe", row["desc"].toText());
  window.setText("Text_Level", fmt::format("{}{}/{}", getLvPrefix(), level, highest));
  window.widget<Image>("Image_Tech_Icon").setPicture(techIcon(row["icon"]));
  // Below the highest level the row is that of the next one, so its "beforetxt" tells the present
  // effect. At the highest the row is the player's own, and "successtxt" is what already holds.
  const std::string now = row[level < highest ? "beforetxt" : "successtxt"].toText();
  window.setText("Text_CurPer", "curEffectWord"_text + " " + now);
  // Filled at the highest level too; both windows that call this hide the text there.
  window.setText("Text_NextPer", "nextEffectWord"_text + " " + row["successtxt"].toText());
}

// Lists buildings first, then technologies, then items. Buildings and items get a button that
// leads to them; technologies get none.
std::vector<Requirement> neededForStudy(const Value& row) {
  std::vector<Requirement> needs;
  // The reference returned points into the vector and holds only until the next entry is added, so
  // it must be used at once.
  const auto add = [&](const Value& needed, std::string icon, bool isMet) -> Requirement& {
    return needs.emplace_back(Requirement{
        .icon = std::move(icon),
        .text = fmt::format("{} {}{}", needed["name"].toText(), getLvPrefix(), needed["level"].toInt()),
        .isMet = isMet});
  };
  const auto inCity = [](Callback<void()> go) -> Callback<void()> {
    // The scene is checked when the button is tapped, not when the list is made.
    return [go] { user().curSceneId == SCENE_CITY ? go() : showTip("onlyInCity"_text); };
  };
  // Has a name because the ids in the loop are views, and the text they are cut from must outlive
  // the loop.
  const std::string buildings = row["buildLevel"].toText();
  for (const std::string_view id : me::splitStr(buildings, ',')) {
    const Value& building = cfgStore().row(CfgType::BUILDING, id);
    if (!building) continue;
    auto& need = add(building, getEraSmallIcon(building),
                     hasBuildingLevel(building["type"].toText(), building["level"].toInt()));
    need.button = "go"_text;
    // Takes a copy of the id, as removeAllWindows takes away the window this button belongs to
    // before the id is used.
    need.go = inCity([rowId = building["id"].toInt()] {
      winMgr::removeAllWindows();
      openUpgradeForBuildingRow(rowId);
    });
  }
  // A need whose row is not in the tables is left out rather than shown without a name.
  for (const auto& [techid, level] : techMgr::parseTechNeeds(row["needtekId"]))
    if (const Value& tech = cfgStore().row(CfgType::TECH_UPDATE, techMgr::getTechId(techid, level)))
      add(tech, techIcon(tech["icon"]), techMgr::isTechReached(techid, level));
  // Kept in a variable so that the pairs the loop refers to stay alive.
  const Value items = parsePairs(row["item"].toText());
  for (const Value& pair : items.items()) {
    const int64_t item = pair[0].toInt(), count = pair[1].toInt();
    const Value& def = cfgStore().row(CfgType::ETC, item);
    // Holding exactly the count is enough: 5 of 5 is met, 4 of 5 is not.
    needs.push_back({.icon = itemIcon(item),
                     .text = fmt::format("{} x{}", def["name"].toText(), me::formatThousands(count)),
                     .isMet = getItemCount(item) >= count,
                     .button = "getMoreOfIt"_text,
                     .go = inCity([] { openQuickShop(SHOP_HORN); })});
  }
  return needs;
}

void openTechDetail(int64_t techid) {
  winMgr::openOnce<techDetailView>([&](techDetailView& window) { window.setTech(techid); });
}
