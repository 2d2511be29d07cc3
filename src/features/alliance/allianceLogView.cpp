/*
 * Turns the entries of the alliance's log into sentences and lists them with their age. The window
 * asks for the log, sorts the answer by time and passes each entry to logSentence(), which takes
 * the sentence from the config row of the entry's kind and puts the told values into it. The
 * resulting markup goes into a rich text label, whose links lead to the world map.
 */
#include "alliance/allianceLogView.h"

#include "alliance/windows.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/alliance.h"

std::string logSentence(const Value& entry) {
  const int64_t kind = entry["id"].toInt();
  const Value &row = cfgStore().row(CfgType::UNION_LOG, kind), &told = entry["info"];
  const std::string sentence = row["data"].toText();
  std::vector<std::string> values = noticeValues(row, told);
  // The cases below index up to values[3], so the list is made long enough whatever was told;
  // missing values are empty text.
  values.resize(6);
  for (std::string& value : values) value = Markup::escape(value);  // members can't write markup here
  const auto orNoAlliance = [](std::string& name) {
    if (name.empty()) name = "noAlliance"_text;
  };
  // What these are told with isn't for the player.
  if (kind == LOG_NEW_LEVEL || kind > LOG_GIVEN) values.clear();
  switch (kind) {
    case LOG_PROMOTED:
    case LOG_DEMOTED:
      values[2] = me::degreeName(told[2].toInt());
      break;
    case LOG_TAKEN:
      // Both parts go to the first place and the second is left blank: "A" and "B" become "AB" and
      // "".
      values[0] += std::exchange(values[1], "");
      break;
    case LOG_ATTACKED:
    case LOG_WAS_ATTACKED:
      // Three values shrink to two: "A", "B" and "C" become "A(B)" and "C".
      values = {values[0] + "(" + values[1] + ")", values[2]};
      break;
    case LOG_FOUGHT:
      orNoAlliance(values[3]);
      break;
    case LOG_CAPTURED:
      orNoAlliance(values[1]);
      break;
    case LOG_POLICY:
      // This sentence is filled by number, so it bypasses the loop over "|" below.
      return fillNumbered(sentence, {values.begin(), values.end()});
    case LOG_GIVEN:
      values[2] = me::formatThousands(told[2].toNumber());
      break;
  }
  // "|" marks the place of a value.
  std::string markup;
  size_t next = 0;
  // Places beyond the last value vanish from the text; after values.clear() that is true of each
  // place.
  for (const char c : sentence)
    if (c != '|')
      markup += c;
    else if (next < values.size())
      markup += values[next++];
  const bool hasPlace =
      kind == LOG_TAKEN || kind == LOG_ATTACKED || kind == LOG_WAS_ATTACKED || kind == LOG_FOUGHT;
  return hasPlace ? linkifyRichText(markup) : markup;
}

namespace {

/// What has happened in the alliance, the newest first.
class allianceLogView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close"});
    onEvent(News::closeAlliance, [this] { close(); });
    shows(build::ALLIANCE_LOG(), [this](const Value& c) {
      std::vector<Value> sorted = c["list"].toVector();
      // Stable, so entries of the same time keep the order of the answer.
      std::ranges::stable_sort(sorted, std::greater(),
                               [](const Value& entry) { return entry["time"].toNumber(); });
      entries_.setRecords(std::move(sorted));
    });
  }
  static void fill(Row& row, const Value& entry) {
    row.setText("timeText", timeAgoText(entry["time"].toNumber()));
    Node& place = row.widget("sentence");
    auto& label = place.make<richTextLabel>(logSentence(entry), place.size().width);
    // Anchored by its top left corner to the top of the widget, so a longer text grows downwards.
    label.setAnchor({0, 1});
    label.setPosition({0, place.size().height});
    label.setLinkCallback([](const richTextLabel::Element& link) {
      jumpToWorldPos({int(link.x), int(link.y)});
    });
  }

  TableList<Value> entries_{*this, "infoList", "time", fill, {.empty = "logIsEmpty"_text}};
};

}  // namespace

void openAllianceLog() { winMgr::openOnce<allianceLogView>(); }
