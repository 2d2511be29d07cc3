// Whoever gives an order hears of it: what he waits for, or why nothing comes. Meanwhile his game takes no
// other touch.
#include <gtest/gtest.h>

#include <set>

#include "practice/Alliances.h"
#include "protocol/bounds.h"
#include "tests/practice/lies.h"

TEST(orders, areAnsweredOrRefused) {
  using enum MsgType;
  // For these nobody waits.
  const std::set<MsgType> notes{ACTIVITY_QUESTION,          MSG_CHECK_POPWIN,     ROLE_MAIL_GET,
                                MSG_BAG_ITEM_REDDOT_UPDATE, MSG_RED_POINT_REMOVE, RUNE_TEXIN_REDPOINT_REMOVE,
                                UPLOAD_GUIDE_INDEX};
  setServerNow(1'799'056'800'000);
  serverChance().seed(1);
  World world(23);
  Lord lord(world, "player", 1, Value::table({{"name", "Aldric"}, {"level", 30}, {"country", 1}}));
  Liar liar(7);
  int heard = 0;
  lord.home = &lord;
  lord.link = lord.linkThere = [&](const Message& message) {
    ++heard;
    liar.hear(message.c);
  };
  lord.signIn();
  Alliances& alliances = world.part<Alliances>();
  alliances.join(lord, *alliances.of(*world.lordNamed("Tovar")));
  constexpr int orders = 6000;
  std::set<std::string> silent;
  for (int i = 0; i < orders; ++i) {
    const Message order = liar.lie();
    if (!misfit(order).empty() || notes.contains(order.t)) continue;
    heard = 0;
    if (lord.hear(order) && !heard) silent.insert(msgName(order.t) + ' ' + toJson(order.c));
  }
  for (const std::string& order : silent) ADD_FAILURE() << order;
}
