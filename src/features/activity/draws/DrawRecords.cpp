#include "activity/draws/DrawRecords.h"

#include <fmt/format.h>

#include "common/Shown.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/text.h"

DrawRecords::DrawRecords(View& window, bool fades)
    : records_(window, "records", "Image_recode",
               [this, fades](Row& row, const Record& record) {
                 const Value& item = cfgStore().row(CfgType::ETC, record.itemId);
                 row.setText("Text_name", record.name);
                 row.setText("Text_item_name",
                             fmt::format("{} x{}", item["name"].toText(), me::formatThousands(record.count)));
                 row.widget("Text_item_name").setColor(qualityColor(item["quality"].toInt()));
                 const int newer = int(records_.records().size()) - 1 - row.index;
                 if (fades) row.node().setOpacity(std::clamp(290 - 40 * newer, 90, 255));
               },
               {.empty = "nothingHereYet"_text}) {}

void DrawRecords::show(const Value& history) {
  std::vector<Record> records;
  for (const Value& c : history.items())
    records.push_back({c["name"].toText(), c["itemId"].toInt(), c["itemNum"].toInt()});
  if (!records.empty() && records == records_.records()) return;
  records_.setRecords(std::move(records));
  records_.table().scrollToPercent(100, Shown::isRefilling() ? 2 : 0);
}
