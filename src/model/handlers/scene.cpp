// Which scene runs.
#include "model/State.h"
#include "model/time.h"
#include "protocol/codes.h"

void enterScene(int64_t id) {
  state().curSceneId = id;
  if (id == SCENE_LOADING) state().loadingStartTime = me::nowMs();
  if (id == SCENE_CITY) state().worldMapViewOpt = 0;
}
void enterCrossMap(Tile target) {
  state().crossMapTargetPos = target;
  enterScene(SCENE_CROSS_WORLD);
}
void setScenePopupsReady(bool on) { state().scenePopupsReady = on; }
void setCityLook(int64_t look) { state().cityLookIndex = look; }
// Gives 0 on the first call after the city was entered and 1 on later calls, since reading sets it
// to 1 and only enterScene(SCENE_CITY) sets it back.
int64_t takeMapViewOpt() { return std::exchange(state().worldMapViewOpt, 1); }
