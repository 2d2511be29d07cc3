// Questions and settings may come twice: they bring nothing more. Before any other order comes twice the
// player is asked, if the answer to the first one was lost (common/request.h).
#include "tests/practice/belongings.h"
#include "tests/shell/Player.h"

TEST_F(OldLord, questionsAndSettingsMayComeTwice) {
  for (const Message& command : sampleOrders()) {
    if (isOrder(command.t)) continue;
    lord.hear(command);
    const Belongings once = allOf(lord);
    lord.hear(command);
    EXPECT_EQ(Change(once, allOf(lord)).text, "")
        << msgName(command.t) << toJson(command.c) << " is an order; see messages.def";
  }
}
