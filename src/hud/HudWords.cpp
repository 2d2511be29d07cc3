/*
 * Tells the player in passing what messages have brought: items, healed soldiers, battle results
 * and finished tasks. init registers the handlers, and each message is then dealt with on its own,
 * without any state kept between them. Items lead to a reward display or a tip, the rest to a tip
 * or a word across the screen.
 */
#include "hud/HudWords.h"

#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "model/CfgStore.h"
#include "model/effects.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/tasks.h"
#include "tables/notices.h"
#include "tables/process.h"

void HudWords::init() {
  tellOfItems();
  showWords();
}

// ---------------------------------------------------------------- tips

void HudWords::tellOfItems() {
  // Added and changed stacks are treated alike, because a gain may start a new stack or enlarge an
  // old one. The process value decides whether it is shown at all.
  onScene({MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE}, [](const Value& c) {
    static const std::set<int64_t> rewards{PROCESS_REWARD, PROCESS_REWARD_2, PROCESS_REWARD_3,
                                           PROCESS_REWARD_4, PROCESS_EXP_GAIN};
    const int64_t process = c["processValue"].toInt(), defId = c["iteminfo"]["defId"].toInt();
    const auto stack = findItem(c["iteminfo"]["uid"].toInt());  // there may be others of the same item
    // If the stack cannot be found the gain counts as 0, and the display still appears with that
    // number.
    const int64_t gained = stack ? stack->incremental : 0;
    if (rewards.contains(process))
      showRewards({Value::list({Value::list({defId, gained})})});
    else if (process == PROCESS_FOUND && defId)
      showTip(
          formatText("youReceivedItems"_text, cfgStore().row(CfgType::ETC, defId)["name"].toText(), gained));
  });
  onScene(MsgType::MSG_HURT_SOLIDER_CURE_TIP,
          [](const Value& c) { showTip(formatText("woundedSoldiersHealed"_text, c["nm"].toText())); });
}

// ---------------------------------------------------------------- words across the screen

void HudWords::showWords() {
  // TASK_LIST only tells what the player has done before.
  onScene({MsgType::TASK_UPDATE, MsgType::TASK_COMPLETE}, [this](const Value& c) { onTasks(c["list"]); });
  onScene(MsgType::ROLE_NOTICE, [](const Value& c) {
    static const std::map<int64_t, std::string_view> words{
        {NOTICE_RESISTED, "EFFECT_WORD_RESIST_OK"},
        {NOTICE_NOT_RESISTED, "EFFECT_WORD_RESIST_FAILURE"},
        {NOTICE_DEFEAT, "EFFECT_WORD_DEFEAT"},
        {NOTICE_VICTORY, "EFFECT_WORD_VICTORY"}};
    // The same message carries notices of other kinds; an id without an entry is passed over.
    if (const auto word = words.find(c["id"].toInt()); word != words.end()) announceWord(word->second);
  });
}

void HudWords::onTasks(const Value& list) {
  // One word stands for the whole list, however many of its tasks are ready. A list without such a
  // task shows nothing.
  for (const Value& task : list.items())
    if (task["progress"].toInt() == taskData::completeAble) {
      // The word waits 0.6 seconds after the message, and the lambda captures nothing, so it does
      // not depend on the list still being there.
      after(0.6, [] { announceWord("EFFECT_WORD_TASK", 100); });
      return;
    }
}
