/*
 * Takes the player to a tile of the world map, with or without a question. After the confirmation
 * the tile's range is checked, then whether the way is open, and then gotoTile closes the windows
 * and asks the host to jump. gotoTile itself checks neither.
 */
#include "common/gotoTile.h"

#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/Host.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"

bool canEnterWorldMap() {
  if (user().curSceneId != SCENE_CITY || taskState().newBtnIDs.contains(BTN_ID_BATTLE)) return true;
  showTip("worldOpensLater"_text);
  return false;
}

void gotoTile(Tile tile) {
  winMgr::removeAllWindows();
  host().ask(Ask::jumpToPoint, tile);
}

void jumpToWorldPos(Tile tile) {
  jumpToWorldPosWithText(tile, formatText("askGoToPlace"_text, tile.x, tile.y));
}

void jumpToWorldPosWithText(Tile tile, const std::string& question) {
  confirmThen(question, ownerless([tile] {
                // People count from 1 as well as from 0: the size itself still means the last tile.
                const int64_t size = me::getMapSize();
                // With a size of 1200, a coordinate of 1200 passes and is lowered to 1199 below,
                // while 1201 and -1 are refused.
                if (std::min(tile.x, tile.y) < 0 || std::max(tile.x, tile.y) > size) {
                  showAlert("placeBeyondMap"_text);
                  return;
                }
                if (canEnterWorldMap()) gotoTile({std::min(tile.x, size - 1), std::min(tile.y, size - 1)});
              }));
}
