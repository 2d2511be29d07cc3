/*
 * Runs a queue of tasks behind a progress bar. onEnter fills the queue and startLoading fixes the
 * total; runTasks then starts one task a frame, and taskDone counts those that have ended. The
 * last one leads to loadComplete. Derived layers replace the queue and the ending. Each task must
 * report exactly once, or the count misses the total and the screen stays.
 */
#include "shell/loadingLayer.h"

#include <fmt/format.h>

#include <charconv>

#include "city/city.h"
#include "common/Client.h"
#include "common/me.h"
#include "engine/core/report.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/dataFiles.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/state/login.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "world/world.h"

void loadingLayer::init() { enterScene(SCENE_LOADING); }

void loadingLayer::onEnter() {
  if (!fisrtInCity_) {
    resetView();
    hideWorldMap();
    // If the city can be shown again there is nothing to load. Otherwise it goes on with the full
    // loading, as after a sign-in.
    if (showCity()) return close();
  }
  // Must come before queueTasks, which picks the sheets by this look.
  setCityLook(me::randomInt(4));
  queueTasks();
  startLoading();
}

void loadingLayer::resetView() {
  for (const char* name : {"bg", "Image_1", "info"}) widget(name).setVisible(false);
  for (const char* name : {"cloud_left", "cloud_right"}) widget(name).setVisible(true);
  setText("info", "0%");
}

// ---------------------------------------------------------------- tasks

static bool isForAnother(std::string_view sheet, std::string_view mark, int64_t wanted) {
  const size_t at = sheet.find(mark);
  // Starts as the wanted number, so a sheet without the mark, or with no digits after it, is for
  // everybody. "build_c3" with 2 wanted reads 3 and is for another.
  int64_t number = wanted;
  if (at != sheet.npos) std::from_chars(sheet.data() + at + mark.size(), sheet.data() + sheet.size(), number);
  return number != wanted;
}

bool isSheetNeeded(std::string_view sheet, int64_t countryId, int64_t cityLook) {
  return !isForAnother(sheet, "build_c", countryId) && !isForAnother(sheet, "neicheng_", cityLook);
}

void addDecoyImages(std::deque<LoadTask>& tasks) {
  constexpr size_t decoys = 256;
  // Rounded up, so the decoys run out no later than the gaps: 10 tasks give (256 + 9) / 10 = 26.
  // The max keeps an empty queue from dividing by zero.
  const size_t block = (decoys + tasks.size() - 1) / std::max<size_t>(1, tasks.size());
  size_t at = 0;
  for (size_t i = 1; i <= decoys; i++) {
    tasks.insert(tasks.begin() + ptrdiff_t(at),
                 {LOAD_TASK_IMAGE, fmt::format("temp_image/ui_hunxi_1_{}.png", i)});
    // Steps over the block and one real task, from 0 to 27 for blocks of 26. The cap keeps
    // insertion in front of the last task.
    if (i % block == 0) at = std::min(at + block + 1, tasks.size() - 1);
  }
}

void loadingLayer::queueTasks() {
  // Also drops tasks that were added before the layer was entered.
  tasks_.clear();
  const Value lists = me::readDataFile("config/preload.json");
  // Kept as a member, because start looks up a sheet's pictures when its turn comes.
  sheets_ = lists["sheets"];
  for (const auto& [sheet, pictures] : sheets_.fields())
    if (isSheetNeeded(sheet, user().countryId, user().cityLookIndex))
      addTask(std::string(sheet), LOAD_TASK_PLIST);
  for (const Value& file : lists["music"].items()) addTask(file.toText(), LOAD_TASK_MUSIC);
  for (const Value& file : lists["effects"].items()) addTask(file.toText(), LOAD_TASK_EFFECT);
  addTask(loadMapData);
  for (const char* picture : {"titlewordRedBg.png", "btn_jijie.png", "btn_yuanzhu.png"})
    addTask(picture, LOAD_TASK_IMAGE);
  for (const char* anim :
       {"keji_jiesuo", "nongminAni", "yang_3634", "ying_fx", "ying_fxy", "i_button_activit_1", "fire"})
    addTask(anim, LOAD_TASK_ARMATURE);
  // The clouds that part over the city.
  for (const char* cloud : {"clouds.png", "cloud.png"})
    addTask([cloud] { engine().canvas.prepare(*engine().pictures.get(cloud), 2); });
  for (CfgType kind : {CfgType::BUILDING_SHOP, CfgType::VIP_INFO}) addTask([kind] { cfgStore()[kind]; });
  // Last, since decoys are spread among the tasks queued so far.
  if (loginState().loadingObfuscateImg) addDecoyImages(tasks_);
}

