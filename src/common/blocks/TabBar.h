#pragma once

#include <vector>

#include "common/View.h"

/// Buttons of which one is chosen, each with a page of its own or one that the code fills.
///
///   TabBar tabs_{*this, {"Button_alliance", "Button_vip"}, [this](int tab) { showShop(tab); }};
///   ...
///   tabs_.select(0);
class TabBar {
 public:
  struct Options {
    std::vector<std::string_view> pages = {};  // widgets that are shown with their tab
    Callback<bool(int tab)> allow = {};        // whether the player may go there; it says why not
  };
  /// `onSelect` hears of every other tab that the player chooses.
  TabBar(View& window, const std::vector<std::string_view>& buttons, Callback<void(int tab)> onSelect)
      : TabBar(window, buttons, std::move(onSelect), Options()) {}
  TabBar(View& window, const std::vector<std::string_view>& buttons, Callback<void(int tab)> onSelect,
         Options options);
  TabBar(const TabBar&) = delete;

  /// Counted from 0; -1 chooses none.
  void select(int tab);
  int selected() const { return selected_; }
  /// A red point at the tab.
  void setBadge(int tab, bool on);

 private:
  std::vector<Node*> buttons_, pages_;
  int selected_ = -1;
};
