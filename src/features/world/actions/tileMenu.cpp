/*
 * Builds the menu that opens around a tile of the world map. openTileMenu closes an earlier menu,
 * moves the map if the tile lies too far from the centre and adds a mapOptMenuLayer, whose show()
 * stores the tile and hands refresh() to shows(). refresh() fills the title, the buttons, the list
 * of stationed armies and the side panel. A tapped button goes to chooseTileOption, whose answer
 * decides whether the menu closes. Placing and filling both read tile_, so it has to be set before
 * either.
 */
#include "world/actions/tileMenu.h"

#include <fmt/format.h>

#include "common/Shown.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/records/kingdom.h"
#include "model/records/soldiers.h"
#include "model/state/alliance.h"
#include "model/state/heroes.h"
#include "model/state/items.h"
#include "model/state/kingdom.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "tables/goods.h"
#include "world/actions/actions.h"
#include "world/actions/tileActions.h"
#include "world/actions/tilePanels.h"
#include "world/scene/WorldMapView.h"

namespace {

using enum TileOption;

// The name is also the key by which showCaption finds the button's node again, so options that
// stand in one menu need different names. explore and dig share one and therefore have to stay
// apart.
struct Look {
  TileOption option;
  std::string_view name, icon;
  TextId caption;
};
// lookOf dereferences what it finds, so an option that tileButtons can return needs a row here.
// The order of the rows has no effect; whether a button goes below depends on the order of
// TileOption.
constexpr Look looks[] = {
    {home, "Button_Lord", "tile_home.png", "enter"_text},
    {attack, "Button_Battle", "tile_attack.png", attackCaption},
    {attackFort, "Button_Battle_Fort", "tile_attack.png", conquerCaption},
    {rally, "Button_ArchBattle", "tile_rally.png", "rally"_text},
    {spy, "Button_Spy", "tile_spy.png", "scout"_text},
    {plunder, "Button_Plunder", "tile_plunder.png", "plunder"_text},
    {explore, "Button_Eexplore", "troop_state_24.png", exploreCaption},
    {dig, "Button_Eexplore", "troop_state_11.png", archCaption},
    {station, "Button_Station", "tile_station.png", "station"_text},
    {reinforce, "Button_ArchDef", "tile_reinforce.png", "reinforceIt"_text},
    {ownHelp, "Button_ArchInfo", "tile_people.png", "myTroops"_text},
    {exile, "Button_Exile", "tile_exile.png", "exile"_text},
    {ownLand, "Button_Fort", "tile_hold.png", "buildOnLand"_text},
    {summon, "Button_zhaohuan", "tile_summon.png", "callCaravan"_text},
    {attackBoss, "Button_AttBoss", "tile_boss.png", "attack"_text},
    {attackElite, "Button_Medal", "tile_boss.png", "attack"_text},
    {useFestivalItem, "Button_BossMark", "tile_festival.png", "firecracker"_text},
    {invasion, "Button_detail", "tile_info.png", "invasionDetails"_text},
    {holdInfo, "Button_hold_Info", "tile_info.png", "stronghold"_text},
    {mobilize, "Button_mobilize", "tile_in.png", "sendTroops"_text},
    {recall, "Button_recall", "tile_out.png", "callBackTroops"_text},
    {general, "Button_Fort_General", "tile_general.png", "hero"_text},
    {trial, "Button_open_fort_exper", "tile_trial.png", "trial"_text},
    {clearTrial, "Button_open_once", "tile_again.png", "tryTrialAgain"_text},
    {treat, "Button_Treat", "tile_treat.png", "healFor"_text},
    {fastTreat, "Button_FastTreat", "tile_hurry.png", ""},
    {occupyThrone, "Button_occupy", "tile_throne.png", "occupy"_text},
    {rallyThrone, "Button_arch_throne", "tile_rally.png", "rally"_text},
    {strategy, "Button_strategy", "tile_strategy.png", "strategies"_text},
    {throneRecords, "Button_Throne_event", "tile_records.png", "records"_text},
    {kingdom, "Button_throne", "tile_kingdom.png", "kingdom"_text},
    {leaveCross, "Button_Cross_out", "tile_out.png", "leave"_text},
    {share, "Button_Share", "tile_share.png", "share"_text},
    {mark, "Button_Sign", "tile_mark.png", "mark"_text},
    {unmark, "Button_SignCancel", "tile_unmark.png", "unmark"_text},
    {kingMark, "Button_Sign_King", "tile_king_mark.png", "landmark"_text},
    {giveUp, "Button_GiveUp", "tile_give_up.png", "giveUp"_text},
    {keep, "Button_GiveUpCancel", "tile_keep.png", "keep"_text},
    {giveUpFort, "Button_GiveUp_Fortress", "tile_give_up.png", "giveUp"_text},
    {keepFort, "Button_GiveUpCancel_Fortress", "tile_keep.png", "keep"_text},
};

using March = std::shared_ptr<const worldTroopData>;

/// Who leads an army that stays somewhere.
class troopOwner final : public View {
 public:
  using View::View;
  void setData(const worldTroopData& march) {
    closeOn({"fixLayout", "close"});
    setText("Text_name", march.name);
    // A row is hidden when its fact is unknown: no power, an empty alliance name or a degree of 0
    // or less. The text is set either way.
    const auto show = [this](const char* row, const char* text, bool isKnown, const std::string& said) {
      widget(row).setVisible(isKnown);
      setText(text, said);
    };
    show("row_fight", "fightNum", march.power > 0, me::formatThousands(march.power));
    show("Text_union", "Text_union", !march.familyName.empty(),
         formatText("allianceIs"_text, march.familyName));
    show("Text_dep", "Text_dep", march.degree > 0, formatText("rankIs"_text, me::degreeName(march.degree)));
    widget("Button_mail").setVisible(!journey().isAway());
    // The name is copied into the handler, because march is a reference that need not outlive
    // setData.
    onClick("Button_mail", [this, name = march.name] {
      close();
      writeMailTo(name);
    });
  }
};

class mapOptMenuLayer final : public View {
 public:
  using View::View;
  void show(Tile tile);
  Tile tile() const { return tile_; }

