#pragma once

#include <string>

#include "common/View.h"

/// A page of the web inside the game. Only phones can show one; elsewhere the frame names the address.
class webViewLayer final : public View {
 public:
  using View::View;
  void loadUrl(const std::string& url);
  void setOnClosed(Owned<void()> f) { closed_ = std::move(f); }

 private:
  void init() override;
  void onExit() override;

  Callback<void()> closed_;
};
