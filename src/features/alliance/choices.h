// What somebody chooses who founds or leads an alliance.
#pragma once

#include "common/blocks/TableList.h"

/// The flags, on the table "listView_flag" and its template "layout_item".
class FlagChoice {
 public:
  explicit FlagChoice(View& window);
  void choose(int64_t flag);
  int64_t chosen() const { return chosen_; }

 private:
  int64_t chosen_ = 1;
  GridList<Value> flags_;
};

/// The languages, and all of them as one, on a table with the template "cell".
class LanguageChoice {
 public:
  LanguageChoice(View& window, std::string_view table);
  void choose(int64_t language);
  int64_t chosen() const { return chosen_; }

 private:
  int64_t chosen_ = 0;
  GridList<Value> languages_;
};

/// The LANGUAGE row; 0 stands for all languages.
Value getLanguageRow(int64_t id);