 private:
  void init() override;
  void place();
  void refresh();
  void showTitle(bool usable);
  void showSide(std::unique_ptr<Node> panel);
  void showButtons();
  void addButton(const Look& look);
  void showCaption(const TileButton& button);
  void showStationed();

  Tile tile_;
  // refresh() compares it by pointer: another object counts as new data, even if its content is
  // the same.
  std::shared_ptr<const mapCellData> cell_;  // as the side panel tells of it
  std::vector<TileButton> buttons_;
  Node &middle_ = widget("fixLayout"), &options_ = widget("optMenus"), &marks_ = widget("Node_marks"),
       &side_ = widget("side");
  TableList<March> stationed_{
      *this,
      "stationList",
      "stationCell",
      [](Row& row, const March& march) {
        auto& name = row.widget<Text>("stationText");
        name.setText(march->shorName.empty() ? march->name
                                             : fmt::format("({}){}", march->shorName, march->name));
        // The sign of occ picks the color: 0 gives blue, a negative number red and a positive one
        // the default.
        name.setColor(march->occ == 0  ? Color{0x53, 0xb9, 0xdf}
                      : march->occ < 0 ? Color{0xd8, 0x5f, 0x5f}
                                       : Color{});
        // -1 means that there is no tag to show.
        row.widget("queueMark").setVisible(march->queueTag != -1);
        row.setText("queuetag", std::to_string(march->queueTag));
      },
      {.tap = [this](Row&, const March& march) {
        // The army of another player opens a view of its leader and leaves the menu open. For the
        // player's own, the server is asked about the army and the menu closes.
        if (march->uid != user().uid)
          return void(winMgr::openOnce<troopOwner>([&](troopOwner& owner) { owner.setData(*march); }));
        sendCommand(build::WORLD_ARMY_INFO(march->m_TroopId));
        close();
      }}};
};

void mapOptMenuLayer::init() {
  // With an interval of 0 the place is worked out again and again, so the options stay on the tile
  // while the map moves, as it does during the travel that bringIntoView starts.
  every(0, [this](double, bool) { place(); });
}

void mapOptMenuLayer::place() {
  const MapGround& ground = worldMap()->ground();
  // The point goes from the ground to the screen and from there into the coordinates of this view,
  // since the map and the menu have different ones.
  middle_.setPosition(node().fromScreen(ground.layer(MapLayer::labels).toScreen(ground.pointOf(tile_))));
}

void mapOptMenuLayer::show(Tile tile) {
  tile_ = tile;
  place();
  shows([this] { refresh(); });
}

void mapOptMenuLayer::refresh() {
  const TileFacts facts = tileFacts(tile_);
  const bool isThrone = facts.point == POINT_THRONE || facts.point == POINT_THRONE_PART;
  showTitle(facts.usable);
  // On a throne tile the name is shown only on the cross server.
  widget("cellName").setVisible(!isThrone || facts.cross);
  showButtons();
  showStationed();

  // The server may tell of the tile only now, or anew.
  const auto told = std::exchange(cell_, getCellData(tile_));
  // cell_ already holds the new data here, so the next call compares with the latest. The first
  // filling always goes on to build the panel; a refill with the same object stops and keeps the
  // one that stands there.
  if (Shown::isRefilling() && told == cell_) return;
  // The first case that fits wins: the throne, then a fort with a trial whose rank list has an id,
  // then a usable tile that is no lordPoint.
  if (isThrone) {
    showSide(facts.cross ? makeCrossScores() : makeThroneInfo());
  } else if (facts.trial != TileFacts::noTrial && heroState().fortheroRankList->id) {
    showSide(makeFortTrial(own([this] {
      // The command takes the origin of the fort, while tile_ may be another of its tiles.
      const Tile fort = originOf(tile_);
      sendCommand(build::WORLD_FORT_HERO_RANK(fort.x, fort.y));
    })));
  } else if (facts.usable && !facts.lordPoint) {
    showSide(makeTileInfo(tile_));
  }
}

void mapOptMenuLayer::showTitle(bool usable) {
  // For an unusable tile the name is replaced, the level and the defence are emptied and the bar
  // is hidden. The banner and the coordinates don't depend on that.
  const TileTitle title = tileTitle(tile_);
  widget("banner").setVisible(!title.banner.empty());
  if (!title.banner.empty()) widget<Image>("banner").setPicture(title.banner);
  setText("Text_Name", usable ? title.name : "nobodyCanSettleHere"_text);
  setText("Text_Level", usable ? title.level : "");
  widget("LoadingBar_Hp").setVisible(usable);
  widget<Bar>("LoadingBar_Hp").setFraction(title.defence);
  setText("Text_Hp", usable ? title.defenceText : "");
  setText("Text_LordCrood", fmt::format("({},{})", tile_.x, tile_.y));
}

void mapOptMenuLayer::showSide(std::unique_ptr<Node> panel) {
  // The old panel goes before the check, so a null panel leaves the side empty.
  side_.removeChildren();
  if (!panel) return;
  panel->setWindow(false);
  side_.add(std::move(panel)).setPosition({});
}

// ---------------------------------------------------------------- buttons

const Look& lookOf(const TileButton& button) {
  return *std::ranges::find(looks, button.option, &Look::option);
}

/// While they are the same, the player can tap them.
void mapOptMenuLayer::showButtons() {
  // Only the options and their order are compared. If attack and spy stay but spy becomes
  // disabled, the nodes are kept and showCaption updates them; if spy goes, both containers are
  // emptied and filled anew.
  const auto before = std::exchange(buttons_, tileButtons(markedTileFacts(tile_)));
  if (!std::ranges::equal(before, buttons_, {}, &TileButton::option, &TileButton::option)) {
    options_.removeChildren();
    marks_.removeChildren();
    for (const TileButton& button : buttons_) addButton(lookOf(button));
  }
  for (const TileButton& button : buttons_) showCaption(button);
}

void mapOptMenuLayer::addButton(const Look& look) {
  // This relies on the order of TileOption: share and whatever follows it go to marks_ and are
  // cloned from another template. A new option has to be declared on the right side of share.
  const bool isBelow = look.option >= share;
  Node& made = (isBelow ? marks_ : options_).add(cloneOf(isBelow ? "markOption" : "option"));
  made.setName(std::string(look.name));
  widgetBelow<Image>(made, "icon").setPicture(look.icon);
  made.onClick(own([this, &made, option = look.option] {
    // Half a second without clicks keeps a double tap from choosing the option twice.
    made.lockClicks(0.5);
    if (chooseTileOption(option, tile_)) close();
  }));
}

/// Some say how much there is.
void mapOptMenuLayer::showCaption(const TileButton& button) {
  const Look& look = lookOf(button);
  const TileOption option = look.option;
  auto& caption = widgetBelow<Text>(widget(look.name), "caption");
  // A caption that comes with the button goes before the one in looks. It has to be set before
  // count runs, which adds to the text already there: "X" and 3 give "X (3)".
  caption.setText(formatText(button.caption.empty() ? look.caption : button.caption));
  me::setBtnEnabled(widget(look.name), button.enabled);
  const auto count = [&caption](int64_t number) {
    caption.setText(fmt::format("{} ({})", caption.text(), number));
  };
  if (option == summon) count(itemState().zhaohuanItemNums);
  if (option == useFestivalItem) count(getItemCount(ITEM_FIRECRACKER));
  if (option == treat) {
    // Three kinds of wounded make one number: 100, 20 and 3 give 123.
    const Value& wounded = soldierState().wounded_soldier;
    caption.setText(
        formatText("healFor"_text, me::formatThousands(wounded["ab"].toNumber() + wounded["cab"].toNumber() +
                                                       wounded["capture"].toNumber())));
  }
  // The first of the three lists that isn't empty provides the time, taken from its first job. If
  // all are empty, the caption stays as set above.
  if (option == fastTreat)
    for (const auto* jobs : {&soldierState().revertingSoldiers_c, &soldierState().revertingSoldiers_f,
                             &soldierState().revertingSoldiers})
      if (!jobs->empty()) return countDown(caption, jobs->begin()->second->countdown);
  // The alliance that holds the throne is recognised by its name. Checking familyUid as well keeps
  // two empty names from counting as a match when the player has no alliance.
  const auto& throne = kingdomState().throne_create;
  if (option == occupyThrone && !journey().isAway() && throne && allianceState().familyUid > 0 &&
      throne->FamilyName == allianceState().familyName)
    caption.setText("reinforceIt"_text);
}

void mapOptMenuLayer::showStationed() {
  // An army belongs to its throneTarget if it has one, otherwise to its m_OriPoint. Either is
  // compared with the origin, so the tapped tile itself need not be the one the army names.
  const Tile target = originOf(tile_);
  std::vector<March> marches;
  for (const auto& [id, march] : worldMapData().troopData)
    if ((march->m_Status == TROOP_STATE_STATIONED || march->m_Status == TROOP_STATE_THRONE_STATIONED) &&
        march->throneTarget.value_or(march->m_OriPoint) == target)
      marches.push_back(march);
  widget("stationInfo").setVisible(!marches.empty());
  stationed_.setRecords(std::move(marches));
}

/// There has to be room around the tile.
void bringIntoView(Tile tile) {
  MapGround& ground = worldMap()->ground();
  const Vec2 off = ground.pointOf(tile) - ground.view().centre();
  // Up to 60 across and 30 up or down from the centre the map stays still: an offset of 50 and 20
  // moves nothing, 50 and 40 does.
  constexpr double aside = 60, above = 30;
  if (std::abs(off.x) <= aside && std::abs(off.y) <= above) return;
  ground.travelTo(tile, 0.25);
}

}  // namespace

void openTileMenu(Tile tile) {
  closeTileMenu();
  const TileFacts facts = tileFacts(tile);
  const bool isThrone = facts.point == POINT_THRONE || facts.point == POINT_THRONE_PART;
  // Outside the cross server the throne menu needs facts.throne. Without it only the notice opens,
  // and the earlier menu is closed by then.
  if (isThrone && !facts.cross && !facts.throne) return openThroneNotice();
  bringIntoView(tile);
  constexpr int64_t belowWindows = 0;
  auto& menu = winMgr::addWindow(makeView<mapOptMenuLayer>(), belowWindows);
  menu.show(tile);
}

void closeTileMenu() { winMgr::removeWindowByName(className<mapOptMenuLayer>()); }

std::optional<Tile> tileMenuPlace() {
  // The result is empty while no menu is open.
  const auto* menu = winMgr::getWindow<mapOptMenuLayer>();
  return menu ? std::optional(menu->tile()) : std::nullopt;
}
