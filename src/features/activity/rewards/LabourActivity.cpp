/*
 * Turns the packs of labourData into records for the GiftPacks block, with the time left above and
 * a button that explains the rules.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/GiftPacks.h"
#include "common/blocks/descTips.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

/// Packs of gems and other things for a holiday.
class LabourActivity final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_info", [this] {
      // Several activities share this panel, so the name is looked up by activityId at the moment
      // of the tap and not once in init().
      const Value& name = cfgStore().row(CfgType::ACTIVITY_LIST, activityId)["name"];
      showDescTips(widget("Button_info"), formatText("rulesOfPacks"_text, name));
    });
  }
  void refresh() override {
    const auto& holiday = data<labourData>();
    showTimeLeft(holiday.countDown);
    // Built anew on each refresh and then moved into the block, so it must not be read after
    // show().
    std::vector<GiftPack> packs;
    for (const Value& pack : holiday.list.items())
      packs.push_back({.picture = pack["bg"].toInt(),
                       .itemId = pack["itemId"].toInt(),
                       .offerId = pack["rid"].toInt(),
                       .title = pack["name"].toText(),
                       .gems = me::formatThousands(pack["gem"].toNumber())});
    packs_.show(std::move(packs));
  }

  GiftPacks packs_{*this};
};

const Activities<LabourActivity> labour{ACTIVITY_ID_LABOUR, ACTIVITY_ID_LABOUR_2, ACTIVITY_ID_LABOUR_3};

}  // namespace
