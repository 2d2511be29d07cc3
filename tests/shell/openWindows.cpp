// An open window tells the truth: after a broken link, at midnight and a minute after others have acted it
// shows what it would show if the player opened it just then. It leaves alone what he has chosen there, and he
// can read it on a low screen, too. Left out are those that only ask him for something, or that say what never
// changes.
#include <fmt/format.h>

#include <sstream>

#include "activity/activity.h"
#include "alliance/alliance.h"
#include "alliance/windows.h"
#include "arch/arch.h"
#include "arena/arena.h"
#include "city/city.h"
#include "city/screens.h"
#include "common/AtStart.h"
#include "common/request.h"
#include "hero/hero.h"
#include "items/items.h"
#include "items/payUrls.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "lord/windows.h"
#include "mail/mail.h"
#include "minigame/minigame.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "practice/Activity.h"
#include "practice/Alliances.h"
#include "practice/Land.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rune/windows.h"
#include "shell/shell.h"
#include "ship/ship.h"
#include "tables/goods.h"
#include "tables/shops.h"
#include "task/task.h"
#include "tests/shell/Others.h"
#include "tests/shell/Player.h"
#include "tests/shell/Reader.h"
#include "troops/research/windows.h"
#include "troops/troops.h"
#include "world/actions/actions.h"
#include "world/actions/tileActions.h"
#include "world/march/march.h"
#include "world/march/pets.h"
#include "world/world.h"

