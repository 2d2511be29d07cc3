/*
 * Shows requirements as table rows with a picture, a text, a mark and sometimes a button. The
 * function given to the table in the constructor fills a row, while show checks the records and
 * passes them on.
 */
#include "common/blocks/RequirementList.h"

#include "common/blocks/itemTips.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/constants.h"

RequirementList::RequirementList(View& window, std::string_view table)
    : rows_(window, table, "requirement", [](Row& row, const Requirement& need) {
        row.widget("infoBg").setVisible(row.index % 2 == 0);
        row.widget<Image>("icon").setPicture(need.icon);
        if (need.item) row.onClick("icon", [item = need.item] { showItemTip(item); });
        row.setText("desc", need.text);
        row.widget("desc").setColor(need.isMet ? COLOR_BEIGE : COLOR_RED);
        row.widget<Image>("complete")
            .setPicture(need.isMet ? "shengji_tubiao_manzhu.png" : "shengji_tubiao_buzu.png");
        auto& button = row.widget<Button>("optBtn");
        button.setVisible(!need.isMet && !need.button.empty());
        // A hidden button needs no handler, so go may stay empty where the requirement is met or
        // has no caption.
        if (!button.visible()) return;
        button.setTitle(need.button);
        button.onClick([go = need.go] { go(); });
      }) {}

bool RequirementList::show(std::vector<Requirement> requirements) {
  // Has to come before the records are moved away. An empty list counts as met.
  const bool all = std::ranges::all_of(requirements, &Requirement::isMet);
  rows_.setRecords(std::move(requirements));
  return all;
}
