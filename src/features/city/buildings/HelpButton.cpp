/*
 * Lets several purposes share one button. want() adds a role to an ordered set or takes it out,
 * shows the button while the set holds something, and dresses it for the first role.
 */
#include "city/buildings/HelpButton.h"

#include "engine/ui/Button.h"

// Each role needs an entry, because want() uses the search result without a test.
static constexpr struct {
  HelpRole role;
  std::string_view picture;
  TextId caption;
} roleLooks[] = {
    {HelpRole::free, "zhucheng_mf_zhengchang.png", "free"_text},
    {HelpRole::expedition, "zhucheng_anniu_yuanzheng.png", "contests"_text},
    {HelpRole::captive, "zhucheng_anniu_lunxian.png", "cityFallen"_text},
    {HelpRole::helpAll, "zhucheng_lm_lm_bangzhu_zhengchang.png", ""},
    {HelpRole::help, "zhucheng_lm_zj_bangzhu_zhengchang.png", ""},
    {HelpRole::events, "zhucheng_shijian_zhengchang.png", ""},
};

void showShaking(Node& button, bool on) {
  constexpr int shaking = 1;
  // Without this return a button that is already shaking would start over.
  if (button.visible() == on) return;
  button.stopAction(shaking);  // which puts its look back
  button.setVisible(on);
  if (on) button.run(Action::shake(), shaking);
}

void HelpButton::want(HelpRole role, bool on) {
  if (on == wants(role)) return;
  on ? void(wanted_.insert(role)) : void(wanted_.erase(role));
  showShaking(node(), isWanted());
  if (!isWanted()) return;
  // The set follows the order of the enum: with help and free both wanted, free shows.
  const auto& look = *std::ranges::find(roleLooks, *wanted_.begin(), [](auto& l) { return l.role; });
  auto& button = self<Button>();
  button.setPictures(look.picture);
  button.setTitle(look.caption);
}
