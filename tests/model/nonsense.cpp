/*
 * Makes random message types and values to throw at the model. value() calls itself to build
 * nested lists and tables, and names their fields through key(), which picks words found in the
 * model's own source so that handlers meet fields they look for. All choices are drawn from the
 * one generator of the object, so with the same seed, sources and order of calls the same nonsense
 * comes again.
 */
#include "tests/model/nonsense.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>
#include <vector>

#include "folders.h"

namespace {

// The list of messages is included with both macros giving just the name, so a new entry there is
// drawn here without further work.
constexpr MsgType types[] = {
#define MESSAGE(name, number) MsgType::name,
#define COMMAND(name, number, ...) MsgType::name,
#include "protocol/messages.def"
};

std::vector<std::string> keysInCode() {
  static const std::regex literal("\"([A-Za-z_]{1,30})\"");
  // The set drops duplicates and sorts. The order in which a folder is walked is unspecified and
  // would otherwise change what a seed gives.
  std::set<std::string> keys;
  for (const auto& file : std::filesystem::recursive_directory_iterator(RESOURCE_DIR + "/../src/model")) {
    if (!file.is_regular_file()) continue;
    std::ifstream in(file.path());
    const std::string code{std::istreambuf_iterator<char>(in), {}};
    for (std::sregex_iterator at(code.begin(), code.end(), literal), end; at != end; ++at)
      keys.insert((*at)[1]);
  }
  return {keys.begin(), keys.end()};
}

}  // namespace

MsgType Nonsense::type() {
  const MsgType type = types[random() % std::size(types)];
  return type == MsgType::ACTIVITY_CROSS_APPLY_AUTH ? this->type() : type;
}

const std::string& Nonsense::key() {
  // The sources are read once, at the first call.
  static const std::vector<std::string> keys = keysInCode();
  return keys[random() % keys.size()];
}

Value Nonsense::value(int depth) {
  static const Value plain[] = {{},     true,        0,           1,    -1, INT64_MAX, INT64_MIN,
                                -1e300, "tid90001@", "9001:5,:,", "12", "", "x|y:z"};
  // From depth 3 on only plain values and small numbers are drawn, which ends the recursion: at
  // most three lists or tables lie within each other.
  const auto kind = random() % (depth < 3 ? 4 : 2);
  if (kind == 0) return plain[random() % std::size(plain)];
  if (kind == 1) return int64_t(random() % 120);
  const size_t count = random() % (kind == 2 ? 4 : 24);
  Value made = kind == 2 ? Value::list() : Value::table();
  for (size_t i = 0; i < count; ++i)
    if (kind == 2)
      made.push(value(depth + 1));
    else
      made.set(key(), value(depth + 1));
  return made;
}
