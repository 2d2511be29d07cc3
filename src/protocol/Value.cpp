#include "protocol/Value.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <functional>
#include <limits>

#include <rapidjson/encodedstream.h>
#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "engine/core/utf8.h"

namespace {

const Value nothing;
const std::vector<Value::Field> noFields;

constexpr size_t searchedInOrder = 16;  // up to here a look at every key is quicker than an index
constexpr int deepest = 256;            // levels of lists and tables in JSON

// Positions by the hash of their key, so that a table keeps its order and still finds a row among thousands
// at once.
class KeyIndex {
 public:
  bool empty() const { return slots_.empty(); }
  void clear() { slots_.clear(); }

  void build(const std::vector<Value::Field>& fields) {
    size_t size = 64;
    while (size < fields.size() * 3) size *= 2;
    slots_.assign(size, {});
    for (size_t i = 0; i < fields.size(); ++i) put(fields[i].first, i);
  }

  void add(const std::vector<Value::Field>& fields) {
    if (fields.size() * 3 > slots_.size() * 2)
      build(fields);
    else
      put(fields.back().first, fields.size() - 1);
  }

  const Value::Field* find(const std::vector<Value::Field>& fields, std::string_view key) const {
    const auto hash = hashOf(key);
    for (size_t at = hash & mask(); slots_[at].next; at = (at + 1) & mask()) {
      const Slot slot = slots_[at];
      if (slot.hash == hash && fields[slot.next - 1].first == key) return &fields[slot.next - 1];
    }
    return nullptr;
  }

 private:
  struct Slot {
    uint32_t hash = 0;
    uint32_t next = 0;  // one past the position, 0 where the slot is free
  };

  static uint32_t hashOf(std::string_view key) { return uint32_t(std::hash<std::string_view>()(key)); }
  size_t mask() const { return slots_.size() - 1; }
  void put(std::string_view key, size_t position) {
    const auto hash = hashOf(key);
    size_t at = hash & mask();
    while (slots_[at].next) at = (at + 1) & mask();
    slots_[at] = {hash, uint32_t(position + 1)};
  }

  std::vector<Slot> slots_;
};

std::string_view trimmed(std::string_view text) {
  constexpr auto blanks = " \t\r\n";
  const auto first = text.find_first_not_of(blanks);
  if (first == text.npos) return {};
  text.remove_prefix(first);
  return text.substr(0, text.find_last_not_of(blanks) + 1);
}

// The whole text as a number of this type.
template <class T>
std::optional<T> parsed(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

// Whole numbers that a double holds exactly; larger ones would show digits that were never there.
bool isWhole(double d) { return std::abs(d) <= 9007199254740992.0 && d == std::trunc(d); }

}  // namespace

struct Value::Shared {
  bool isTable = false;
  std::vector<Field> fields;
  mutable KeyIndex index;

  const Field* find(std::string_view key) const {
    if (fields.size() <= searchedInOrder) {
      for (const Field& field : fields)
        if (field.first == key) return &field;
      return nullptr;
    }
    if (index.empty()) index.build(fields);
    return index.find(fields, key);
  }

