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
  void showQuestion();
  void turnTo(size_t number) {
    number_ = number;
    refresh();
  }
  void answer();
  const Value& questions() const { return content()["qustion"]; }

  std::string quiz_;              // when it ends, and what it asks
  size_t number_ = 0;             // of the question that is shown; behind the last one he is done
  std::map<size_t, int> chosen_;  // during this visit
  TableList<Value> answers_{*this,
                            "Image_frame",
                            "Image_Item",
                            [](Row& row, const Value& text) {
                              row.setText("Text_QuestCell", textOrTid(text));
                              row.widget<CheckBox>("cbox").setChecked(row.selected);
                            },
                            {.tap = [this](Row& row, const Value&) {
                              chosen_[number_] = row.index;
                              showQuestion();
                            }}};
};

void questCell::init() {
  isRead_ = true;
  onClick("Button_pre", [this] { turnTo(number_ - 1); });
  onClick("Button_next", [this] { answer(); });
}

void questCell::refresh() {
  std::string quiz = content()["endDate"].toText();
  for (const Value& question : questions().items()) quiz += question["title"].toText();
  if (std::exchange(quiz_, quiz) != quiz) {  // he begins where he has not answered yet
    chosen_.clear();
    const auto isOpen = [](const Value& question) { return question["uAnswer"].toInt() <= 0; };
    const auto all = questions().items();
    const auto first = std::ranges::find_if(all, isOpen);
    number_ = first == all.end() ? 0 : size_t(first - all.begin());
  }
  const bool isFinished = content()["finish"].toInt(1) != 0 || number_ >= questions().size();
  widget("quiz").setVisible(!isFinished);
  widget("Text_Finish").setVisible(isFinished);
  if (!isFinished) showQuestion();
}

void questCell::showQuestion() {
  const Value& question = questions()[number_];
  setText("Text_Quest",
          fmt::format("{}/{}. {}", number_ + 1, questions().size(), textOrTid(question["title"])));
  const auto chosen = chosen_.find(number_);
  answers_.setRecords(question["answer"].toVector(), 0);
  answers_.select(chosen == chosen_.end() ? question["uAnswer"].toInt() - 1 : chosen->second);
  me::setBtnEnabled(widget("Button_pre"), number_ > 0);
  me::setBtnEnabled(widget("Button_next"), answers_.selected() >= 0);
}

void questCell::answer() {
  if (answers_.selected() < 0) return;
  sendCommand(build::ACTIVITY_QUESTION(int64_t(number_) + 1, answers_.selected() + 1));
  turnTo(number_ + 1);
}

const Activities<questCell> quest{ACTIVITY_ID_QUIZ};

}  // namespace
