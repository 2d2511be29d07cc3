#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "model/formatText.h"
#include "protocol/build.h"

namespace {

/// Questions, one after the other.
class questCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  void setQuestion(size_t number);
  void answer();
  void finish(bool isFinished);
  const Value& questions() const { return content()["qustion"]; }

  size_t curQuestion_ = 0;
  std::map<size_t, int> chosenAnswers_;  // during this visit
  TableList<Value> answers_{*this,
                            "Image_frame",
                            "Image_Item",
                            [](Row& row, const Value& text) {
                              row.setText("Text_QuestCell", textOrTid(text));
                              row.widget<CheckBox>("cbox").setChecked(row.selected);
                            },
                            {.tap = [this](Row& row, const Value&) {
                              answers_.select(row.index);
                              me::setBtnEnabled(widget("Button_next"), true);
                            }}};
};

void questCell::init() {
  isRead_ = true;
  onClick("Button_pre", [this] { setQuestion(curQuestion_ - 1); });
  onClick("Button_next", [this] { answer(); });
}

void questCell::refresh() {
  const bool isOpen = content()["finish"].toInt(1) == 0 && questions().size() > 0;
  finish(!isOpen);
  if (!isOpen) return;
  size_t first = 0;  // without an answer
  while (first < questions().size() && questions()[first]["uAnswer"].toInt() > 0) ++first;
  setQuestion(first < questions().size() ? first : 0);
}

void questCell::setQuestion(size_t number) {
  curQuestion_ = number;
  const Value& question = questions()[number];
  setText("Text_Quest",
          fmt::format("{}/{}. {}", number + 1, questions().size(), textOrTid(question["title"])));
  const auto chosen = chosenAnswers_.find(number);
  const int answer = chosen == chosenAnswers_.end() ? int(question["uAnswer"].toInt()) - 1 : chosen->second;
  answers_.setRecords(question["answer"].toVector(), 0);
  answers_.select(answer);
  me::setBtnEnabled(widget("Button_pre"), number > 0);
  me::setBtnEnabled(widget("Button_next"), answers_.selected() >= 0);
}

void questCell::answer() {
  if (answers_.selected() < 0) return;
  chosenAnswers_[curQuestion_] = answers_.selected();
  sendCommand(build::ACTIVITY_QUESTION(int64_t(curQuestion_) + 1, answers_.selected() + 1));
  if (curQuestion_ + 1 < questions().size())
    setQuestion(curQuestion_ + 1);
  else
    finish(true);
}

void questCell::finish(bool isFinished) {
  widget("quiz").setVisible(!isFinished);
  widget("Text_Finish").setVisible(isFinished);
}

const Activities<questCell> quest{ACTIVITY_ID_QUIZ};

}  // namespace
