/*
 * Fills two pickers, one for flags and one for languages, from configuration tables and remembers
 * the id chosen in each. A tap passes the row's id to choose, which stores it and moves the list's
 * selection, so the stored id and the marked row change together. Both constructors load their
 * rows before they choose a default, flag 1 or language 0.
 */
#include "alliance/choices.h"

#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/Host.h"

// Id 0 is not looked up in the table; its row is built here, with the fields that the list below
// reads.
Value getLanguageRow(int64_t id) {
  if (id != 0) return cfgStore().row(CfgType::LANGUAGE, id);
  return Value::table(
      {{"id", 0}, {"logo", "0"}, {"sorting", 0}, {"languageList", host().text("allLanguages"_text)}});
}

static Value idOf(const Value& row) { return row["id"]; }

FlagChoice::FlagChoice(View& window)
    : flags_(window, "listView_flag", "layout_item",
             [](Row& row, const Value& flag) {
               row.widget<Image>("icon").setPicture(flag["icon"].toText() + ".png");
               row.widget("chosen").setVisible(row.selected);
             },
             {.tap = [this](Row&, const Value& flag) { choose(flag["id"].toInt()); }, .key = idOf}) {
  flags_.setRecords(cfgStore()[CfgType::FAMILY_BANNER_LIST].toVector());
  choose(1);
}

void FlagChoice::choose(int64_t flag) {
  chosen_ = flag;
  flags_.select(flag);
}

LanguageChoice::LanguageChoice(View& window, std::string_view table)
    : languages_(
          window, table, "cell",
          [](Row& row, const Value& language) {
            row.setText("txt_name", language["languageList"].toText());
            row.widget<CheckBox>("chooseBox").setChecked(row.selected);
          },
          {.tap = [this](Row&, const Value& language) { choose(language["id"].toInt()); }, .key = idOf}) {
  std::vector<Value> rows = {getLanguageRow(0)};
  for (const Value& row : cfgStore()[CfgType::LANGUAGE].items()) rows.push_back(row);
  // Stable, so rows with equal sorting keep their table order, and the row for all languages,
  // added first with sorting 0, stays ahead of others with 0.
  std::ranges::stable_sort(rows, {}, [](const Value& row) { return row["sorting"].toInt(); });
  languages_.setRecords(std::move(rows));
  choose(0);
}

void LanguageChoice::choose(int64_t language) {
  chosen_ = language;
  languages_.select(language);
}
