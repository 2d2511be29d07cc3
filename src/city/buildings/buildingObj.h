#pragma once

#include <memory>

#include "common/View.h"
#include "engine/core/Timers.h"
#include "model/UserDataModel.h"

class Bar;
class Image;
class Text;
class cityView;

/// A building on its plot: its picture, level and bars, the buttons over it, and what a tap does. It follows
/// the player's state; the server alone begins and ends jobs. Kinds with more to do derive from it
/// (buildingFactory.h).
class buildingObj : public View {
 public:
  buildingObj(Node& node, cityView& city, int64_t plot);

  int64_t getToftId() const { return plot_; }
  int64_t getState() const { return state_; }  // a BuildingStateKey
  void setState(int64_t state, bool sleepy = true);

  /// The building; null while it is constructed for the first time.
  std::shared_ptr<buildingData> record() const { return user().building[plot_]; }
  /// The construction, upgrade or conversion that runs on the plot; null if none does.
  std::shared_ptr<buildingDateLineData> job() const { return user().buildingDateLine[plot_]; }
  /// The row of what stands here, or will once the job is done.
  const Value& getDef() const;
  std::string type() const { return getDef()["type"].toText(); }

  // ---- what the city tells it
  /// Takes look and bars from the player's state.
  virtual void initBuildForData();
  /// The same, if the state has changed.
  void refreshForData();
  virtual void buildComplete();
  void upgradeComplete();
  void changeComplete();
  void startUpgradeTimer();
  void startChangeTimer();
  /// The builders have changed.
  void resyncTimer();
  /// A job was called off.
  void cancelState();
  void updateIcon();
  void updateSkin();
  void updateBuffAni();
  void tickSleep();

  // ---- places around it
  Node& icon() const;
  /// How many units, of 98 by 50 points, the plot measures along each side.
  int plotSize() const;
  Vec2 getWorkPoint() const;
  Vec2 getLeftPoint() const;
  Vec2 getRightPoint() const;
  Vec2 getTopPoint() const;
  Vec2 getBottomPoint() const;
  /// The one of the four points around it that is closest.
  Vec2 getNearestCorner(Vec2 to) const;

  // ---- workers
  void walkBuilders(int64_t n, std::string_view action);
  void placeBuilders(int64_t n, std::string_view action);
  /// Walks that many in, or out if negative.
  void walkFarmers(int64_t n);
  void sendFarmerHome();

  // ---- the buttons over it
  void showOptMenu(std::string_view guideButton = "");
  void handleOpt(std::string_view option);
  void showHelpAllBtn();
  void hideHelpBtn();
  void showExpeditionBtn();
  void hideExpeditionBtn();
  void showCaptiveBtn();
  void hideCaptiveBtn();
  void updateTaxBtn();

  // ---- what only some kinds do
  virtual bool isResBuilding() const { return false; }
  virtual void showGainBtn() {}
  virtual void hideGainBtn() {}
  /// The output was collected.
  virtual void collectResource(Callback<void()> done) {}
  virtual void setFullCircleVisible(bool on) {}
  virtual void startTrain(int64_t soldierId) {}
  virtual void onUnitTrained() {}
  virtual void startTeching(double secondsLeft) {}
  virtual void finishTeching() {}
  virtual void resyncTeching() {}
  /// 0: the player's own server, 1: the cross server, 2: the flag battle.
  virtual void startTreat(int pool) {}
  virtual void finishTreat() {}
  virtual void playWorkEffect() {}
  virtual void updateWoundedAni() {}
  void openTrainView();
  void openTreatView();
  void openReliveView(const Value& data);
  void openLevelUp();
  /// Ends what runs here locally: research, training or treatment.
  void stopWork();

  // ---- what the speed-up window asks
  /// Seconds of the running job.
  virtual double timeLeft() const;
  virtual double getFreeTime() const;
  int64_t getQuickGemPrice() const;

 protected:
  void init() override;
  cityView& city() const { return city_; }

 private:
  cityView& city_;
  const int64_t plot_;
  int64_t state_ = BUILD_STATE_NORMAL;
};
