/*
 * Turns pairs of item id and count into the tables of the reward pop-up, and asks the host to show
 * them or a word.
 */
#include "model/effects.h"

#include "model/Ask.h"
#include "model/Host.h"

// The lists are joined in the order given; an item that comes twice stays two entries.
Value rewardList(std::initializer_list<Value> lists) {
  Value rewards = Value::list();
  for (const Value& pairs : lists)
    for (const Value& pair : pairs.items())
      rewards.push(
          Value::table({{"defId", pair[0].toInt()}, {"itemNum", pair[1].toInt()}, {"needColorLayer", true}}));
  return rewards;
}

void showRewards(std::initializer_list<Value> lists) {
  const Value rewards = rewardList(lists);
  if (rewards.size() > 0) host().ask(Ask::showRewardPopup, rewards);
}

void playWordEffect(std::string_view word, int height) {
  host().ask(Ask::playWordEffect, std::string(word), height);
}
