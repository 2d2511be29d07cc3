/*
 * Opens a popup, under the script name "blocks", that fills the shared blocks with made-up data
 * and plays the server's part itself. A hook on the connection's onSend sees each command and
 * hands it to answer() half a second later, which feeds a reply back through receive(). Amounts
 * such as gems and gold go in the same way, as messages, so the blocks read them from the player's
 * data as they would elsewhere. The hook is set first in init() and taken away in onExit().
 */
#include "common/blocks/blocksShowcase.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/ScriptScreens.h"
#include "common/blocks/ClaimButton.h"
#include "common/blocks/CostRow.h"
#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/gems.h"
#include "common/blocks/itemTips.h"
#include "common/blocks/rewards.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/PlayerData.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "protocol/build.h"

namespace {

class blocksShowcase final : public View {
 public:
  using View::View;

 private:
  void init() override;
  // The connection outlives this window and the hook calls into it, so it must not stay behind.
  void onExit() override { gameConn().onSend = nullptr; }
  void answer(const Message& command);
  void showTasks();
  void showGems();
  void pushRewards();

  // One row of the task list. `state` is set by hand and not worked out from `have` and `need`,
  // and `row` refers to a view on a widget of this window.
  struct Task {
    int64_t have, need;
    ClaimState state;
    Row& row;
  };
  // One task for each state: 120 of 500 is locked, 500 of 500 is ready, 80 of 50 is claimed. The
  // order matters, because init() changes the second one by its index.
  std::vector<Task> tasks_{{120, 500, ClaimState::locked, viewOn<Row>(widget("task_1"))},
                           {500, 500, ClaimState::ready, viewOn<Row>(widget("task_2"))},
                           {80, 50, ClaimState::claimed, viewOn<Row>(widget("task_3"))}};
  // How many exchanges have been asked for; an even number before the new one means that it is
  // accepted.
  int64_t exchanges_ = 0;
  TabBar tabs_{*this,
               {"tab_1", "tab_2", "tab_3"},
               [](int tab) { showTip(fmt::format("{}", tab + 1)); },
               {.pages = {"page_1", "page_2", "page_3"}}};
};

/// The player has so much from now on.
static void possess(MsgType what, int64_t amount) {
  // `amount` is the new total and not a difference, so callers add to or subtract from the present
  // balance themselves.
  gameConn().receive({what, Value::table({{"value", amount}})});
}

void blocksShowcase::init() {
  // The command is copied into the delayed call, since the reference need not last for that half
  // second.
  gameConn().onSend =
      own([this](const Message& command) { after(0.5, [this, command] { answer(command); }); });
  // These come before the blocks, which read user() below. With 100 gems the price of 40 can be
  // paid and that of 300 can't, while 1000 paid gems are enough for the missing 200.
  possess(MsgType::ROLE_GEM_UPDATE, 100);
  possess(MsgType::ROLE_PAYGEM_UPDATE, 1000);
  possess(MsgType::ROLE_GOLD_UPDATE, 12'345);
  possess(MsgType::ROLE_WOOD_UPDATE, 800);

  onClick("btn_close", [this] { close(); });
  RewardRow(*this, "rewards", {.scale = 0.62})
      .show(parsePairs("9001:1250000,2001:12,2002:3,7102:1,7103:2,7104:1,2006:1,1:5"));

  // Shows both cases against a need of 5000: 12,345 gold is enough, 800 wood is not.
  for (auto [row, item, owned] : {std::tuple{"cost_1", 9004, user().gold}, {"cost_2", 9002, user().wood}})
    CostRow(viewOn<Row>(widget(row)),
            {.icon = "icon", .owned = "owned", .need = "need", .mark = "mark", .more = "more"})
        .show(item, owned, 5000, [item = item] { showItemTip(item); });

  tabs_.select(0);
  tabs_.setBadge(2, true);
  RedPoint(*this, "btn_push", [] { return true; });
  onClick("btn_push", [this] { pushRewards(); });
  onClick("btn_fly", [] { flyRewardIcons(parsePairs("9006:1500,9001:20000,9008:5")); });
  onClick("btn_cards", [] {
    playCardDrawAnim(
        parseJson(R"([{"defId": 101, "star": 3}, {"defId": 102, "star": 5}, {"defId": 103, "star": 1}])"));
  });
  onClick("btn_choose", [] { showUseItemChooser(2001, 12); });
  // With the 100 gems from above, 40 leads to the plain question about the price and 300 to the
  // offer to exchange 200 paid gems.
  for (auto [button, price] : {std::pair{"btn_spend", 40}, {"btn_exchange", 300}})
    onClick(button, [price = price] {
      // The balance is read when the action runs and not when the button is tapped, because an
      // exchange may have raised it meanwhile: 100 + 200 = 300, and 300 - 300 leaves 0.
      spendGems(price, ownerless([price] { possess(MsgType::ROLE_GEM_UPDATE, user().diamond - price); }));
    });
  // Only the second task starts out ready, so the reply is taken to be for that one without a look
  // at its content.
  onMessage(MsgType::WORLD_TASK_GET, [this](const Value&) {
    tasks_[1].state = ClaimState::claimed;
    showTasks();
  });
  showTasks();
  shows([this] { showGems(); });
}

/// Plays the server. It accepts one exchange and refuses the next.
void blocksShowcase::answer(const Message& command) {
  if (command.t == MsgType::WORLD_TASK_GET)
    gameConn().receive({command.t, parseJson(R"({"items": [[9001, 500], [9008, 10]]})")});
  if (command.t != MsgType::EXPCHAGE_GEM) return;
  // The first request, the third and so on raise the gems by the number asked for, which brings
  // the balance up to the price that confirmExchangeGems waits for. The others get an error
  // instead, and the action is not run.
  if (exchanges_++ % 2 == 0)
    possess(MsgType::ROLE_GEM_UPDATE, user().diamond + command.c["num"].toInt());
  else
    gameConn().receive({MsgType::ERROR_ALERT, Value::table({{"alert", "GEM_NOT_ENOUGH"}, {"alertType", 2}})});
}

// Runs at the start and again after a claim, writing all rows anew from tasks_. The buttons all
// carry the same request, for task 1.
void blocksShowcase::showTasks() {
  for (const Task& task : tasks_) {
    HaveNeedBar(task.row, {.text = "Text_plunderNum", .bar = "LoadingBar"})
        .show(task.have, task.need, task.state == ClaimState::claimed);
    ClaimButton(task.row).show(task.state, build::WORLD_TASK_GET(1));
  }
}

void blocksShowcase::showGems() { setText("gems", me::formatThousands(user().diamond)); }

void blocksShowcase::pushRewards() {
  // One, three and nine items, sent without a pause, so that short and long lists can be seen as
  // well as rewards that arrive together.
  for (const char* reward :
       {R"({"reward": [[7102, 1]]})", R"({"reward": [[9001, 5000], [9002, 5000], [9008, 20]]})",
        R"({"reward": [[9001, 1], [9002, 2], [9003, 3], [9004, 4], [2001, 5], [2002, 6],
                                            [7102, 7], [7103, 8], [7104, 9]]})"})
    gameConn().receive({MsgType::GROW_WAY_GET, parseJson(reward)});
}

}  // namespace

void openBlocks() { me::showPopup(makeView<blocksShowcase>(), "bg"); }

static const ScriptScreens blockScreens{{"blocks", openBlocks}};
