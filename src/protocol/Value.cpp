/*
 * Holds a value of one of seven kinds, reads it leniently and converts it from and to JSON. Lists
 * and tables live in a Shared block behind a shared pointer: a copied Value points to the same
 * block, so a write through one shows in the other unless copy() was called first. A table is a
 * Keys object and a vector of values in the same order. Several tables may point to one Keys,
 * which is therefore replaced by a private copy before its names change. The Reader sets up this
 * sharing while parsing.
 */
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
#include "protocol/Names.h"

namespace {

// Lookups that find nothing return a reference to this one, so they can be chained: v["a"]["b"]
// works without an "a".
const Value nothing;

constexpr int deepest = 256;  // levels of lists and tables in JSON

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
  // from_chars takes neither leading blanks nor a plus sign, so both are removed first. It also
  // stops quietly at the first character that does not fit, hence the check of the end below: "12
  // " gives 12, "12x" gives nothing.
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

// The names of a table's fields, in order. The rows of a list or table mostly have the same ones and share
// them.
struct Value::Keys {
  static constexpr size_t none = size_t(-1);
  static constexpr size_t searchedInOrder = 16;  // up to here a look at every name is quicker than an index

  std::vector<std::string> names;

  size_t find(std::string_view key) const {
    if (names.size() <= searchedInOrder) {
      for (size_t i = 0; i < names.size(); ++i)
        if (names[i] == key) return i;
      return none;
    }
    // The index is built at the first search that needs it, even though the method is const. The
    // number of slots is a power of two, so the mask wraps the search around, and some slots stay
    // free, so the search for a missing name ends.
    if (slots_.empty()) index();
    const auto hash = hashOf(key);
    for (size_t at = hash & (slots_.size() - 1); slots_[at].number; at = (at + 1) & (slots_.size() - 1))
      if (slots_[at].hash == hash && names[slots_[at].number - 1] == key) return slots_[at].number - 1;
    return none;
  }

  void add(std::string_view key) {
    names.emplace_back(key);
    if (slots_.empty()) return;
    // Beyond two thirds full the index is built anew. With 64 slots that happens at the 43rd name,
    // since 129 is more than 128, and index() then chooses 256 slots.
    if (names.size() * 3 > slots_.size() * 2)
      index();
    else
      put(names.size());
  }

  void remove(size_t at) {
    names.erase(names.begin() + ptrdiff_t(at));
    // The names behind the removed one have moved down by one, so their numbers in the slots no
    // longer hold. The next search that needs an index builds it again.
    slots_.clear();
  }

  // The count must not exceed the number of names. Room is reserved for as many names as before,
  // and the index is left behind.
  std::shared_ptr<Keys> copyOfFirst(size_t count) const {
    auto copy = std::make_shared<Keys>();
    copy->names.reserve(names.size());
    copy->names.assign(names.begin(), names.begin() + ptrdiff_t(count));
    return copy;
  }

 private:
  struct Slot {
    uint32_t hash = 0;
    uint32_t number = 0;  // of the name, from 1; 0 where the slot is free
  };

  static uint32_t hashOf(std::string_view key) { return uint32_t(std::hash<std::string_view>()(key)); }
  void index() const {
    // At least three slots for each name: 21 names need 63 and get 64, 22 need 66 and get 128.
    size_t size = 64;
    while (size < names.size() * 3) size *= 2;
    slots_.assign(size, {});
    for (size_t number = 1; number <= names.size(); ++number) put(number);
  }
  void put(size_t number) const {
    const auto hash = hashOf(names[number - 1]);
    size_t at = hash & (slots_.size() - 1);
    while (slots_[at].number) at = (at + 1) & (slots_.size() - 1);
    slots_[at] = {hash, uint32_t(number)};
  }

  mutable std::vector<Slot> slots_;
};

struct Value::Shared {
  // In a table, names and values have the same length and order; whoever adds or removes one must
  // do the same to the other.
  std::shared_ptr<Keys> keys;  // none: a list
  std::vector<Value> values;
#ifndef NDEBUG
  const Names* names = nullptr;  // that a table may be asked for; without, any
  static Value named(Value value, const Names& names);
  // The friend is defined inside the struct and so is inline; without the attribute it might not
  // be emitted here for other files to link to.
  [[gnu::used]] friend Value withNames(Value value, const Names& names) {
    return named(std::move(value), names);
  }
#endif

  /// The names, to be changed: no other table sees it.
  Keys& ownKeys() {
    if (keys.use_count() > 1) keys = keys->copyOfFirst(keys->names.size());
    return *keys;
  }

  const Value& field(std::string_view key) const {
    const auto at = keys->find(key);
    return at != Keys::none ? values[at] : nothing;
  }

