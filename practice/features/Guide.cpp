// How far the tutorial has led the player, and which buttons he has.
#include "practice/Feature.h"

namespace {

class Guide final : public Feature {
 public:
  explicit Guide(Lord& owner) : Feature(owner) {
    on(MsgType::UPLOAD_GUIDE_INDEX, [this](const Value& c) {
      if (!c["nosave"].toBool()) lord.guideIndex = c["guideIndex"].toInt();
    });
  }
  void signIn() override {
    lord.tell(MsgType::TASK_BUTTON_STATUS,
              {{"buttonId", Value::list({1, 2, 3, 4, 7, 9, 10, 11, 14, 16, 17, 18, 19, 20, 21, 22})}});
  }
};

const Registered<Guide> guide;

}  // namespace
