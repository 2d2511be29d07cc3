/*
 * Plays a staged fight between two lines of thirty soldiers and closes it with a victory picture
 * and a button that leads to a guide dialogue. The layer places the soldiers in facing pairs and
 * makes the two of a pair each other's target. A timer then calls updateBattle() on both sides,
 * and each soldier goes by himself from ready through charge and fight to dead. The outcome rests
 * on random rolls with unequal odds, and the layer watches only the number of fallen foes. Once
 * enough have fallen, it stops the timer before it shows the end.
 */
#include "world/actions/firstBattle.h"

#include "common/ScriptScreens.h"
#include "common/me.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"

// ---------------------------------------------------------------- a soldier

soldierBattleMoudle::soldierBattleMoudle(std::string_view armature, int falls)
    : mAnimation(armature), falls_(falls) {
  // The random part on top of 30 keeps the soldiers from marching in step.
  setWalkingSpeed(double(30 + me::randomInt(40)));
}

// One call moves a soldier on by at most one state, and without a target he does nothing.
void soldierBattleMoudle::updateBattle() {
  constexpr double reach = 50;
  if (!target_) return;
  switch (state_) {
    case ready:
      state_ = charge;
      moveToTarget();
      break;
    case charge:
      // Both of a pair are moving, so the distance is measured anew in each tick instead of
      // waiting for the end of the walk.
      if ((target_->position() - position()).length() >= reach) break;
      state_ = fight;
      stopActions();
      playAction("att", calcDirection(position(), target_->position()));
      break;
    case fight:
      // A roll above falls_ lets him fight on, so with 29 he falls about three times as often as
      // with 9. The roll does not look at how his foe is doing.
      if (me::randomInt(100) > falls_) break;
      state_ = dead;
      playAction("dead");
      setZ(-1);  // the others walk over him
      break;
    case dead:
      break;
  }
}

/// Not quite to where the foe stands, so that the lines mingle; the nearer he is, the faster.
void soldierBattleMoudle::moveToTarget() {
  // Beyond 300 he keeps his own random speed, from 300 down he runs at 70, and within 50 he merely
  // turns, as he is already in reach. The pairs of this battle start 450 to 750 apart.
  constexpr double near = 50, far = 300, fast = 70;
  const Vec2 aim = target_->position();
  const double distance = (aim - position()).length();
  if (distance <= near) return faceTo(aim);
  if (distance <= far) setWalkingSpeed(fast);
  const int spread = distance > far ? 10 : 20;
  const auto shift = [spread] { return double(me::randomInt(spread) - me::randomInt(2 * spread)); };
  // Arrival sets nothing off: the check of the distance in updateBattle() ends the charge.
  moveTo(aim + Vec2{shift(), shift()}, [] {});
}

void soldierBattleMoudle::rest() {
  stopActions();
  playAction(ACTION_IDLE);
}

// ---------------------------------------------------------------- the battle

namespace {

class firstBattleLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void tick();

  // The soldiers belong to field_; these are plain pointers, filled once in init(), and hold only
  // as long as field_ keeps them.
  std::vector<soldierBattleMoudle*> own_, foes_;
  Node& field_ = widget("Image_bg");
  Timer ticks_;
};

void firstBattleLayer::init() {
  onClick("Button_Ok", [this] {
    constexpr int64_t victory = 10;
    close();
    guideView::showDialog(victory);
  });
  widget("Button_Ok").setVisible(false);

  constexpr int soldiers = 30, rows = 5, ownFall = 9, foesFall = 29;
  for (int i = 0; i < soldiers; i++) {
    // The division is between whole numbers and gives six columns of five. Soldier 7 is in column
    // 1, row 2: shift 30 and y 400, so his pair stands at x 180 and 870.
    const double column = i / rows * 30, y = 500 - 50.0 * (i % rows);
    const bool rides = i % rows == 0 || i % rows == rows - 1;  // on the wings
    auto& own =
        field_.add(std::make_unique<soldierBattleMoudle>(rides ? "rider_mine" : "soldier_mine", ownFall), i);
    auto& foe = field_.add(
        std::make_unique<soldierBattleMoudle>(rides ? "rider_other" : "soldier_other", foesFall), i);
    own.setPosition({150 + column, y});
    foe.setPosition({900 - column, y});
    own.playAction(ACTION_IDLE, DIR_RIGHT);
    foe.playAction(ACTION_IDLE, DIR_LEFT);
    own.setTarget(foe);
    foe.setTarget(own);
    own_.push_back(&own);
    foes_.push_back(&foe);
  }
  ticks_ = every(0.2, [this](double, bool) { tick(); });
}

void firstBattleLayer::tick() {
  constexpr int victory = 25;
  for (const auto* side : {&own_, &foes_})
    for (soldierBattleMoudle* soldier : *side) soldier->updateBattle();
  // The battle goes on until 26 of the 30 foes are dead. There is no check for a defeat, however
  // many of the player's soldiers fall.
  if (std::ranges::count(foes_, soldierBattleMoudle::dead, &soldierBattleMoudle::state) <= victory) return;
  engine().timers.stop(ticks_);
  for (soldierBattleMoudle* soldier : own_)
    if (soldier->state() != soldierBattleMoudle::dead) soldier->rest();
  // At most four foes are still up at this point; they vanish, while the dead stay on the field.
  for (soldierBattleMoudle* foe : foes_)
    if (foe->state() != soldierBattleMoudle::dead) foe->setVisible(false);
  widget<AnimNode>("battle_win").setVisible(true);
  widget<AnimNode>("battle_win").play(0);
  widget("Button_Ok").setVisible(true);
}

}  // namespace

static const ScriptScreens firstBattleScreens{{"firstBattle", [] { winMgr::openOnce<firstBattleLayer>(); }}};