  void set(std::string_view key, Value value) {
    // Replacing a value leaves the names shared with other tables. Only a new name needs keys of
    // its own.
    if (const auto at = keys->find(key); at != Keys::none) {
      values[at] = std::move(value);
    } else {
      ownKeys().add(key);
      values.push_back(std::move(value));
    }
  }
};

#ifndef NDEBUG
Value Value::Shared::named(Value value, const Names& names) {
  if (!value.size()) return value;
  auto& shared = std::get<std::shared_ptr<Shared>>(value.data_);
  // Other holders of the block must not begin to report names, so it is copied first. The entries
  // of that copy are then shared as well, and the calls below copy them in turn.
  if (shared.use_count() > 1) shared = std::make_shared<Shared>(*shared);
  if (shared->keys) shared->names = &names;
  // Rows of a list all get the names of the list itself, while a field gets those inside it and is
  // left as it is if there are none. Entries are moved into the call because a copy would raise
  // the use count and force a needless copy of the block.
  for (size_t i = 0; i < shared->values.size(); ++i)
    if (const Names* inside = shared->keys ? names.inside(shared->keys->names[i]) : &names)
      shared->values[i] = named(std::move(shared->values[i]), *inside);
  return value;
}
#endif

template class std::vector<Value>;

Value::Value() = default;
Value::Value(std::nullptr_t) {}
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;
Value::Value(bool b) : data_(b) {}
Value::Value(int i) : data_(int64_t(i)) {}
Value::Value(int64_t i) : data_(i) {}
Value::Value(double d) : data_(d) {}
// A null pointer gives nothing, as std::string must not be built from one.
Value::Value(const char* text) {
  if (text) data_ = std::string(text);
}
Value::Value(std::string text) : data_(std::move(text)) {}
Value::Value(std::string_view text) : data_(std::string(text)) {}

Value::Value(std::shared_ptr<Shared> shared) : data_(std::move(shared)) {}

Value Value::list(std::vector<Value> items) {
  return Value(std::make_shared<Shared>(Shared{nullptr, std::move(items)}));
}

Value Value::table(std::initializer_list<Field> fields) {
  auto shared = std::make_shared<Shared>(Shared{std::make_shared<Keys>(), {}});
  shared->keys->names.reserve(fields.size());
  shared->values.reserve(fields.size());
  // A key that is given twice keeps its first place and takes the last value.
  for (const auto& [key, value] : fields) shared->set(key, value);
  return Value(std::move(shared));
}

Value::Kind Value::kind() const {
  const auto index = data_.index();
  // The kinds before list stand in the same order as the alternatives of the variant, so the index
  // is the kind. Lists and tables share the last alternative, and only the keys tell them apart. A
  // change to either order must be made in both.
  if (index < size_t(Kind::list)) return Kind(index);
  return std::get<std::shared_ptr<Shared>>(data_)->keys ? Kind::table : Kind::list;
}

std::optional<double> Value::number() const {
  std::optional<double> number;
  if (const auto* i = std::get_if<int64_t>(&data_))
    number = double(*i);
  else if (const auto* d = std::get_if<double>(&data_))
    number = *d;
  else if (const auto* text = std::get_if<std::string>(&data_))
    number = parsed<double>(*text);
  // Texts such as "inf" and "nan" parse as numbers too; they count as missing here, like the same
  // values held as doubles.
  if (number && !std::isfinite(*number)) return {};
  return number;
}

double Value::toNumber(double otherwise) const { return number().value_or(otherwise); }

int64_t Value::toInt(int64_t otherwise) const {
  // Whole numbers and texts of them do not go through double, which would round beyond 2^53:
  // "9007199254740993" keeps its last digit. A text such as "3.7" fails as an integer and reaches
  // the conversion below, which gives 3.
  if (const auto* i = std::get_if<int64_t>(&data_)) return *i;
  if (const auto* text = std::get_if<std::string>(&data_))
    if (const auto whole = parsed<int64_t>(*text)) return *whole;
  const auto value = number();
  if (!value) return otherwise;
  // This is 2^63, one more than the largest int64_t, which a double cannot hold exactly.
  // Converting a double outside the range is undefined, so both ends are caught first.
  constexpr double limit = 9223372036854775808.0;
  if (*value >= limit) return std::numeric_limits<int64_t>::max();
  if (*value <= -limit) return std::numeric_limits<int64_t>::min();
  return int64_t(*value);
}

bool Value::toBool(bool otherwise) const {
  if (const auto* b = std::get_if<bool>(&data_)) return *b;
  // Any other text counts only if it is a number: "2" is true, "0" is false, and "yes" gives the
  // default.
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
      // 12.0 becomes "12". Larger numbers than a double holds exactly take the other way: 1e20
      // becomes "1e+20".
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

Value::Shared* Value::shared() const {
  const auto* shared = std::get_if<std::shared_ptr<Shared>>(&data_);
  return shared ? shared->get() : nullptr;
}

Value::Fields Value::fields() const& {
  const auto all = items();
  const std::string* keys = kind() == Kind::table ? shared()->keys->names.data() : nullptr;
  // Iterators are compared by their value pointer alone, so the end needs no key even for a table.
  // The loop advances keys and values side by side and relies on their equal number.
  return {{keys, all.data()}, {nullptr, all.data() + all.size()}};
}

std::span<const Value> Value::items() const& {
  // Every other kind gives an empty span, so size() is 0 and loops over it do nothing.
  return shared() ? std::span<const Value>(shared()->values) : std::span<const Value>();
}

const Value& Value::operator[](std::string_view key) const {
  if (kind() != Kind::table) return nothing;
#ifndef NDEBUG
  // Only reports; the lookup goes on and gives nothing for an unknown field.
  if (shared()->names) shared()->names->expect(key);
#endif
  return shared()->field(key);
}

const Value& Value::operator[](size_t index) const { return index < size() ? items()[index] : nothing; }

void Value::set(std::string_view key, Value value) {
  // Only this Value gets the new table; copies made while it was nothing stay nothing. Once there
  // is a table, the write shows in every Value that shares it.
  if (isNothing()) *this = table();
  if (kind() == Kind::table) shared()->set(key, std::move(value));
}

void Value::set(size_t index, Value value) {
  if (kind() == Kind::list && index < size()) shared()->values[index] = std::move(value);
}

std::vector<Value> Value::toVector() const {
  const std::span<const Value> all = items();
  return std::vector<Value>(all.begin(), all.end());
}

void Value::take(const Value& from, const std::vector<std::string_view>& keys) {
  // A field that is present but nothing counts as missing and does not overwrite the one here.
  for (const std::string_view key : keys)
    if (from.has(key)) set(key, from[key]);
}

void Value::remove(std::string_view key) {
  if (kind() != Kind::table) return;
  const auto at = shared()->keys->find(key);
  if (at == Keys::none) return;
  // The position stays right if the keys are copied here, since a copy keeps their order. Other
  // tables with the same keys do not notice the removal.
  shared()->ownKeys().remove(at);
  shared()->values.erase(shared()->values.begin() + ptrdiff_t(at));
}

void Value::push(Value value) {
  if (isNothing()) *this = list();
  if (kind() == Kind::list) shared()->values.push_back(std::move(value));
}

// The new block has its own values but still points to the same keys, until a name is added or
// removed in either.
Value Value::copy() const { return shared() ? Value(std::make_shared<Shared>(*shared())) : *this; }

bool Value::operator==(const Value& other) const {
  // Settles equal plain values and two handles on the same block without looking at the entries.
  if (data_ == other.data_) return true;
  const auto isNumber = [](Kind kind) { return kind == Kind::whole || kind == Kind::number; };
  // A whole number and a double are equal if their values are: 1 and 1.0.
  if (isNumber(kind()) && isNumber(other.kind())) return toNumber() == other.toNumber();
  if (kind() != other.kind() || size() != other.size()) return false;
  if (kind() == Kind::list) return std::ranges::equal(items(), other.items());
  if (kind() != Kind::table) return false;
  // Fields are looked up by name, so their order does not matter. The lookup goes to the block
  // directly and so reports no unknown names.
  return std::ranges::all_of(shared()->keys->names, [&](const std::string& key) {
    return shared()->field(key) == other.shared()->field(key);
  });
}

// ---- JSON

struct Value::Reader : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Value::Reader> {
  bool Null() { return add({}); }
  bool Bool(bool b) { return add(b); }
  bool Int(int i) { return add(i); }
  bool Uint(unsigned u) { return add(int64_t(u)); }
  bool Int64(int64_t i) { return add(i); }
  // Beyond the range of int64_t a number is kept as a double, rounded if need be:
  // 9223372036854775808 is the first of them.
  bool Uint64(uint64_t u) { return u <= uint64_t(INT64_MAX) ? add(int64_t(u)) : add(double(u)); }
  bool Double(double d) { return add(d); }
  bool String(const char* text, rapidjson::SizeType size, bool) { return add(std::string_view(text, size)); }

  bool StartArray() { return begin(nullptr); }
  bool StartObject() {
    // Lists take up depths too, so several may be added at once. They then start with one shared
    // empty Keys, which does no harm because shared keys are copied before a name is added.
    if (lastKeys.size() <= open.size()) lastKeys.resize(open.size() + 1, std::make_shared<Keys>());
    return begin(lastKeys[open.size()]);
  }
  bool Key(const char* text, rapidjson::SizeType size, bool) {
    const std::string_view key(text, size);
    Container& table = open.back();
    const size_t count = values.size() - table.first;
    // The value that follows normally goes behind the others, at this position; a repeated key
    // changes it below.
    table.next = count;
    // Rows with the same fields in the same order get through here without storing a name. After
    // {"id":1,"price":5}, a row {"id":2,"cost":6} agrees on id only; at cost it takes a copy of
    // the first name and adds its own.
    if (count < table.keys->names.size() && table.keys->names[count] == key) return true;
    if (table.keys.use_count() > 1) table.keys = table.keys->copyOfFirst(count);
    // For {"a":1,"b":2,"a":3} the second a points back to position 0, so 3 replaces 1 and the
    // table keeps two fields.
    if (const auto earlier = table.keys->find(key); earlier != Keys::none)
      table.next = earlier;
    else
      table.keys->add(key);
    return true;
  }
  bool EndArray(rapidjson::SizeType) { return end(); }
  bool EndObject(rapidjson::SizeType) {
    Container& table = open.back();
    const size_t count = values.size() - table.first;
    // The row ended before the names of the one before it did, so it gets a shorter copy: a table
    // with only a, after one with a and b, must not claim b.
    if (count < table.keys->names.size()) table.keys = table.keys->copyOfFirst(count);
    // The table is still open, hence the minus one to reach the depth where StartObject looked.
    // From now on the keys are held here and by the table, so the next row cannot change them in
    // place.
    lastKeys[open.size() - 1] = table.keys;
    return end();
  }

  bool begin(std::shared_ptr<Keys> keys) {
    open.push_back({std::move(keys), values.size()});
    // The outermost container counts as well, so 255 lists or tables may be nested. Returning
    // false stops the parser with the termination code, for which parseJson has its own message.
    return open.size() <= deepest;
  }
  bool add(Value value) {
    const Container& in = open.back();
    // The position is inside the values only after a repeated key. Entries of a list are simply
    // appended.
    if (in.keys && in.first + in.next < values.size())
      values[in.first + in.next] = std::move(value);
    else
      values.push_back(std::move(value));
    return true;
  }
  bool end() {
    const auto first = values.begin() + ptrdiff_t(open.back().first);
    auto shared = std::make_shared<Shared>(Shared{std::move(open.back().keys), {}});
    // Moves out the values from first to the end of the common stack, which are exactly those of
    // the container being closed.
    shared->values.assign(std::move_iterator(first), std::move_iterator(values.end()));
    values.erase(first, values.end());
    // The container must be off the stack before the add, so that the finished value goes to the
    // one around it.
    open.pop_back();
    return add(Value(std::move(shared)));
  }

  struct Container {
    std::shared_ptr<Keys> keys;  // of a table; as long as they agree, those of the table before
    size_t first;                // of its values
    size_t next = 0;             // where the next value belongs in a table
  };
  std::vector<Value> values;  // of all open containers, so that each gets just the room it needs
  std::vector<Container> open{{nullptr, 0}};    // the text as a whole is like a list of one
  std::vector<std::shared_ptr<Keys>> lastKeys;  // of the last table at each depth
};

Value parseJson(std::string_view json, std::string* error) {
  rapidjson::MemoryStream bytes(json.data(), json.size());
  // This stream skips a UTF-8 byte order mark, and the memory stream needs no terminating zero.
  rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> stream(bytes);
  rapidjson::Reader reader;
  Value::Reader handler;
  const auto result = reader.Parse<rapidjson::kParseFullPrecisionFlag>(stream, handler);
  if (!result.IsError()) return std::move(handler.values.front());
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
    // A U+FFFD that was in the text already takes three bytes, so only one that stands for a
    // single byte is a broken character.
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
      // JSON has no infinity or NaN; number() gives nothing for them.
      if (!number)
        writer.Null();
      else if (isWhole(*number))
        writer.Int64(int64_t(*number));
      else
        writer.Double(*number);
      break;
    }
    case Value::Kind::text: {
      std::string_view text = value.text();
      // Declared outside the condition because text may point into it until it is written.
      std::string checked;
      if (std::ranges::any_of(text, [](char c) { return c < 0; })) text = checked = wellFormed(text);
      writer.String(text.data(), rapidjson::SizeType(text.size()));
      break;
    }
    case Value::Kind::list:
      writer.StartArray();
      // At the limit a list or table is written empty but still closed, which bounds the recursion
      // and keeps the JSON valid.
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
