/*
 * Shows the hours of two meals and the stamina they give, with a button to eat. The button is
 * connected once, and each refresh turns it on or off together with the red point.
 */
#include "activity/ActivityPanel.h"
#include "common/me.h"
#include "model/formatText.h"

namespace {

/// A meal at noon and one in the evening, which give stamina.
class freshMeatSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_eat", [this] { send(claim(), "Button_eat"); });
  }
  void refresh() override {
    const auto& meals = data<freshMeatData>();
    // Only the order tells the meals apart: noon first, evening second.
    const Value &noon = meals.dlist[0], &evening = meals.dlist[1];
    setText("lunch", formatText("noonMeal"_text, noon["beginDate"], noon["endDate"]));
    setText("supper", formatText("eveningMeal"_text, evening["beginDate"], evening["endDate"]));
    setText("strengthNum", "x" + meals.power.toText());
    me::setBtnEnabled(widget("Button_eat"), meals.open);
    keepRedPoint(meals.open);
  }
};

const Activities<freshMeatSubcell> freshMeat{ACTIVITY_ID_FRESH_MEAT};

}  // namespace
