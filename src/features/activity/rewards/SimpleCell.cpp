/*
 * Serves four activities that differ by little more than their picture, with activityId deciding
 * about dates and button. The throne leads to the map, and the questionnaire opens a web form.
 */
#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "common/Client.h"
#include "common/gotoTile.h"
#include "common/me.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/text.h"

namespace {

/// A picture that says it all, with dates for some and a button for others.
class SimpleCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    // refresh() shows the button for two of the activities, so whatever is not the questionnaire
    // is the throne here.
    onClick("Button_Go",
            [this] { activityId == ACTIVITY_ID_QUESTIONNAIRE ? openQuestions() : goToThrone(); });
  }
  void refresh() override;
  static void openQuestions();
  static void goToThrone();
};

void SimpleCell::refresh() {
  const bool asks = activityId == ACTIVITY_ID_QUESTIONNAIRE;
  // The file name contains the id, so a further activity needs a picture named after it; the
  // questionnaire has a fixed one.
  widget<Image>("Image_2").setPicture(fmt::format("activityBg_{}.png", asks ? 74 : activityId));
  const bool hasDates = (activityId == ACTIVITY_ID_GM_EVENT || activityId == ACTIVITY_ID_THRONE_CONQUEST) &&
                        content()["openDate"].toNumber() > 0;
  widget("Text_1").setVisible(hasDates);
  setText("Text_period", me::formatDateTime(content()["openDate"].toNumber()) + "--" +
                             me::formatDateTime(content()["endDate"].toNumber()));

  auto& button = widget<Button>("Button_Go");
  button.setVisible(asks || activityId == ACTIVITY_ID_THRONE_CONQUEST);
  // What follows changes the button for the questionnaire alone; the throne keeps the title it
  // has.
  if (!asks) return;
  // Any status but 0 counts as done and disables the button.
  const bool isOpen = content()["status"].toInt() == 0;
  button.setTitle(isOpen ? "toQuestions"_text : "doneForToday"_text);
  me::setBtnEnabled(button, isOpen);
}

/// The form knows the player by his id.
void SimpleCell::openQuestions() {
  // An address in the store takes precedence, and the page on the account server is the fallback.
  const std::string form =
      client().store.text("questionnaireUrl", client().options.accountServerUrl + "/questions.html");
  client().sdk.openUrl(fmt::format("{}?x_field_1={}", form, user().uid));
}

void SimpleCell::goToThrone() {
  constexpr Tile throne{600, 600};
  // Closed first, as the window would cover the map.
  closeActivities();
  gotoTile(throne);
}

const Activities<SimpleCell> simplePanels{ACTIVITY_ID_GM_EVENT, ACTIVITY_ID_THRONE_CONQUEST,
                                          ACTIVITY_ID_BETA_REWARD, ACTIVITY_ID_QUESTIONNAIRE};

}  // namespace
