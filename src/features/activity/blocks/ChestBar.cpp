/*
 * Places chests at equal distances along a bar and works out how full that bar is. Callers turn a
 * value and its goals into a fraction with stepsReached and pass it to show, so goals and chests
 * must agree in number and order.
 */
#include "activity/blocks/ChestBar.h"

#include "common/blocks/giftDetailCell.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

void ChestBar::show(const std::vector<Chest>& chests, double reached) {
  // The further, the better.
  constexpr std::string_view pictures[] = {"huodong_baoxiang_lvse.png", "huodong_baoxiang_lanse.png",
                                           "huodong_baoxiang_zise.png", "huodong_baoxiang_chengse.png"};
  auto& bar = panel_.widget<Bar>("loadbar");
  bar.setFraction(reached);
  Node& boxes = panel_.widget("boxes");
  // Chests of an earlier call go first, so show may be called again with each new answer.
  boxes.removeChildren();
  for (size_t i = 0; i < chests.size(); ++i) {
    const Chest& chest = chests[i];
    auto& step = viewOn<View>(boxes.add(panel_.cloneOf("chest")));
    step.node().tag = int64_t(i);
    step.node().setPosition(
        {bar.size().width * double(i + 1) / double(chests.size()), boxes.size().height / 2});
    // Spreads the four pictures over any number of chests: with five, the indices are 0, 0, 1, 2
    // and 3.
    step.widget<Image>("box").setPicture(pictures[i * std::size(pictures) / chests.size()]);
    step.widget("box").setGrey(chest.state == ClaimState::locked);
    step.widget("light").setVisible(chest.state == ClaimState::ready);
    step.widget("got").setVisible(chest.state == ClaimState::claimed);
    step.setText("dayNum", chest.caption);
    step.widget<Text>("dayNum").setMaxWidth(bar.size().width / double(chests.size()) - 6);
    step.onClick("box", [chest, box = Weak<Node>(step.widget("box"))] {
      if (chest.state == ClaimState::ready) return request(chest.claim, {}, {.button = box});
      showContents(chest.items);
    });
  }
}

// With goals 100 and 300, a value of 200 has passed one step and half of the next: (1 + 0.5) / 2 =
// 0.75. From the second goal on, the value has already reached the one before, so the divisor is
// above zero. Past the last goal the bar is full, without goals it is empty.
double stepsReached(double value, const std::vector<double>& goals) {
  double before = 0;
  for (size_t i = 0; i < goals.size(); ++i) {
    if (value < goals[i]) {
      const double part = std::max(value - before, 0.0) / (goals[i] - before);
      return (double(i) + part) / double(goals.size());
    }
    before = goals[i];
  }
  return goals.empty() ? 0 : 1;
}
