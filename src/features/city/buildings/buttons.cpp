// The buttons over a building, and the tap on it.
#include "alliance/alliance.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "kingdom/kingdom.h"
#include "mail/mail.h"
#include "model/records/cross.h"
#include "model/records/tasks.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/ranks.h"
#include "model/state/tasks.h"
#include "protocol/build.h"
#include "rules/city.h"

// ---------------------------------------------------------------- the building itself

void buildingObj::tapped() {
  // Undoes the highlight, for the case that no menu takes it over.
  const auto putOut = [this] {
    icon_.stopActions();
    icon_.setColor({});
  };
  // Clears what an earlier tap may have left, so that two highlights never run on the icon
  // together.
  putOut();
  me::highlightNode(icon_);  // the menu ends it
  // The menu opens only when the map has finished moving and the building is really in the middle.
  // If the map has ended up elsewhere, no menu will put the light out, so it is done here.
  city_.maplayer().moveToNode(
      node(), own([this, putOut] { city_.maplayer().isCentred(node()) ? showOptMenu() : putOut(); }));
  playTapSound();
}

// Plays up to two sounds: that of the kind of building, and that of what is being done to it or in
// it. An idle building has only the first.
void buildingObj::playTapSound() const {
  std::string name = type();
  // The sounds are listed under these spellings, so a siege workshop looks for
  // MUSIC_EFFECT_CITY_SIGIE.
  if (name == BUILDING_TYPE_BLACKSMITH) name = "blacksmit";
  if (name == BUILDING_TYPE_SIEGE) name = "sigie";
  // `toupper` is undefined for negative values, hence the unsigned char.
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::toupper(c)); });
  std::string_view doing;
  const int64_t state = getState();
  if (state == BUILD_STATE_STRUCT) doing = soundFiles::MUSIC_EFFECT_CITY_BUILF_TRAIN;
  if (state == BUILD_STATE_UPLEVEL || state == BUILD_STATE_CHANGE)
    doing = soundFiles::MUSIC_EFFECT_CITY_BUILD_UPGRADE;
  if (state == BUILD_STATE_STUDY) doing = soundFiles::MUSIC_EFFECT_CITY_BUILD_STUDY;
  for (std::string_view sound : {soundFiles::named("MUSIC_EFFECT_CITY_" + name), doing})
    if (!sound.empty()) client().sounds.playEffect(sound);
}

void buildingObj::showOptMenu(std::string_view guideButton) {
  if (!record() && !job()) return;
  // This has to come before the menu opens, because the options are chosen at that moment and the
  // tax is left out unless `newBtnIDs` has it.
  if (!guideButton.empty()) openFunction(BTN_ID_TAX);  // what is pointed at is there
  openBuildingMenu(*this, guideButton);
}

// ---------------------------------------------------------------- help and its like

void buildingObj::want(HelpRole role, bool on) {
  // Changes of role go through here because two other buttons depend on the result: the gain
  // button moves 74 points to the left while help or the level-up layer shows, and the tax button
  // gives way to help altogether.
  help_.want(role, on);
  constexpr double aside = 74;  // both can be tapped
  gain_.setPins({.edges = Pins::bottom,
                 .at = {.bottom = 14},
                 .offset = {help_.isWanted() || levelupLayer_.visible() ? -aside : 0, 0}});
  updateTaxBtn();
}

void buildingObj::showHelpAllBtn() {
  const int64_t state = getState();
  // In other states the call does nothing; it does not take back a wish made earlier.
  if (state == BUILD_STATE_NORMAL || state == BUILD_STATE_UPLEVEL) want(HelpRole::helpAll);
}

void buildingObj::hideHelpBtn() {
  want(HelpRole::helpAll, false);
  want(HelpRole::help, false);
}

void buildingObj::updateHelpBtn() {
  // Training and making traps are not among them, so no help is offered for those.
  constexpr int64_t states[] = {BUILD_STATE_STRUCT, BUILD_STATE_UPLEVEL, BUILD_STATE_CHANGE,
                                BUILD_STATE_STUDY, BUILD_STATE_TREAT};
  want(HelpRole::help, allianceState().familyUid != 0 && std::ranges::count(states, getState()) &&
                           !std::ranges::count(buildingState().familyHelpedBid, plot_));
}

