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

constexpr int64_t eventGroup = 1, shopGroup = 2, thirdGroup = 3, offerGroup = 99;

using Tab = std::shared_ptr<const activityTabData>;

/// Signs, and the activities that have them.
const std::pair<std::string, std::vector<int64_t>> icons[] = {
    {"huodong_anniu_shouchong", {1}},
    {"huodong_anniu_qiri", {3}},
    {"huodong_anniu_chongzhi", {6}},
    {"huodong_anniu_wanyan", {7}},
    {"huodong_anniu_gongcheng", {9, 83}},
    {"huodong_anniu_jijin", {10}},
    {"huodong_anniu_xianshirexiao", {11}},
    {"huodong_anniu_xianshi", {12, 56, 105}},
    {"huodong_haoli_anniu_vip", {13}},
    {"huodong_icon_chunjie", {14}},
    {"huodong_anniu_juntuan", {15, 54}},
    {"huodong_anniu_kuanghuan", {16}},
    {"huodong_anniu_duihuanma", {17}},
    {"huodong_anniu_mystical", {18}},
    {"huodong_nianshou", {20, 53}},
    {"huodong_anniu_hongbao", {22}},
    {"huodong_anniu_hanghai", {32}},
    {"huodong_anniu_jianchuan", {33}},
    {"huodong_anniu_paygem", {34}},
    {"huodong_anniu_meiri_pay", {35}},
    {"huodong_anniu_meiri_chongzhi", {36, 87}},
    {"huodong_anniu_payrank", {37}},
    {"huodong_icon_net_payrank", {38, 42}},
    {"huodong_anniu_leijixiaofei", {39}},
    {"huodong_anniu_day_xiaofei", {40}},
    {"huodong_anniu_costpaiming", {41}},
    {"huodong_anniu_yueka", {43}},
    {"huodong_anniu_gem", {44}},
    {"huodong_anniu_haoli", {45, 103}},
    {"huodong_icon_souxun", {46}},
    {"huodong_youjiang", {47}},
    {"huodong_anniu_diyumancu", {48, 55}},
    {"huodong_anniu_xianshiduobao", {49, 79, 96}},
    {"huodong_anniu_long", {50, 52}},
    {"huodong_anniu_kuafu", {51, 92}},
    {"huodong_anniu_digore", {57}},
    {"huodong_icon_xianshiduihuan", {58, 93}},
    {"huodong_anniu_zhanlibipin", {59}},
    {"huodong_anniu_zhongqiujifu", {62}},
    {"huodong_anniu_leijidenglu", {63, 85}},
    {"huodong_anniu_meiri", {64}},
    {"huodong_icon_qiridenglu", {66, 86}},
    {"huodong_icon_yijishilian", {67}},
    {"huodong_icon_lingdikuozhang", {68}},
    {"huodong_icon_meirihuoyue", {69}},
    {"huodong_icon_daGM", {70}},
    {"huodong_anniu_zuiqianglingzu", {71}},
    {"huodong_icon_zhengfuwangzuo", {72}},
    {"huodong_icon_gongcejiangli", {73}},
    {"huodong_icon_year", {74}},
    {"huodong_icon_wenda", {75}},
    {"huodong_anniu_yuanbaoduobao", {78, 95}},
    {"huodong_icon_haizhanlibao", {82, 107}},
    {"gaoji_gift", {88, 94}},
    {"huodong_anniu_nianshoubox", {89}},
    {"huodong_anniu_lueduo", {102, 106}},
    {"ui_lianmengliliang_icon_1", {104}},
};

/// The activities of a group that run, and the panel of the one that was opened last.
class promotionView final : public View {
 public:
  using View::View;

  void show(int64_t group, int64_t firstId);

 private:
  void init() override;
  void refreshList();
  static void fill(Row& row, const Tab& tab);
  void choose(int64_t activityId);
  void showDetail(const Value& c);
  void mark(int64_t activityId);
  void scrollToTab();
  /// Shows it if it was kept.
  bool showKept(int64_t activityId);
  void clearPanels();

  int64_t group_ = eventGroup, current_ = 0;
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
}

void promotionView::show(int64_t group, int64_t firstId) {
  group_ = group;
  setText("title", group == shopGroup    ? "giftShop"_text
                   : group == thirdGroup ? "festivals"_text
                   : group == offerGroup ? "offers"_text
                                         : "events"_text);
  sendCommand(build::ACTIVITY_LIST(group, firstId ? Value(firstId) : Value()));
}

void promotionView::refreshList() {
  std::vector<Tab> tabs;
  for (const Tab& tab : activityState().activityList)
    if (tab->gp == group_ && cfgStore().row(CfgType::ACTIVITY_LIST, tab->id)) tabs.push_back(tab);
  const bool isFirst = tabs_.records().empty();
  tabs_.setRecords(std::move(tabs));
  if (isFirst) scrollToTab();
}

void promotionView::fill(Row& row, const Tab& tab) {
  showSideTab(row, activitySign(tab->id), cfgStore().row(CfgType::ACTIVITY_LIST, tab->id)["name"].toText(),
              hasNews(tab->id));
  const std::string discount = tab->zk.toText();
  row.widget("img_discount").setVisible(!discount.empty());
  row.setText("text_dis1", discount);
}

void promotionView::choose(int64_t activityId) {
  if (activityId != current_ && !showKept(activityId)) sendCommand(build::ACTIVITY_INIT_VIEW(activityId));
}

static ActivityPanel& panelOn(const Node& node) {
  return dynamic_cast<ActivityPanel&>(*node.controllers().front());
}

/// Whoever has asked for it.
void promotionView::showDetail(const Value& c) {
  const int64_t activityId = c["activityId"].toInt();
  if (!activityId || showKept(activityId)) return;
  clearPanels();
  mark(activityId);
  widget("hint").setVisible(false);
  for (const ActivityKind& kind : activityKinds())
    if (std::ranges::count(kind.ids, activityId) && (!kind.fits || kind.fits(c)))
      return panelOn(panels_.add(kind.make(c).release())).open(c);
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
  constexpr int64_t maze = 90;
  const auto button = activityState().activity_buttons_show[maze];
  return button && button->countdown.left() > 0 ? "" : "notTimeForIt"_text;
}
static TextId hasNoShip() {
  return activityState().activity_buttons_show[ACTIVITY_ID_MYSTICAL_SHIP] ? "" : "notTimeForIt"_text;
}

static constexpr int64_t events = 1;
static const Ways ways{{"giftwin", [] { openActivities(shopGroup); }},
                       {"wonderwin", [] { openActivities(events, 54); }},
                       {"shipshopwin", [] { openActivities(events, ACTIVITY_ID_MYSTICAL_SHIP); }, hasNoShip},
                       {"mazeactivity", openMaze, hasNoMaze},
                       {"integralWheel", [] { openActivities(3, ACTIVITY_ID_TURNPLATE); }}};

static const ScriptScreens screens{
    {"activity", [](std::string_view id) { openActivities(1, Value(id).toInt()); }}};
