/*
 * Plays short scenes above the map when the server reports battles, hurt heroes and gains. A
 * battle's smoke, loss and verdict are nodes on the sky layer that remove themselves at the end.
 * Battles run side by side up to a limit counted in smokes_, while the weightier words about
 * heroes wait in words_ and follow one another. Leaving the map drops the words still waiting.
 */
#include "world/scene/MapEffects.h"

#include "common/effects/effectAni.h"
#include "common/effects/floaters.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/UserDataModel.h"
#include "model/effects.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/state/map.h"
#include "model/text.h"

// Words and numbers lie at this height and smoke one below it, so that it can't cover them.
static constexpr int64_t overSmoke = 100'000'001;
static constexpr Color lossRed{217, 0, 0};

void MapEffects::init() {
  using enum MsgType;
  onScene(WORLD_BATTLE_EFFECT, [this](const Value& c) { playBattle(c, true); });
  onScene(MSG_WORLD_ATTACK_NIANSHOU, [this](const Value& c) {
    playBattle(c, false);
    after(1, [items = c["items"]] { showRewards({items}); });
  });
  onScene(SHENJIANG_BATTLE_EFFECT, [this](const Value& c) { showHeroWord(c); });
  onScene(MSG_ARCH_INCOME_TIPS, [this](const Value& c) {
    floatItemGains(sky(), map().ground().pointOf(me::tileOf(c)), c["items"]);
  });
  onScene(CROSS_FLAG_SCORE_OUTER_UPDATE, [this](const Value& c) {
    floatScoreGain(sky(), map().ground().pointOf(me::tileOf(c)), c["addScore"].toInt());
  });
  onScene(MAP_ZHAOHUAN_SHANGDUI, [](const Value& c) {
    wordEffect("EFFECT_WORD_SUMMON_SUCCESS", 50,
               ownerless([text = formatTidPercentS(c["content"].toText()), ended = false]() mutable {
                 // The first call only sets the mark; the tip comes from the second call on.
                 if (std::exchange(ended, true)) showTip(text);
               }));
  });
}

void MapEffects::onHide() {
  words_.clear();
  // showHeroWord() starts a row only while this is false; left true with nothing running, it would
  // keep later words waiting.
  wordShown_ = false;
}

static std::unique_ptr<Text> redText(const std::string& text, double size, Color color = lossRed) {
  auto made = std::make_unique<Text>(text, TextStyle{.size = size, .bold = true, .shadow = {2, -2}});
  made->setColor(color);
  return made;
}

// ---------------------------------------------------------------- battles

/// Only near the middle of the view, and never more than a screen can take.
void MapEffects::playBattle(const Value& c, bool verdict) {
  constexpr int64_t near = 10;
  constexpr int most = 21;
  const Tile tile = me::tileOf(c), middle = mapState().curMapCrood;
  // Up to 9 tiles away along each axis counts as near. A battle beyond that, or a 22nd at the same
  // time, is dropped whole, with its loss and verdict.
  if (std::abs(tile.x - middle.x) >= near || std::abs(tile.y - middle.y) >= near || smokes_ >= most) return;
  const Vec2 at = map().ground().pointOf(tile);
  smokes_++;
  auto& smoke = sky().add(std::make_unique<AnimNode>("ui_anim_zhandouyanwu"), overSmoke - 1);
  smoke.setPosition(at);
  smoke.play();
  smoke.onEnd(own([this, &smoke] {
    // Frees the place taken above; without it no battle would be shown after the 21st.
    smokes_--;
    smoke.remove();
  }));

  after(0.6, [this, at, verdict, damage = c["damage"].toInt(), won = verdict && c["success"].toBool()] {
    const Owned<void()> word = own([this, at, won, verdict] {
      if (verdict) showVerdict(at, won);
    });
    // With a loss to show, the verdict waits until that has risen and rested, 0.25 + 0.8 seconds,
    // which is 1.65 seconds after the smoke began; otherwise it comes at 0.6.
    damage > 0 ? showLoss(at, damage, word) : word();
  });
}

