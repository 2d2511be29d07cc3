/*
 * Compares a skin's present level with the next one and sends the order to rise. The window keeps
 * only the skin's id and looks the skin up at each refresh, so it draws current data. The order
 * itself changes nothing here; the MSG_SKIN_LEVEL_STAR message brings the effect and closes the
 * window.
 */
#include <algorithm>

#include "common/blocks/RequirementList.h"
#include "common/blocks/Stars.h"
#include "common/effects/effectAni.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "items/items.h"
#include "lord/looks/skinView.h"
#include "model/formatText.h"
#include "model/records/looks.h"
#include "protocol/build.h"

namespace {

/// A skin that is the player's for good gets stronger, star by star.
class skinLevelStarLayer final : public View {
 public:
  using View::View;
  void initWithData(int64_t skin) {
    id_ = skin;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void showLevel(std::string_view panel, const Value& name, int64_t stars, std::string gains);

  int64_t id_ = 0;  // CITY_SKIN row
  RequirementList needs_{*this, "needitems"};
};

void skinLevelStarLayer::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_LevelUp", [this] { request(build::MSG_SKIN_LEVEL_STAR(id_)); });
  onMessage(MsgType::MSG_SKIN_LEVEL_STAR, [this] {
    wordEffect("EFFECT_WORD_STAR_UP");
    close();
  });
}

void skinLevelStarLayer::refresh() {
  const auto skin = findSkin(id_);
  // If the skin can't be found, the window is left as it was.
  if (!skin) return;
  // Without a row for "nextlv", `next` is false: the right panel then says that more is coming, no
  // needs are listed and the button is off.
  const Value &now = levelOf(*skin), &next = cfgStore().row(CfgType::SKIN_STRENGTHEN, now["nextlv"]);
  showSkin(*this, *skin, next);
  // Level 1 has no star, so at level 3 the left panel shows two and the right one three.
  const int64_t stars = now["lv"].toInt() - 1;
  showLevel("border", now["name"], stars, now["desc"].toText());
  showLevel("border_0", now["name"], stars + 1, next ? next["desc"].toText() : "comingSoon"_text);
  needs_.show(next ? neededItems(next["needItem"].toText()) : std::vector<Requirement>());
  me::setBtnEnabled(widget("Button_LevelUp"), bool(next));
}

void skinLevelStarLayer::showLevel(std::string_view panel, const Value& name, int64_t stars,
                                   std::string gains) {
  Node& border = widget(panel);
  std::ranges::replace(gains, ';', '\n');
  widgetBelow<Text>(border, "name").setText(name.toText());
  widgetBelow<Text>(border, "Text_Pro").setText(std::move(gains));
  showStars(widgetBelow(border, "stars"), stars);
}

}  // namespace

void openSkinStars(int64_t id) {
  winMgr::openOnce<skinLevelStarLayer>([id](skinLevelStarLayer& window) { window.initWithData(id); });
}
