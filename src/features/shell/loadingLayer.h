#pragma once

#include <deque>
#include <string>

#include "common/View.h"
#include "engine/ui/Bar.h"

enum LoadTaskKind {
  LOAD_TASK_FUNC = 1,  // done at once
  LOAD_TASK_MUSIC,     // a sound file
  LOAD_TASK_EFFECT,
  LOAD_TASK_IMAGE,
  LOAD_TASK_PLIST,     // pictures that belong together: a sheet of config/preload.json
  LOAD_TASK_ARMATURE,  // an animation with its pictures
};
struct LoadTask {
  LoadTaskKind kind;
  std::string name;
  Callback<void()> function{};
};

/// Covers the change from one scene to another, and readies what the next one needs behind a progress bar, a
/// task a frame. This one leads into the city.
class loadingLayer : public View {
 public:
  /// `fisrtInCity`: after a sign-in, when the city is still to be built; else it waits behind the world map.
  explicit loadingLayer(Node& node, bool fisrtInCity = true) : View(node), fisrtInCity_(fisrtInCity) {}

  void addTask(Callback<void()> function) { tasks_.push_back({LOAD_TASK_FUNC, "", std::move(function)}); }
  void addTask(std::string name, LoadTaskKind kind) { tasks_.push_back({kind, std::move(name)}); }

 protected:
  void init() override;
  void onEnter() override;
  void startLoading();
  /// Nothing but clouds, as the scenes before and after show them.
  void resetView();
  /// Goes on as soon as the connection stands; no scene is built without it.
  void whenConnected(Callback<void()> then);
  virtual void queueTasks();
  virtual void loadComplete();

 private:
  Job runTasks();
  void start(const LoadTask& task);
  void taskDone();

  bool fisrtInCity_;
  std::deque<LoadTask> tasks_;
  Value sheets_;
  size_t total_ = 0, done_ = 0;
  Bar& bar_ = widget<Bar>("LoadingBar");
};

/// Whether a player of that culture, whose city has that look from 1 to 4, needs the pictures: "build_c3" is
/// for culture 3 alone, "neicheng_2" for look 2.
bool isSheetNeeded(std::string_view sheet, int64_t countryId, int64_t cityLook);

/// Spreads 256 pictures that nobody shows among the tasks; the last task stays the last.
void addDecoyImages(std::deque<LoadTask>& tasks);
