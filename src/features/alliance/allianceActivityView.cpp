/*
 * Lists the alliance's activities on the left and shows the chosen one on the right. A tap only
 * asks the server: choose() sends the request, and the panel changes when the ACTIVITY_INIT_VIEW
 * message comes back and showPanel() runs. The selected row therefore follows the server's answer
 * and not the tap. The same message opens a panel when it comes without a tap.
 */
#include "alliance/manwangCell.h"
#include "alliance/windows.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/records/activities.h"
#include "model/state/activities.h"
#include "protocol/build.h"
#include "rules/alliance.h"

namespace {

/// The alliance's own activities: their list, and the one that the server has told about last.
class allianceActivityView final : public View {
 public:
  using View::View;

 private:
  // A made-up entry at the end of the list. It is never requested: choose() answers it with a tip.
  static constexpr int64_t toCome = 101;
  void init() override;
  void refreshList();
  static void fill(Row& row, int64_t activity);
  void choose(int64_t activity);
  void showPanel(int64_t activity);

  TableList<int64_t> activities_{*this,
                                 "Image_left",
                                 "table_cell",
                                 [](Row& row, int64_t activity) { fill(row, activity); },
                                 {.tap = [this](Row&, int64_t activity) { choose(activity); },
                                  .key = [](int64_t activity) { return Value(activity); }}};
};

void allianceActivityView::init() {
  closeOn({"close"});
  onEvent(News::closeAlliance, [this] { close(); });
  onMessage(MsgType::ACTIVITY_INIT_VIEW, [this](const Value& c) {
    // Messages that name no activity leave the panel as it is.
    if (c.has("activityId")) showPanel(c["activityId"].toInt());
  });
  shows(build::ACTIVITY_LIST(int64_t(allianceGroup), {}));
  shows([this] { refreshList(); });
}

void allianceActivityView::refreshList() {
  std::vector<int64_t> activities;
  // Activities of other groups are in the same state and are left out here.
  for (const auto& entry : activityState().activityList)
    if (entry->gp == allianceGroup) activities.push_back(entry->id);
  activities.push_back(toCome);
  activities_.setRecords(std::move(activities));
}

void allianceActivityView::fill(Row& row, int64_t activity) {
  const Value& def = cfgStore().row(CfgType::ACTIVITY_LIST, activity);
  const bool isInvasion = activity == BARBARIAN_ACTIVITY_ID;
  // An id without a config row gets the title for things to come.
  row.setText("nameTxt", def ? def["name"].toText() : "moreToCome"_text);
  row.widget<Image>("icon").setPicture(isInvasion ? "world_task_5.png" : "world_task_16.png");
  row.widget("redpoint").setVisible(isInvasion && hasBossNews());
  row.widget("ImageView_cell_select").setVisible(row.selected);
}

void allianceActivityView::choose(int64_t activity) {
  if (activity == toCome) return showTip("comingSoon"_text);
  if (activities_.selection() != activity) request(build::ACTIVITY_INIT_VIEW(activity));
}

void allianceActivityView::showPanel(int64_t activity) {
  // A repeated message for the open activity must not rebuild its panel, which would throw away
  // what it shows.
  if (activities_.selection() == activity) return;
  Node& panel = widget("Panel_right");
  panel.removeChildren();
  activities_.select(activity);
  // release() gives up the pointer, so the panel has to take the new view over. For other
  // activities the panel stays empty.
  if (activity == BARBARIAN_ACTIVITY_ID) panel.add(makeView<manwangCell>().release());
}

}  // namespace

void openAllianceActivities() { winMgr::openOnce<allianceActivityView>(); }
