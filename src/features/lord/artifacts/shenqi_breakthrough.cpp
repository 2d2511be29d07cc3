#include "common/blocks/RequirementList.h"
#include "common/request.h"
#include "items/items.h"
#include "lord/windows.h"
#include "model/formatText.h"
#include "model/records/buildings.h"
#include "model/records/looks.h"
#include "model/state/buildings.h"
#include "model/state/looks.h"
#include "protocol/build.h"
#include "rules/artifacts.h"
#include "rules/icons.h"

namespace {

/// An artifact enters its next stage, in which it can reach higher levels.
class shenqi_breakthrough final : public View {
 public:
  using View::View;
  void setArtifact(int64_t id) {
    id_ = id;
    shows([this] { refreshBreak(); });
  }

 private:
  void init() override;
  void refreshBreak();

  int64_t id_ = 0;  // GOD_WEAPON row
  RequirementList conditions_{*this, "conditions"}, materials_{*this, "nlist_2"};
};

void shenqi_breakthrough::init() {
  closeOn({"close", "fixLayout"});
  onClick("breakthroughBtn", [this] {
    close();
    request(build::MSG_SHENQI_BREAK(id_));
  });
}

void shenqi_breakthrough::refreshBreak() {
  const auto own = looksState().artifacts[id_];
  if (!own) return;
  const Value &now = cfgStore().row(CfgType::GOD_WEAPON_BREAK, own->breakId),
              &next = cfgStore().row(CfgType::GOD_WEAPON_BREAK, own->breakId + 1);
  const int64_t level = cfgStore().row(CfgType::GOD_WEAPON_STRENGTHEN, own->strengthen)["level"].toInt();
  const Value& centre = buildingState().centerBuild ? buildingState().centerBuild->getDef() : Value();
  setText("nowLv", now["maxLevel"].toText());
  setText("nextLv", next["maxLevel"].toText());
  const bool isReady = conditions_.show({{.icon = getEraSmallIcon(centre),
                                          .text = formatText("townCentreLevel"_text, next["condition"]),
                                          .isMet = getCenterLevel() >= next["condition"].toInt()},
                                         {.icon = artifactPicture(own->getDef()),
                                          .text = formatText("artifactLevel"_text, now["maxLevel"]),
                                          .isMet = level >= now["maxLevel"].toInt()}});
  const bool canPay = materials_.show(neededItems(next["breakItems"].toText()));
  me::setBtnEnabled(widget("breakthroughBtn"), isReady && canPay);
}

}  // namespace

void openBreakthrough(int64_t id) {
  winMgr::openOnce<shenqi_breakthrough>([id](shenqi_breakthrough& window) { window.setArtifact(id); });
}
