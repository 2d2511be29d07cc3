/*
 * Plays clips and word effects, and keeps announcements from covering one another. The children of
 * the scene are the shared state: an announced word gives its node its name, and later calls look
 * for such names to learn what is shown or waiting. announceWord drops a repeated word, may turn
 * into a tip while a window is open, waits if the place is taken, and otherwise shows the effect.
 */
#include "common/effects/effectAni.h"

#include <fmt/format.h>

#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "engine/core/report.h"

namespace {

struct Word {
  std::string_view name, picture;
  TextId tip = {};  // of those that are news from elsewhere
};
constexpr Word words[] = {
    {"EFFECT_WORD_OCCUPY", "texiao_zhi_zhanling.png", "occupied"_text},
    {"EFFECT_WORD_LEVEL_UP", "texiao_zhi_dengji_shengji.png"},
    {"EFFECT_WORD_TASK", "texiao_zhi_renwu.png", "taskComplete"_text},
    {"EFFECT_WORD_ERA_FEUDAL", "texiao_zhi_shidai_fengjian.png"},
    {"EFFECT_WORD_ERA_CASTLE", "texiao_zhi_shidai_chengbao.png"},
    {"EFFECT_WORD_ERA_EMPEROR", "texiao_zhi_shidai_diwang.png"},
    {"EFFECT_WORD_VICTORY", "texiao_zhi_shengli.png", "victory"_text},
    {"EFFECT_WORD_DEFEAT", "texiao_zhi_shibai.png", "defeat"_text},
    {"EFFECT_WORD_VIP_LEVEL_UP", "texiao_zhi_vip_shengji.png", "vipLevelUp"_text},
    {"EFFECT_WORD_ADVANCE", "texiao_zhi_jinjie.png"},
    {"EFFECT_WORD_TRIAL", "texiao_zhi_silian.png"},
    {"EFFECT_WORD_ACHIEVEMENT", "texiao_zhi_chengjiu.png", "achievement"_text},
    {"EFFECT_WORD_STRENGTHEN", "texiao_zhi_qianghua.png"},
    {"EFFECT_WORD_EXCHANGE", "texiao_zhi_huhuan.png"},
    {"EFFECT_WORD_EXILE", "texiao_zhi_fangzhu.png", "exiled"_text},
    {"EFFECT_WORD_BREAKTHROUGH", "texiao_zhi_tupo.png"},
    {"EFFECT_WORD_SKIN_SUCCESS", "texiao_skin_success.png", "newLook"_text},
    {"EFFECT_WORD_SUMMON_SUCCESS", "texiao_zhaohuan_success.png"},
    {"EFFECT_WORD_RUNE_CASE_ACTIVE", "texiao_rune_case_active.png"},
    {"EFFECT_WORD_SWEEP", "herolevel_saodang.png"},
    {"EFFECT_WORD_PATROL", "texiao_zhi_patrol.png"},
    {"EFFECT_WORD_RESIST_OK", "texiao_zhi_resist_ok.png", "defended"_text},
    {"EFFECT_WORD_RESIST_FAILURE", "texiao_zhi_resist_failure.png", "defenceFailed"_text},
    {"EFFECT_WORD_STAR_UP", "texiao_zhi_shengxing.png"},
    {"EFFECT_WORD_LEVELUP_COMPLETE", "texiao_zhi_levelup_complete.png"},
    {"EFFECT_WORD_WORLD", "texiao_tianxia.png", "worldTaskComplete"_text},
    {"EFFECT_WORD_AWAKEN", "texiao_zhi_juexing.png"},
    {"EFFECT_WORD_BATTLE_START", "battle_start.png"},
    {"EFFECT_WORD_PROMOTION", "texiao_zhi_jinsheng.png"},
};

/// A name that is none of them is that of a picture.
Word wordOf(std::string_view name) {
  const auto known = std::ranges::find(words, name, &Word::name);
  if (known != std::end(words)) return *known;
  // Only a name with this prefix is reported, as other text is a picture by intent. In both cases
  // the text serves as name and picture, and the Word returned points into the caller's text, so
  // it must not outlive that.
  if (name.starts_with("EFFECT_WORD_")) reportProblem(fmt::format("There is no effect word {}", name));
  return {name, name};
}

}  // namespace

void effectAni::playWordEffect(std::string_view word, Owned<void()> onEvent) {
  const std::string_view picture = wordOf(word).picture;
  setPicture("word", picture);
  // The two words for a defeat also change the pictures behind the word.
  if (word == "EFFECT_WORD_DEFEAT" || word == "EFFECT_WORD_RESIST_FAILURE")
    for (std::string_view behind : {"bar_01", "001_5"}) setPicture(behind, "texiao_common_wordbg2.png");
  play("ui_battle_victory", false);
  run(Action::call(onEvent));
  onLoopEnd([this, onEvent] {
    remove();
    onEvent();
  });
}

