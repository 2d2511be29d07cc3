// What a message or a configuration row holds. Copies share lists and tables. Reading never fails: a missing
// key or a wrong kind reads as nothing or as the given default, and numbers may arrive as text.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

class Value;
/// JSON text to value; a broken text gives nothing and, if asked for, says where and why.
Value parseJson(std::string_view json, std::string* error = nullptr);
/// What JSON cannot say (infinity, not a number) is written as null.
std::string toJson(const Value& value);

class Value {
 public:
  enum class Kind { nothing, boolean, whole, number, text, list, table };
  using Field = std::pair<std::string, Value>;

  Value();
  Value(std::nullptr_t);
  // Not inline: every file has hundreds of them.
  Value(const Value& other);
  Value(Value&& other) noexcept;
  Value& operator=(const Value& other);
  Value& operator=(Value&& other) noexcept;
  ~Value();
  Value(bool b);
  Value(int i);
  Value(int64_t i);
  template <std::integral T>
  Value(T i) : Value(int64_t(i)) {}
  Value(double d);
  Value(const char* text);
  Value(const void*) = delete;  // would read as true
  Value(std::string text);
  Value(std::string_view text);
  template <std::convertible_to<std::string_view> Text>
  Value(const Text& text) : Value(std::string_view(text)) {}

  /// Value::list({1, 2}) and Value::table({{"x", 1}, {"y", 2}}).
  static Value list(std::vector<Value> items = {});
  static Value table(std::initializer_list<Field> fields = {});

  Kind kind() const;
  bool isNothing() const { return kind() == Kind::nothing; }
  explicit operator bool() const { return !isNothing(); }

  // ---- reading
  /// A number, or a text that is one; nothing otherwise. Never 0 for what is missing.
  std::optional<double> number() const;
  double toNumber(double otherwise = 0) const;
  /// Rounded towards zero and kept within the range of the type.
  int64_t toInt(int64_t otherwise = 0) const;
  /// true, a number other than 0, "true", "1".
  bool toBool(bool otherwise = false) const;
  /// The text, or the plain text of a number or truth value (12, not 12.000000).
  std::string toText(std::string_view otherwise = "") const;
  /// The text itself without a copy; empty for every other kind.
  std::string_view text() const;

  /// Entries of a list or table.
  size_t size() const { return items().size(); }
  const Value& operator[](std::string_view key) const;
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  const Value& operator[](size_t index) const;  // from 0; for a table: in the order of its fields
  template <std::integral T>
  const Value& operator[](T index) const {
    return (*this)[size_t(index)];
  }
  bool has(std::string_view key) const { return !(*this)[key].isNothing(); }
  /// Goes over a table in order: for (const auto& [key, value] : v.fields()). In a list the keys are empty.
  struct Fields;
  Fields fields() const&;
  /// The same without the keys: for (const Value& v : row.items())
  std::span<const Value> items() const&;
  /// Copies of them, to sort or to keep.
  std::vector<Value> toVector() const;
  Fields fields() const&& = delete;  // name the value first: a loop would outlive it
  std::span<const Value> items() const&& = delete;

  // ---- writing: nothing becomes a table or list first; other kinds are left alone
  void set(std::string_view key, Value value);
  void set(size_t index, Value value);  // in place of an entry of a list
  /// Takes over those of the fields that the other one has.
  void take(const Value& from, const std::vector<std::string_view>& keys);
  void remove(std::string_view key);
  void push(Value value);
  /// A copy that shares nothing at its top level.
  Value copy() const;

  bool operator==(const Value& other) const;  // by content

 private:
  friend Value parseJson(std::string_view json, std::string* error);
  struct Keys;
  struct Shared;
  struct Reader;
  explicit Value(std::shared_ptr<Shared> shared);
  Shared* shared() const;

  std::variant<std::monostate, bool, int64_t, double, std::string, std::shared_ptr<Shared>> data_;
};

extern template class std::vector<Value>;

struct Value::Fields {
  struct Iterator {
    const std::string* key;  // none in a list
    const Value* value;
    std::pair<std::string_view, const Value&> operator*() const {
      return {key ? std::string_view(*key) : std::string_view(), *value};
    }
    Iterator& operator++() {
      if (key) ++key;
      ++value;
      return *this;
    }
    bool operator==(const Iterator& other) const { return value == other.value; }
  };
  Iterator begin() const { return first; }
  Iterator end() const { return last; }
  Iterator first, last;
};
