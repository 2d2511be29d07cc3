/*
 * Fills an item cell from the item's configuration row. The constructor looks the widgets up once
 * and keeps null for an empty name, so the later steps test each pointer before using it.
 */
#include "common/blocks/ItemCell.h"

#include "common/blocks/itemTips.h"
#include "common/blocks/letterScale.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "rules/icons.h"

template <class T>
static T* named(View& view, std::string_view name) {
  return name.empty() ? nullptr : &view.widget<T>(name);
}

/// What is written on a small cell grows, so that it can still be read.
static void fitLetters(Node& corner, Text* count, Node* countBack) {
  Node& cell = *corner.parent();
  const double scale = letterScale(cell, 1.5);
  corner.setScale(scale);
  if (count && countBack) {
    count->setScale(scale);
    // The limit shrinks as the letters grow: at a scale of 1.5 it is about 74.7, which scaled up
    // is 112 again.
    count->setMaxWidth(112 / scale);
    countBack->setScale(1, scale);
  }
  cell.arrange();
}

ItemCell::ItemCell(Node& node, const Widgets& names)
    : View(node),
      icon_(named<Image>(*this, names.icon)),
      frame_(named<Image>(*this, names.frame)),
      count_(named<Text>(*this, names.count)),
      name_(named<Text>(*this, names.name)),
      tip_(named<Node>(*this, names.tip)) {
  if (tip_) tip_->setTouchable(true);
}

void ItemCell::setItem(int64_t defId, int64_t count) {
  // Undoes an earlier clear() or showCount(false), so a caller who wants no count has to hide it
  // after this call. The corner becomes visible too and is hidden again below if the item has no
  // word for it.
  show(true);
  const Value& row = cfgStore().row(CfgType::ETC, defId);
  if (icon_) icon_->setPicture(itemIcon(defId));
  // An item without a configuration row gets the frame of quality 1.
  if (frame_) frame_->setPicture(row ? qualityFrame(row["quality"].toInt()) : qualityFrame(1));
  if (count_) count_->setText(me::formatThousands(count));
  if (name_) name_->setText(row["name"].toText());
  if (tip_) tip_->onClick([defId, count] { showItemTip(defId, count); });
  if (!corner_) return;
  const std::string word = row["showtxt"].toText();
  corner_->setVisible(!word.empty());
  setText("Upper_num", word);
  fitLetters(*corner_, count_, countBack_);
}

void ItemCell::showCount(bool on) {
  for (Node* part : std::initializer_list<Node*>{count_, countBack_})
    if (part) part->setVisible(on);
}

void ItemCell::show(bool on) {
  for (Node* part : std::initializer_list<Node*>{icon_, frame_, count_, name_, tip_, countBack_, corner_})
    if (part) part->setVisible(on);
}
