/*
 * Shows one item, how many the player owns and a list of ways to get more of it. The item's row
 * holds comma-separated ids in `gainType`; each id leads to a row with a description and a
 * `class`, and go() looks that `class` up in Ways when the row's button is clicked. The table of
 * ways near the top leads to shops, and some entries carry a function that gives the reason why
 * the way is closed at the moment.
 */
#include "common/ScriptScreens.h"
#include "common/Ways.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/records/activities.h"
#include "model/records/buildings.h"
#include "model/state/activities.h"
#include "model/state/alliance.h"
#include "model/text.h"

namespace {

// ---- why not

template <int64_t activity>
TextId isNotRunning() {
  return activityState().activity_buttons_show[activity] ? "" : "notTimeForIt"_text;
}
TextId hasNoAllianceShop() {
  // The alliance is checked first, so a player without one is told to join before he hears about
  // the market.
  if (!allianceState().familyUid) return "joinAllianceFirst"_text;
  return hasBuildingLevel(std::string(BUILDING_TYPE_MARKET), 1) ? "" : "buildMarketFirst"_text;
}

const Ways ways{
    {"stonewin", [] { openQuickShop(SHOP_STONE); }},
    {"boatwin", [] { openQuickShop(SHOP_BOAT); }},
    {"vipshopwin", openVipShop},
    {"citywin", [] { openScoreShop(SHOP_CITY_SKIN); }},
    {"relicactivitywin", [] { openScoreShop(SHOP_DIGORE); }, isNotRunning<57>},
    {"dailytranswin", [] { openScoreShop(SHOP_LIMIT_EXCHANGE); }, isNotRunning<58>},
    {"clanshopwin", openAllianceShop, hasNoAllianceShop},
};

/// Where an item can be had, with a way there.
class runeGetWayView final : public View {
 public:
  using View::View;
  void setData(int64_t itemId);

 private:
  void go(std::string_view kind);
};

void runeGetWayView::setData(int64_t itemId) {
  const Value& row = cfgStore().row(CfgType::ETC, itemId);
  widget<Image>("rune_icon").setPicture(itemIcon(itemId));
  setText("Text_rune_name", row["name"].toText());
  shows([this, itemId] {
    // An item that getMaterialInfo counts as 0 falls back to getItemCount.
    const int64_t runes = getMaterialInfo(itemId).nums;
    setText("Text_rune_num", me::formatThousands(runes ? runes : getItemCount(itemId)));
  });

  std::vector<Value> found;
  const std::string ids = row["gainType"].toText();
  // An id without a row is dropped and the order of `gainType` is kept: "3,9,4" without a row 9
  // lists 3 and then 4.
  for (const std::string_view id : me::splitStr(ids, ','))
    if (const Value& way = cfgStore().row(CfgType::ITEM_FROM, id)) found.push_back(way);
  TableList(*this, "Panel", "cell_bg", found,
            [this](Row& line, const Value& way) {
              line.setText("Text_get", way["desc"].toText());
              line.widget("btn_puton").setVisible(way["isShow"].toInt() == 1);
              // `kind` is put into the handler while the row is filled, because the click comes
              // later than the reference `way`.
              line.onClick("btn_puton", own([this, kind = way["class"].toText()] { go(kind); }));
            },
            {.empty = "sourceUnknown"_text});
}

void runeGetWayView::go(std::string_view kind) {
  const Way* way = Ways::find(kind);
  if (!way) return;
  // The reason is asked for at the click and not when the list is filled, so it fits the state of
  // that moment. If there is one, the window stays open.
  if (const TextId why = way->whyNot ? way->whyNot() : ""; why) return showTip(why);
  // `way` comes from Ways and not from this window, so it can still be followed after close().
  if (way->closes) close();
  way->go();
}

}  // namespace

void openWaysToGet(int64_t itemId, Owned<void()> onClosed) {
  winMgr::openOnce<runeGetWayView>([&](runeGetWayView& window) {
    window.setData(itemId);
    // Both widgets that shut the window also call `onClosed`; leaving by one of the ways in go()
    // doesn't.
    for (const char* name : {"close", "fixLayout"})
      window.onClick(name, [&window, onClosed] {
        window.close();
        onClosed();
      });
  });
}

static const ScriptScreens wayScreens{{"ways", [] { openWaysToGet(80); }}};
