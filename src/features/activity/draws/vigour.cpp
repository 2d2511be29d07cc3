// What vigour is, which turns the wheel and pays for taxes, and where it comes from.
#include <fmt/format.h>

#include <map>

#include "activity/activity.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// How much each source has given today.
class turnplateDetailInfo final : public View {
 public:
  using View::View;
  // The answer's "detail" holds the same list that the parent window may already have, so both
  // ways end in initWithData.
  void ask() {
    shows(build::CITY_TURNPLATE_DETAIL(), [this](const Value& c) { initWithData(c["detail"]); });
  }
  void initWithData(const Value& sources);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

// Entries whose id has no VIGOUR row are left out. With A at 5/10, B at 10/10 and C at 0/10, the
// partition gives A, C, B, and reversing the part before the first full one gives C, A, B.
void turnplateDetailInfo::initWithData(const Value& sources) {
  struct Source {
    std::string text;
    int64_t value, most;
  };
  std::vector<Source> list;
  for (const Value& entry : sources.items())
    if (const Value& row = cfgStore().row(CfgType::VIGOUR, entry["id"]))
      list.push_back({row["desc"].toText(), entry["value"].toInt(), row["dailyLimit"].toInt()});
  // What still gives something comes first, the latest before the others.
  const auto full =
      std::ranges::stable_partition(list, [](const Source& source) { return source.value != source.most; });
  // When nothing is full, full.begin() is the end of the list and the whole list is turned round.
  std::reverse(list.begin(), full.begin());
  const TableList rows(*this, "list", "ImageView_Bg", list, [](Row& row, const Source& source) {
    row.setText("Text_title", source.text);
    row.setText("Text_itemNum",
                fmt::format("{}/{}", me::formatThousands(source.value), me::formatThousands(source.most)));
  });
  fitToRows(widget("bg"), rows.table(), {640, 520}, 640);
}

class turnplateDetailCell final : public View {
 public:
  using View::View;
  void ask(const Inquiry& question) {
    shows(question, [this](const Value& points) { setScoreData(points); });
  }

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
  void setScoreData(const Value& content);
};

// The keys in "list" count from 1 and match the places in days: 1 is today and 4 is what has
// expired.
void turnplateDetailCell::setScoreData(const Value& content) {
  setText("Text_half", me::formatThousands(content["sv"].toNumber()));
  setText("Text_forever", me::formatThousands(content["pv"].toNumber()));
  constexpr const char* days[] = {"Node_today", "Node_yesterday", "Node_yesterday2", "Node_overDate"};
  constexpr int64_t expired = 4;
  // The flag goes to the largest key below 4 that is listed, whatever its amount. Keys 1, 3 and 4
  // put it on 3; an empty list leaves it on today.
  int64_t marked = 1;
  std::map<int64_t, double> points;
  for (const Value& entry : content["list"].items()) {
    const int64_t day = entry["key"].toInt();
    points[day] = entry["value"].toNumber();
    if (day < expired) marked = std::max(marked, day);
  }
  for (int64_t day = 1; day <= std::ssize(days); day++) {
    Node& row = widget(days[day - 1]);
    // A day the server did not list is created here by operator[] with 0, so its row shows zero
    // instead of old text.
    widgetBelow<Text>(row, "Text_activityNum").setText(me::formatThousands(points[day]));
    widgetBelow<Node>(row, "Image_firstFlag").setVisible(day == marked);
  }

  // The handler keeps its own copy of the details because it runs long after content is gone.
  // Without details in the content, the window asks for them itself.
  onClick("Button_Tips", [sources = content["detail"]] {
    winMgr::openOnce<turnplateDetailInfo>(
        [&](turnplateDetailInfo& window) { sources ? window.initWithData(sources) : window.ask(); });
  });
}

}  // namespace

void openVigour(const Inquiry& question) {
  winMgr::openOnce<turnplateDetailCell>([&](turnplateDetailCell& window) { window.ask(question); });
}