  void set(std::string key, Value value) {
    if (const Field* old = find(key)) {
      const_cast<Field*>(old)->second = std::move(value);
      return;
    }
    fields.emplace_back(std::move(key), std::move(value));
    if (!index.empty()) index.add(fields);
  }
};

Value::Value(bool b) : data_(b) {}
Value::Value(int i) : data_(int64_t(i)) {}
Value::Value(int64_t i) : data_(i) {}
Value::Value(double d) : data_(d) {}
Value::Value(const char* text) {
  if (text) data_ = std::string(text);
}
Value::Value(std::string text) : data_(std::move(text)) {}
Value::Value(std::string_view text) : data_(std::string(text)) {}

Value Value::list(std::vector<Value> items) {
  auto shared = std::make_shared<Shared>();
  shared->fields.reserve(items.size());
  for (Value& item : items) shared->fields.emplace_back(std::string(), std::move(item));
  Value made;
  made.data_ = std::move(shared);
  return made;
}

Value Value::table(std::initializer_list<Field> fields) {
  auto shared = std::make_shared<Shared>();
  shared->isTable = true;
  shared->fields.reserve(fields.size());
  for (const Field& field : fields) shared->set(field.first, field.second);
  Value made;
  made.data_ = std::move(shared);
  return made;
}

Value::Kind Value::kind() const {
  const auto index = data_.index();
  if (index < size_t(Kind::list)) return Kind(index);
  return std::get<std::shared_ptr<Shared>>(data_)->isTable ? Kind::table : Kind::list;
}

std::optional<double> Value::number() const {
  std::optional<double> number;
  if (const auto* i = std::get_if<int64_t>(&data_))
    number = double(*i);
  else if (const auto* d = std::get_if<double>(&data_))
    number = *d;
  else if (const auto* text = std::get_if<std::string>(&data_))
    number = parsed<double>(*text);
  if (number && !std::isfinite(*number)) return {};
  return number;
}

double Value::toNumber(double otherwise) const { return number().value_or(otherwise); }

int64_t Value::toInt(int64_t otherwise) const {
  if (const auto* i = std::get_if<int64_t>(&data_)) return *i;
  if (const auto* text = std::get_if<std::string>(&data_))
    if (const auto whole = parsed<int64_t>(*text)) return *whole;
  const auto value = number();
  if (!value) return otherwise;
  constexpr double limit = 9223372036854775808.0;
  if (*value >= limit) return std::numeric_limits<int64_t>::max();
  if (*value <= -limit) return std::numeric_limits<int64_t>::min();
  return int64_t(*value);
}

bool Value::toBool(bool otherwise) const {
  if (const auto* b = std::get_if<bool>(&data_)) return *b;
  if (text() == "true") return true;
  if (text() == "false") return false;
  const auto value = number();
  return value ? *value != 0 : otherwise;
}

std::string Value::toText(std::string_view otherwise) const {
  switch (kind()) {
    case Kind::boolean:
      return std::get<bool>(data_) ? "true" : "false";
    case Kind::whole:
      return std::to_string(std::get<int64_t>(data_));
    case Kind::number: {
      const double d = std::get<double>(data_);
      if (isWhole(d)) return std::to_string(int64_t(d));
      char digits[32];
      // 14 digits hide what the binary form adds: 0.3, not 0.30000000000000004.
      const auto end = std::to_chars(digits, digits + sizeof digits, d, std::chars_format::general, 14).ptr;
      return std::string(digits, end);
    }
    case Kind::text:
      return std::get<std::string>(data_);
    default:
      return std::string(otherwise);
  }
}

std::string_view Value::text() const {
  const auto* text = std::get_if<std::string>(&data_);
  return text ? std::string_view(*text) : std::string_view();
}

const std::vector<Value::Field>& Value::fields() const& {
  const auto* shared = std::get_if<std::shared_ptr<Shared>>(&data_);
  return shared ? (*shared)->fields : noFields;
}

Value::Items Value::items() const& {
  const auto& all = fields();
  return {all.data(), all.data() + all.size()};
}

size_t Value::size() const { return fields().size(); }

const Value& Value::operator[](std::string_view key) const {
  const auto* shared = std::get_if<std::shared_ptr<Shared>>(&data_);
  if (!shared || !(*shared)->isTable) return nothing;
  const Field* field = (*shared)->find(key);
  return field ? field->second : nothing;
}

const Value& Value::operator[](size_t index) const {
  const auto& all = fields();
  return index < all.size() ? all[index].second : nothing;
}

void Value::set(std::string_view key, Value value) {
  if (isNothing()) *this = table();
  if (kind() == Kind::table)
    std::get<std::shared_ptr<Shared>>(data_)->set(std::string(key), std::move(value));
}

void Value::remove(std::string_view key) {
  if (kind() != Kind::table) return;
  Shared& shared = *std::get<std::shared_ptr<Shared>>(data_);
  const Field* field = shared.find(key);
  if (!field) return;
  shared.fields.erase(shared.fields.begin() + (field - shared.fields.data()));
  shared.index.clear();
}

void Value::push(Value value) {
  if (isNothing()) *this = list();
  if (kind() == Kind::list)
    std::get<std::shared_ptr<Shared>>(data_)->fields.emplace_back(std::string(), std::move(value));
}

Value Value::copy() const {
  const auto* shared = std::get_if<std::shared_ptr<Shared>>(&data_);
  if (!shared) return *this;
  Value made;
  made.data_ = std::make_shared<Shared>(**shared);
  return made;
}

bool Value::operator==(const Value& other) const {
  if (data_ == other.data_) return true;
  const auto isNumber = [](Kind kind) { return kind == Kind::whole || kind == Kind::number; };
  if (isNumber(kind()) && isNumber(other.kind())) return toNumber() == other.toNumber();
  if (kind() != other.kind() || size() != other.size()) return false;
  if (kind() == Kind::list) return fields() == other.fields();
  if (kind() != Kind::table) return false;
  return std::ranges::all_of(fields(),
                             [&](const Field& field) { return field.second == other[field.first]; });
}

// ---- JSON

// Gathers the entries of every open list and table in one row and gives each container exactly the room it
// needs.
struct Value::Reader : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Value::Reader> {
  bool Null() { return add({}); }
  bool Bool(bool b) { return add(b); }
  bool Int(int i) { return add(i); }
  bool Uint(unsigned u) { return add(int64_t(u)); }
  bool Int64(int64_t i) { return add(i); }
  bool Uint64(uint64_t u) { return u <= uint64_t(INT64_MAX) ? add(int64_t(u)) : add(double(u)); }
  bool Double(double d) { return add(d); }
  bool String(const char* text, rapidjson::SizeType size, bool) { return add(std::string_view(text, size)); }
  bool Key(const char* text, rapidjson::SizeType size, bool) {
    entries.emplace_back(std::string(text, size), Value());
    return true;
  }
  bool StartObject() { return open(true); }
  bool StartArray() { return open(false); }
  bool EndObject(rapidjson::SizeType count) { return close(count); }
  bool EndArray(rapidjson::SizeType count) { return close(count); }

