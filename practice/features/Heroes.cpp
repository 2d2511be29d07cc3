// The books of heroes.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

class Heroes final : public Feature {
 public:
  explicit Heroes(Lord& lord) : Feature(lord) {
    if (lord.isOld()) books_ = {{101, used}, {201, ready}};
    on(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, [this, &lord](const Value&) {
      Value books = Value::list();
      for (const auto& [id, status] : books_)
        books.push(Value::table({{"herobookId", id}, {"herobookStatus", status}}));
      lord.tell(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, Value::table({{"list", books}}));
    });
  }

 private:
  enum Status : int64_t { ready = 1, used = 2 };
  std::map<int64_t, int64_t> books_;
};

const Registered<Heroes> registered;

}  // namespace
