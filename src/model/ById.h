#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <utility>

/// Records by their id, in its order. A record that is not there reads as null.
template <class T, class Id = int64_t>
class ById {
 public:
  using Record = T;

  std::shared_ptr<T> operator[](const Id& id) const {
    auto at = records_.find(id);
    return at == records_.end() ? nullptr : at->second;
  }
  void put(const Id& id, std::shared_ptr<T> record) { records_[id] = std::move(record); }
  void remove(const Id& id) { records_.erase(id); }
  void clear() { records_.clear(); }

  size_t size() const { return records_.size(); }
  bool empty() const { return records_.empty(); }
  auto begin() const { return records_.begin(); }
  auto end() const { return records_.end(); }

 private:
  std::map<Id, std::shared_ptr<T>> records_;
};
