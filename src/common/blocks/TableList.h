#pragma once

#include <map>
#include <optional>

#include "common/View.h"

class TableView;

/// A row of a TableList while it is filled or tapped: its own copy of the template.
class Row : public View {
 public:
  using View::View;

  int index = 0;  // from 0
  bool selected = false;
};

/// Makes a window no larger than the rows of its table need, so that two of them don't lie in an empty hall.
/// `full`: its size with many rows; `narrow`: its width with one or two. The table is pinned to its edges.
void fitToRows(Node& window, TableView& table, Size full, double narrow);

/// What TableLists share, whatever their records are.
class TableListCore : public std::enable_shared_from_this<TableListCore> {
 public:
  TableListCore(View& window, std::string_view table, std::string_view rowTemplate, std::string_view empty,
                bool grid);
  virtual ~TableListCore() = default;

  void show(std::optional<int> first);
  void select(Value key);
  int selected() const;
  TableView& table() const { return *table_; }

 protected:
  virtual int count() const = 0;
  virtual Value key(int index) const = 0;
  virtual std::string kind(int index) const = 0;  // the template's name; empty: the usual one
  virtual Size size(int index) const = 0;         // 0: the template's
  virtual void fill(Row& row) const = 0;

 private:
  std::unique_ptr<Node> make(int index);
  Size sizeOf(int index);
  bool isSelected(int index) const { return !selected_.isNothing() && key(index) == selected_; }

  Weak<View> window_;
  Weak<TableView> table_;
  std::string rowTemplate_, empty_;
  bool grid_;
  Value selected_;
  Weak<Node> emptyText_;
  std::map<std::string, Size> templateSizes_;
};

/// Fills a table of the layout with one row per record. The shortest form:
///
///   TableList(*this, "list_rank", "rank_item", ranks, [](Row& row, const Rank& rank) {
///     row.setText("name", rank.name);
///     row.onClick("btn_visit", [id = rank.id] { visit(id); });
///   });
///
/// As a member, where the records come later or one of them can be chosen:
///
///   TableList<Server> servers_{*this, "list_server", "server_item",
///       [](Row& row, const Server& server) {
///         row.setText("name", server.name);
///         row.widget("choose").setVisible(row.selected);
///       },
///       {.tap = [this](Row& row, const Server&) { servers_.select(row.index); },
///        .empty = "notPlayedAnywhereYet"_text}};
///   ...
///   servers_.setRecords(servers);
///
/// Rows come and go as the player scrolls and are filled anew each time, so whatever must last belongs to the
/// record. A row with a class of its own: viewOn<rankCell>(row.node()).setData(rank).
template <class Record>
class TableList {
  using Given = std::type_identity_t<Record>;  // the records alone say what the type is

 public:
  using Fill = Callback<void(Row& row, const Given& record)>;
  struct Options {
    Fill tap;
    std::string empty;  // shown when there are no records
    // What the selection goes by, so that it stays with its record when others come or go; the index unless
    // given, for lists that never change.
    Callback<Value(const Given&)> key;
    Callback<std::string(const Given&)> kind;  // the name of the template, where rows are of several kinds
    Callback<Size(const Given&)> size;         // the template's unless given
  };

  /// Shows nothing until it is given records.
  TableList(View& window, std::string_view table, std::string_view rowTemplate, Fill fill,
            Options options = {})
      : TableList(window, table, rowTemplate, std::move(fill), std::move(options), false) {}
  TableList(View& window, std::string_view table, std::string_view rowTemplate, std::vector<Record> records,
            Fill fill, Options options = {})
      : TableList(window, table, rowTemplate, std::move(fill), std::move(options), false) {
    setRecords(std::move(records));
  }

  /// What the player looks at stays in place, or the given row comes first unless the window is filled anew
  /// by itself.
  void setRecords(std::vector<Record> records, std::optional<int> first = {}) {
    core_->records = std::make_shared<const std::vector<Record>>(std::move(records));
    core_->show(first);
  }
  const std::vector<Record>& records() const { return *core_->records; }
  /// Fills all rows anew.
  void reload(std::optional<int> first = {}) { core_->show(first); }

  /// By its key; nothing selects none. Rows that this changes are filled anew.
  void select(Value key) { core_->select(std::move(key)); }
  /// Selects the first row where none is selected yet, or what was is gone: for news.
  void keepSelected() {
    if (selected() < 0 && !records().empty()) select(core_->key(0));
  }
  /// The index of the selected record, or -1.
  int selected() const { return core_->selected(); }
  /// The selected record, or an empty one.
  Record selection() const {
    const int index = selected();
    return index < 0 ? Record() : records()[size_t(index)];
  }

  /// The widget, to scroll it.
  TableView& table() const { return core_->table(); }

 protected:
  TableList(View& window, std::string_view table, std::string_view rowTemplate, Fill fill, Options options,
            bool grid)
      : core_(std::make_shared<Core>(window, table, rowTemplate, options.empty, grid)) {
    core_->fillRow = window.own(std::move(fill));
    if (options.tap) options.tap = window.own(std::move(options.tap));
    core_->options = std::move(options);
  }

 private:
  struct Core : TableListCore {
    using TableListCore::TableListCore;

    const Record& at(int i) const { return (*records)[size_t(i)]; }
    int count() const override { return int(records->size()); }
    Value key(int i) const override { return options.key ? options.key(at(i)) : Value(i); }
    std::string kind(int i) const override { return options.kind(at(i)); }
    Size size(int i) const override { return options.size(at(i)); }
    void fill(Row& row) const override {
      auto kept = records;  // the row's own stays, even if others take its place
      const Record& record = at(row.index);
      if (options.tap)
        row.node().onClick(row.own([tap = options.tap, kept, &record, &row] { tap(row, record); }));
      fillRow(row, record);
    }

    std::shared_ptr<const std::vector<Record>> records = std::make_shared<const std::vector<Record>>();
    Fill fillRow;
    Options options;
  };
  std::shared_ptr<Core> core_;
};

/// The same with as many records side by side as fit.
template <class Record>
class GridList : public TableList<Record> {
  using List = TableList<Record>;

 public:
  GridList(View& window, std::string_view table, std::string_view cellTemplate, typename List::Fill fill,
           typename List::Options options = {})
      : List(window, table, cellTemplate, std::move(fill), std::move(options), true) {}
  GridList(View& window, std::string_view table, std::string_view cellTemplate, std::vector<Record> records,
           typename List::Fill fill, typename List::Options options = {})
      : GridList(window, table, cellTemplate, std::move(fill), std::move(options)) {
    this->setRecords(std::move(records));
  }
};
