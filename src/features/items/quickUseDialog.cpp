/*
 * Shows which items a quick use would spend and orders them once the player agrees. askQuickUse
 * works out the list and either orders at once or opens the dialog. The dialog keeps the function,
 * not its result, and calls it anew for each refresh and for the confirming click, so that it
 * orders by the stock of that moment.
 */
#include "items/quickUseDialog.h"

#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

constexpr const char* silenced = "useToolsQuick_MessageDialog";

// Orders the used number, not the owned one: 3 of 10 sends 3. With no items it only shows a tip
// and drops done, so a dialog stays open.
void order(const QuickUse& what, Owned<void()> done) {
  Value items = Value::list();
  for (const UsedItem& item : what.items) items.push(Value::table({{"id", item.defId}, {"num", item.used}}));
  if (items.size() == 0)
    showTip("nothingWouldHelp"_text);
  else
    what.order(items, std::move(done));
}

class useToolsQuick final : public View {
 public:
  using View::View;
  void setData(const Owned<QuickUse()>& what);

 private:
  void init() override { closeOn({"close", "Button_cacle", "fixLayout"}); }
  void refresh(const QuickUse& what);

  TableList<UsedItem> items_{
      *this, "ListView_3", "cell", [](Row& row, const UsedItem& item) {
        viewOn<ItemCell>(row.widget("item")).setItem(item.defId, item.used);
        row.setText("txt1", cfgStore().row(CfgType::ETC, item.defId)["name"].toText());
        row.setText("txt2", formatText("ownedIs"_text, me::formatThousands(item.count)));
        row.setText("fastTimeTxt", formatText("timesUsed"_text, me::formatThousands(item.used)));
      }};
};

void useToolsQuick::setData(const Owned<QuickUse()>& what) {
  onClick("okBtn", [this, what] {
    // The wish not to be asked again is stored only with a confirmation; ticking the box and
    // closing the dialog changes nothing.
    if (widget<CheckBox>("checkBox").checked()) silenceToday(silenced);
    order(what(), own([this] { close(); }));
  });
  shows([this, what] { refresh(what()); });
}

void useToolsQuick::refresh(const QuickUse& what) {
  // If the need has been met meanwhile, the list comes back empty and the dialog has nothing left
  // to ask.
  if (what.items.empty()) return close();
  setText("addSpeedTime", what.sum);
  auto& verdict = widget<Text>("tipsTxt");
  verdict.setText(what.verdict);
  verdict.setColor(what.isEnough ? Color{150, 210, 96} : Color{255, 104, 92});
  items_.setRecords(what.items);
}

}  // namespace

void askQuickUse(Owned<QuickUse()> what) {
  const QuickUse now = what();
  // An empty list takes the direct way too, so the player gets the tip of order() instead of an
  // empty dialog. No dialog is open here, hence the empty done.
  if (isSilencedToday(silenced) || now.items.empty())
    order(now, {});
  else
    winMgr::openOnce<useToolsQuick>([&](useToolsQuick& dialog) { dialog.setData(what); });
}
