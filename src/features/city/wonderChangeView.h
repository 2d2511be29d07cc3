#pragma once

#include "city/requirements.h"
#include "city/workers/WorkerPicker.h"
#include "common/View.h"

/// A wonder becomes another one of the same culture and level. The player chooses which, sees what that needs
/// and takes, and sends workers, or pays gems to have it at once.
class wonderChangeView final : public View {
 public:
  using View::View;

  void initWithData(int64_t plot);

 private:
  void init() override;
  void fillCard(Row& card, const Value& def);
  void choose(int index, const Value& def);
  void refreshInfo();
  void updateCost();
  void updateButtons();
  void change(bool atOnce);
  bool isOwn(const Value& def) const { return def["id"] == own_["id"]; }

  int64_t plot_ = 0;
  Value own_, target_;  // BUILDING rows
  bool canBuild_ = false, canBuildNow_ = false;
  TableList<Value> kinds_{*this,
                          "ImageView_wonders",
                          "wonderItem",
                          [this](Row& card, const Value& def) { fillCard(card, def); },
                          {.tap = [this](Row& card, const Value& def) { choose(card.index, def); }}};
  RequirementList buildings_{*this, "nlist_1"}, resources_{*this, "nlist_2"};
  WorkerPicker workers_{*this,
                        {.slider = "Slider_farmer",
                         .count = "farmer_num",
                         .most = "maxfarmer_num",
                         .plus = "",
                         .minus = "",
                         .rounding = AmountPicker::Rounding::down},
                        [this] {
                          updateCost();
                          updateButtons();
                        }};
};
