// The game's tables, as the practice server goes by them.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/Value.h"

/// Nothing if there is no such file.
std::optional<std::string> contentOf(const std::filesystem::path& file);
/// What stands in that file; throws if it is none.
Value dataFrom(const std::filesystem::path& path);

/// That table, with more in it.
Value with(Value table, std::initializer_list<Value::Field> more);
/// The same with all that another one has.
Value withAll(Value table, const Value& more);

/// Adds it to a list that only has the latest ones.
void addLatest(Value& list, const Value& one);

/// All rows of a kind, named like its file: rows("cfg_soldier").
const Value& rows(std::string_view kind);
/// The row of that id, or nothing.
const Value& row(std::string_view kind, int64_t id);
/// The id of the text that names such a row, as each lord reads his own language; of alliance technologies by
/// their `techid`.
std::string nameOf(std::string_view kind, int64_t id);
/// What "cfg_const" says in that row.
const Value& constant(int64_t id);

/// Gems for so many seconds of a kind of job, or for so many resources (src/tables/formulas.h has the kinds).
int64_t gemsFor(int64_t priceKind, double amount);

/// The numbers of a list, whatever stands between them: "9001:500,104:2".
std::vector<int64_t> numbersOf(const Value& list);
