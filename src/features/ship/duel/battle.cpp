/*
 * Plays a duel that is already decided: `battle` holds the winner and the ranks before the first
 * shell flies. playBattle sets up timers for the shells and one for the end, which opens the
 * result, closes the battle and then calls `done`. The shells are for show and don't depend on the
 * outcome.
 */
#include "ship/duel/battle.h"

#include "common/effects/flyAway.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "rules/icons.h"

namespace {

// The battle names rows of SHIP_DATA, while pictures go by type, hence the step through the table.
std::string pictureOf(const Value& shipId) {
  return warshipPicture(cfgStore().row(CfgType::SHIP_DATA, shipId)["type"]);
}

/// Who has won, and what that does to the places of both.
class warshipPVPReslutView final : public View {
 public:
  using View::View;
  void initWithData(const Value& battle);

 private:
  void init() override { closeOn({"Button_Ok"}); }
};

void warshipPVPReslutView::initWithData(const Value& battle) {
  const bool isWon = battle["isWin"].toBool();
  if (!isWon) widget("Image_win_item").remove();
  setText("Image_win_txt", isWon ? "victory"_text : "defeat"_text);
  widget("Image_win_txt").setColor(isWon ? Color{255, 226, 160} : Color{190, 190, 200});
  setText("Text_Mine_Name", battle["atkName"].toText());
  setText("Text_Other_Name", battle["defName"].toText());
  setText("Text_Mine_Rank", battle["atkR"].toText());
  setText("Text_Other_Rank", battle["defR"].toText());
  // Both sides get the same change; if it is 0, the texts stay empty.
  for (const char* change : {"Text_Mine_Rank_add", "Text_Other_Rank_add"})
    setText(change, battle["deltaR"].toInt() ? battle["deltaR"].toText() : "");
  widget<Image>("Image_icon_mine").setPicture(pictureOf(battle["atkShipId"]));
  widget<Image>("Image_icon_other").setPicture(pictureOf(battle["defShipId"]));
}

/// Shells fly to and fro, whoever wins; some fall into the sea.
class warShipBattleAni final : public View {
 public:
  using View::View;
  void playBattle(const Value& battle, Owned<void()> done);

 private:
  void fire(Node& from, Node& to, bool hits);
};

void warShipBattleAni::playBattle(const Value& battle, Owned<void()> done) {
  constexpr int shells = 11;
  constexpr double seconds = 4;
  auto &own = widget<Image>("Image_myship"), &enemy = widget<Image>("Image_enemy");
  own.setPicture(pictureOf(battle["atkShipId"]));
  enemy.setPicture(pictureOf(battle["defShipId"]));
  // Mirrored, so that the two ships face each other.
  enemy.setScale(-1, 1);
  for (Node* ship : {&own, &enemy})
    ship->run(Action::forever(Action::sequence(
        {Action::moveBy(1.4, {0, 8}, Ease::inOut), Action::moveBy(1.4, {0, -8}, Ease::inOut)})));
  // The shells start at random within two seconds. With 0.7 for the flight and 0.5 for the burst
  // the last is over after about 3.2 seconds, before the result comes at 4.
  for (int shell = 0; shell < shells; ++shell)
    after(double(me::randomInt(2000)) / 1000, [this, shell, &own, &enemy] {
      // Even shells are the player's, odd ones the enemy's. Of four in a row 0 and 1 hit, 2 and 3
      // miss, so both sides hit and miss in turn; with 11 shells each hits three times.
      const bool hits = shell % 4 < 2;
      shell % 2 ? fire(enemy, own, hits) : fire(own, enemy, hits);
    });
  after(seconds, [this, battle, done = std::move(done)] {
    auto result = makeView<warshipPVPReslutView>();
    result->initWithData(battle);
    me::showPopup(std::move(result));
    close();
    // Last, so the result is already up when the caller goes on.
    done();
  });
}

void warShipBattleAni::fire(Node& from, Node& to, bool hits) {
  constexpr double flight = 0.7;
  // A random point around the ship, up to 80 to each side, so that shots don't all start and land
  // on one spot.
  const auto near = [](const Node& ship) {
    return ship.position() + Vec2{double(me::randomInt(160)) - 80, double(me::randomInt(120)) - 80};
  };
  const Vec2 start = near(from);
  Vec2 end = near(to);
  // Moves the end back towards the shooter and down: from x 200 at a ship at x 800, the shell
  // falls near 560.
  if (!hits) end += {from.position().x < to.position().x ? -240.0 : 240.0, -110};  // too short
  // Halfway between the ends and at least 80 above the higher one. It serves as both inner points
  // of the curve, which makes an arc whichever side fires.
  const Vec2 high{(start.x + end.x) / 2, std::max(start.y, end.y) + double(80 + me::randomInt(160))};
  Node& scene = widget("scene");
  const auto burst = [&](std::string_view picture, Vec2 at, double size, double wait) {
    auto image = std::make_unique<Image>(picture);
    // Starts at a quarter of its size and grows to the whole while the action runs.
    image->setScale(size / 4);
    flyAway(scene, std::move(image), at,
            {.way = Action::sequence({Action::scaleTo(0.15, size, Ease::out), Action::fadeTo(0.35, 0)}),
             .wait = wait});
  };
  burst("ship_blast.png", start, 0.4, 0);
  flyAway(scene, std::make_unique<Image>("ship_shell.png"), start,
          {Action::bezierTo(flight, high, high, end)});
  // Waits as long as the shell flies, so that blast or splash appears when it lands.
  burst(hits ? "ship_blast.png" : "ship_splash.png", end, 1, flight);
}

}  // namespace

void playDuel(const Value& battle, Owned<void()> done) {
  auto scene = makeView<warShipBattleAni>();
  scene->playBattle(battle, std::move(done));
  me::showPopup(std::move(scene));
}
