#pragma once

#include <initializer_list>
#include <map>
#include <string_view>
#include <vector>

#include "common/View.h"
#include "protocol/Message.h"

class ScenePart;

/// The base of the city and the world map. Both are built once and live until the end of the run; while one
/// is shown, the other one hides and hears nothing.
///
/// What happens in a scene is the business of its parts. This puts them together and tells them when the
/// player's data are there, when a second has passed, and when the scene hides and comes back.
class SceneView : public View {
 public:
  template <class T>
  T& part() const {
    for (ScenePart* part : parts_)
      if (auto* found = dynamic_cast<T*>(part)) return *found;
    throw std::logic_error("the scene lacks a part");
  }
  /// A part on the scene's own node, so that it finds every widget.
  template <class T, class... Args>
  T& add(Args&&... args) {
    T& made = viewOn<T>(node(), *this, std::forward<Args>(args)...);
    parts_.push_back(&made);
    return made;
  }
  /// One that has a layout of its own, which hangs in the scene.
  void addPart(ScenePart& part) { parts_.push_back(&part); }

  virtual bool isCity() const { return false; }
  void hideScene();
  bool isHidden() const { return !node().visible(); }

  virtual void closeClouds(Owned<void()> onClosed = {});
  void openClouds(Owned<void()> onOpen = {});

 protected:
  /// `music`: one of soundFiles.
  SceneView(Node& node, std::string_view music) : View(node), musicFile_(music) {}

  /// Runs what the parts have for the building-up.
  void build();
  /// Shows it again; after `pause` seconds the clouds open.
  void comeBack(bool clouds, double pause);
  /// The clouds open, or have never been there; from now on windows may come up by themselves.
  void becomeReady(bool clouds);
  virtual void ready() {}
  /// Every part has heard the message.
  virtual void heard(const Message& message) {}

  void onEnter() override;
  void onExit() override;

 private:
  friend class ScenePart;
  void listen();
  void stopListening();
  void onRevMsg(const Message& message);
  void startTick();
  void playMusic();
  void pauseMusic();

  std::vector<ScenePart*> parts_;
  struct Step {
    std::string_view name;
    Callback<void()> run;
  };
  std::multimap<int, Step> steps_;
  std::multimap<MsgType, Callback<void(const Value&)>> routes_;
  uint64_t listener_ = 0;
  Timer tick_;
  const std::string_view musicFile_;
  int music_ = -1;
};

/// One concern of a scene: its buildings, its workers, the values of the HUD. It ends with the scene. In
/// `init` it says what it does when:
///
///   shows([this] { setText("ulevel", std::to_string(user().lv)); });
///   onScene(MsgType::CITY_GET_RESOURCE, [this](const Value& c) { playHarvest(c["list"]); });
class ScenePart : public View {
 public:
  ScenePart(Node& node, SceneView& scene) : View(node), scene_(scene) {}

  /// Each second while the scene is shown.
  virtual void onSecond() {}
  /// The scene gives way to the other one.
  virtual void onHide() {}
  /// It is back; what changed meanwhile has been heard by nobody here.
  virtual void onShow() {}

 protected:
  SceneView& scene() const { return scene_; }  // its other parts: scene().part<ActivityButtons>()

  /// Runs each time the scene is built from the player's data: the lowest step first, the HUD last.
  static constexpr int hudStep = 100;
  void onBuild(int step, std::string_view name, Callback<void()> f);
  /// What it shows of the player's state, as in a window (`View::shows`): from the building-up on, and only
  /// while the player sees the scene. What stands on a later step is filled after the rest.
  template <class F>
  void shows(F f, int step = hudStep) {
    onBuild(step, "shows", [this, f] {
      View::shows([this, f] {
        if (!scene_.isHidden()) f();
      });
    });
  }
  /// For what happens, like `onMessage` of a window: hears messages only while the player sees the scene.
  void onScene(MsgType type, Callback<void(const Value& c)> f);
  void onScene(std::initializer_list<MsgType> types, Callback<void(const Value& c)> f);
  void onScene(std::initializer_list<MsgType> types, Callback<void()> f);

 private:
  SceneView& scene_;
};
