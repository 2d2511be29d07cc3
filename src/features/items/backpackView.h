#pragma once

#include <optional>

#include "common/blocks/ItemCell.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "engine/ui/TableView.h"
#include "items/use.h"

/// All that the player owns, and what can be done with it.
class backpackView final : public View {
 public:
  using View::View;
  /// Chooses an item that a task asks for.
  void pointAt(int64_t itemId);

 private:
  void init() override;
  void onExit() override;

  void rebuildList();
  void select(const OwnItem& item);
  void showDetails();
  void use();
  /// What the last use has brought. `c`: of a message about the bag.
  void showGain(const Value& c);

  TabBar tabs_{*this, {"Button_all", "Button_res", "Button_plus", "Button_box", "Button_other"}, [this](int) {
                 rebuildList();
                 select(items_.records().front());
                 items_.table().scrollToRow(0);
               }};
  GridList<OwnItem> items_{*this,
                           "items",
                           "slot",
                           [](Row& slot, const OwnItem& item) { fillSlot(slot, item); },
                           {.tap =
                                [this](Row&, const OwnItem& item) {
                                  if (item) select(item);
                                },
                            .key = [](const OwnItem& item) { return item ? Value(item->uid) : Value(); }}};
  static void fillSlot(Row& slot, const OwnItem& item);
  ItemCell& chosen_ = viewOn<ItemCell>(widget("chosen"));

  struct Use {
    OwnItem item;
    int64_t count;
  };
  std::optional<Use> use_;  // the last one whose gain is shown
};
