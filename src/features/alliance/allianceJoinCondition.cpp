/*
 * Lets the player set the lowest level and power for joining his alliance. init() keeps the level
 * at 30 or below while he types, and save() sends both numbers. The local state is changed only
 * after the server has agreed, so a refusal leaves both the state and the window as they were.
 */
#include "alliance/windows.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/TextField.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "protocol/build.h"

namespace {

/// Who may join: the lowest level and power. What is left empty stays as it was.
class allianceJoinCondition final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void save();

  TextField& level_ = widget<TextField>("i_a_input_lowest_level_bg");
  TextField& power_ = widget<TextField>("i_a_input_lowest_fight_bg");
};

void allianceJoinCondition::init() {
  closeOn({"close"});
  onClick("Button_1", [this] { save(); });
  onEvent(News::closeAlliance, [this] { close(); });
  level_.onEvent([this](TextField::Event event) {
    constexpr int64_t highest = 30;
    // Typing 45 shows the tip and puts 30 in the field; 30 itself passes.
    if (event != TextField::Event::changed || Value(level_.text()).toInt() <= highest) return;
    showTip("highestLevelIsThirty"_text);
    level_.setText(std::to_string(highest));
  });
}

void allianceJoinCondition::save() {
  // May be null, in which case an empty field counts as 0.
  const auto alliance = allianceState().famliyInit;
  const int64_t level = Value(level_.text()).toInt(alliance ? alliance->minLevel : 0),
                power = Value(power_.text()).toInt(alliance ? alliance->minPower : 0);
  request(build::FAMILY_SET_RESTRI(level, power), own([this, level, power](const Value& c) {
            // A reply without `isSuccess` counts as agreed.
            if (!c["isSuccess"].toBool(true)) return;
            setJoinCondition(level, power);
            showTip("conditionsAreSet"_text);
            close();
          }));
}

}  // namespace

void openJoinConditions() { winMgr::openOnce<allianceJoinCondition>(); }