void loadingLayer::startLoading() {
  // Taken once, so a task added later would upset the count.
  total_ = tasks_.size();
  done_ = 0;
  logLine(fmt::format("loadingLayer ={}", total_));
  work(runTasks());
}

Job loadingLayer::runTasks() {
  while (!tasks_.empty()) {
    // Moved out before it runs, so the task doesn't depend on the queue any more.
    const LoadTask task = std::move(tasks_.front());
    tasks_.pop_front();
    start(task);
    co_await nextFrame;
  }
}

/// Makes the pixels of a picture that will be shown soon.
static void prepare(std::string_view picture) {
  if (engine().pictures.has(picture)) engine().canvas.prepare(*engine().pictures.get(picture));
}

void loadingLayer::start(const LoadTask& task) {
  switch (task.kind) {
    case LOAD_TASK_FUNC:
      task.function();
      break;
    case LOAD_TASK_MUSIC:
    case LOAD_TASK_EFFECT:
      // The result is ignored: a sound that can't be loaded counts as done too, and doesn't hold
      // up the screen.
      return engine().sounds.preload(task.name, own([this](bool) { taskDone(); }));
    case LOAD_TASK_IMAGE:
      prepare(task.name);
      break;
    case LOAD_TASK_PLIST: {
      const Value pictures = sheets_[task.name];
      // An empty sheet has no last picture to report it, so it leaves for the common taskDone
      // below.
      if (pictures.size() == 0) break;
      // One picture a tick. runTasks doesn't wait for it, so later tasks start meanwhile and tasks
      // may end out of order.
      every(
          0,
          [this, pictures, at = 0](double, bool last) mutable {
            prepare(pictures[at++].text());
            if (last) taskDone();
          },
          int(pictures.size()));
      return;
    }
    case LOAD_TASK_ARMATURE:
      // A missing animation is passed over and still counts as done.
      if (engine().files.find("anim/" + task.name + ".xml"))
        for (const Anim::Part& part : engine().anims.get(task.name)->parts)
          if (part.picture) engine().canvas.prepare(*part.picture);
      break;
  }
  taskDone();
}

void loadingLayer::taskDone() {
  done_++;
  bar_.setFraction(double(done_), double(total_));
  widget("img_light").setX(bar_.size().width * bar_.fraction());
  // Whole numbers, rounded down: 3 of 7 shows 42%, and 100% appears only with the last task.
  setText("info", fmt::format("{}%", 100 * done_ / total_));
  // Put off, so that loadComplete, which may close the layer, doesn't run inside the callback of
  // the last task.
  if (done_ == total_) after(0, [this] { loadComplete(); });
}

// ---------------------------------------------------------------- and on

void loadingLayer::whenConnected(Callback<void()> then) {
  // Looks again every half second, without a limit, until both conditions hold.
  if (gameConn().canSend() && !gameConn().bShowNetInterrupt) return then();
  after(0.5, [this, then] { whenConnected(then); });
}

void loadingLayer::loadComplete() {
  sendCommand(build::PING(me::nowMs()));
  // The flag is copied, so the callback needs nothing from this layer after openCity, even if the
  // layer is gone by then.
  whenConnected([first = fisrtInCity_] {
    openCity();
    if (first) initFortDatas();
    sendCommand(first ? build::ROLE_INFO(0) : build::ROLE_DATELINE_DATA());
  });
}
