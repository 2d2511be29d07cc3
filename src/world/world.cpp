#include "world/world.h"

#include "city/city.h"
#include "common/View.h"
#include "common/text/formatText.h"
#include "model/UserDataModel.h"
#include "shell/shell.h"

namespace {

/// The land from afar, until the map itself can be travelled.
class WorldMapView final : public View {
 public:
  using View::View;
  void open(const WorldOpening& how) {
    const Tile at = how.targetPos.value_or(Tile{user().x, user().y});
    setText("place", formatText("tid00508", at.x, at.y));
    if (how.cloudsOpened) how.cloudsOpened();
  }

 private:
  void init() override {
    onClick("btn_city", [] { openCityLoading(); });
  }
};

}  // namespace

static Node* worldMapView() { return engine().scene().find("pWorldMap"); }

void openWorldMap(WorldOpening how) {
  Node* map = worldMapView();
  if (!map) {
    auto view = makeView<WorldMapView>();
    view->node().setName("pWorldMap");
    view->node().setWindow(false);
    map = &engine().scene().add(view.release());
  }
  map->setVisible(true);
  hideCity();
  static_cast<WorldMapView&>(*map->controllers().front()).open(how);
}

bool hasWorldMap() { return worldMapView(); }

void hideWorldMap() {
  if (worldMapView()) worldMapView()->setVisible(false);
}
