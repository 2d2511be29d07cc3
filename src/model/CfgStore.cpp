/*
 * Loads configuration tables from JSON when a kind is first asked for and keeps them as nested
 * tables of rows. load() finds the kind whose files hold the rows, read() merges translations into
 * each row, and put() files it under its keys. The same pass fills the index kinds, so rows, their
 * derived columns and their indexes come from one read. Copies of a Value share one table, and the
 * code relies on this when it changes a row or table through a copy. A load may start another one,
 * since some rows look up rows of other kinds.
 */
#include "model/CfgStore.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "folders.h"
#include "model/dataFiles.h"
#include "model/text.h"
#include "protocol/Names.h"

namespace {

// For a plain kind source equals type; for an index it names the kind whose rows fill it.
struct Kind {
  CfgType type;
  std::string_view name;
  CfgType source;  // of an index
};

constexpr Kind kinds[] = {
#define KIND(name, number) {CfgType::name, #name, CfgType::name},
#define INDEX(name, number, source) {CfgType::name, #name, CfgType::source},
#include "model/kinds.def"
};

// Null for a type that is not listed, which load() takes as a reason to do nothing.
const Kind* find(CfgType type) {
  auto at = std::ranges::find(kinds, type, &Kind::type);
  return at == std::end(kinds) ? nullptr : at;
}

/// Below "config": "etc.json", or one for each feature with rows of its own, such as "etc/arch.json".
std::vector<std::string> filesOf(std::string_view name, const Files& files) {
  std::string file;
  for (char letter : name) file += char(std::tolower(letter));
  auto several = files.list("config/" + file, ".json");
  // A single file wins over a folder of the same name. Its name is also the answer when neither
  // exists.
  if (several.empty() || files.find("config/" + file + ".json")) return {file + ".json"};
  // The listed paths start with "config/", which read() adds itself: "config/etc/arch.json"
  // becomes "etc/arch.json", so that the language folder can go in between.
  for (std::string& one : several) one.erase(0, std::string_view("config/").size());
  return several;
}

#ifndef NDEBUG
/// The columns of the game's own rows; a test may have put others in their place.
const Names& columnsOf(CfgType kind) {
  static std::map<CfgType, Names> all;
  const std::string_view name = find(kind)->name;
  const auto [columns, isNew] = all.try_emplace(kind, "the table " + std::string(name));
  if (!isNew) return columns->second;
  // A copy, so that the engine keeps its own search paths.
  Files game = engine().files;
  game.setSearchPaths({RESOURCE_DIR, GENERATED_RESOURCE_DIR});
  for (const std::string& file : filesOf(name, game))
    columns->second.addThoseOf(parseJson(game.read("config/" + file).value_or("")));
  columns->second.add("id, def, extValue, highgift, normalgift");  // worked out below
  return columns->second;
}
#endif

}  // namespace

const Value& CfgStore::operator[](CfgType kind) {
  if (!kinds_.contains(kind)) load(kind);
  // An unknown kind gets an empty Value here, so the next access finds an entry and does not load
  // again. A std::map keeps this reference valid while other kinds are added.
  return kinds_[kind];
}

// Needs at least one key. Keys 1, "house", 3 put the row at ["1"]["house"]["3"], with the two
// outer tables made if missing; a row already there is replaced.
void CfgStore::put(CfgType kind, std::initializer_list<Key> keys, const Value& row) {
  Value table = kinds_[kind];
  for (auto key = keys.begin(); key != keys.end() - 1; ++key) {
    if (!table.has(*key)) table.set(*key, Value::table());
    // The temporary copy holds the inner table before the assignment lets go of the outer one,
    // which the reference points into.
    table = Value(table[std::string_view(*key)]);
  }
  table.set(*(keys.end() - 1), row);
}