namespace {

/// A window, and those that its buttons open, some of them one after the other.
struct Door {
  // Stands in the messages of failed checks, so that the window can be told from the others.
  std::string name;
  std::function<void()> open;
  // Each string is a way of its own from the freshly opened window: its words are names of
  // buttons, tapped in turn. The window without any tap is tried in any case and needs no entry.
  std::vector<const char*> buttons = {};
};
// Gives the first two members of a Door: the call as text and as a function. The lambda captures
// nothing, so the call can use only constants and what is visible everywhere; doors that need the
// player or the world are written out. Commas within the call's own parentheses don't split the
// argument.
#define DOOR(call) #call, [] { call; }

// Two goods at which `aside` opens the backpack. LowWindows hands them out first.
constexpr int64_t packToChooseFrom = 1381, lookToBreak = 2811;

// These are compared after each event and also read on the low screen. A window belongs here if
// its contents can become outdated while it is open; others go to `aside`, which is only read.
const Door inCity[] = {
    // ---- events, offers and gifts
    {DOOR(openKingRoad())},
    {DOOR(openSharing())},
    {DOOR(openMaze()), {"btn_box", "btn_normal"}},
    {DOOR(openContestPrizes(PrizeType::STAGE))},
    {DOOR(openGiftList())},
    {DOOR(openTimeGifts())},
    {DOOR(openHolyLand()), {"Button_buyLevel", "Button_unlock"}},
    // ---- the alliance
    {DOOR(openAlliance()),
     {"Button_manage", "Button_manage m_m_cell", "Button_manage Button_invite_application",
      "Button_alliance_activity", "Button_alliance_activity Button_award",
      "Button_alliance_activity Button_rank", "Button_fort", "Button_log", "Button_alliance_manage"}},
    {DOOR(openAllianceHelp())},
    {DOOR(openAllianceTechs()), {"Button_Center"}},
    {DOOR(openAlliancePolicies())},
    {DOOR(openAllianceCityMove())},
    // ---- archaeology
    {DOOR(openArchaeology()),
     {"Button_manual", "Button_manual Button_LevelUp", "Button_manual Image_Item[1]/book", "Button_dress",
      "pitch_group_bg"}},
    // ---- the arena
    {DOOR(openArena()), {"btn_formation"}},
    {DOOR(openArena(true)), {"btn_race", "btn_report", "btn_report text_preSelect"}},
    {DOOR(openArenaPrizes())},
    // ---- the city
    {DOOR(openBuildingMenuOfType("center")),
     {"guard", "info", "upgrade", "upgrade btn_allot", "cloth skinItem[1] Button_LevelStar"}},
    {DOOR(openBuildingMenuOfType("wonder")), {"change"}},
    {DOOR(openBuildShop()), {"building[1]/descBtn", "building[1]/needBtn"}},
    {DOOR(openAllotment())},
    {DOOR(openUnlockPreview())},
    // ---- heroes
    {DOOR(openFortGeneral(1)),
     {"Button_rank", "right_bg_icon", "Button_general", "Button_order", "Button_order Right_hero_cell"}},
    {DOOR(openHeroLevels()), {"gotoBtn", "rankBtn"}},
    {DOOR(openFortIdentify()),
     {"Button_upgrade", "Button_upgrade Image_item", "Button_upgrade Image_item Button_buy", "Image_Ask",
      "Panel_HeroHead[4] Image_skill"}},
    {DOOR(openHeroSkills()), {"Button_heroSkill"}},
    // ---- goods
    {DOOR(openBackpack()), {"Button_user"}},
    {DOOR(openWaysToGet(80))},
    {DOOR(openResources("food"))},
    {DOOR(openShop()), {"Button_buy", "btn_gems"}},
    {DOOR(openAllianceShop())},
    {DOOR(openVipShop())},
    {DOOR(openDiscountShop())},
    {DOOR(openScoreShop(SHOP_CITY_SKIN))},
    {DOOR(openScoreShop(SHOP_TURNPLATE))},
    {DOOR(openScoreShop(SHOP_DIGORE))},
    {DOOR(openScoreShop(SHOP_LIMIT_EXCHANGE))},
    {DOOR(openQuickShop(SHOP_BOAT))},
    {DOOR(openQuickShop(SHOP_SHIP))},
    {DOOR(openQuickShop(SHOP_HORN))},
    {DOOR(openQuickShop(SHOP_STONE))},
    {DOOR(openVipItems(1))},
    {DOOR(openVipItems(2))},
    {DOOR(openStaminaItems())},
    {DOOR(openMazeMaps())},
    {DOOR(openArmyBuffs())},
    {DOOR(openVipView()), {"levelBtn"}},
    {DOOR(openMonthCards())},
    {DOOR(openRecharge())},
    {DOOR(openPayShop())},
    // ---- the kingdom
    {DOOR(openCrossBattle()), {"Button_History", "Button_Reward", "layout_item[2]/Button_Reward"}},
    {DOOR(openCrossContests()), {"Cross_one_rank_button"}},
    {DOOR(openFlagRewards())},
    {DOOR(openKingdom()),
     {"Panel_base", "Panel_base[1]/Button_publish", "Button_officer", "Button_officer Panel_base[4]",
      "Button_foundation", "Button_foundation Button_donate", "Button_foundation Button_gift"}},
    {DOOR(openKingMark({600, 600}))},
    // ---- the lord
    {DOOR(openLord()),
     {"Button_setting", "Button_Look", "img_1", "btn_rename btn_changeHeader", "btn_rename btn_changeImage",
      "btn_rename btn_changeName"}},
    {DOOR(openLordPage(2))},
    {DOOR(openLordPage(3)), {"btn_shenqi_chakan", "btn_shenqi_chakan optBtn_imme"}},
    {DOOR(openLordPage(4))},
    {DOOR(openGemExchange())},
    {DOOR(openCitySkins())},
    {DOOR(openHonourTechs()), {"Button_Level"}},
    {DOOR(openBuffs())},
    {DOOR(openTaxBuffs())},
    // ---- mail and chat
    {DOOR(openMail())},
    {DOOR(openMailOf(1)), {"Button_wirte_mail", "Button_wirte_mail Button_list"}},
    {DOOR(openMailOf(4))},
    {DOOR(openMailOf(5))},
    {DOOR(openChat())},
    {DOOR(openEvents())},
    // ---- rankings
    {DOOR(openRankings(RankType::PERSONAL)), {"tab_1", "tab_1 rank[0]"}},
    {DOOR(openAchievements())},
    // ---- runes
    {DOOR(openRuneAltar(1)),
     {"clickArea1", "clickArea4", "allAttrBtn", "texinBtn", "handbookBtn",
      "handbookBtn cellpanel[1]/runeIcon", "hecengItem"}},
    {DOOR(openRuneAltar(2)),
     {"btn_qianghua", "btn_xl", "btn_xl expectNode", "btn_fengjie_batch", "clickArea1", "runeInfo"}},
    {DOOR(openRuneAltar(3))},
    {DOOR(openRuneWindow("bag")), {"btn_takeoff"}},
    {DOOR(openRuneWindow("compose"))},
    {DOOR(openRuneWindow("exchange"))},
    {DOOR(openRuneWindow("material"))},
    {DOOR(openRuneSearch()), {"detailBtn"}},
    // ---- ships
    {DOOR(openSailing()), {"btn_dispatch"}},
    {DOOR(openWarships()),
     {"btn_tupo", "btn_fleet", "btn_fleet Button_cell_up", "btn_breakthrough", "ShipSkillCell",
      "Button_Refit", "Button_Refit Button_Factory", "Button_Refit Button_Refit",
      "Button_Refit Button_Store"}},
    {DOOR(openWarshipBattle()), {"Button_config", "Image_daygift", "Image_icon"}},
    // ---- tasks
    {DOOR(openTasks())},
    {DOOR(openChapterTasks())},
    {DOOR(openWorldTasks()), {"item_cell"}},
    // ---- soldiers
    {DOOR(openArmy()), {"Button_add", "qiansanBtn", "btn_select_team node_1"}},
    {DOOR(openTraining(3001)), {"Button_Up"}},
    {DOOR(openHospital())},
    {DOOR(openRevival())},
    {DOOR(openResearch(4004)), {"Button_Center"}},
    {DOOR(openGuards()),
     {"Button_Setting", "Button_Setting recordBtn", "Button_Tech", "Button_Tech Button_QH"}},
    {DOOR(openGuardPatrol())},
    {DOOR(openWallDefence())},
    // ---- the world
    {DOOR(openLands())},
    {DOOR(openTaxes()), {"Button_question"}},
    {DOOR(openWarnings())},
    {DOOR(openRallies()), {"Button_record", "Button_reinforce", "Button_reinforce Button_help_recold"}},
    {DOOR(openFlags())},
};

/// Windows that ask for something or say what stays as it is, and those that are about one moment.
const Door aside[] = {
    {DOOR(openMaze()), {"btn_rule"}},
    {DOOR(openHolyLand()), {"Image_g2"}},
    {DOOR(openAlliance()),
     {"Button_manage m_m_cell[2]/m_m_cell_appoint_button", "Button_manage Button_apply",
      "Button_manage Button_invite_application Button_all_invite"}},
    {DOOR(openAllianceLevels())},
    {DOOR(openAllianceTechs()), {"bg"}},
    {DOOR(openAllianceCityMoveTips())},
    {DOOR(openAllianceCityMoved({}))},
    {DOOR(openJoinConditions())},
    {DOOR(openRansom())},
    {DOOR(openArena(true)), {"img_bg"}},
    {DOOR(showHeroCard(421, 3))},
    {DOOR(openBuildingMenuOfType("wonder")), {"inbuilding"}},
    {DOOR(openPowerUpgrade({}))},
    {DOOR(openHeroLevels()), {"gotoBtn tile1"}},
    {DOOR(openBackpackAt(packToChooseFrom)), {"Button_user"}},
    {DOOR(openBackpackAt(lookToBreak)), {"Button_Break"}},
    {DOOR(openDiscountShop()), {"Button_buy"}},
    {DOOR(openPayMethods())},
    {DOOR(openBid("Ring", 5, {}))},
    {DOOR(openCrossBattle()), {"layout_item[2]/Button_History"}},
    {DOOR(openThroneResult(true))},
    {DOOR(openQuickTreatment())},
    {DOOR(openKingdom()), {"Panel_base[1]/Button_publish Button_name"}},
    {DOOR(openKingMark({48, 41}))},
    {DOOR(openLord()), {"Button_setting Button_language"}},
    {DOOR(openAssistantCode())},
    {DOOR(openMail()), {"mailReportCell", "mailReportCell Button_m_f_Infor"}},
    {DOOR(openMailOf(4)), {"mailReportCell"}},
    {DOOR(openRuneAltar(2)), {"RuneItem[2] btn_fengjie"}},
    {DOOR(openMaterialSteps(2511, 9))},
    {DOOR(openMaterialAmount(9, {}))},
    {DOOR(showWarship(3))},
    {DOOR(openWarships()),
     {"Button_Refit btn_next Button_Info", "Button_Refit Button_Store Button_dec",
      "Button_Refit Button_Store Button_auto_dec"}},
    {DOOR(openWorldTasks()), {"icon", "btn_stages"}},
    {DOOR(openTraining(3001)), {"btn_speed"}},
    {DOOR(openGuards()), {"Button_Help"}},
    {DOOR(openTaxes()), {"Button_question Button_Tips"}},
    {DOOR(openThroneNotice())},
    {DOOR(openBattleLesson())},
    {DOOR(openDigLesson())},
    {DOOR(openLandLesson())},
    {DOOR(openCampaign(Value::table()))},
    {DOOR(openSpeedUp(4004)), {"fastTimeBtn"}},
    {DOOR(openSpotInfo(*user().cityRandResource.begin()->second))},
    // ---- activities
    {DOOR(host().ask(Ask::openSingleActivityView, ACTIVITY_ID_RESIST_INVASION_2)),
     {"Button_oset", "enemyDetailBtn"}},
    {DOOR(host().ask(Ask::openSingleActivityView, ACTIVITY_ID_DIGORE)), {"joinBtn", "joinBtn ore1"}},
    {DOOR(host().ask(Ask::openSingleActivityView, ACTIVITY_ID_LIMITED_TIME_EXCHANGE)), {"btn_get"}},
    {DOOR(host().ask(Ask::openSingleActivityView, ACTIVITY_ID_TIME_TURNPLATE_YB_NEW)), {"Text_record"}},
};
// Read right after the doors of onMap(), while the world map is still open.
const Door aboutPlaces[] = {
    {DOOR(payForMarch(ITEM_SPEED_UP, {}))},
    {DOOR(openPetView(0, {}))},
    {DOOR(openRallyTime({600, 600}, TROOP_STATE_RALLY_WAIT))},
    {DOOR(openWorldTile({612, 488})), {"Button_Sign", "Button_Sign img_mark2", "Button_Share"}},
};
/// For who is in no alliance.
const Door outside[] = {
    {DOOR(openAlliance()),
     {"btn_ok", "btn_ok Button_alliance_create", "btn_ok Button_alliance_create img_lang",
      "btn_ok Button_alliance_anvite"}},
};

/// Those that none of these opens, and why.
constexpr std::pair<const char*, const char*> elsewhere[] = {
    {"CrossBattleFlagQuickTreat", "only at the flag battle"},
    {"GameLayer", "a line battle"},
    {"GoogleAccBindLayer", "only phones have such accounts"},
    {"Layer_RoleUpgrade", "a new level"},
    {"PvpBetsView", "only in the last rounds"},
    {"activityPopupWindow", "comes by itself"},
    {"allianceAllInvite", "an invitation comes"},
    {"chatPlayerCard", "who has written a line of the chat"},
    {"convergeAid", "a rally is called"},
    {"convergeAidRecord", "others have sent an army"},
    {"convergeFire", "a rally of others"},
    {"exilePrompt", "an ally's city"},
    {"firstBattleLayer", "the first battle"},
    {"kingdomView_foundation_award", "a salary is drawn"},
    {"mapSetMarkKing", "only for the king"},
    {"marchShowcase", "for scripts"},
    {"mazeGoLayer", "the end of a floor"},
    {"mazeWinwardLayer", "a prize of the maze"},
    {"newBookItemTip", "equipment has come"},
    {"noticeLayer", "an announcement"},
    {"noticesShowcase", "for scripts"},
    {"resetHornorLayer", "everything is given back"},
    {"runeAwaken", "a rune of the highest quality"},
    {"runeSearchResult", "runes are drawn"},
    {"saodangResult", "levels are swept"},
    {"shipItemGetView", "a part that the player lacks"},
    {"techingView", "a technology is studied"},
    {"totemSkill", "what a totem can do"},
    {"troopOwner", "an army of others"},
    {"warshipPVPMailInfo", "a duel of ships is over"},
};

// Both enums are used as indices in nameOf(), so a new value needs its name there at the same
// position, and a place among the values of the test suite.
enum Place { city, events, map };
enum Event { brokenLink, lostAnswer, midnight, news, others };

// Plays the doors for both kinds of test. open() leads to a window from a clean start, front()
// finds it, and see() takes down what it says. compare() puts an event between two such openings,
// and the window that stayed open must say the same as the one opened afresh.
class Windows : public OldLord {
 protected:
  // The options go on to the player's client: OpenWindows passes none, LowWindows its language and
  // the height of the screen.
  template <class... Options>
  explicit Windows(Options... options) : OldLord(), player(lord, std::move(options)...) {}
  void signIn() {
    AtStart::run();
    openLoading();
    while (!player.shows("mainCity")) player.look(0.1);
    player.find("waitLayer")->remove();  // which teaches new players
    player.look(2);
  }
  void open(const Door& door, const std::string& buttons, bool isAnswered = true) {
    // Each way begins with no window open, or one left by the last door could be taken for the new
    // one.
    winMgr::removeAllWindows();
    while (Node* box = player.find("MessageBox")) box->remove();  // what he has been told meanwhile
    before_ = front();
    door.open();
    std::istringstream all(buttons);
    for (std::string button; all >> button; player.tap(button)) {
      // The window before has to be up before its button can be tapped. For "Button_manage
      // m_m_cell" this waits for the alliance, taps the first button, waits for the members and
      // taps the second one. `before_` is then the members' window, the last one in front before
      // the final tap.
      player.look(0.6);
      before_ = front();
      // Once others have a king, a button may be missing rightly. The way ends there, and
      // compare() decides whether the result can be compared.
      if (others_.hasKing() && !player.shows(button)) return;  // which is for a king
    }
    // Either time for the answer to the last tap, or a link that breaks before the answer comes.
    isAnswered ? player.look(0.6) : player.loseLink();
  }
  static Weak<Node> front() {
    // The last child of the first winNode that has any is the window on top. The pointer is weak
    // because a window may close by itself while a test still holds it.
    for (const auto& child : engine().scene().children())
      if (child->name() == "winNode" && !child->children().empty()) return *child->children().back();
    return nullptr;
  }
  static Player::Lines see() { return front() ? Player::see(*front()) : Player::Lines(); }
  void compare(std::span<const Door> doors, Event event) {
    for (const Door& door : doors) {
      std::vector<const char*> buttons = door.buttons;
      // The empty way stands for the window itself, without any tap.
      buttons.insert(buttons.begin(), "");
      for (const char* button : buttons) {
        SCOPED_TRACE(door.name + ' ' + button);
        // This event has a check of its own: it compares what the player has chosen, not all that
        // the window says.
        if (event == news) {
          compareChoices(door, button);
          continue;
        }
        prepare(event);
        open(door, button, event != lostAnswer);
        // The order matters: the first opening comes before the event, so `old` is what an open
        // window has made of it, and the second opening shows the truth afterwards.
        happen(event);
        // If the lost answer was to open the window, the one before is still in front, and there
        // is nothing to compare.
        if (event == lostAnswer && front() == before_) continue;  // the answer would have opened it
        const Player::Lines old = see();
        // Kept as a name, since the next open() removes the window itself.
        const std::string name = front() ? front()->name() : "";
        open(door, button);
        EXPECT_TRUE(front()) << "opens nothing";
        // With a king about, the same way may end at another window than before, and two different
        // windows can't be compared.
        if (others_.hasKing() && front() && front()->name() != name) continue;  // only a king can open it
        const std::string difference = Player::difference(old, see());
        EXPECT_TRUE(difference.empty()) << difference;
      }
    }
    player.takeProblems();
  }
  void prepare(Event event) {
    if (event == others) others_.begin();
    if (event != midnight) return;
    winMgr::removeAllWindows();
    // Time goes on to one minute before midnight. The window is opened then, and the 61 seconds in
    // happen() carry it just past midnight.
    player.pass(double(leftUntil(tomorrow())) / 1000 - 60);
    // With everything bought up, the shops show that nothing is left. A window that misses the new
    // day would go on saying so, while a fresh one has full stocks again.
    buyAll();
  }
  void happen(Event event) {
    constexpr double aMinute = 61;
    // There is no branch for a lost answer, because open() has already broken the link by then.
    if (event == brokenLink) breakLink();
    if (event == others) {
      // Others act while the window is open and the link holds, so the client has to learn of it
      // from the server's messages alone.
      others_.act();
      player.look(0.1);
    }
    if (event == midnight || event == others) player.pass(aMinute);
  }
  /// The link breaks, and nothing has happened meanwhile.
  void compareChoices(const Door& door, const char* button) {
    open(door, button);
    const Weak<Node> window = front();
    // Not every way leads to a window, and one without has no choices to keep.
    if (!window) return;
    const auto& shown = player.engine.scene().children();
    // `shown` is the scene's own list and changes with it. Whatever the taps have added beyond
    // this count is taken away again from the end, so that it doesn't cover the window.
    const size_t before = shown.size();
    // Changes the choices first, since those that a window opens with would survive a rebuilding
    // unnoticed.
    player.chooseOthers(*window);
    while (shown.size() > before) shown.back()->remove();  // what a tap has told
    if (!window || !window->running()) return;             // or it has led elsewhere
    player.look(1);
    // Taken after the taps have had a second to settle, and before the link breaks, so that only
    // the news can make a difference.
    const Player::Lines chosen = Player::choices(*window);
    player.tellsNews = 1;
    player.breakLink([] {});
    player.look(0.5);
    // Set back before the return below, or the next doors would be played with news as well.
    player.tellsNews = 0;
    if (!window || !window->running()) return;
    const std::string difference = Player::difference(chosen, Player::choices(*window));
    EXPECT_TRUE(difference.empty()) << "news have changed what the player has chosen:" << difference;
  }
  void breakLink() {
    // An hour goes by and orders are given while the client hears nothing, so it must catch up
    // with all of it when it returns.
    player.breakLink([this] {
      player.pass(3600);
      giveOrders();
    });
  }
  /// Whatever the shops have for one day.
  void buyAll() {
    // A million of each kind of money, so that only the limits of the shops end the buying.
    for (const int64_t money :
         std::initializer_list<int64_t>{GEMS, PAID_GEMS, CONTRIBUTION, EXCHANGE_POINTS, ITEM_MARBLE})
      lord.give({{money, 1'000'000}});
    // Goes through the shops' numbers one by one, so every shop between these two is asked.
    for (int64_t shop = SHOP_TWO; shop <= SHOP_MAZE; ++shop) {
      Value goods;
      // For a moment the lord's messages go to this function instead of to his client, which is
      // how the goods on offer are learned. It writes to a local variable, so the old link has to
      // be back before that ends, and before the buying, so that the client hears what was bought.
      const auto link = std::exchange(lord.link, [&](const Message& message) {
        if (message.t == MsgType::SHOP_INIT) goods = message.c["list"];
      });
      lord.hear(build::SHOP_INIT(shop));
      lord.link = link;
      for (const Value& one : goods.items())
        if (const int64_t left = one["limit"].toInt() - one["buyed"].toInt(); left > 0)
          lord.hear(build::SHOP_BUY(shop, one["id"], left, 0));
    }
  }
  static std::vector<Door> activities() {
    std::vector<Door> doors;
    for (const RunningActivity& one : runningActivities())
      if (one.group != ownButton)
        doors.push_back({fmt::format("openActivities({}, {})", one.group, one.id),
                         [&one] { openActivities(one.group, one.id); }});
    return doors;
  }

