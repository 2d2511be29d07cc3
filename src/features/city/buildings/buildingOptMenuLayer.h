#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/View.h"

class Button;

/// Round buttons in an arc below a building or a resource spot, and its name above it. It lights what it
/// stands around until it closes. Each button is named after its option.
class buildingOptMenuLayer final : public View {
 public:
  using View::View;

  struct Content {
    Node& target;
    Node& icon;  // the part of it that is lit
    std::string title;
    std::vector<std::string_view> options;
    Callback<void(std::string_view option)> choose;
    bool busy = false;                  // its bars and buttons need room below the name
    int64_t gems = 0;                   // that finish its work at once
    std::string_view guideButton = {};  // ringed
  };
  /// In place of the menu of anything else; false if it is open there already.
  static bool open(Content content);

 private:
  void init() override;
  void onExit() override;
  void show(Content content);
  void addOption(std::string_view option, const Content& content);
  void showCaravan();
  void fanOut();
  /// Around the target, as far as the layout leaves room.
  void place(bool busy);

  Node& menus_ = widget("menus");
  Node& plate_ = widget("Image_1");
  Weak<Node> target_, icon_;
};
