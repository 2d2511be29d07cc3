#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/sideTab.h"
#include "common/Client.h"
#include "common/ScriptScreens.h"
#include "common/Ways.h"
#include "common/blocks/RedPoint.h"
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
  void askForList();
  void refreshList();
  static void fill(Row& row, const Tab& tab);
  void choose(int64_t activityId);
  void showDetail(const Value& c);
  void showAnew(bool withList = false);
  void mark(int64_t activityId);
  void scrollToTab();
  /// Shows it if it was kept.
  bool showKept(int64_t activityId);
  void clearPanels();

  int64_t group_ = eventGroup, first_ = 0, current_ = 0;
  const ActivityKind* kind_ = nullptr;  // of the latest panel
  bool isBack_ = false;                 // what comes is news of the one that is shown
  Node& panels_ = widget("Panel_right");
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
  onRedPoints(*this, [this] { tabs_.reload(); });
  onMessage(MsgType::ACTIVITY_LIST, [this] { refreshList(); });
  onMessage(MsgType::ACTIVITY_INIT_VIEW, [this](const Value& c) { showDetail(c); });
  onOutdated(*this, own([this] { showAnew(true); }));
}

void promotionView::show(int64_t group, int64_t firstId) {
  group_ = group;
  first_ = firstId;
  setText("title", group == shopGroup       ? "giftShop"_text
                   : group == festivalGroup ? "festivals"_text
                   : group == offerGroup    ? "offers"_text
                                            : "events"_text);
  askForList();
}

void promotionView::askForList() {
  sendCommand(build::ACTIVITY_LIST(group_, first_ ? Value(first_) : Value()));
}

void promotionView::refreshList() {
  std::vector<Tab> tabs;
  for (const Tab& tab : activityState().activityList)
    if (tab->gp == group_ && cfgStore().row(CfgType::ACTIVITY_LIST, tab->id)) tabs.push_back(tab);
  const bool isFirst = tabs_.records().empty(), wasListed = tabs_.selected() >= 0;
  tabs_.setRecords(std::move(tabs));
  if (isFirst) scrollToTab();
  // The time of the one that is shown is over.
  if (wasListed && tabs_.selected() < 0 && !tabs_.records().empty()) choose(tabs_.records().front()->id);
}

void promotionView::fill(Row& row, const Tab& tab) {
  showSideTab(row, activitySign(tab->id), cfgStore().row(CfgType::ACTIVITY_LIST, tab->id)["name"].toText(),
              hasNews(tab->id));
  const std::string discount = tab->zk.toText();
  row.widget("img_discount").setVisible(!discount.empty());
  row.setText("text_dis1", discount);
}

/// The one that is shown as well if it has a red point: with another day it may have something new.
void promotionView::choose(int64_t activityId) {
  if (activityId == current_) return hasNews(activityId) ? showAnew() : void();
  if (!showKept(activityId)) sendCommand(build::ACTIVITY_INIT_VIEW(activityId));
}

static ActivityPanel& panelOn(const Node& node) {
  return dynamic_cast<ActivityPanel&>(*node.controllers().front());
}

static const ActivityKind* panelKindOf(const Value& c) {
  for (const ActivityKind& kind : activityKinds())
    if (std::ranges::count(kind.ids, c["activityId"].toInt()) && (!kind.fits || kind.fits(c))) return &kind;
  return nullptr;
}

/// Whoever has asked for it.
void promotionView::showDetail(const Value& c) {
  const int64_t activityId = c["activityId"].toInt();
  if (!activityId || showKept(activityId)) return;
  const ActivityKind* const before = std::exchange(kind_, panelKindOf(c));
  if (std::exchange(isBack_, false) && kind_ && kind_ == before && !panels_.children().empty())
    if (ActivityPanel& shown = panelOn(*panels_.children().back()); shown.activityId == activityId)
      return shown.open(c);  // it still answers the windows that it has opened
  clearPanels();
  mark(activityId);
  widget("hint").setVisible(false);
  if (!kind_) return;
  ActivityPanel& panel = panelOn(panels_.add(kind_->make(c).release()));
  panel.renew = own([this] { showAnew(); });
  panel.open(c);
}

/// What is shown may be old, and the list as well: its answer brings both. Nobody is disturbed in the middle
/// of a draw.
void promotionView::showAnew(bool withList) {
  if (!current_) return askForList();
  bool isBusy = false;
  for (size_t i = panels_.children().size(); i-- > 0;) {
    Node& node = *panels_.children()[i];
    const ActivityPanel& panel = panelOn(node);
    isBusy |= panel.isBusy() && panel.activityId == current_;
    if (panel.isKept() && !panel.isBusy()) node.remove();
  }
  isBack_ = !isBusy;
  if (!isBack_) return;
  first_ = current_;
  withList ? askForList() : sendCommand(build::ACTIVITY_INIT_VIEW(current_));
}

bool promotionView::showKept(int64_t activityId) {
  const auto& panels = panels_.children();
  const auto kept = std::ranges::find_if(panels, [=](const auto& node) {
    return panelOn(*node).isKept() && panelOn(*node).activityId == activityId;
  });
  if (kept == panels.end()) return false;
  Node& panel = **kept;
  clearPanels();
  panel.setVisible(true);
  mark(activityId);
  return true;
}

void promotionView::clearPanels() {
  for (size_t i = panels_.children().size(); i-- > 0;) {
    Node& node = *panels_.children()[i];
    panelOn(node).isKept() ? node.setVisible(false) : node.remove();
  }
}

void promotionView::mark(int64_t activityId) {
  const bool isFirst = !std::exchange(current_, activityId);
  tabs_.select(activityId);
  if (isFirst) scrollToTab();
}

void promotionView::scrollToTab() {
  constexpr int below = 2;  // it is not the last
  const int count = int(tabs_.records().size());
  if (tabs_.selected() >= 0) tabs_.table().scrollToRow(std::min(tabs_.selected() + below, count - 1));
}

}  // namespace

std::string activitySign(int64_t activityId) {
  for (const auto& [icon, ids] : icons)
    if (std::ranges::count(ids, activityId)) return icon + ".png";
  return "gaoji_gift.png";
}

void openActivities(int64_t group, int64_t activityId) {
  winMgr::openOnce<promotionView>([=](promotionView& window) { window.show(group, activityId); });
}

void openOffers(int64_t activityId) {
  openActivities(offerGroup);
  sendCommand(build::ACTIVITY_INIT_VIEW(activityId ? Value(activityId) : Value()));
}

static TextId hasNoMaze() {
  const auto button = activityState().activity_buttons_show[ACTIVITY_ID_MAZE];
  return button && button->countdown.left() > 0 ? "" : "notTimeForIt"_text;
}
static TextId hasNoShip() {
  return activityState().activity_buttons_show[ACTIVITY_ID_MYSTICAL_SHIP] ? "" : "notTimeForIt"_text;
}

static const Ways ways{
    {"giftwin", [] { openActivities(shopGroup); }},
    {"wonderwin", [] { openActivities(eventGroup, ACTIVITY_ID_BOSS_2); }},
    {"shipshopwin", [] { openActivities(eventGroup, ACTIVITY_ID_MYSTICAL_SHIP); }, hasNoShip},
    {"mazeactivity", openMaze, hasNoMaze},
    {"integralWheel", [] { openActivities(festivalGroup, ACTIVITY_ID_TURNPLATE); }}};

static const ScriptScreens screens{
    {"activity", [](std::string_view id) { openActivities(eventGroup, Value(id).toInt()); }}};
