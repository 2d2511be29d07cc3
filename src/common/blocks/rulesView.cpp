/*
 * Shows a rich text in a scrolling window: showRules has openOnce provide the window and fills it
 * in the callback, and three widgets, `btn_ok` among them, close it.
 */
#include "common/blocks/rulesView.h"

#include "common/blocks/fillScroll.h"
#include "common/winMgr.h"
#include "engine/ui/ScrollView.h"
#include "model/formatText.h"

namespace {

class rulesView final : public View {
 public:
  using View::View;
  void setText(const std::string& text) { fillScrollRichText(widget<ScrollView>("ScrollView_1"), text); }

 private:
  void init() override { closeOn({"close", "btn_ok", "fixLayout"}); }
};

}  // namespace

void showRules(const std::string& text) {
  winMgr::openOnce<rulesView>([&](rulesView& window) { window.setText(text); });
}
