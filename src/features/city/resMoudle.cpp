/*
 * Runs a spot in the city where workers gather, an orchard or a mine. initWithData() sets the
 * record and the pictures; setSpotState() then shows the button that fits the state and calls the
 * workers. A tap sends a command to the server, and after a harvest the gain button comes back on
 * a timer. data_ has to be set before the rest is used, since kind() and the number of workers are
 * read from it.
 */
#include "city/resMoudle.h"

#include "city/CityWorkers.h"
#include "city/HarvestEffects.h"
#include "city/buildings/optionMenu.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "city/screens.h"
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "engine/core/Action.h"
#include "model/Ask.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "protocol/build.h"

struct resMoudle::Kind {
  std::string_view picture, exhausted, gain, button, action, harvestSound;
};

const resMoudle::Kind& resMoudle::kind() const {
  static constexpr Kind orchard{
      "zhucheng_youguo_1.png",        "zhucheng_youguo_11.png", "gongyong_tubiao_liangshi1.png",
      "zhucheng_cj_1_zhengchang.png", ACTION_COLLECT,           soundFiles::MUSIC_EFFECT_FOOD_HARVEST};
  static constexpr Kind mine{"zhucheng_youkuang_1.png",
                             "zhucheng_youkuang_11.png",
                             "gongyong_tubiao_jingbi1.png",
                             "zhucheng_cj_zhengchang.png",
                             ACTION_MINING,
                             soundFiles::MUSIC_EFFECT_GOLD_HAVREST};
  // Type 1 is the orchard; another value counts as a mine.
  return data_->getDef()["type"].toInt() == 1 ? orchard : mine;
}

void resMoudle::init() {
  icon.setTouchable(true);
  icon.onClick([this] { openMenu(); });
  optBtn.onClick([this] {
    client().sounds.playEffect(soundFiles::MUSIC_EFFECT_WORKER_YES);
    sendWorkers();
    host().ask(Ask::hideMenu);
  });
  gainBtn.onClick([this] { collect(); });
}

void resMoudle::initWithData(std::shared_ptr<const randResourceData> record) {
  data_ = std::move(record);
  const bool exhausted = data_->work == RES_STATE_EXHAUSTED;
  icon.setPicture(exhausted ? kind().exhausted : kind().picture);
  // The node takes the icon's size, and callWorkers() places the workers around that box.
  node().setSize(icon.size());
  gain_img.setPicture(kind().gain);
  optBtn.setPictures(kind().button);
  if (exhausted) showGain(data_->outValue > 0);
}

void resMoudle::setSpotState(int64_t state, bool before) {
  state_ = state;
  optBtn.setVisible(state == RES_STATE_IDEL);
  showGain(state != RES_STATE_IDEL && data_->outValue > 0);
  if (state != RES_STATE_WORK) return;
  // With before set, the workers get no path, just their place at the spot.
  callWorkers(!before);
  if (data_->outValue <= 0) showGainSoon();
}

// ---------------------------------------------------------------- what the player does

void resMoudle::openMenu() {
  const auto choose = own([this](std::string_view option) {
    if (option == BTN_INFO) return openSpotInfo(*data_);
    host().ask(Ask::hideMenu);
    sendWorkers();
  });
  city_.maplayer().moveToNode(node(), own([this, choose] {
                                // The player may have dragged the ground on meanwhile; the menu
                                // opens if the spot still stands in the middle.
                                if (city_.maplayer().isCentred(node())) openSpotMenu(*this, choose);
                              }));
}

void resMoudle::sendWorkers() {
  const int64_t needed = data_->getDef()["worker"].toInt();
  // With 10 workers of whom 8 are busy, a spot that needs 3 gives a tip, and no command is sent.
  if (needed > user().curfarmer - user().workfarmer)
    return showTip(formatText("thisTakesIdleWorkers"_text, needed));
  sendCommand(build::CITY_RAND_RESOURCE(getToftId()));
}

void resMoudle::collect() {
  sendCommand(build::CITY_RAND_RESOURCE_GET(getToftId()));
  city_.part<HarvestEffects>().flySpotIcons(*this);
  client().sounds.playEffect(kind().harvestSound);
  // In this order: showGain() stops gainTimer_, so the other way round it would end the wait that
  // has just begun.
  showGain(false);
  showGainSoon();
}

void resMoudle::showGain(bool on) {
  engine().timers.stop(gainTimer_);
  gainBtn.setVisible(on);
  // Stops a pulse that already runs, so that repeated calls do not add up.
  gainBtn.stopActions();
  if (on) gainBtn.run(Action::pulse());
}

/// The workers gather on, so that there is always something more.
void resMoudle::showGainSoon() {
  constexpr double pause = 40 / 60.0;
  gainTimer_ = after(pause, [this] { showGain(true); });
}

// ---------------------------------------------------------------- workers

void resMoudle::callWorkers(bool walk) {
  auto& workers = city_.part<CityWorkers>();
  const Rect box = node().box();
  const std::vector<Vec2> path = walk ? workers.pathTo(getToftId()) : std::vector<Vec2>();
  for (int64_t i = 1; i <= data_->getDef()["worker"].toInt(); i++) {
    std::vector<Vec2> way = path;
    // The places lie 45 degrees apart: the first at -135, the second at -90, the third at -45.
    // From the ninth on they would repeat.
    way.push_back(me::pointOnEllipse(box.centre(), box.width / 2, box.height / 2, double(i) * 45 - 180));
    workers.callFarmer(getToftId(), std::move(way), box.centre(), kind().action);
  }
}
