/*
 * Shows what a building can research as a tree, and how many work there. openResearch has
 * setBuilding tie the window to a plot and its type of technologies; refresh then turns their data
 * into faces for the show of TechTree. pointAt has to come after that, since it needs a cell that
 * exists. A tap leads to the running study or to the details.
 */
#include <fmt/format.h>

#include "city/city.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/state/techs.h"
#include "model/techMgr.h"
#include "model/text.h"
#include "troops/research/TechTree.h"
#include "troops/research/windows.h"
#include "troops/troops.h"

namespace {

/// What a building can find out, and who works there.
class techView final : public TechTree {
 public:
  using TechTree::TechTree;

  void setBuilding(int64_t plot);
  void pointAt(int64_t techid);

 private:
  void init() override;
  void refresh();
  void chosen(int64_t techid) override;

  std::string type_;  // of the technologies
  int64_t plot_ = 0;
};

void techView::init() {
  closeOn({"close"});
  // Belongs to the gifts of the alliance, which uses the same layout.
  widget("Image_given").setVisible(false);
  onClick("addBtn", [this] { openWorkers(plot_); });
}

/// "tech:2", among other things, is research of type 2.
std::string researchOf(const Value& building) {
  // The first "tech" pair decides; a building without one yields an empty type.
  const Value pairs = parsePairs(building["ext"].text());
  for (const Value& pair : pairs.items())
    if (pair[0].text() == "tech") return pair[1].toText();
  return "";
}

void techView::setBuilding(int64_t plot) {
  plot_ = plot;
  const auto building = buildingState().building[plot];
  // With nothing built on the plot, no refresh is registered and the tree stays empty.
  if (!building) return;
  chooseResearch(plot);
  type_ = researchOf(building->getDef());
  setText("title", building->getDef()["name"].toText());
  setText("Text_workersType", "workersWord"_text);
  shows([this] { refresh(); });
  // Starts at the study under way, if there is one; otherwise the tree is not moved.
  for (const auto& [id, tech] : techState().techTypeDatas)
    if (tech->lockStatus == TECH_TECHING) return lookAt(tech->getDef()["techid"].toInt());
}

void techView::refresh() {
  // Looked up again at each refresh, as the number of workers changes and the plot may be empty.
  if (const auto building = buildingState().building[plot_])
    setText("Text_FarmerNum",
            fmt::format("{}/{}", building->worker, building->getDef()["inmaxfarmer"].toInt()));
  std::map<int64_t, TechFace> faces;
  for (const auto& [id, tech] : techMgr::initTechTypeDatas(type_)) {
    // Indexed by the distance of lockStatus from TECH_UNUSED, so the order must follow the
    // statuses: 0 is locked, 1 known, 2 open, 3 studied and 4 known again. A status outside these
    // five would read past the table, so a new one needs its entry here.
    static constexpr TechFace::State states[] = {TechFace::locked, TechFace::known, TechFace::open,
                                                 TechFace::studied, TechFace::known};
    const Value& row = tech->getDef();
    const int64_t techid = row["techid"].toInt();
    faces[techid] = {.row = row,
                     .state = states[tech->lockStatus - TECH_UNUSED],
                     .level = techMgr::getTechLevel(techid),
                     .highest = highestLevel(CfgType::TECH_UPDATE, row),
                     .ready = tech->countdown};
  }
  show(faces);
}

void techView::chosen(int64_t techid) {
  techMgr::getStudiedTech(techid) ? openRunningStudy(techid) : openTechDetail(techid);
}

void techView::pointAt(int64_t techid) {
  Node* cell = cellOf(techid);
  if (!cell) return showTip("techNotFoundHere"_text);
  constexpr double seconds = 0.5;
  lookAt(techid, seconds);
  if (techMgr::getStudiedTech(techid)) return;  // it is under way
  // Waits as long as the scrolling takes, so that the hint points to where the button comes to
  // rest.
  after(seconds, [this, cell] { hintAt(widgetBelow(*cell, "Button_Center")); });
}

}  // namespace

void openResearch(int64_t plot, int64_t techid) {
  auto& window = winMgr::openOnce<techView>([&](techView& tree) { tree.setBuilding(plot); });
  // A techid of 0 means that none is to be pointed at. Otherwise this scrolls last and so
  // overrides the position chosen by setBuilding.
  if (techid != 0) window.pointAt(techid);
}
