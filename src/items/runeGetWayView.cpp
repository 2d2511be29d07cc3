/*
 * Shows a window with the places where an item can be had and leads the player there.
 * openWaysToGet opens it, and setData fills it from the item's ETC row, whose `gainType` lists ids
 * of ITEM_FROM rows. The `class` of such a row is the key into the `ways` table. When a line's
 * button is pressed, go() looks up that key, checks whether the way is open and then follows it.
 */
#include "activity/activity.h"
#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/records/activities.h"
#include "model/records/buildings.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "rune/rune.h"
#include "shell/shell.h"
#include "ship/ship.h"
#include "troops/troops.h"

namespace {

// ---- why not: the id of a text, or nothing

template <int64_t activity>
std::string_view isNotRunning() {
  // The activity is a template argument because `whyNot` is a plain function pointer and can't
  // carry an id with it.
  return user().activity_buttons_show[activity] ? "" : "tid90380";
}
std::string_view hasNoMaze() {
  constexpr int64_t maze = 90;
  const auto button = user().activity_buttons_show[maze];
  // Stricter than isNotRunning: the entry must exist and also have time left.
  return button && button->countdown.left() > 0 ? "" : "tid90380";
}
std::string_view isAway() { return journey().isAway() ? "tid90722" : ""; }
std::string_view hasNoAllianceShop() {
  // The alliance is checked first, so a player without one is told that rather than about the
  // missing market.
  if (!user().familyUid) return "tid90811";
  return hasBuildingLevel(std::string(BUILDING_TYPE_MARKET), 1) ? "" : "tid91656";
}

/// Where an item comes from, by the `class` of its ITEM_FROM row.
struct Way {
  std::string_view kind;
  void (*go)();
  std::string_view (*whyNot)() = nullptr;
  bool closes = false;  // this window leads away
};
constexpr int64_t runes = 2, events = 1, stoneShop = 10, runesOfAltar = 2, materialsOfAltar = 3;
// A `class` is compared in full and the first match wins, so each kind may stand here only once. A
// new kind in the ITEM_FROM table needs an entry here before its button does anything.
constexpr Way ways[] = {
    {"relicsearch", [] { openWorldLoading({.onArrival = [] { openTargetSearch(runes); }}); }, isAway, true},
    {"relicstore", [] { openRuneAltar(runesOfAltar); }},
    {"relicstore1", [] { client().events.post("jumpToRuneStore", runesOfAltar); }, nullptr, true},
    {"materialwin", [] { openRuneAltar(materialsOfAltar); }},
    {"stonewin", [] { openQuickShop(stoneShop); }},
    {"boatwin", [] { openQuickShop(SHOP_BOAT); }},
    {"vipshopwin", openVipShop},
    {"citywin", [] { openScoreShop(SHOP_CITY_SKIN); }},
    {"relicactivitywin", [] { openScoreShop(SHOP_DIGORE); }, isNotRunning<57>},
    {"dailytranswin", [] { openScoreShop(SHOP_LIMIT_EXCHANGE); }, isNotRunning<58>},
    {"clanshopwin", openAllianceShop, hasNoAllianceShop},
    {"giftwin", [] { openActivities(events); }},
    {"wonderwin", [] { openActivities(events, 54); }},
    {"shipshopwin", [] { openActivities(events, 18); }, isNotRunning<18>},
    {"mazeactivity", openMaze, hasNoMaze},
    {"lilian", openHeroLevels},
    {"sailwin", openSailing},
    {"xunluowin", openGuardPatrol},
    {"yuanzhenwin", openCrossBattle},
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
  const MaterialInfo material = getMaterialInfo(itemId);
  widget<Image>("rune_icon").setPicture(itemIcon(itemId));
  setText("Text_rune_name", row["name"].toText());
  // A count in the material record takes precedence; when it is zero, the items are counted
  // instead.
  setText("Text_rune_num", me::formatThousands(double(material.nums ? material.nums : getItemCount(itemId))));

  std::vector<Value> found;
  // The loop reads the ids as string views, so the text needs a name that keeps it alive
  // meanwhile. Ids without an ITEM_FROM row are left out.
  const std::string ids = row["gainType"].toText();
  for (const std::string_view id : me::splitStr(ids, ','))
    if (const Value& way = cfgStore().row(CfgType::ITEM_FROM, id)) found.push_back(way);
  TableList(*this, "Panel", "cell_bg", found,
            [this](Row& line, const Value& way) {
              line.setText("Text_get", way["desc"].toText());
              // A way with another `isShow` value still has its description, only no button.
              line.widget("btn_puton").setVisible(way["isShow"].toInt() == 1);
              line.onClick("btn_puton", own([this, kind = way["class"].toText()] { go(kind); }));
            },
            {.empty = "tid36003"});
}

void runeGetWayView::go(std::string_view kind) {
  const Way* way = std::ranges::find(ways, kind, &Way::kind);
  if (way == std::end(ways)) return;
  // An empty text means that the way is open. Otherwise the reason is shown as a tip and the
  // window stays.
  if (const std::string_view why = way->whyNot ? way->whyNot() : ""; !why.empty())
    return showTip(engine().texts.get(std::string(why)));
  // What follows uses only the entry of the static table, so neither this window nor `kind` has to
  // outlast the closing.
  if (way->closes) close();
  way->go();
}

}  // namespace

void openWaysToGet(int64_t itemId, Callback<void()> onClosed) {
  winMgr::openOnce<runeGetWayView>([&](runeGetWayView& window) {
    window.setData(itemId);
    // `onClosed` runs for these two widgets only. When go() closes the window to lead away, it is
    // not called.
    for (const char* name : {"close", "fixLayout"})
      window.onClick(name, [&window, onClosed] {
        window.close();
        onClosed();
      });
  });
}