  /// What the player learns of places, and what the map's buttons open.
  std::vector<Door> onMap() {
    player.pass(3600);  // armies come home, so that others can set out
    openWorldLoading();
    while (!player.shows("pWorldMap")) player.look(0.1);
    player.look(2);
    // A door that is just a button of the map. It takes its name from that button and gets the
    // player through the captured `this`.
    const auto behind = [this](const char* button) {
      return Door{button, [=, this] { player.tap(button); }};
    };
    const Land& land = world.part<Land>();
    // He may have given it up meanwhile for another one.
    const auto place = [&](const char* what, bool isOwn, bool hasHold, std::vector<const char*> buttons) {
      return Door{what,
                  [=, &land, this] {
                    // The land is looked for at each opening and not when the list is made, so the
                    // two openings of one comparison may lead to different tiles. The first one
                    // that fits both conditions is taken: his or another's, with or without a
                    // stronghold. If none fits, no window opens, which compare() reports.
                    for (const auto& [tile, place] : land.owned())
                      if ((place.owner == &lord) == isOwn && bool(place.hold) == hasHold)
                        return openWorldTile(tile);
                  },
                  std::move(buttons)};
    };
    // Leaves out the lord and those on his side, whose cities offer other buttons. The world must
    // have at least one stranger's city, and its tile is settled here once for all openings.
    const auto stranger = [&](const auto& one) { return !isOnSideOf(lord, one.second.lord); };
    const Tile city = std::ranges::find_if(land.cities, stranger)->second.tile;
    return {{DOOR(openWorldTile({612, 488})), {"Button_Treat"}},
            {"another's city", [=] { openWorldTile(city); }, {"Button_ArchBattle"}},
            {DOOR(openWorldTile({600, 600})), {"Button_Throne_event", "Button_strategy", "Button_throne"}},
            place("his stronghold", true, true,
                  {"Button_hold_Info", "Button_hold_Info Strong_Button", "Button_hold_Info Button_ChangeName",
                   "Button_hold_Info Button_update"}),
            place("his land", true, false,
                  {"Button_Fort", "Button_Fort Button_bastion", "Button_Fort Button_bastion optBtn_create"}),
            place("another's land", false, false, {"Button_Battle", "Button_Battle Button_mobilize"}),
            behind("fortBtn"),
            behind("map_signBtn"),
            behind("rune_Btn")};
  }

