#include "activity/contests/invasion.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"

namespace {

/// The army of an invasion.
class resistEnemyDetail final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    shows(build::ACTIVITY_RESIST_ENEMY_DETAIL(), [this](const Value& c) { initData(c); });
  }
  void initData(const Value& c);
  static void fill(Row& row, const Value& kind);

  TableList<Value> army_{*this, "ListView1", "soldierItem", fill};
};

void resistEnemyDetail::initData(const Value& c) {
  setText("Text_Title", formatTidPercentS(c["name"].toText()));
  double total = 0;
  for (const Value& kind : c["army"].items()) total += kind[1].toNumber();
  setText("Text_soldier_num", me::formatThousands(total));
  army_.setRecords(c["army"].toVector());
  fitToRows(widget("bg"), army_.table(), {840, 600}, 840);

  const int64_t ship = c["shipId"].toInt();
  const Value& row = cfgStore().row(CfgType::SHIP_DATA, ship);
  widget("shipItem").setVisible(ship > 0);
  if (ship > 0) widget<Image>("ship_icon").setPicture(warshipPicture(row["icon"]));
  setText("ship_name", row["name"].toText());
}

void resistEnemyDetail::fill(Row& row, const Value& kind) {
  const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, kind[0]);
  row.widget<Image>("item_icon").setPicture(cfgRowIcon(soldier));
  row.setText("Text_name", soldier["name"].toText());
  row.setText("Text_type", soldierSmallTypeNames(soldier["smallType"].toInt()));
  row.setText("Text_num", me::formatThousands(kind[1].toNumber()));
}

}  // namespace

void openInvaders() { winMgr::openOnce<resistEnemyDetail>(); }
