#include "alliance/alliance.h"
#include "common/request.h"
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

  /// `recommended`: a TECH_FAMILY row.
  void fill(int64_t recommended);

 private:
  void init() override;
  void refresh();
  void chosen(int64_t techid) override;

  int64_t recommended_ = 0;
};

void allianceTechView::init() {
  closeOn({"close"});
  onEvent(News::closeAlliance, [this] { close(); });
  for (const char* workers : {"Image_farmer", "addBtn"}) widget(workers).setVisible(false);
  setText("title", "researchOfAlliance"_text);
  setText("Text_workersType", cfgStore().row(CfgType::ETC, 9012)["name"].toText() + ":");
  onMessage({MsgType::FAMILY_TECH, MsgType::FAMILY_TECH_UPDATING, MsgType::FAMILY_TECH_GIVEN,
             MsgType::FAMILY_FINISH_UPDATING, MsgType::UPDATE_FAMILY_TECH},
            [this] { refresh(); });
  shows(build::FAMILY_TECH(), {}, {.answer = MsgType::FAMILY_TECH_UPDATING, .isKnown = true});
  onMessage(MsgType::MSG_ALLIANCE_TECH_TAG, [this](const Value& c) {
    recommended_ = c["techid"].toInt();
    refresh();
  });
}

void allianceTechView::fill(int64_t recommended) {
  recommended_ = recommended;
  refresh();
  if (cellOf(techidOf(recommended))) return lookAt(techidOf(recommended));
  for (const auto& [techid, tech] : techState().familyTechDatas)
    if (tech->lockStatus == TECH_TECHING_UNSED) return lookAt(techid);
}

/// The part of the gifts for the next level that is there.
double givenPart(const familyTechData& tech) {
  const Value& row = tech.getDef();
  const Value& next = cfgStore().row(CfgType::TECH_FAMILY, row["nextid"]);
  const double needed = (tech.lockStatus != TECH_GIVEN && next ? next : row)["point"].toNumber();
  return needed > 0 ? std::min(1.0, double(tech.point) / needed) : 0;
}

void allianceTechView::refresh() {
  setText("Text_FarmerNum", me::formatThousands(techState().allianceGivenData->gongxian));
  std::map<int64_t, TechFace> faces;
  for (const auto& [techid, tech] : techMgr::initFamilyTechDatas()) {
    const int64_t level = techMgr::getFamilyTechLevel(techid), status = tech->lockStatus;
    const bool isStudied = status == TECH_TECHING || status == TECH_TECHING_UNSED;
    faces[techid] = {.row = tech->getDef(),
                     .state = isStudied               ? TechFace::studied
                              : level > 0             ? TechFace::known
                              : status == TECH_UNUSED ? TechFace::locked
                                                      : TechFace::open,
                     .level = level,
                     .highest = highestLevel(CfgType::TECH_FAMILY, tech->getDef()),
                     .ready = tech->countdown,
                     .given = isStudied ? 0 : givenPart(*tech),
                     .recommended = techidOf(recommended_) == techid};
  }
  show(faces);
}

void allianceTechView::chosen(int64_t techid) {
  const auto tech = techState().familyTechDatas[techid];
  if (!tech) return;
  const bool isStudied = tech->lockStatus == TECH_TECHING || tech->lockStatus == TECH_TECHING_UNSED;
  isStudied ? openRunningAllianceStudy(techid, recommended_) : openAllianceTechDetail(techid, recommended_);
}

}  // namespace

void openAllianceTechs() {
  request(build::FAMILY_TECH(),
          [](const Value& c) {
            winMgr::openOnce<allianceTechView>(
                [&](allianceTechView& window) { window.fill(c["markTechId"].toInt()); },
                {.layout = "techView"});
          },
          {.answer = MsgType::FAMILY_TECH_UPDATING});
  sendCommand(build::MSG_RED_POINT_REMOVE("up_tech"));
}
