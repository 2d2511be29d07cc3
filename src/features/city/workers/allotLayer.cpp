/*
 * Sorts the city's workplaces by job and gives the places of a job to that job's panel, which
 * lists them and offers one button to fill or empty them together. refresh() gathers everything
 * from the player's state, so the panels keep no numbers of their own beyond the records of their
 * table. The panels do not change workers themselves: they send a command with the wanted counts.
 * A city update is compared with the last known number of idle workers to tell the player of the
 * difference.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "city/workers/allotPopOver.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/anim/AnimNode.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/state/buildings.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// All workplaces of the city by job. A tap on one opens its pop-over; a button of each job brings all its
/// places to their fewest or their most workers.
class allotLayer final : public View {
 public:
  using View::View;

 private:
  class JobPanel;
  void init() override;
  void refresh();
  void tellIdle();
  void getMoreWorkers();

  std::vector<JobPanel*> jobs_;  // in the order of WorkerJob
  int64_t idle_ = 0;             // as the player has seen them last
};

}  // namespace

/// The places of one job.
class allotLayer::JobPanel final : public View {
 public:
  JobPanel(Node& node, WorkerJob job) : View(node), job_(job) {}

  // Takes the list by value and moves it into the table as the last step, because the total and
  // the choice of button still have to read it.
  void show(std::vector<Workplace> places) {
    int64_t total = 0;
    for (const Workplace& place : places) total += place.workers.present;
    setText("num", std::to_string(total));
    // The button for the most workers needs idle workers and a place with room. For an empty list
    // all_of is true, so `more` is false and the other button shows, disabled.
    const bool more = user().idlefarmer > 0 && !std::ranges::all_of(places, &Workplace::isFull);
    // A gathering spot takes all of its workers or none, so its panel gets neither button.
    const bool settable = job_ != JOB_COLLECTER;
    most_.setVisible(settable && more);
    fewest_.setVisible(settable && !more);
    me::setBtnEnabled(fewest_, !places.empty());
    places_.setRecords(std::move(places));
  }

 private:
  void init() override {
    setText("job", jobNameTexts[job_ - 1]);
    onClick("Button_AllotMin", [this] { setAll(&WorkerLimits::least); });
    onClick("Button_AllotMax", [this] { setAll(&WorkerLimits::most); });
  }

  // The member pointer picks which limit is sent, `least` or `most`, so both buttons share this
  // loop. All places of the panel go out in one command.
  void setAll(int64_t WorkerLimits::*count) {
    Value wanted = Value::list();
    for (const Workplace& place : places_.records()) wanted.push(workersWanted(place, place.workers.*count));
    sendCommand(build::CITY_BUILDING_FARMERCHANGE(wanted));
  }

  static void fill(Row& cell, const Workplace& place) {
    // The binding follows the order in which WorkerLimits declares its fields; reordering them
    // there would silently swap these numbers.
    const auto& [least, most, present] = place.workers;
    cell.widget<Image>("icon").setPicture(place.job == JOB_COLLECTER ? resIconByType(place.def)
                                                                     : getEraSmallIcon(place.def));
    cell.setText("a_num", fmt::format("{}/{}", present, most));
    cell.setText("a_per", efficiency(present, most));
    // A site has JOB_BUILDER as its job, so the type of the building is asked instead. A military
    // or research building under construction that lacks builders is therefore marked as well.
    const WorkerJob inside = getJobTypeOfBuilding(place.def["type"].text());
    if (place.isFull() || (inside != JOB_MILITARY && inside != JOB_TECH)) return;
    Node& panel = cell.widget("Panel_ani");
    auto& hurry = panel.make<AnimNode>("ui_anim_manxiaolv_01");
    hurry.setPosition({panel.size().width / 2, panel.size().height / 2});
    hurry.play("Animation1", true);
  }

  static void tap(Row&, const Workplace& place) {
    place.job == JOB_COLLECTER ? showTip("whereToGetGatherers"_text) : openWorkers(place);
  }

  const WorkerJob job_;
  Node &fewest_ = widget("Button_AllotMin"), &most_ = widget("Button_AllotMax");
  TableList<Workplace> places_{*this, "list", "allotItem", fill, {.tap = tap}};
};

void allotLayer::init() {
  closeOn({"fixLayout", "close"});
  onClick("Button_add", [this] { getMoreWorkers(); });
  // The panels must be made in the order of the enum without a gap, since refresh() takes the
  // panel at index i for WorkerJob(i + 1).
  for (int job = JOB_FARMER; job <= JOB_BUILDER; job++)
    jobs_.push_back(&viewOn<JobPanel>(widget(fmt::format("allotItem_{}", job)), WorkerJob(job)));
  // Taken before the updates are listened to, so that the first one reports only what has changed
  // since the window opened.
  idle_ = user().idlefarmer;
  onMessage(MsgType::CITY_UPDATE, [this](const Value&) { tellIdle(); });
  shows([this] { refresh(); });
}

void allotLayer::refresh() {
  const PlayerData& u = user();
  std::map<WorkerJob, std::vector<Workplace>> places;
  for (Workplace& place : workplaces()) places[place.job].push_back(std::move(place));
  int64_t gatherers = 0;
  // The gatherers are counted before the next loop, which moves the lists out of the map. Indexing
  // the map also creates an empty list for a job without places, so its panel is cleared.
  for (const Workplace& spot : places[JOB_COLLECTER]) gatherers += spot.workers.present;
  for (size_t i = 0; i < jobs_.size(); i++) jobs_[i]->show(std::move(places[WorkerJob(i + 1)]));
  setText("free_num", std::to_string(u.idlefarmer));
  setText("farmer_num_use", std::to_string(u.maxfarmer - u.idlefarmer));
  setText("caiji_farmer_num", std::to_string(gatherers));
}

void allotLayer::tellIdle() {
  // exchange() stores the new number and returns the old one: from 5 to 8 idle workers gives 8 -
  // 5, shown as "+3", and from 8 to 6 gives "-2".
  const int64_t more = user().idlefarmer - std::exchange(idle_, user().idlefarmer);
  if (more != 0) showTip(formatText("idleWorkers"_text, fmt::format("{:+}", more)));
}

/// They come with new houses, or with better ones.
void allotLayer::getMoreWorkers() {
  const auto centre = buildingState().centerBuild;
  const int64_t most = centre ? centre->getDef()["extValue"]["house"].toInt() : 0;
  // Houses still being built count too, so that they use up the allowance of the centre. Without a
  // centre the allowance is 0.
  const int64_t houses = buildingState().buildingTypeNum[BUILDING_TYPE_HOUSE].toInt() +
                         countBuildingDateLine(BUILDING_TYPE_HOUSE, BUILD_STATE_STRUCT);
  buildingObj* house = nullptr;  // the one that grows soonest
  mainCity()->part<CityBuildings>().each([&house](buildingObj& one) {
    // The strict comparison keeps the first house found among those of the same lowest level.
    if (one.type() == BUILDING_TYPE_HOUSE &&
        (!house || one.getDef()["level"].toInt() < house->getDef()["level"].toInt()))
      house = &one;
  });
  // From here on only local variables may be used, as this window is among those removed.
  winMgr::removeAllWindows();  // with this one
  if (houses < most || !house) return openBuildShop(BUILDING_TYPE_HOUSE);
  mainCity()->maplayer().focusNode(house->node(), house->own([house] { house->showOptMenu(); }));
}

void openAllotment() { winMgr::openOnce<allotLayer>(); }
