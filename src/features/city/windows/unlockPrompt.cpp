/*
 * Pages through the functions still to be unlocked, beginning with the one the task state names.
 * The rows are collected first, the pages are then built from them by index, and each turn, by
 * arrow or by swipe, ends in the same refresh of title and arrows.
 */
#include "city/city.h"
#include "common/Client.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "engine/ui/PageView.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/state/tasks.h"

namespace {

/// What the player gets next, a page for each function.
class unlockPrompt final : public View {
 public:
  using View::View;
  void setStartId(int64_t first);

 private:
  void init() override;
  void buildPage(Node& page, const Value& row);
  void turnPage(int step);
  void showPage();

  std::vector<Value> rows_;
  PageView& pages_ = widget<PageView>("PageView_2");
  Node &back_ = widget("Image_Left_arr"), &on_ = widget("Image_right_arr");
};

void unlockPrompt::init() {
  closeOn({"fixLayout", "close"});
  onClick("Image_Left_arr", [this] { turnPage(-1); });
  onClick("Image_right_arr", [this] { turnPage(1); });
  pages_.onTurn(own([this](int) { showPage(); }));
  if (!client().phone.isApple()) pages_.setTurnDistance(100);
}

void unlockPrompt::setStartId(int64_t first) {
  // Ids are walked from 1 until a row is missing, so a gap in the table would end the list there.
  // A start beyond the last id leaves no rows.
  for (int64_t id = 1; const Value& row = cfgStore().row(CfgType::UNLOCK_FUNC_PROMPT, id); id++)
    if (id >= first) rows_.push_back(row);
  // Needs rows_ to be filled already, as page i is built from row i.
  pages_.setPages(int(rows_.size()), own([this](Node& page, int i) { buildPage(page, rows_[size_t(i)]); }));
  showPage();
}

void unlockPrompt::buildPage(Node& page, const Value& row) {
  Node& body = page.add(cloneOf("pageBody"));
  for (const char* text : {"desc", "fdesc"}) widgetBelow<Text>(body, text).setText(row[text].toText());
  widgetBelow<Image>(body, "unlockIcon").setPicture("unlock_" + row["icon"].toText() + ".png");
}

void unlockPrompt::turnPage(int step) {
  constexpr double pause = 0.5;
  for (Node* arrow : {&back_, &on_}) arrow->lockClicks(pause);
  // The step is not checked against the ends; showPage hides the arrow that would lead past them.
  pages_.turnTo(pages_.page() + step);
  showPage();
}

void unlockPrompt::showPage() {
  const int page = pages_.page();
  if (!rows_.empty()) setText("Text_Title", rows_[size_t(page)]["name"].toText());
  // With three pages, page 0 shows only the right arrow and page 2 only the left one; with no
  // pages both are hidden.
  back_.setVisible(page > 0);
  on_.setVisible(page + 1 < pages_.count());
}

}  // namespace

void openUnlockPreview() {
  winMgr::openOnce<unlockPrompt>([](unlockPrompt& window) { window.setStartId(taskState().unlock_func_id); });
}
