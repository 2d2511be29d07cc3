// Pictures that explain a rule of the world map. The player has some seconds to look at them.
#include "common/ScriptScreens.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "world/actions/tileActions.h"
#include "world/actions/tileMenu.h"
#include "world/world.h"

namespace {

/// Ends with a button that can be used after five seconds.
class lesson : public View {
 public:
  using View::View;

 protected:
  // The close button doubles as the clock: it shows the seconds left and stays disabled until they
  // have run out.
  void init() override {
    constexpr int seconds = 5;
    onClick("close", [this] {
      // learned() comes after close(), so whatever it sets off starts when this lesson has already
      // been told to go.
      close();
      learned();
    });
    me::setBtnEnabled(close_, false);
    close_.setTitle(std::to_string(seconds));
    every(
        1,
        [this, left = seconds](double, bool) mutable {
          // The count is lowered before it is shown, so the five calls see 4, 3, 2, 1 and 0. The
          // last one puts the final title on the button and enables it.
          close_.setTitle(--left ? std::to_string(left) : "gotIt"_text);
          if (left) return counted(left);
          me::setBtnEnabled(close_, true);
        },
        seconds);
  }
  // Called with 4 down to 1, not with 0.
  virtual void counted(int left) {}
  virtual void learned() {}

 private:
  Button& close_ = widget<Button>("close");
};

class battleTipsLayer final : public lesson {
 public:
  using lesson::lesson;
};

/// What it has held back follows.
class archTipsLayer final : public lesson {
 public:
  using lesson::lesson;

 private:
  void learned() override { userDataModel().playNextMsg(); }
};

class landTipsLayer final : public lesson {
 public:
  using lesson::lesson;

 private:
  void init() override {
    // The button and its countdown are set up there; without this call the lesson could not be
    // closed by its button.
    lesson::init();
    // Any language other than "cn" gets the English picture.
    const std::string_view language = engine().texts.language() == "cn" ? "cn" : "en";
    widget<Image>("Image_lan_tips").setPicture("land_tip_img_" + std::string(language) + ".png");
    widget("land_tips2").setVisible(false);
  }
  void counted(int left) override {
    // The first hint stays for about two seconds, until 3 are left, and the second one takes its
    // place; later calls change nothing more.
    if (left > 3) return;
    widget("land_tips1").setVisible(false);
    widget("land_tips2").setVisible(true);
  }
};

}  // namespace

void openBattleLesson() { winMgr::openOnce<battleTipsLayer>(); }
void openDigLesson() {
  closeTileMenu();
  winMgr::openOnce<archTipsLayer>();
}
void openLandLesson() { winMgr::openOnce<landTipsLayer>(); }

static const ScriptScreens lessonScreens{{"battleLesson", openBattleLesson}};
