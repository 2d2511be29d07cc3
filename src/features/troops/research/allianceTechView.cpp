/*
 * Shows the alliance's technologies as a tree and leads a tap to the running study or to the
 * window for gifts. init asks the server for the data and registers refresh, which makes one
 * TechFace of each technology and passes them all to the show of TechTree. Afterwards it scrolls
 * to what matters most, unless the window is only being refilled.
 */
#include "alliance/alliance.h"
#include "common/Shown.h"
#include "engine/ui/Text.h"
#include "model/state/techs.h"
#include "model/techMgr.h"
#include "model/text.h"
#include "protocol/build.h"
#include "troops/research/TechTree.h"
#include "troops/research/allianceTechs.h"
#include "troops/research/windows.h"

namespace {

/// What the alliance can find out, and how much the player has given to it.
class allianceTechView final : public TechTree {
 public:
  using TechTree::TechTree;

 private:
  void init() override;
  void refresh();
  void chosen(int64_t techid) override;
};

void allianceTechView::init() {
  closeOn({"close"});
  onEvent(News::closeAlliance, [this] { close(); });
  // The layout also serves the research of buildings; its parts for workers are hidden here.
  for (const char* workers : {"Image_farmer", "addBtn"}) widget(workers).setVisible(false);
  setText("title", "researchOfAlliance"_text);
  setText("Text_workersType", cfgStore().row(CfgType::ETC, 9012)["name"].toText() + ":");
  shows(build::FAMILY_TECH(), {}, {.answer = MsgType::FAMILY_TECH_UPDATING});
  shows([this] { refresh(); });
}

/// The part of the gifts for the next level that is there.
double givenPart(const familyTechData& tech) {
  const Value& row = tech.getDef();
  const Value& next = cfgStore().row(CfgType::TECH_FAMILY, row["nextid"]);
  // The goal is the "point" of the next row, but of the technology's own row if its status is
  // TECH_GIVEN or no row follows. 150 points of 600 give 0.25, more than enough gives 1, and a
  // goal of 0 gives 0.
  const double needed = (tech.lockStatus != TECH_GIVEN && next ? next : row)["point"].toNumber();
  return needed > 0 ? std::min(1.0, double(tech.point) / needed) : 0;
}

void allianceTechView::refresh() {
  setText("Text_FarmerNum", me::formatThousands(techState().allianceGivenData->gongxian));
  std::map<int64_t, TechFace> faces;
  for (const auto& [techid, tech] : techMgr::initFamilyTechDatas()) {
    const int64_t level = techMgr::getFamilyTechLevel(techid);
    const bool isStudied = isAllianceStudying(techid);
    // The order of the tests counts: a running study wins over a level already reached, and
    // lockStatus decides only at level 0. While it is studied, the part given is 0, which hides
    // the ring.
    faces[techid] = {.row = tech->getDef(),
                     .state = isStudied                         ? TechFace::studied
                              : level > 0                       ? TechFace::known
                              : tech->lockStatus == TECH_UNUSED ? TechFace::locked
                                                                : TechFace::open,
                     .level = level,
                     .highest = highestLevel(CfgType::TECH_FAMILY, tech->getDef()),
                     .ready = tech->countdown,
                     .given = isStudied ? 0 : givenPart(*tech),
                     .recommended = isRecommended(techid)};
  }
  show(faces);
  // A refill leaves the tree where the player has scrolled it.
  if (Shown::isRefilling()) return;
  // The recommended technology comes first, then the one being studied; the first match ends the
  // search, and without a match the tree stays where it is.
  for (const auto isNews : {isRecommended, isAllianceStudying})
    for (const auto& [techid, face] : faces)
      if (isNews(techid)) return lookAt(techid);
}

void allianceTechView::chosen(int64_t techid) {
  isAllianceStudying(techid) ? openRunningAllianceStudy(techid) : openAllianceTechDetail(techid);
}

}  // namespace

void openAllianceTechs() {
  winMgr::openOnce<allianceTechView>({}, {.layout = "techView"});
  sendCommand(build::MSG_RED_POINT_REMOVE("up_tech"));
}