void effectAni::playOnce(std::string_view clip, double speed) {
  setSpeed(speed);
  play(clip, false);
  onLoopEnd([this] { remove(); });
}

void effectAni::playOn(std::string_view clip, double speed) {
  setSpeed(speed);
  play(clip, true);
}

// Slot 4 looks for "fish_4"; if the pond has no such node, the fish is added to the pond itself.
// The parent owns it from then on.
effectAni& effectAni::placeFish(std::unique_ptr<effectAni> fish, Node& pond, int life, int slot) {
  fish->life_ = life;
  fish->slot_ = slot;
  fish->playIdle();
  Node* place = pond.find(fmt::format("fish_{}", slot));
  return (place ? *place : pond).add(std::move(fish));
}

effectAni& wordEffect(std::string_view word, double height, Owned<void()> onEvent) {
  auto effect = std::make_unique<effectAni>("ui_battle_victory_1");
  effect->playWordEffect(word, std::move(onEvent));
  const Size screen = me::screenSize();
  // On a screen 720 high, the default height of 50 puts the word at 410.
  effect->setPosition({screen.width / 2, screen.height / 2 + height});
  return engine().scene().add(std::move(effect), me::Z_EFFECT);
}

// When the place is free this returns false, never calls `later`, and the caller goes ahead at
// once. When it is taken, a node with the given name waits in the scene for 0.2 seconds and then
// calls `later`, which should ask again, since the place may still be taken.
bool waitsForTurn(std::string_view name, Owned<void()> later) {
  Node& scene = engine().scene();
  // An effect counts only if it has a name. announceWord names its effects, while wordEffect sets
  // none, so that other effects in the scene need not hold up the queue.
  const auto isShown = [](const auto& node) {
    return node->name() == powerBanner || node->name() == chapterTitle || node->name() == newAge ||
           (!node->name().empty() && dynamic_cast<const effectAni*>(node.get()));
  };
  if (std::ranges::none_of(scene.children(), isShown) && !winMgr::getWindow(lordLevelUp)) return false;
  Node& turn = scene.make<Node>();
  turn.setName(std::string(name));
  turn.run(Action::sequence({Action::delay(0.2), Action::call([&turn, later] {
                               // Copied first, because removing the node may destroy this lambda
                               // with its captures. The node has to go before the call:
                               // announceWord would otherwise find its own word in the scene and
                               // drop it as a repeat.
                               const auto next = later;
                               turn.remove();
                               next();
                             })}));
  return true;
}

// Looks about ten times a second whether a window is open. The action runs on the node itself, so
// it ends with the node that it refers to.
void makeWay(Node& shown) {
  shown.run(Action::forever(Action::sequence({Action::delay(0.1), Action::call([&shown] {
                                                if (winMgr::isAnyOpen()) shown.remove();
                                              })})));
}

void announceWord(std::string_view word, double height) {
  // Several messages may tell of one deed: a task that is one of the chapter's as well.
  if (std::ranges::any_of(engine().scene().children(),
                          [word](const auto& shown) { return shown->name() == word; }))
    return;
  // A word without a tip goes on to the effect even while a window is open.
  if (const TextId tip = wordOf(word).tip; tip && winMgr::isAnyOpen()) {
    // An empty node that bears the word for two seconds, so that the check above drops repeats of
    // a tip as well.
    Node& told = engine().scene().make<Node>();
    told.setName(std::string(word));
    told.run(Action::sequence({Action::delay(2), Action::removeSelf()}));
    return showTip(tip, "ffe2a0");
  }
  // Keeps the word as a string of its own, since the caller's text may be gone when the turn
  // comes. The new call goes through all checks again, so a window opened meanwhile can still turn
  // the word into a tip.
  const auto later = [next = std::string(word), height] { announceWord(next, height); };
  if (waitsForTurn(word, ownerless(later))) return;
  effectAni& effect = wordEffect(word, height);
  // The name makes later calls see both a repeat of this word and a taken place.
  effect.setName(std::string(word));
  makeWay(effect);
  if (!guideView::current()) return effect.setZ(me::Z_POPUP - 1);  // the next one covers it
  // With a guide on the screen the word is smaller and higher up: at 600 of 720 points, whatever
  // `height` says.
  effect.setScale(0.6);
  effect.setY(me::screenSize().height * 5 / 6);
}
