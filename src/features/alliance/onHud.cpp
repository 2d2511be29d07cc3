/*
 * Connects the alliance to the HUD: it binds two buttons to the windows they open, supplies the
 * condition for the hint on the alliance button, and reacts when the server reports that the
 * player's alliance is gone.
 */
#include "alliance/alliance.h"
#include "common/Client.h"
#include "common/winMgr.h"
#include "hud/Hud.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/state/ranks.h"
#include "rules/alliance.h"

// Without an alliance, only a waiting invitation calls for attention.
static bool doesAllianceCall() {
  if (allianceState().familyUid <= 0) return !allianceState().familyRequestList.empty();
  return hasBossNews() || isRallyCalled() || rankState().red_point.contains("up_tech");
}

static constexpr HudButton buttons[] = {{"guildBtn", openAlliance},
                                        {"act_btn_citymove", openAllianceCityMove}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.mark("guildBtn_hint", doesAllianceCall);
  hud.onScene(MsgType::FAMILY_NOT_INFOR_HINT, [](const Value& c) {
    constexpr int64_t allianceGone = 562;
    if (c["alertId"].toInt() != allianceGone || !winMgr::getWindow("allianceview")) return;
    // The handler ignores the answer, so the alliance windows are told to close whichever way the
    // box ends.
    client().showConfirm(
        "noLongerInAlliance"_text, [](bool) { client().events.post(News::closeAlliance); }, false);
  });
});
