/*
 * Supplies a table view with rows cloned from templates. show hands the table functions that make
 * and measure a row on request; make clones the template, wraps it in a Row and lets the derived
 * class fill it. A change of selection renews only the rows it affects.
 */
#include "common/blocks/TableList.h"

#include "common/Shown.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"

void fitToRows(Node& window, TableView& table, Size full, double narrow) {
  constexpr int few = 2;
  constexpr double least = 170;
  const auto seen = [&table] { return table.offset().y + table.inner().size().height - table.size().height; };
  const double before = seen();  // from the top
  if (table.count() <= few) full.width = narrow;
  window.setSize(full);
  // Measured after the window has its full size, since the table's height follows from it. A table
  // 600 high with rows 400 long has 200 to spare, which the window loses; with rows 100 long the
  // least of 170 counts and it loses 430.
  const double spare = table.size().height - std::max(table.length(), least);
  if (spare > 0) window.setSize({full.width, window.size().height - spare});
  // On a low screen it was higher for a moment, which moves what lies at the end.
  if (const double lost = before - seen(); lost > 1) table.scrollTo(table.offset() + Vec2{0, lost});
}

TableListCore::TableListCore(View& window, std::string_view table, std::string_view rowTemplate,
                             std::string_view empty, bool grid)
    : window_(window),
      table_(window.widget<TableView>(table)),
      rowTemplate_(rowTemplate),
      empty_(empty),
      grid_(grid) {}

void TableListCore::show(std::optional<int> first) {
  if (!table_) return;
  templateSizes_.clear();
  // The functions given to the table share ownership of this object, so they stay valid even if
  // the TableList is gone. Window and table are held weakly and tested before use.
  auto self = shared_from_this();
  table_->setRows({.count = count(),
                   .make = [self](int i) { return self->make(i); },
                   .size = [self](int i) { return self->sizeOf(i); },
                   .grid = grid_},
                  Shown::isRefilling() ? std::nullopt : first);

  // Removed first, so that repeated calls leave no second text and none remains once there are
  // records.
  if (emptyText_) emptyText_->remove();
  if (count() > 0 || empty_.empty()) return;
  const double room = std::max(table_->size().width - 40, 0.0);
  auto& text = table_->make<Text>(empty_, TextStyle{.size = 22, .wrapWidth = room, .align = HAlign::centre});
  text.setColor(Color::hex("bab2a6"));
  text.setPins({});  // in the middle, also once the window fits the screen
  emptyText_ = text;
}

std::unique_ptr<Node> TableListCore::make(int index) {
  if (!window_) return nullptr;
  std::string kind = this->kind(index);
  auto node = window_->cloneOf(kind.empty() ? rowTemplate_ : kind);
  node->tag = index;
  Row& row = viewOn<Row>(*node);
  // Index and selection have to be set before fill, which finds the record by the index and may
  // draw the selection.
  row.index = index;
  row.selected = isSelected(index);
  fill(row);
  return node;
}

Size TableListCore::sizeOf(int index) {
  // A size of the record's own wins. Otherwise each template is looked up once per show and its
  // size reused; one that is not found stays at zero.
  if (Size own = size(index); own != Size{}) return own;
  std::string kind = this->kind(index);
  auto [known, fresh] = templateSizes_.try_emplace(kind.empty() ? rowTemplate_ : kind);
  if (fresh && window_) {
    if (Node* original = window_->node().findTemplate(known->first))
      known->second = {original->box().width, original->box().height};
  }
  return known->second;
}

void TableListCore::select(Value key) {
  // Noted before the key changes, because isSelected compares with the current one. Where keys are
  // indexes, going from 2 to 5 renews just these two rows.
  std::vector<bool> before;
  for (int i = 0; i < count(); i++) before.push_back(isSelected(i));
  selected_ = std::move(key);
  for (int i = 0; table_ && i < int(before.size()) && i < count(); i++)
    if (before[size_t(i)] != isSelected(i)) table_->renew(i);
}

int TableListCore::selected() const {
  // If several records share the selected key, the first one counts.
  for (int i = 0; i < count(); i++)
    if (isSelected(i)) return i;
  return -1;
}
