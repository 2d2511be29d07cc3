#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <utility>
#include <vector>

/// Records by their id, in its order. A record that is not there reads as null. Whoever has them only to read
/// can't change a record either.
template <class T, class Id = int64_t>
class ById {
 public:
  using Record = T;

  std::shared_ptr<const T> operator[](const Id& id) const {
    auto at = records_.find(id);
    return at == records_.end() ? nullptr : at->second;
  }
  std::shared_ptr<T> operator[](const Id& id) { return std::const_pointer_cast<T>(std::as_const(*this)[id]); }
  /// To change many of them.
  std::vector<std::shared_ptr<T>> all() {
    std::vector<std::shared_ptr<T>> all;
    for (const auto& [id, record] : records_) all.push_back(std::const_pointer_cast<T>(record));
    return all;
  }
  void put(const Id& id, std::shared_ptr<const T> record) { records_[id] = std::move(record); }
  void remove(const Id& id) { records_.erase(id); }
  void clear() { records_.clear(); }

  size_t size() const { return records_.size(); }
  bool empty() const { return records_.empty(); }
  auto begin() const { return records_.begin(); }
  auto end() const { return records_.end(); }

 private:
  std::map<Id, std::shared_ptr<const T>> records_;
};
