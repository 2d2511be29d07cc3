#pragma once

#include <string>

#include "common/blocks/TableList.h"
#include "engine/ui/Image.h"

/// One of the entries on the left of a window, on the layout "sideTab".
inline void showSideTab(Row& row, const std::string& icon, const std::string& name, bool hasNews) {
  row.widget<Image>("icon").setPicture(icon);
  row.setText("nameTxt", name);
  row.widget("nameTxt").setColor(row.selected ? Color{219, 224, 201} : Color{218, 191, 135});
  row.widget("ImageView_cell_select").setVisible(row.selected);
  row.widget("redpoint").setVisible(hasNews);
}
