#pragma once

#include <memory>

#include "city/buildings/BuildingEffects.h"
#include "city/buildings/HelpButton.h"
#include "city/buildings/WorkBar.h"
#include "common/View.h"
#include "engine/ui/Button.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "rules/plot.h"

class cityView;

/// A building on its plot: its picture, level and bars, the buttons over it, and what a tap does. It follows
/// the player's state; the server alone begins and ends jobs. Kinds with more to do derive from it
/// (buildingFactory.h).
class buildingObj : public View {
 public:
  static constexpr Size plotUnit{plot::width, plot::height};

  /// On a node of the layout "zb.csb".
  buildingObj(Node& node, cityView& city, int64_t plot);

  int64_t getToftId() const { return plot_; }
  int64_t getState() const { return workOn(plot_).state; }  // a BuildingStateKey

  /// The building; null while it is constructed for the first time.
  std::shared_ptr<const buildingData> record() const { return buildingState().building[plot_]; }
  /// The construction, upgrade or conversion that runs on the plot; null if none does.
  std::shared_ptr<const buildingDateLineData> job() const { return buildingState().buildingDateLine[plot_]; }
  /// The row of what stands here, or will once the job is done.
  const Value& getDef() const;
  std::string type() const { return getDef()["type"].toText(); }

  // ---- what the city tells it
  /// Shows what the player's state says of its plot.
  virtual void refresh();
  /// How far its work has come; once a second, too.
  virtual void showWork();
  void playLevelUp() { effects_.playLevelUpAni(); }
  void updateIcon() { showPicture(); }
  void updateSkin();
  void updateBuffAni() { effects_.updateBuffAni(); }
  void tickSleep() { effects_.tickSleep(); }
  /// Enemies have set the town centre on fire, or it is out.
  void showFire() { effects_.setFire(true); }
  void hideFire() { effects_.setFire(false); }

  // ---- places around it
  Node& icon() const { return icon_; }
  /// Rows give places on it, and effects are made for it, as if its plot were 240 points wide.
  double pictureScale() const { return plotUnit.width * plotSize() / 240; }
  int plotSize() const;  // in units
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
  void hideHelpAllBtn() { want(HelpRole::helpAll, false); }
  /// With it the call for help with its own work.
  void hideHelpBtn();
  void showExpeditionBtn() { want(HelpRole::expedition); }
  void hideExpeditionBtn() { want(HelpRole::expedition, false); }
  void showCaptiveBtn() { want(HelpRole::captive); }
  void hideCaptiveBtn() { want(HelpRole::captive, false); }
  /// There is something to read at the watchtower.
  void setWatchtowerFlag(bool on) { want(HelpRole::events, on); }
  void updateTaxBtn();
  /// Allies can be asked to help with its work.
  void updateHelpBtn();
  /// Whether the running job may be finished for free.
  bool freeBtnState() const { return help_.wants(HelpRole::free); }

  // ---- what only some kinds do
  virtual bool isResBuilding() const { return false; }
  virtual void showGainBtn() {}
  virtual void hideGainBtn() {}
  /// The output was collected.
  virtual void collectResource(Callback<void()> done) {}
  virtual void setFullCircleVisible(bool on) {}
  /// Sends for what has been produced, which an upgrade would hold up.
  virtual void collectBeforeUpgrade() {}
  /// It was collected without a tap on the button.
  virtual void playHarvestEffect() {}
  virtual void playWorkEffect() {}
  virtual void updateWoundedAni() {}
  void openLevelUp();

  // ---- what the speed-up window asks
  /// Seconds of the running job or work.
  double timeLeft() const;
  /// Seconds that the running job or research takes in all.
  double getMaxTime() const;
  /// When so little is left of a job, the player may finish it for free.
  double getFreeTime() const;
  /// Gems that finish it at once.
  int64_t getQuickGemPrice() const;

 protected:
  void init() override;
  cityView& city() const { return city_; }

  // ---- for the kinds
  /// What is trained, made or healed.
  WorkBar& workBar() { return workBar_; }
  /// Offers what the building has made. It is hidden until it bobs.
  Button& gainBtn() { return gainBtn_; }
  void startBob();
  void stopBob();

 private:
  void showPicture();
  void showLevel();

  void want(HelpRole role, bool on = true);
  void helpTapped();
  void updateTrainBtn();
  void tapped();
  void playTapSound() const;

  cityView& city_;
  const int64_t plot_;
  Vec2 gainPlace_;  // around which the button bobs

  Image& icon_ = widget<Image>("icon");
  Node& levelupLayer_ = widget("levelupLayer");
  Bar& timeBar_ = widget<Bar>("timebar");
  Text& timeText_ = widget<Text>("time");
  WorkBar& workBar_ = viewOn<WorkBar>(widget("produceLayer"));
  HelpButton& help_ = viewOn<HelpButton>(widget("Button_help"));
  Button& trainBtn_ = widget<Button>("btn_train");
  Button& taxBtn_ = widget<Button>("btn_tax");
  Button& gainBtn_ = widget<Button>("gainBtn");
  Node& gain_ = widget("gain");  // where that button is
  BuildingEffects& effects_ = viewOn<BuildingEffects>(node(), *this);
};
