/*
 * Sends the two requests that turn materials into others, and runs the windows that collect what
 * those requests need. The amount window sends nothing itself and hands the number to its caller,
 * while the steps window keeps the tapped goal and sends its own request. Both replies end in the
 * same tip. The info window merely leads on to the bag or to a search in the world.
 */
#include <fmt/format.h>

#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rune/windows.h"
#include "shell/shell.h"
#include "world/world.h"

namespace {

// The reply names what was made by its id, and the readable name is looked up in the config.
void tellMade(const Value& c) {
  showTip(formatText("itemsMade"_text, cfgStore().row(CfgType::ETC, c["id"])["name"], c["num"]));
}

/// How many of a material to make.
class runeMaterialUse final : public View {
 public:
  using View::View;
  // `most` has to be at least 1, since the range starts there.
  void setData(int64_t most, Callback<void(int64_t)> chosen) {
    amount_.setRange(1, most);
    setText("max_label", "/" + me::formatThousands(most));
    // The amount is read and handed on before the window closes, because the picker is part of the
    // window.
    onClick("btn_ok", [this, chosen = std::move(chosen)] {
      chosen(amount_.count());
      close();
    });
  }

 private:
  void init() override { closeOn({"fixLayout"}); }

  AmountPicker amount_{*this,
                       {.slider = "Slider_worker",
                        .field = "Node_EditBox",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down}};
};

/// Up to which level a material is put together, with all that lies between.
class runeMaterialStyle final : public View {
 public:
  using View::View;
  void setData(int64_t id, int64_t count);

 private:
  static constexpr size_t cells_ = 5;
  Node& cell(size_t index) { return widget(fmt::format("cell{}", index + 1)); }
  void init() override { closeOn({"close", "fixLayout"}); }
  void choose(size_t index);

  int64_t goal_ = 0;
};

void runeMaterialStyle::setData(int64_t id, int64_t count) {
  const std::vector<MaterialStep> steps = materialSteps(id, count);
  widget("tips").setVisible(steps.empty());
  // The layout has five fixed cells. With three steps, cells 1 to 3 are filled and 4 and 5 are
  // hidden; a sixth step would not be shown.
  for (size_t i = 0; i < cells_; ++i) {
    cell(i).setVisible(i < steps.size());
    if (i >= steps.size()) continue;
    viewOn<ItemCell>(widgetBelow(cell(i), "cailiao")).setItem(steps[i].id, steps[i].count);
    widgetBelow<Text>(cell(i), "nameTxt").setText(cfgStore().row(CfgType::ETC, steps[i].id)["name"].toText());
    widgetBelow(cell(i), "panel").onClick(own([this, i, made = steps[i].id] {
      goal_ = made;
      choose(i);
    }));
  }
  onClick("okBtn", [this, id, count] {
    // 0 means that no step has been tapped yet, so nothing is sent.
    if (!goal_) return showTip("chooseHowFarToGo"_text);
    request(build::RUNE_COMPOUND_STYLE(id, count, goal_), own([this](const Value& c) {
              close();
              tellMade(c);
            }));
  });
}

// Goes through all five cells, hidden ones too, so that one box at most stays ticked.
void runeMaterialStyle::choose(size_t index) {
  for (size_t i = 0; i < cells_; ++i) widgetBelow<CheckBox>(cell(i), "cbox").setChecked(i == index);
}

/// What a material is, and the ways to more of it.
class runeMaterInfo final : public View {
 public:
  using View::View;
  void setData(int64_t id) {
    const Value& row = cfgStore().row(CfgType::ETC, id);
    widget<Image>("Image_mtr").setPicture(itemIcon(id));
    setText("Text_mtr_name", row["name"].toText());
    setText("Text_drop", row["describe"].toText());
    onClick("Button_2", [this, id] {
      close();
      openRuneBag(id);
    });
  }

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onClick("Button_1", [this] {
      constexpr int64_t guardians = 2;
      close();
      // The search waits for onArrival, and its callback captures nothing because this window is
      // closed by then.
      openWorldLoading({.onArrival = [] { openTargetSearch(guardians); }});
    });
  }
};

}  // namespace

void makeMaterials(int64_t id, int64_t count) { request(build::BOX_REMAKE(id, count), tellMade); }
void openMaterialAmount(int64_t most, Owned<void(int64_t)> chosen) {
  winMgr::openOnce<runeMaterialUse>(
      [&](runeMaterialUse& window) { window.setData(most, std::move(chosen)); });
}
void openMaterialSteps(int64_t id, int64_t count) {
  winMgr::openOnce<runeMaterialStyle>([&](runeMaterialStyle& window) { window.setData(id, count); });
}
void openMaterialInfo(int64_t id) {
  winMgr::openOnce<runeMaterInfo>([&](runeMaterInfo& window) { window.setData(id); });
}
