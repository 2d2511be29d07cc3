#include "tests/model/ModelTest.h"

TEST_F(ModelTest, theMapIsAsLargeAsTheServerAndItsContestWantIt) {
  for (auto [server, contest, size] : {std::tuple{SERVER_MAIN, 0, 1201},
                                       {SERVER_CROSS, 1, 101},
                                       {SERVER_CROSS, 3, 101},
                                       {SERVER_CROSS, 2, 0}}) {
    user.Cross_Sever_Status = server;
    user.crossId = contest;
    EXPECT_EQ(getMapSizeX().value_or(0), size);
    EXPECT_EQ(getMapSizeY().value_or(0), size);
  }
}
