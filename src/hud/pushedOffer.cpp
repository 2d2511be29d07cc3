/*
 * Lets a window of advice show the offer that came with it, and points players outside the city to
 * the way home.
 */
#include "hud/pushedOffer.h"

#include "common/blocks/ItemCell.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/Host.h"
#include "model/PlayerData.h"
#include "protocol/codes.h"

void showPushedOffer(View& window, const Value& push) {
  const Value& offer = push["lpd"];
  if (!offer) return window.widget("panel_gift").remove();  // what is above takes its place
  viewOn<ItemCell>(window.widget("panel_gift"),
                   ItemCell::Widgets{.icon = "image_icon_gift", .frame = "image_frame_gift", .count = ""})
      .setItem(offer["itemId"].toInt(), 1);
  // The deadline starts when the offer is shown, and a click passes on what is left: a countdown
  // of 60 seconds clicked after 20 goes on as 40. The handler changes its own copy of the message.
  window.onClick("btn_gift", [&window, push = push.copy(), ends = Deadline(push["countdown"])]() mutable {
    push.set("countdown", ends.left());
    host().ask(Ask::openPushedGifts, Value::list({push}));
    window.close();
  });
}

bool pointHome() {
  if (user().curSceneId == SCENE_CITY) return false;
  winMgr::removeAllWindows();  // they would cover it
  if (Node* home = engine().scene().find("homeBtn")) hintAt(*home);
  return true;
}