// What a tap does depends on the role that the button shows at that moment.
void buildingObj::helpTapped() {
  closeBuildingMenu();
  switch (help_.role()) {
    case HelpRole::free: {
      const int64_t state = getState();
      // The three jobs that can end for free are each confirmed by a message of their own.
      const MsgType finished = state == BUILD_STATE_STRUCT    ? MsgType::CITY_BUILDING_STRUCT_FINISH
                               : state == BUILD_STATE_UPLEVEL ? MsgType::CITY_BUILDING_UPLEVEL_FINISH
                                                              : MsgType::WONDER_CHANGE_FINISH;
      // The message must name this plot, so the end of a job elsewhere is not taken for the
      // answer.
      return request(build::CITY_QUICK_FREE(plot_), {},
                     {.answer = finished, .fits = where("index", plot_), .button = help_.node()});
    }
    case HelpRole::expedition:
      return openCrossBattle();
    case HelpRole::captive:
      // Ransom can be paid only at home; away, a tip says which battle stands in the way.
      if (!journey().isAway()) return openRansom();
      return showTip(journey().isAt(CROSS_ACT_FLAG) ? "noRansomDuringFlagBattle"_text
                                                    : "noRansomDuringServerBattle"_text);
    case HelpRole::helpAll:
    case HelpRole::help: {
      const bool isCentre = type() == BUILDING_TYPE_CENTER;
      // The town centre asks for its own work only if a job runs, but always helps all the others.
      // With an upgrade running, one tap sends both commands.
      if (!isCentre || job()) {
        sendCommand(build::FAMILY_HELP(plot_));
        hasAskedForHelp(plot_);
      }
      if (isCentre) sendCommand(build::FAMILY_HELP_ALL());
      return hideHelpBtn();
    }
    case HelpRole::events:
      setWatchtowerFlag(false);
      return openEvents();
  }
}

// ---------------------------------------------------------------- soldiers, taxes and what was made

void buildingObj::updateTrainBtn() {
  // This table also decides which kinds train at all: a type that is not in it never shows the
  // button.
  static constexpr std::pair<std::string_view, std::string_view> pictures[] = {
      {BUILDING_TYPE_BARRACK, "zhucheng_xunlian_tip_binying.png"},
      {BUILDING_TYPE_RANGE, "zhucheng_xunlian_tip_bachang.png"},
      {BUILDING_TYPE_HORSE, "zhucheng_xunlian_tip_majiu.png"},
      {BUILDING_TYPE_SIEGE, "zhucheng_xunlian_tip_wuqi.png"},
      {BUILDING_TYPE_WONDER, "zhucheng_xunlian_tip_qiji.png"},
  };
  const auto* picture = std::ranges::find(pictures, type(), [](auto& p) { return p.first; });
  const bool trains = picture != std::end(pictures);
  if (trains) trainBtn_.setPictures(picture->second);
  showShaking(trainBtn_, trains && getState() == BUILD_STATE_NORMAL);
}

void buildingObj::updateTaxBtn() {
  // Four things must hold: the tax is unlocked, there is tax left or a red point for "inf_lv", the
  // help button is not wanted, and this is the town centre.
  showShaking(taxBtn_, taskState().newBtnIDs.contains(BTN_ID_TAX) &&
                           (isTaxLeft() || rankState().red_point.contains("inf_lv")) && !help_.isWanted() &&
                           type() == BUILDING_TYPE_CENTER);
}

void buildingObj::startBob() {
  constexpr double height = 15, seconds = 1.5;
  // This may be called again while the button bobs. A second start would take a place in mid-air
  // for `gainPlace_` and let two movements pull at the button.
  if (gainBtn_.visible()) return;
  gainBtn_.setVisible(true);
  gainPlace_ = gainBtn_.position();
  // From a height of 100 it goes to 115, then to 85, and so on; a full round takes three seconds.
  gainBtn_.run(Action::forever(
      Action::sequence({Action::moveTo(seconds, gainPlace_ + Vec2{0, height}, Ease::inOut),
                        Action::moveTo(seconds, gainPlace_ - Vec2{0, height}, Ease::inOut)})));
}

void buildingObj::stopBob() {
  // Before the first start `gainPlace_` holds no real place to go back to.
  if (!gainBtn_.visible()) return;
  gainBtn_.setVisible(false);
  // Stopped first, or the movement would carry the button away from its place again.
  gainBtn_.stopActions();
  gainBtn_.setPosition(gainPlace_);
}
