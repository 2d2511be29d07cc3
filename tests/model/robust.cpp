// Whatever a server sends, the client goes on. tests/fuzz looks further.
#include "tests/model/ModelTest.h"
#include "tests/model/nonsense.h"

TEST_F(ModelTest, nonsenseNeitherCrashesNorStopsGoodMessages) {
  Nonsense nonsense(1);
  for (int i = 0; i < 4'000; ++i) {
    const MsgType type = nonsense.type();
    SCOPED_TRACE(msgName(type));
    model.dispatchMsg({type, nonsense.value()}, nonsense.random() % 4 ? SERVER_MAIN : SERVER_CROSS);
  }
  wait(2);
  takeProblems();  // kinds without a file yet
  receive(MsgType::ROLE_OUT_INFO, R"({"food": 12})");
  EXPECT_EQ(user.foodPer, 12);
}
