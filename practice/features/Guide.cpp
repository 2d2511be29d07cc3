// How far the tutorial has led the player, and what comes next.
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

class Guide final : public Feature {
 public:
  explicit Guide(Lord& owner) : Feature(owner) {
    lord.takeFromAccount(MsgType::MSG_UNLOCK_FUNC);
    on(MsgType::UPLOAD_GUIDE_INDEX, [this](const Value& c) {
      if (!c["nosave"].toBool()) lord.guideIndex = c["guideIndex"].toInt();
    });
  }
  void signIn() override { tellNext(); }
  void hearOf(const Deed& deed) override {
    if (deed.kind == Deed::raised) tellNext();
  }

 private:
  /// A newcomer has enough to look at.
  void tellNext() const {
    constexpr int64_t settled = 4;
    const int64_t level = lord.townCentre()["level"].toInt();
    if (level < settled) return;
    int64_t next = 0;
    for (const Value& row : rows("unlock_func_prompt").items())
      if (!next && row["centerLevel"].toInt() > level) next = row["id"].toInt();
    lord.tell(MsgType::MSG_UNLOCK_FUNC, {{"id", next}});
  }
};

const Registered<Guide> guide;

}  // namespace
