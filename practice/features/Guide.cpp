// How far the tutorial has led the player.
#include "practice/Feature.h"

namespace {

class Guide final : public Feature {
 public:
  explicit Guide(Lord& owner) : Feature(owner) {
    on(MsgType::UPLOAD_GUIDE_INDEX, [this](const Value& c) {
      if (!c["nosave"].toBool()) lord.info().set("guideIndex", c["guideIndex"]);
    });
  }
};

const Registered<Guide> guide;

}  // namespace
