#include <algorithm>
#include <optional>

#include "common/blocks/RequirementList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "lord/windows.h"
#include "model/formatText.h"
#include "model/properties.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "protocol/build.h"
#include "rules/artifacts.h"

namespace {

/// What a level gives, and what it had before.
struct Gain {
  PropertyValue property;
  std::optional<double> before = {};
};

std::vector<Gain> gainsOf(const Value& level, const Value& before = {}) {
  std::vector<Gain> gains;
  const auto old = parseProperties(before["property"].toText());
  for (const PropertyValue& property : parseProperties(level["property"].toText())) {
    const auto known =
        std::ranges::find(old, property.row["key"], [](const PropertyValue& one) { return one.row["key"]; });
    gains.push_back({property, known == old.end() ? std::nullopt : std::optional(known->value)});
  }
  return gains;
}

void showProperty(Row& row, const Value& property) {
  row.widget<Image>("icon").setPicture("key_" + property["key"].toText() + ".png");
  row.setText("name", property["name"].toText());
}

/// One of the lord's artifacts, and how it gets stronger.
class shenqiView final : public View {
 public:
  using View::View;
  void setArtifact(int64_t id) {
    id_ = id;
    shows([this] { showArtifact(); });
  }

 private:
  void init() override;
  void showArtifact();
  void turn(int by);

  int64_t id_ = 0;  // GOD_WEAPON row
  TableList<Gain> now_{*this, "nlist_left", "property", [](Row& row, const Gain& gain) {
                         showProperty(row, gain.property.row);
                         row.setText("num", propertyText(gain.property.row, gain.property.value));
                         row.setText("num_add", "");
                       }};
  TableList<Gain> next_{
      *this, "nlist_right", "property", [](Row& row, const Gain& gain) {
        const auto& [def, value] = gain.property;
        showProperty(row, def);
        row.setText("num", propertyText(def, gain.before.value_or(value)));
        row.setText("num_add", gain.before ? "+" + propertyText(def, value - *gain.before) : "newBonus"_text);
      }};
  RequirementList cap_{*this, "nlist_1"}, materials_{*this, "nlist_2"};
};

void shenqiView::init() {
  closeOn({"close"});
  onClick("Image_Left_arr", [this] { turn(-1); });
  onClick("Image_Right_arr", [this] { turn(1); });
  using enum MsgType;
  onMessage(MSG_SHENQI_STRENGTHEN, [] { showTip("artifactIsStrongerNow"_text); });
  onMessage(MSG_SHENQI_BREAK, [] { showTip("artifactReachedNextStage"_text); });
}

void shenqiView::turn(int by) {
  const auto& own = looksState().artifacts;
  auto at = std::ranges::find(own, id_, [](const auto& artifact) { return artifact.first; });
  setArtifact(std::next(at, by)->first);
}

void shenqiView::showArtifact() {
  const auto& all = looksState().artifacts;
  const auto own = all[id_];
  if (!own) return close();
  const auto level = [](const Value& id) { return cfgStore().row(CfgType::GOD_WEAPON_STRENGTHEN, id); };
  const auto stage = [](const Value& id) { return cfgStore().row(CfgType::GOD_WEAPON_BREAK, id); };
  const Value now = level(own->strengthen), next = level(now["nextId"]), atStage = stage(own->breakId),
              nextStage = stage(own->breakId + 1);
  setText("Text_shenqi_name", artifactTitle(own->getDef(), now));
  widget<Image>("Image_shenqi_icon").setPicture(artifactPicture(own->getDef()));
  widget("Image_Left_arr").setVisible(all.begin()->first != id_);
  widget("Image_Right_arr").setVisible(std::prev(all.end())->first != id_);

  const bool isCapped = now["level"].toInt() >= atStage["maxLevel"].toInt();
  const Value cap = (isCapped && next ? stage(next["breakId"]) : atStage)["maxLevel"];
  cap_.show({{.icon = artifactPicture(own->getDef()),
              .text = formatText("upToLevel"_text, cap),
              .isMet = !isCapped}});
  const bool canPay = materials_.show(neededItems(now["strengthItems"].toText()));
  now_.setRecords(gainsOf(now));
  next_.setRecords(next ? gainsOf(next, now) : std::vector<Gain>());
  widget("non_tips").setVisible(!next);

  // Both answer taps in any case, and tell why not.
  auto& strengthen = widget<Button>("optBtn_lvup");
  strengthen.setBright(canPay && !isCapped && next);
  strengthen.onClick([id = id_] { request(build::MSG_SHENQI_STRENGTHEN(id)); });
  auto& breakThrough = widget<Button>("optBtn_imme");
  breakThrough.setBright(isCapped && nextStage);
  breakThrough.onClick([id = id_, hasNext = bool(nextStage)] {
    hasNext ? openBreakthrough(id) : showTip("noHigherStage"_text);
  });
}

}  // namespace

void openArtifact(int64_t id) {
  winMgr::openOnce<shenqiView>([id](shenqiView& window) { window.setArtifact(id); });
}
