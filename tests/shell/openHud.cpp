// The city and the map tell the truth: after a broken link, and as time passes, they show what they would
// show to somebody who signs in just then.
#include "common/AtStart.h"
#include "protocol/build.h"
#include "shell/shell.h"
#include "tests/shell/Player.h"
#include "world/scene/WorldMapView.h"

namespace {

enum Place { inTheCity, onTheMap };

class OpenHud : public OldLord, public testing::WithParamInterface<Place> {
 protected:
  void signIn() {
    player_.reset();
    player_.emplace(lord);
    AtStart::run();
    openLoading();
    come("mainCity");
    if (GetParam() == inTheCity) return;
    openWorldLoading();
    come("pWorldMap");
  }
  /// What time does, or what a client can't have heard.
  void compare(const char* when, const std::function<void(Player& player)>& happen) {
    happen(*player_);
    const Player::Lines old = see();
    signIn();
    const std::string difference = Player::difference(old, see());
    EXPECT_TRUE(difference.empty()) << when << difference;
  }

 private:
  void come(const char* scene) {
    while (!player_->shows(scene)) player_->look(0.1);
    player_->look(2);
  }
  Player::Lines see() {
    winMgr::removeAllWindows();
    if (GetParam() == onTheMap) worldMap()->jumpTo({lord.x, lord.y});  // the land is told as he looks about
    player_->look(2);
    player_->takeProblems();
    return Player::see(*player_->find(GetParam() == inTheCity ? "mainCity" : "pWorldMap"));
  }

  std::optional<Player> player_;
};

TEST_P(OpenHud, showsWhatIsTrue) {
  signIn();
  auto& alliances = world.part<Alliances>();
  compare("when he is sent away", [&](Player&) { alliances.leave(lord, true); });
  compare("among new allies", [&](Player&) {
    Alliance& other = *alliances.named("Sun Road");
    other.isOpen = true;
    lord.hear(build::FAMILY_APPLY(other.uid));
    ASSERT_EQ(alliances.of(lord), &other);
  });
  const auto pass = [this](int64_t time) {
    return [=, this](Player& player) { player.pass(double(leftUntil(time)) / 1000); };
  };
  compare("just before midnight", pass(tomorrow() - minute));
  compare("at midnight", pass(tomorrow() + 1000));
  compare("when VIP ends", pass(lord.vipUntil + 1000));
  compare("after a broken link", [this](Player& player) {
    player.breakLink([&] {
      player.pass(3600);
      giveOrders();
    });
  });
}

INSTANTIATE_TEST_SUITE_P(Places, OpenHud, testing::Values(inTheCity, onTheMap));

}  // namespace
