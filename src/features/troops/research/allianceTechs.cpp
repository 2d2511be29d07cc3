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
  return *findResource(quarters[me::nowMs() / 60'000 % 60 / 15]);
}

int64_t contributionFor(const Value& row) {
  return contributionFor(row, user().propertyValue["LianMengMetalAdd"].toNumber());
}

bool decidesOnTechs() {
  const auto member = allianceState().familyMember;
  return member && leadsAlliance(member->degree);
}

int64_t techidOf(int64_t row) { return cfgStore().row(CfgType::TECH_FAMILY, row)["techid"].toInt(); }

void RecommendTag::init() {
  node().setTouchable(true);
  node().onClick([this] {
    if (!mayChange_) return showTip("notAllowed"_text);
    const auto tech = techState().familyTechDatas[techid_];
    sendCommand(build::MSG_ALLIANCE_TECH_TAG(isRecommended() || !tech ? 0 : tech->defId));
  });
  onMessage(MsgType::MSG_ALLIANCE_TECH_TAG, [this](const Value& c) {
    recommended_ = c["techid"].toInt();
    mark();
  });
}

void RecommendTag::show(int64_t techid, int64_t recommended, bool mayChange) {
  techid_ = techid;
  recommended_ = recommended;
  mayChange_ = mayChange;
  mark();
}

void RecommendTag::mark() { widget("Image_tag").setVisible(isRecommended()); }
