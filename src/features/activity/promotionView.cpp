/*
 * Shows the running activities of one group as a list of tabs, with the panel of the chosen one
 * beside it. A choice either turns to a panel that was kept or asks the server with
 * ACTIVITY_INIT_VIEW; the answer reaches showDetail(), which finds the kind of panel that fits the
 * data, makes it if needed and opens it. The window remembers the activity it shows and names it
 * when it asks for the list, so a refresh does not lead elsewhere. The functions at the end open
 * the window for other code, for named ways and for scripts.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/sideTab.h"
#include "common/Client.h"
#include "common/ScriptScreens.h"
#include "common/Shown.h"
#include "common/Ways.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "model/CfgStore.h"
#include "model/records/activities.h"
#include "model/state/activities.h"
#include "protocol/build.h"

namespace {

using Tab = std::shared_ptr<const activityTabData>;

/// Signs, and the activities that have them.
const std::pair<std::string, std::vector<int64_t>> icons[] = {
    {"huodong_anniu_shouchong", {ACTIVITY_ID_FIRST_BUY}},
    {"huodong_anniu_qiri", {ACTIVITY_ID_SIGN_IN}},
    {"huodong_anniu_chongzhi", {ACTIVITY_ID_TURNPLATE}},
    {"huodong_anniu_wanyan", {ACTIVITY_ID_FRESH_MEAT}},
    {"huodong_anniu_gongcheng", {ACTIVITY_ID_ALLIANCE_STRONGHOLD, ACTIVITY_ID_ALLIANCE_STRONGHOLD_2}},
    {"huodong_anniu_jijin", {ACTIVITY_ID_FOUNDATION}},
    {"huodong_anniu_xianshirexiao", {ACTIVITY_ID_HOT_GIFT}},
    {"huodong_anniu_xianshi",
     {ACTIVITY_ID_TIME_LIMIT, ACTIVITY_ID_TIME_LIMIT_2, ACTIVITY_ID_TIME_LIMIT_TASK}},
    {"huodong_haoli_anniu_vip", {ACTIVITY_ID_VIP}},
    {"huodong_icon_chunjie", {ACTIVITY_ID_SPRING_FESTIVAL}},
    {"huodong_anniu_juntuan", {ACTIVITY_ID_BOSS, ACTIVITY_ID_BOSS_2}},
    {"huodong_anniu_kuanghuan", {ACTIVITY_ID_DAILY_HAPPY}},
    {"huodong_anniu_duihuanma", {ACTIVITY_ID_GIFT_EXCHANGE}},
    {"huodong_anniu_mystical", {ACTIVITY_ID_MYSTICAL_SHIP}},
    {"huodong_nianshou", {ACTIVITY_ID_NEW_YEAR, ACTIVITY_ID_NEW_YEAR_2}},
    {"huodong_anniu_hongbao", {ACTIVITY_ID_HONG_BAO}},
    {"huodong_anniu_hanghai", {ACTIVITY_ID_VOYAGE_GIFT}},
    {"huodong_anniu_jianchuan", {ACTIVITY_ID_WARSHIP_VIP}},
    {"huodong_anniu_paygem", {ACTIVITY_ID_SUM_PAY}},
    {"huodong_anniu_meiri_pay", {ACTIVITY_ID_DAY_PAY}},
    {"huodong_anniu_meiri_chongzhi", {ACTIVITY_ID_DAY_RECHARGE, ACTIVITY_ID_RECHARGE_DAYS}},
    {"huodong_anniu_payrank", {ACTIVITY_ID_PAY_RANK}},
    {"huodong_icon_net_payrank", {ACTIVITY_ID_NET_PAY_RANK, ACTIVITY_ID_NET_COST_RANK}},
    {"huodong_anniu_leijixiaofei", {ACTIVITY_ID_SUM_COST}},
    {"huodong_anniu_day_xiaofei", {ACTIVITY_ID_DAY_COST}},
    {"huodong_anniu_costpaiming", {ACTIVITY_ID_COST_RANK}},
    {"huodong_anniu_yueka", {ACTIVITY_ID_MONTH_CARD}},
    {"huodong_anniu_gem", {ACTIVITY_ID_RECHARGE_GEM}},
    {"huodong_anniu_haoli", {ACTIVITY_ID_VALUE_GIFT, ACTIVITY_ID_VALUE_GIFT_2}},
    {"huodong_icon_souxun", {ACTIVITY_ID_SUM_RUNE_SEARCH}},
    {"huodong_youjiang", {ACTIVITY_ID_QUIZ}},
    {"huodong_anniu_diyumancu", {ACTIVITY_ID_RESIST_INVASION, ACTIVITY_ID_RESIST_INVASION_2}},
    {"huodong_anniu_xianshiduobao",
     {ACTIVITY_ID_TIME_TURNPLATE, ACTIVITY_ID_TIME_TURNPLATE_ZS, ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW}},
    {"huodong_anniu_long", {ACTIVITY_ID_KILL_DRAGON, ACTIVITY_ID_KILL_DRAGON_2}},
    {"huodong_anniu_kuafu", {ACTIVITY_ID_NET_BATTLE, ACTIVITY_ID_NET_BATTLE_DUOQI}},
    {"huodong_anniu_digore", {ACTIVITY_ID_DIGORE}},
    {"huodong_icon_xianshiduihuan", {ACTIVITY_ID_LIMIT_EXCHANGE, ACTIVITY_ID_LIMITED_TIME_EXCHANGE}},
    {"huodong_anniu_zhanlibipin", {ACTIVITY_ID_POWER_CONTEST}},
    {"huodong_anniu_zhongqiujifu", {ACTIVITY_ID_MID_AUTUMN}},
    {"huodong_anniu_leijidenglu", {ACTIVITY_ID_CUMULATIVE_LOGIN, ACTIVITY_ID_CUMULATIVE_LOGIN_2}},
    {"huodong_anniu_meiri", {ACTIVITY_ID_NEW_COMER}},
    {"huodong_icon_qiridenglu", {ACTIVITY_ID_SEVEN_LOGIN, ACTIVITY_ID_CUMULATIVE_LOGIN_3}},
    {"huodong_icon_yijishilian", {ACTIVITY_ID_HOLY_LAND_TRAIN}},
    {"huodong_icon_lingdikuozhang", {ACTIVITY_ID_LAND_EXPAND}},
    {"huodong_icon_meirihuoyue", {ACTIVITY_ID_DAY_ACTIVE}},
    {"huodong_icon_daGM", {ACTIVITY_ID_GM_EVENT}},
    {"huodong_anniu_zuiqianglingzu", {ACTIVITY_ID_STRONGEST_LORD}},
    {"huodong_icon_zhengfuwangzuo", {ACTIVITY_ID_THRONE_CONQUEST}},
    {"huodong_icon_gongcejiangli", {ACTIVITY_ID_BETA_REWARD}},
    {"huodong_icon_year", {ACTIVITY_ID_SEARCH_BOSS}},
    {"huodong_icon_wenda", {ACTIVITY_ID_QUESTIONNAIRE}},
    {"huodong_anniu_yuanbaoduobao", {ACTIVITY_ID_TIME_TURNPLATE_YB, ACTIVITY_ID_TIME_TURNPLATE_YB_NEW}},
    {"huodong_icon_haizhanlibao", {ACTIVITY_ID_SEA_BATTLE_GIFT, ACTIVITY_ID_FIGHT_ROAD}},
    {"gaoji_gift", {ACTIVITY_ID_ADVANCED_SIGN_IN, ACTIVITY_ID_CROSS_AUCTION}},
    {"huodong_anniu_nianshoubox", {ACTIVITY_ID_NIANSHOU_BOX}},
    {"huodong_anniu_lueduo", {ACTIVITY_ID_PLUNDER_WORLD, ACTIVITY_ID_PLUNDER_WORLD_2}},
    {"ui_lianmengliliang_icon_1", {ACTIVITY_ID_ALLIANCE_STRENGTH}},
};

/// The activities of a group that run, and the panel of the one that was opened last.
class promotionView final : public View {
 public:
  using View::View;

  void show(int64_t group, int64_t firstId);

 private:
  void init() override;
  std::vector<Tab> running() const;
  static void fill(Row& row, const Tab& tab);
  void choose(int64_t activityId);
  /// The one that it has, perhaps unseen.
  ActivityPanel* panelOf(int64_t activityId) const;
  void showDetail(const Value& c);
  void turnTo(int64_t activityId, const ActivityPanel* panel);
  void scrollToTab();

  // current_ is 0 until the first panel is shown; choose() and turnTo() use that to tell the first
  // display from a later change.
  int64_t group_ = eventGroup, current_ = 0;
  Node& panels_ = widget("Panel_right");
  // The key of a tab is its activity id, which is what turnTo() selects by.
  TableList<Tab> tabs_{*this,
                       "Image_left",
                       "table_cell",
                       fill,
                       {.tap = [this](Row&, const Tab& tab) { choose(tab->id); },
                        .key = [](const Tab& tab) { return Value(tab->id); }}};
};

void promotionView::init() {
  closeOn({"close"});
  onEvent(News::closeActivities, [this] { close(); });
  onMessage(MsgType::ACTIVITY_INIT_VIEW, [this](const Value& c) { showDetail(c); });
  onMessage(MsgType::ACTIVITY_LIST, [this] {
    const std::vector<Tab> tabs = running();
    // When the shown activity has left the list, the first one that still runs takes its place.
    // Before anything is selected there is nothing to replace, and with an empty list the old
    // panel stays.
    const bool isOver =
        tabs_.selected() >= 0 && std::ranges::count(tabs, current_, &activityTabData::id) == 0;
    if (isOver && !tabs.empty()) choose(tabs.front()->id);
  });
}

void promotionView::show(int64_t group, int64_t firstId) {
  group_ = group;
  setText("title", group == shopGroup       ? "giftShop"_text
                   : group == festivalGroup ? "festivals"_text
                   : group == offerGroup    ? "offers"_text
                                            : "events"_text);
  shows(build::ACTIVITY_LIST(group, firstId ? Value(firstId) : Value()));  // which opens one of them as well
  // The tabs are set again whenever the list is filled, but the scrolling is left out on a refill,
  // so that the list does not jump while the player reads it.
  shows([this] {
    tabs_.setRecords(running());
    if (!Shown::isRefilling()) scrollToTab();
  });
}

/// Those of the group.
std::vector<Tab> promotionView::running() const {
  std::vector<Tab> tabs;
  // An activity without a row in the ACTIVITY_LIST table is left out, because fill() takes its
  // name from that row.
  for (const Tab& tab : activityState().activityList)
    if (tab->gp == group_ && cfgStore().row(CfgType::ACTIVITY_LIST, tab->id)) tabs.push_back(tab);
  return tabs;
}

void promotionView::fill(Row& row, const Tab& tab) {
  showSideTab(row, activitySign(tab->id), cfgStore().row(CfgType::ACTIVITY_LIST, tab->id)["name"].toText(),
              hasNews(tab->id));
  // An empty text stands for no discount and hides the badge.
  const std::string discount = tab->zk.toText();
  row.widget("img_discount").setVisible(!discount.empty());
  row.setText("text_dis1", discount);
}

// Finds the first kind that lists the id and accepts the data; a kind without a fits test accepts
// whatever comes. Where kinds share an id, their order in activityKinds() therefore decides. The
// result is null if none matches, and showDetail() compares the pointers, so the kinds must stay
// at their addresses.
static const ActivityKind* panelKindOf(const Value& c) {
  for (const ActivityKind& kind : activityKinds())
    if (std::ranges::count(kind.ids, c["activityId"].toInt()) && (!kind.fits || kind.fits(c))) return &kind;
  return nullptr;
}

// Relies on the panel being the first controller of its node. A first controller of another type
// makes the cast throw std::bad_cast, so nothing but activity panels may be added to Panel_right.
static ActivityPanel& panelOn(const Node& node) {
  return dynamic_cast<ActivityPanel&>(*node.controllers().front());
}

ActivityPanel* promotionView::panelOf(int64_t activityId) const {
  for (const auto& node : panels_.children())
    if (panelOn(*node).activityId == activityId) return &panelOn(*node);
  return nullptr;
}

/// The one that is shown as well if it has a red point: with another day it may have something new.
void promotionView::choose(int64_t activityId) {
  const bool isShown = activityId == current_;
  if (isShown && !hasNews(activityId)) return;
  // A kept panel of another activity appears at once, without waiting for the server. The activity
  // already shown goes past this branch when it has news, since its panel needs new data.
  if (ActivityPanel* kept = panelOf(activityId); kept && !isShown) {
    turnTo(activityId, kept);
    return client().shown->outdate();  // nobody has asked for it while others were shown
  }
  // The old panel stays in view until the answer arrives in showDetail(), which does the turning.
  sendCommand(build::ACTIVITY_INIT_VIEW(activityId));
  // What the window asks by itself brings back the one that is shown: not while another is on its way.
  if (current_) shows(build::ACTIVITY_LIST(group_, current_), {}, {.isKnown = true});
}

/// Whoever has asked for it.
void promotionView::showDetail(const Value& c) {
  const int64_t activityId = c["activityId"].toInt();
  // An id of 0 names no activity, so such an answer leaves the window as it is.
  if (!activityId) return;
  const ActivityKind* kind = panelKindOf(c);
  ActivityPanel* panel = panelOf(activityId);
  // An activity can change its kind when its data change, because fits looks at the content. The
  // old panel is therefore judged by the data it was opened with, and a new one is made if the
  // kinds differ. The released node belongs to panels_ from then on; without a fitting kind the
  // panel is null.
  if (!panel || panelKindOf(panel->opened()) != kind)
    panel = kind ? &panelOn(panels_.add(kind->make(c).release())) : nullptr;
  // With a null panel this still selects the tab, and every other panel is hidden or removed, so
  // the right side stays empty.
  turnTo(activityId, panel);
  if (panel) panel->open(c);
}

void promotionView::turnTo(int64_t activityId, const ActivityPanel* panel) {
  // Runs from the last child to the first, because remove() may shorten the list: with three
  // children the indexes are 2, 1 and 0. The test comes before the decrement, so the unsigned
  // index does not wrap inside the loop.
  for (size_t i = panels_.children().size(); i-- > 0;) {
    Node& node = *panels_.children()[i];
    const bool isShown = &panelOn(node) == panel;
    // Kept panels are just hidden, which lets choose() turn back to them without a request; the
    // others are removed and must be made again.
    isShown || panelOn(node).isKept() ? node.setVisible(isShown) : node.remove();
  }
  widget("hint").setVisible(false);
  // The previous id decides the scrolling: 0 means the first display, another id moves to the new
  // row, and the same id, as after a refresh, leaves the list where it is.
  const int64_t before = std::exchange(current_, activityId);
  tabs_.select(activityId);
  if (!before)
    scrollToTab();
  else if (before != activityId)
    tabs_.table().scrollToRow(tabs_.selected());
  // Replaces the list request with one that names this activity, so that what the window asks
  // later brings back the panel now in view.
  shows(build::ACTIVITY_LIST(group_, activityId), {}, {.isKnown = true});
}

void promotionView::scrollToTab() {
  constexpr int below = 2;  // it is not the last
  const int count = int(tabs_.records().size());
  // Aims two rows past the selected one, so that the tabs after it come into view, but not past
  // the end: of 6 tabs, row 1 gives 3 and row 5 gives min(7, 5) = 5. Without a selection nothing
  // moves.
  if (tabs_.selected() >= 0) tabs_.table().scrollToRow(std::min(tabs_.selected() + below, count - 1));
}

}  // namespace

// The first entry of icons that lists the id wins, so an id that stood in two entries would use
// the upper one. An id in none of them gets the general gift sign.
std::string activitySign(int64_t activityId) {
  for (const auto& [icon, ids] : icons)
    if (std::ranges::count(ids, activityId)) return icon + ".png";
  return "gaoji_gift.png";
}

// With an id of 0, show() sends an empty value and leaves the choice of the first activity to the
// server.
void openActivities(int64_t group, int64_t activityId) {
  winMgr::openOnce<promotionView>([=](promotionView& window) { window.show(group, activityId); });
}

// Opens the group without a first id and then asks for the wanted activity by a command of its
// own, whose answer showDetail() handles like any other. An id of 0 is sent as an empty value.
void openOffers(int64_t activityId) {
  openActivities(offerGroup);
  sendCommand(build::ACTIVITY_INIT_VIEW(activityId ? Value(activityId) : Value()));
}

// Returns an empty text if the maze can be opened, otherwise the reason why not. A button alone is
// not enough here: its countdown must still run, whereas hasNoShip() asks just for the button.
static TextId hasNoMaze() {
  const auto button = activityState().activity_buttons_show[ACTIVITY_ID_MAZE];
  return button && button->countdown.left() > 0 ? "" : "notTimeForIt"_text;
}
static TextId hasNoShip() {
  return activityState().activity_buttons_show[ACTIVITY_ID_MYSTICAL_SHIP] ? "" : "notTimeForIt"_text;
}

// The third member, where there is one, is the check that gives the reason for a closed way.
static const Ways ways{
    {"giftwin", [] { openActivities(shopGroup); }},
    {"wonderwin", [] { openActivities(eventGroup, ACTIVITY_ID_BOSS_2); }},
    {"shipshopwin", [] { openActivities(eventGroup, ACTIVITY_ID_MYSTICAL_SHIP); }, hasNoShip},
    {"mazeactivity", openMaze, hasNoMaze},
    {"integralWheel", [] { openActivities(festivalGroup, ACTIVITY_ID_TURNPLATE); }}};

static const ScriptScreens screens{
    {"activity", [](std::string_view id) { openActivities(eventGroup, Value(id).toInt()); }}};