  // Made after the base class, which supplies the lord that it signs in with.
  Player player;

 private:
  // Kept for the whole test, because whether there is a king matters to all doors that follow.
  Others others_{lord};
  Weak<Node> before_;  // in front, before the last tap
};

// One test for each pair of place and event, each with its own world. All doors of a place share
// that world, so what happened at one door still holds at the next.
class OpenWindows : public Windows, public testing::WithParamInterface<std::tuple<Place, Event>> {
 protected:
  OpenWindows() { signIn(); }
};

TEST_P(OpenWindows, showWhatIsTrue) {
  const auto [place, event] = GetParam();
  // The doors of events and of the map are made only here, after signing in, because they depend
  // on what is running and on who owns what.
  place == city ? compare(inCity, event) : compare(place == events ? activities() : onMap(), event);
}

std::string nameOf(const testing::TestParamInfo<std::tuple<Place, Event>>& one) {
  constexpr const char *places[] = {"InTheCity", "OfEvents", "OnTheMap"},
                       *events[] = {"AfterABrokenLink", "AskAgain", "AtMidnight", "KeepChoices",
                                    "WhileOthersAct"};
  const auto [place, event] = one.param;
  // Place and event make the name: map and news give "OnTheMapKeepChoices".
  return std::string(places[place]) + events[event];
}
INSTANTIATE_TEST_SUITE_P(All, OpenWindows,
                         testing::Combine(testing::Values(city, events, map),
                                          testing::Values(brokenLink, lostAnswer, midnight, news, others)),
                         nameOf);

/// On the lowest screen, where everybody has a long name and he is rich.
class LowWindows : public Windows, public testing::WithParamInterface<const char*> {
 protected:
  LowWindows() : Windows(Client::Options{.language = GetParam()}, 590.0) {
    // Fills up each name to 12 characters with wide capitals: "Ada" becomes "AdaWANDERHOM". All
    // this comes before signIn(), so that the client hears of the long names and large sums from
    // the start.
    const auto lengthen = [](std::string& name) { name = (name + "WANDERHOMAGE").substr(0, 12); };
    for (Lord* one : world.lords) lengthen(one->name);
    for (auto& [id, alliance] : world.part<Alliances>().all) lengthen(alliance.name);
    for (const int64_t money : {GEMS, PAID_GEMS, CONTRIBUTION}) lord.give({{money, 987'000'000}});
    lord.give({{packToChooseFrom, 9}, {lookToBreak, 9}});
    signIn();
  }
  void read(std::span<const Door> doors) {
    for (const Door& door : doors) {
      std::vector<const char*> buttons = door.buttons;
      buttons.insert(buttons.begin(), "");
      for (const char* button : buttons) {
        open(door, button);
        // Some ways open nothing here, which is no failure in this test. A window missed
        // altogether is found through `unread`.
        if (!front()) continue;
        // problems() returns a copy, so the loop can go on after the temporary reader is gone.
        for (const std::string& problem : Reader(*front()).problems())
          ADD_FAILURE() << door.name << ' ' << button << ": " << problem;
        // Counts the windows beneath the front one as well, as the way there has opened them.
        for (const auto& window : front()->parent()->children()) unread.erase(window->name());
      }
    }
    player.takeProblems();
  }

  // Starts with all kinds of windows that there are. Each one seen is struck off, and what remains
  // in the end has no door.
  std::set<std::string> unread{winMgr::kinds().begin(), winMgr::kinds().end()};
};

TEST_P(LowWindows, canBeRead) {
  read(inCity);
  read(aside);
  read(activities());
  player.pass(3600);  // his armies are back
  // From here on the world map is open, which `aboutPlaces` relies on.
  read(onMap());
  read(aboutPlaces);
  // Comes last, because many doors above need an alliance, while those in `outside` need him to
  // have none.
  world.part<Alliances>().leave(lord);
  player.look(1);
  read(outside);
  // Windows with a stated reason are struck off only now, so a new kind of window fails the test
  // until it has either a door or a reason.
  for (const auto& [name, reason] : elsewhere) unread.erase(name);
  for (const std::string& name : unread)
    ADD_FAILURE() << name << " is opened by no line of this test: give it one, or a reason in `elsewhere`";
}
INSTANTIATE_TEST_SUITE_P(In, LowWindows, testing::Values("en", "cn"),
                         [](const auto& one) { return std::string(one.param); });

}  // namespace
