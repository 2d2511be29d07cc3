/*
 * Builds a button for each choice and keeps the index of the one tapped last. A tap stores the
 * index and updates the label before it calls changed, so a listener that reads chosen() gets the
 * new order. The first choice is shown without that call.
 */
#include "rune/SortMenu.h"

#include "engine/ui/Button.h"

SortMenu::SortMenu(View& window, std::vector<Choice> choices, int first, Callback<void()> changed)
    : chosen_(first) {
  Node &menu = window.widget("popfilter"), &orders = window.widget("orders");
  const auto show = [&window](const Choice& choice) { window.setText("pingzhiName", choice.label); };
  for (int i = 0; const Choice& choice : choices) {
    auto& button = orders.add(window.cloneOf<Button>("order"));
    button.setName(std::string(choice.button));
    button.setTitle(choice.label);
    button.onClick(window.own([this, i, choice, &menu, show, changed] {
      menu.setVisible(false);
      chosen_ = i;
      show(choice);
      changed();
    }));
    ++i;
  }
  menu.setSize({menu.size().width, orders.size().height + 12});
  menu.onTouchOutside(window.own([&menu] { menu.setVisible(false); }));
  window.onClick("pingzhiBtn", [&menu] { menu.setVisible(true); });
  show(choices[size_t(first)]);
}
