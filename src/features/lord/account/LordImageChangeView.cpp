#include <algorithm>
#include <set>

#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Image.h"
#include "engine/ui/PageView.h"
#include "lord/windows.h"
#include "model/state/looks.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// The large picture on the lord's page, one a page.
class LordImageChangeView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void setOwned(const Value& list);
  void turn(int by);
  void refreshPageControls();
  Value shown() const { return images_.empty() ? Value() : images_[size_t(pages_.page())]; }

  PageView& pages_ = widget<PageView>("pageView_image");
  std::vector<Value> images_;  // ROLE_IMAGE rows
  std::set<int64_t> owned_;
};

void LordImageChangeView::init() {
  closeOn({"btn_close", "fixLayout"});
  onClick("btn_left", [this] { turn(-1); });
  onClick("btn_right", [this] { turn(1); });
  onClick("btn_change", [this] { request(build::CHANGE_LORD_IMAGE(shown()["id"])); });
  pages_.onTurn(own([this](int) { refreshPageControls(); }));
  onMessage(MsgType::CHANGE_LORD_IMAGE, [] { showTip("honourChanged"_text); });
  const auto rows = cfgStore()[CfgType::ROLE_IMAGE].items();
  images_.assign(rows.begin(), rows.end());
  std::ranges::sort(images_, {}, [](const Value& row) { return row["id"].toInt(); });
  shows(build::GET_LORD_IMAGE_LIST(), [this](const Value& c) { setOwned(c["list"]); });
  shows([this] { refreshPageControls(); });
}

/// First the one that he has comes into view, then the player's place stays.
void LordImageChangeView::setOwned(const Value& list) {
  int page = pages_.page();
  if (pages_.count() == 0) {
    const auto worn = std::ranges::find(images_, looksState().image.toInt(),
                                        [](const Value& row) { return row["id"].toInt(); });
    if (worn != images_.end()) page = int(worn - images_.begin());
  }
  for (const Value& image : list.items()) owned_.insert(image["id"].toInt());
  pages_.setPages(int(images_.size()), own([this](Node& page, int index) {
                    const Value& row = images_[size_t(index)];
                    auto& picture = page.make<Image>(cfgRowIcon(row));
                    picture.setFits(true);
                    picture.setPins({.widthPart = 0.9, .heightPart = 0.9});
                    picture.setGrey(!owned_.contains(row["id"].toInt()));
                  }));
  pages_.turnTo(page, 0);
}

void LordImageChangeView::turn(int by) {
  pages_.turnTo(pages_.page() + by);
  refreshPageControls();
}

void LordImageChangeView::refreshPageControls() {
  widget("btn_left").setVisible(pages_.page() > 0);
  widget("btn_right").setVisible(pages_.page() + 1 < pages_.count());
  const int64_t id = shown()["id"].toInt();
  const bool isOwn = owned_.contains(id);
  widget("btn_change").setVisible(isOwn && id != looksState().image.toInt());
  widget("img_condition").setVisible(!isOwn && id != looksState().image.toInt());
  Node& condition = widget("node_rich");
  condition.removeChildren();
  condition.make<richTextLabel>(shown()["desc"].toText(), 420).setPins({});
}

}  // namespace

void openPortraitChoice() { winMgr::openOnce<LordImageChangeView>(); }