void CfgStore::load(CfgType kind) {
  const Kind* known = find(kind);
  if (!known) return;
  // Asking for an index loads its source, and with it all other indexes of that source.
  kind = known->source;

  // Tables are there before their rows, since these may look others of their kind up.
  kinds_.try_emplace(kind, Value::table());
  // Indexes start empty on every load, unlike the kind's own table, which keeps its rows. An index
  // that gathers rows in lists would otherwise hold them twice after a second load.
  for (const Kind& index : kinds)
    if (index.source == kind && index.type != kind) kinds_[index.type] = Value::table();

  for (const std::string& file : filesOf(find(kind)->name, engine().files)) read(kind, file);
}

void CfgStore::read(CfgType kind, const std::string& file) {
  const std::string translation = "config/" + engine().texts.language() + "/" + file;
  Value rows = me::readDataFile("config/" + file);
#ifndef NDEBUG
  rows = withNames(std::move(rows), columnsOf(kind));
#endif
  const Value translated = engine().files.find(translation) ? me::readDataFile(translation) : Value();
  for (Value row : rows.items()) {
    // Done before the row is filed, so that indexes which take a single column, such as "info",
    // get the translated text.
    for (const auto& [column, text] : translated[row["id"].toText()].fields()) row.set(column, text);
    // The keys chosen here, in this order, are those that callers must pass to row().
    switch (kind) {
      case CfgType::LORD_INFO:
        put(kind, {row["key"]}, row);
        break;
      case CfgType::BUILDING_TIPS:
      case CfgType::BUFF_NAME:
        put(kind, {row["type"]}, row);
        break;
      case CfgType::CITY_PATH:
        put(kind, {row["countryId"], row["name"]}, row);
        break;
      case CfgType::CFG_BUILDING_INFO_TITLE:
        put(kind, {row["countryId"], row["type"]}, row);
        break;
      default:
        put(kind, {row["id"]}, row);
    }
    // The row is shared with the table it was just put into, so columns set from here on appear
    // there too.
    switch (kind) {
      case CfgType::BUILDING:
        if (row["type"].text() == BUILDING_TYPE_CENTER) {
          Value limits = Value::table();  // how many of each type the centre allows
          const Value pairs = parsePairs(row["ext"].text());
          for (const Value& pair : pairs.items()) limits.set(pair[0].text(), pair[1]);
          row.set("extValue", limits);
          put(CfgType::BUILDING_COUNTRY_LIST, {row["countryId"], row["level"]}, row);
        }
        // This index holds the "info" column alone, not the row.
        put(CfgType::BUILDING_INFO_CFG, {row["countryId"], row["type"], row["level"]}, row["info"]);
        break;
      case CfgType::BUILDING_SHOP:
        // Loads BUILDING now if nobody has asked for it yet. The local variable hides the method
        // of the same name, hence "this->".
        row.set("def", this->row(CfgType::BUILDING, row["buildingId"]));
        put(CfgType::BUILDING_SHOP_TYPE, {row["countryId"], row["shopType"], row["buildingId"]}, row);
        break;
      case CfgType::VIP_INFO: {
        Value level = this->row(CfgType::VIP_LEVEL, row["viplevel"]);
        // The first row of a level makes its list, and the push below reaches the stored list
        // through the shared Value. Two rows with viplevel 4 end up in one list under "4".
        if (!level) put(CfgType::VIP_LEVEL, {row["viplevel"]}, level = Value::list());
        level.push(row);
        break;
      }
      case CfgType::HOLELAND: {
        Value gift = Value::list();
        for (std::string_view part : me::splitStr(row["reward1"].text(), ':')) gift.push(part);
        row.set("normalgift", gift);
        row.set("highgift", parsePairs(row["reward2"].text()));
        // Levels 10 and 20 enter the index, level 15 does not.
        if (row["level"].toInt() % 10 == 0) put(CfgType::HOLELAND_SPGIFT, {row["level"]}, row);
        break;
      }
      default:
        break;
    }
  }
}
