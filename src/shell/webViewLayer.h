#pragma once

#include <string>

#include "common/View.h"

/// A page of the web inside the game. Only phones can show one; elsewhere the frame names the address.
class webViewLayer final : public View {
 public:
  using View::View;
  void loadUrl(const std::string& url);
  /// What closes along with the page.
  void setCloseTarget(View& target) { closeTarget_ = target; }

 private:
  void init() override;
  void onExit() override;

  Weak<View> closeTarget_;
};
