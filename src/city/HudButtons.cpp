#include "city/HudButtons.h"

#include "city/cityView.h"
#include "shell/shell.h"

void HudButtons::init() {
  onClick("battleBtn", [this] { city().closeClouds([] { openWorldLoading(); }); });
}
void HudButtons::onShow() {}
void HudButtons::layoutActBtns() {}
