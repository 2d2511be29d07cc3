#pragma once

#include "common/blocks/TableList.h"

/// A list that the player sorts by the headers of its columns: by another one the highest come first, by the
/// same one again the lowest. His order stays when the records change.
template <class Record>
class SortedList {
 public:
  using Fill = typename TableList<Record>::Fill;
  struct Column {
    std::string_view header;
    double (*key)(const Record& record);
  };

  SortedList(View& page, std::string_view table, std::string_view rowTemplate, std::vector<Column> columns,
             Fill fill, typename TableList<Record>::Options options = {})
      : list(page, table, rowTemplate, std::move(fill), std::move(options)) {
    for (const Column& column : columns)
      page.onClick(column.header, [this, key = column.key] {
        descending_ = key_ != key || !descending_;
        key_ = key;
        setRecords(list.records());
      });
  }

  void setRecords(std::vector<Record> records) {
    if (key_)
      std::ranges::stable_sort(records, [this](const Record& a, const Record& b) {
        return descending_ ? key_(a) > key_(b) : key_(a) < key_(b);
      });
    list.setRecords(std::move(records));
  }

  TableList<Record> list;

 private:
  double (*key_)(const Record& record) = nullptr;
  bool descending_ = false;
};
