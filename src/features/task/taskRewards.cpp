/*
 * Reads reward text into [item, count] pairs and draws such pairs as a line of small pictures with
 * counts, where a tap on an entry opens the tip of its item.
 */
#include "task/taskRewards.h"

#include <algorithm>

#include "common/View.h"
#include "common/blocks/itemTips.h"
#include "engine/ui/Flow.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/itemQueries.h"
#include "model/text.h"

Value rewardPairs(const Value& text) {
  std::string pairs = text.toText();
  std::ranges::replace(pairs, '|', ':');
  return parsePairs(pairs);
}

void showRewardLine(View& window, std::string_view list, const Value& pairs) {
  Node& line = window.widget(list);
  // A line may be filled again, as in a reused row, so the earlier entries go first.
  line.inner().removeChildren();
  for (const Value& pair : pairs.items()) {
    const int64_t item = pair[0].toInt(), count = pair[1].toInt();
    auto& entry = line.make<Flow>(true);
    entry.setGap(4);
    auto& icon = entry.make<Image>(itemIcon(item));
    icon.setFits(true);
    icon.setSize({44, 44});
    entry.make<Text>("x" + me::formatShortNumber(count), TextStyle{.size = 20});
    entry.setTouchable(true);
    // The entry reacts to a tap but lets the touch pass on, so a list around it can still be
    // dragged from here.
    entry.setSwallows(false);
    entry.onClick([item, count] { showItemTip(item, count); });
  }
}
