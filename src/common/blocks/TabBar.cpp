/*
 * Keeps one of several buttons chosen and shows the page of the same index. A tap goes through
 * allow, then select, then onSelect; code that calls select directly skips the other two.
 */
#include "common/blocks/TabBar.h"

#include "common/blocks/RedPoint.h"
#include "engine/ui/Button.h"

TabBar::TabBar(View& window, const std::vector<std::string_view>& buttons, Callback<void(int)> onSelect,
               Options options) {
  for (std::string_view page : options.pages) pages_.push_back(&window.widget(page));
  for (int tab = 0; tab < int(buttons.size()); tab++)
    buttons_.push_back(&window.onClick(buttons[size_t(tab)], [this, tab, onSelect, allow = options.allow] {
      if (tab == selected_ || (allow && !allow(tab))) return;
      // Comes before the callback, so selected() already gives the new tab there.
      select(tab);
      onSelect(tab);
    }));
  // Starts with no tab chosen and all pages hidden, so the first tap on any tab counts as a
  // change.
  select(-1);
}

void TabBar::select(int tab) {
  constexpr Color chosen{246, 237, 207}, other{161, 152, 144};
  selected_ = tab;
  for (int i = 0; i < int(buttons_.size()); i++) {
    auto* button = dynamic_cast<Button*>(buttons_[size_t(i)]);
    // Other kinds of node still work as tabs but keep their look.
    if (!button) continue;
    button->setBright(i != tab);
    button->titleText().setColor(i == tab ? chosen : other);
  }
  for (int i = 0; i < int(pages_.size()); i++) pages_[size_t(i)]->setVisible(i == tab);
}

void TabBar::setBadge(int tab, bool on) { RedPoint::set(*buttons_.at(size_t(tab)), on); }