void MapEffects::showLoss(Vec2 at, int64_t damage, Callback<void()> then) {
  auto& loss = sky().add(redText("-" + me::formatThousands(damage), 26), overSmoke);
  loss.setPosition(at);
  loss.setScale(0.2);
  loss.run(Action::sequence({Action::parallel({Action::moveBy(0.25, {0, 50}), Action::scaleTo(0.25, 1.1)}),
                             Action::delay(0.8), Action::call(then),
                             Action::parallel({Action::moveBy(0.3, {0, 30}), Action::fadeTo(0.5, 0)}),
                             Action::removeSelf()}));
}

void MapEffects::showVerdict(Vec2 at, bool won) {
  auto& word =
      sky().add(std::make_unique<Image>(won ? "texiao_zhi_shengli.png" : "texiao_zhi_shibai.png"), overSmoke);
  word.setPosition(at);
  word.setScale(0.6);
  // A victory rises by 50, rests for 1.1 seconds and rises by 30 more; a defeat sinks by 20, rests
  // for 0.2 and sinks by 5.
  const double way = won ? 50 : -20, further = won ? 30 : -5, rest = won ? 1.1 : 0.2;
  word.run(Action::sequence({Action::moveBy(0.3, {0, way}), Action::delay(rest),
                             Action::parallel({Action::moveBy(0.5, {0, further}), Action::fadeTo(0.5, 0)}),
                             Action::removeSelf()}));
}

// ---------------------------------------------------------------- generals of forts

enum HeroWord : int64_t { heroLoss = 2, heroBeaten = 3 };

void MapEffects::showHeroWord(const Value& c) {
  // Smaller losses may float at the same time; the others take turns, and only one that finds no
  // row running has to start it.
  if (c["bg"].toInt() < heroLoss) return floatHeroDamage(c);
  words_.push_back(c);
  if (!wordShown_) showNextHeroWord();
}

void MapEffects::showNextHeroWord() {
  wordShown_ = !words_.empty();
  if (words_.empty()) return;
  // Taken as a copy, since pop_front() destroys the element.
  const Value c = words_.front();
  words_.pop_front();
  auto& place = sky().add(std::make_unique<Node>(), overSmoke);
  auto& name = place.add(redText(c["name"].toText(), 20, {251, 229, 110}));
  auto& what = place.add(
      redText(c["bg"].toInt() == heroBeaten ? " " + "wasDefeated"_text : " -" + c["hp"].toText(), 26));
  const double width = name.size().width + what.size().width;
  // Centres the pair: with widths 60 and 40 the name stands at -20 and covers -50 to 10, the other
  // text stands at 30 and covers 10 to 50.
  name.setPosition({(name.size().width - width) / 2, 0});
  what.setPosition({(width - what.size().width) / 2, 0});
  place.setPosition(map().ground().pointOf(me::tileOf(c)) - Vec2{0, 10});
  place.setScale(0);
  // The next word starts 0.8 seconds in, as this one begins to fade; the call that finds the queue
  // empty sets wordShown_ back and ends the row.
  place.run(Action::sequence({Action::parallel({Action::moveBy(0.5, {0, 50}), Action::scaleTo(0.5, 1)}),
                              Action::delay(0.3), Action::call(own([this] { showNextHeroWord(); })),
                              Action::parallel({Action::moveBy(0.4, {0, 50}), Action::fadeTo(0.3, 0)}),
                              Action::removeSelf()}));
}

void MapEffects::floatHeroDamage(const Value& c) {
  auto& loss = sky().add(redText("-" + c["hp"].toText(), 20), overSmoke);
  // A random side and height, so that losses on one tile seldom cover each other.
  const double aside = double(19 + me::randomInt(141)) * (me::randomInt(2) == 1 ? 1 : -1);
  loss.setPosition(map().ground().pointOf(me::tileOf(c)) + Vec2{aside, double(me::randomInt(61)) - 21});
  loss.run(
      Action::sequence({Action::moveBy(0.5, {0, 29 + double(me::randomInt(21))}), Action::removeSelf()}));
}