  bool add(Value value) {
    if (inTable.back())
      entries.back().second = std::move(value);
    else
      entries.emplace_back(std::string(), std::move(value));
    return true;
  }
  bool open(bool isTable) {
    inTable.push_back(isTable);
    return inTable.size() <= deepest;
  }
  bool close(size_t count) {
    auto shared = std::make_shared<Shared>();
    shared->isTable = inTable.back();
    const auto first = entries.end() - ptrdiff_t(count);
    shared->fields.reserve(count);
    if (shared->isTable)
      for (auto field = first; field != entries.end(); ++field)
        shared->set(std::move(field->first), std::move(field->second));
    else
      shared->fields.assign(std::move_iterator(first), std::move_iterator(entries.end()));
    entries.erase(first, entries.end());
    inTable.pop_back();
    Value value;
    value.data_ = std::move(shared);
    return add(std::move(value));
  }

  std::vector<Field> entries;
  std::vector<bool> inTable{false};  // the text as a whole is like a list of one
};

Value parseJson(std::string_view json, std::string* error) {
  rapidjson::MemoryStream bytes(json.data(), json.size());
  rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> stream(bytes);
  rapidjson::Reader reader;
  Value::Reader handler;
  const auto result = reader.Parse<rapidjson::kParseFullPrecisionFlag>(stream, handler);
  if (!result.IsError()) return std::move(handler.entries.front().second);
  if (error) {
    const auto before = json.substr(0, result.Offset());
    const auto line = 1 + std::ranges::count(before, '\n');
    const auto column = before.size() - (before.rfind('\n') + 1) + 1;
    const auto* why = result.Code() == rapidjson::kParseErrorTermination
                          ? "Too many lists and tables in each other."
                          : rapidjson::GetParseError_En(result.Code());
    *error = "line " + std::to_string(line) + ", column " + std::to_string(column) + ": " + why;
  }
  return {};
}

namespace {

// Broken characters, as of a text cut in the middle of one, become U+FFFD: a peer would hang up over them.
std::string wellFormed(std::string_view text) {
  std::string whole;
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    const bool isBroken = nextCharacter(text, at) == 0xFFFD && at == start + 1;
    whole += isBroken ? "\uFFFD" : text.substr(start, at - start);
  }
  return whole;
}

template <class Writer>
void write(Writer& writer, const Value& value, int depth) {
  switch (value.kind()) {
    case Value::Kind::nothing:
      writer.Null();
      break;
    case Value::Kind::boolean:
      writer.Bool(value.toBool());
      break;
    case Value::Kind::whole:
      writer.Int64(value.toInt());
      break;
    case Value::Kind::number: {
      const auto number = value.number();
      if (!number)
        writer.Null();
      else if (isWhole(*number))
        writer.Int64(int64_t(*number));
      else
        writer.Double(*number);
      break;
    }
    case Value::Kind::text: {
      const bool isAscii = std::ranges::all_of(value.text(), [](char c) { return c >= 0; });
      const std::string checked = isAscii ? "" : wellFormed(value.text());
      const std::string_view text = isAscii ? value.text() : checked;
      writer.String(text.data(), rapidjson::SizeType(text.size()));
      break;
    }
    case Value::Kind::list:
      writer.StartArray();
      if (depth < deepest)
        for (const Value& item : value.items()) write(writer, item, depth + 1);
      writer.EndArray();
      break;
    case Value::Kind::table:
      writer.StartObject();
      if (depth < deepest)
        for (const auto& [key, item] : value.fields()) {
          writer.Key(key.data(), rapidjson::SizeType(key.size()));
          write(writer, item, depth + 1);
        }
      writer.EndObject();
      break;
  }
}

}  // namespace

std::string toJson(const Value& value) {
  rapidjson::StringBuffer buffer;
  rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
  write(writer, value, 1);
  return std::string(buffer.GetString(), buffer.GetSize());
}
