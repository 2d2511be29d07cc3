/*
 * Opens a titled window, at most one per class name. Either of its buttons closes it and then runs
 * `onClosed`; a repeated call while it is open ignores its own callback.
 */
#include "common/placeholder.h"

#include "common/winMgr.h"

void openPlaceholder(std::string_view className, std::string_view titleId, Callback<void()> onClosed) {
  if (winMgr::getWindow(className)) return;
  auto window = makeView<View>("placeholder");
  for (const char* button : {"fixLayout", "btn_close"})
    window->onClick(button, [&view = *window, onClosed] {
      view.close();
      onClosed();
    });
  window->setText("title", engine().texts.get(std::string(titleId)));
  me::playPopupAnim(winMgr::addWindow(window.release(), className), "bg");
}
