/*
 * Answers what the windows about alliance technologies have in common to ask: which resource is
 * given now, what a gift earns, who decides, and what is studied or recommended. The answers are
 * worked out from the state and the clock at each call, so callers should ask again rather than
 * keep them.
 */
#include "troops/research/allianceTechs.h"

#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/PlayerData.h"
#include "model/records/alliance.h"
#include "model/records/techs.h"
#include "model/state/alliance.h"
#include "model/state/techs.h"
#include "model/time.h"
#include "protocol/build.h"
#include "tables/alliance.h"
#include "tables/formulas.h"

const Resource& resourceOfNow() {
  constexpr GoodsId quarters[] = {FOOD, STONE, WOOD, GOLD};
  // Minute 37 of the hour gives 37 / 15 = 2, which is wood; the four start over with each hour.
  return *findResource(quarters[me::nowMs() / 60'000 % 60 / 15]);
}

int64_t contributionFor(const Value& row) {
  return contributionFor(row, user().propertyValue["LianMengMetalAdd"].toNumber());
}

bool decidesOnTechs() {
  const auto member = allianceState().familyMember;
  return member && leadsAlliance(member->degree);
}

bool isAllianceStudying(int64_t techid) {
  // A technology the server has sent nothing about counts as not studied.
  const auto tech = techState().familyTechServerDatas[techid];
  return tech && (tech->lockStatus == TECH_TECHING || tech->lockStatus == TECH_TECHING_UNSED);
}

bool isRecommended(int64_t techid) {
  // recommendedTech is the id of a row, that is of one level, so it is turned into a techid before
  // comparing.
  return cfgStore().row(CfgType::TECH_FAMILY, techState().recommendedTech)["techid"].toInt() == techid;
}

void showRecommendation(View& window, int64_t techid, bool mayChange) {
  window.onClick("Image_recomendTag", [techid, mayChange] {
    if (!mayChange) return showTip("notAllowed"_text);
    const auto tech = techState().familyTechDatas[techid];
    // Works as a switch: a tap on the recommended technology sends 0 instead of an id, and so does
    // one without data.
    sendCommand(build::MSG_ALLIANCE_TECH_TAG(isRecommended(techid) || !tech ? 0 : tech->defId));
  });
  window.shows([&window, techid] { window.widget("Image_tag").setVisible(isRecommended(techid)); });
}
