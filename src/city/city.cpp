#include "city/city.h"

#include "common/Client.h"
#include "common/View.h"
#include "common/formatText.h"
#include "protocol/codes.h"
#include "shell/shell.h"

namespace {

/// The view from the gate, until the city itself can be entered.
class cityView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    onClick("btn_world", [] { openWorldLoading(); });
    userDataModel().addMsgListener(own([this](const Message& message) {
      if (message.t == MsgType::ROLE_INFO) showName();
    }));
    showName();
  }
  void showName() {
    setText("name",
            user().name.empty() ? engine().texts.get("tid00502") : formatText("tid00501", user().name));
  }
};

}  // namespace

static Node* mainCity() { return engine().scene().find("mainCity"); }

/// From the city the map opens behind its loading screen.
static Value jumpToPoint(const Value& place) {
  const WorldOpening there{.targetPos = Tile{place["x"].toInt(), place["y"].toInt()}};
  user().curSceneId == SCENE_CITY ? openWorldLoading(there) : openWorldMap(there);
  return {};
}

void openCity() {
  client().answer(Ask::jumpToPoint, jumpToPoint);
  auto city = makeView<cityView>("cityView");
  city->node().setName("mainCity");
  city->node().setWindow(false);
  user().curSceneId = SCENE_CITY;
  engine().runScene(city.release());
}

bool showCity() {
  if (!mainCity()) return false;
  user().curSceneId = SCENE_CITY;
  mainCity()->setVisible(true);
  return true;
}

void hideCity() {
  if (mainCity()) mainCity()->setVisible(false);
}
