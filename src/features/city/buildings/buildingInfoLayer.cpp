/*
 * Shows a building's name, picture and table of levels, either for a bare row or for a building of
 * the city. For a building, refresh() runs every second: it fills the window anew only if the
 * level has changed, then brings the running work and the output up to date. The button to cancel
 * asks first, and the window closes when the request has been answered. With a bare row there is
 * no building to follow, so the parts for work and output stay hidden.
 */
#include <fmt/format.h>

#include "city/buildings/buildingLook.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/screens.h"
#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What a kind of building is, and what its levels give.
class buildingInfoLayer final : public View {
 public:
  using View::View;

  /// Of a BUILDING row, with its level marked or another one.
  void setBuildingInfo(const Value& row) { setBuildingInfo(row, row["level"].toInt()); }
  /// One of the city: also what it does at the moment, which can be called off, and what it produces.
  void setBuilding(buildingObj& building);

 private:
  void init() override;
  void setBuildingInfo(const Value& row, int64_t level);
  void refresh();
  void showLevels(const Value& row, int64_t level);
  void showState();
  void showOutput();
  void askToCancel();

  // Empty for a bare row, and the building may also go while the window is open, so it is tested
  // before use.
  Weak<buildingObj> building_;
  Weak<MessageBox> question_;  // whether its work is to be called off
  // Differs from any level of 0 or more, so the first refresh() for a building fills the window.
  int64_t level_ = -1;
};

}  // namespace

void openBuildingInfo(buildingObj& building) {
  winMgr::openOnce<buildingInfoLayer>(
      [&building](buildingInfoLayer& window) { window.setBuilding(building); });
}
void openBuildingInfo(const Value& row) {
  winMgr::openOnce<buildingInfoLayer>([&row](buildingInfoLayer& window) { window.setBuildingInfo(row); });
}

void buildingInfoLayer::init() {
  closeOn({"fixLayout", "close"});
  onClick("Button_cancel", [this] { askToCancel(); });
  shows([this] { refresh(); });
  every(1, [this](double, bool) { refresh(); });
}

void buildingInfoLayer::setBuildingInfo(const Value& row, int64_t level) {
  level_ = level;
  setText("name", row["name"].toText());
  setText("bLevel", std::to_string(level));
  setText("infoText", row["desc"].toText());
  showBuilding(widget<Image>("bIcon"), row, widget("iconPlace").size());
  showLevels(row, level);
}

/// An upgrade has the row of the level to come.
static int64_t shownLevelOf(const buildingObj& building) {
  return building.getDef()["level"].toInt() - (building.getState() == BUILD_STATE_UPLEVEL);
}

void buildingInfoLayer::setBuilding(buildingObj& building) {
  building_ = building;
  refresh();
}

void buildingInfoLayer::refresh() {
  // Comparing levels spares the table from being built again every second. When an upgrade ends,
  // the shown level rises by one and the mark in the table moves on.
  if (building_ && shownLevelOf(*building_) != level_)
    setBuildingInfo(building_->getDef(), shownLevelOf(*building_));
  showState();
  showOutput();
}

// ---------------------------------------------------------------- levels

/// Numbers have their thousands apart; of "3-5-1" only the first two are for players.
static std::string written(std::string_view cell) {
  // A plain number is tried first; a cell that is neither a number nor has a dash in it stays as
  // it is.
  if (const auto number = Value(cell).number()) return me::formatNumber(*number);
  const auto parts = me::splitStr(cell, '-');
  return parts.size() < 2 ? std::string(cell) : fmt::format("{}-{}", parts[0], parts[1]);
}

void buildingInfoLayer::showLevels(const Value& row, int64_t level) {
  const std::string titles =
      cfgStore().row(CfgType::CFG_BUILDING_INFO_TITLE, 1, row["type"])["title"].toText();
  const auto columns = double(me::splitStr(titles, ',').size());
  const auto write = [this, columns](Node& line, std::string_view texts, Color colour) {
    const double width = line.size().width / std::max(columns, 1.0);
    double middle = width / 2;
    for (std::string_view text : me::splitStr(texts, ',')) {
      Text& cell = line.add(cloneOf<Text>("Text_4"));
      cell.setMaxWidth(width - 12);
      cell.setText(written(text));
      cell.setColor(colour);
      // std::exchange gives the present middle to this cell and moves it on by one column for the
      // next.
      cell.setPosition({std::exchange(middle, middle + width), line.size().height / 2});
    }
  };
  static constexpr Color gold{235, 212, 159}, pale{242, 234, 216};
  write(widget("titles"), titles, gold);

  std::vector<std::string> levels;
  // Levels are read from 1 up to the first that has no row, so the record at index 0 is level 1. A
  // gap in the numbers would end the table there.
  while (const Value& info = cfgStore().row(CfgType::BUILDING_INFO_CFG, row["countryId"], row["type"],
                                            int64_t(levels.size()) + 1))
    levels.push_back(info.toText());
  TableList<std::string> list(*this, "levels", "level", [write, level](Row& line, const std::string& texts) {
    const bool isCurrent = line.index + 1 == level;
    line.widget("Image_select").setVisible(isCurrent);
    line.widget("stripe").setVisible(!isCurrent && line.index % 2 == 1);
    write(line.node(), texts, isCurrent ? gold : pale);
  });
  // Starts the list a little above the marked line: level 10 gives index 6, the line of level 7.
  // Up to level 4 it starts at the top.
  list.setRecords(std::move(levels), int(std::max<int64_t>(level - 4, 0)));
}

// ---------------------------------------------------------------- a building of the city

void buildingInfoLayer::showState() {
  // Without a building the state is normal, so isBusy is false before timeLeft() would be called
  // on nothing.
  const int64_t state = building_ ? building_->getState() : BUILD_STATE_NORMAL;
  const bool isBusy = state != BUILD_STATE_NORMAL && building_->timeLeft() > 0;
  widget("Node_buildingState").setVisible(isBusy);
  if (!isBusy) {
    if (question_) question_->close();  // there is nothing left to call off
    return;
  }
  // Rounded up, so that the last part of a second still shows as 1 and not as 0.
  setText("Text_buildingTime", formatText("labelled"_text, buildState(state).name,
                                          me::formatTimeLeft(std::ceil(building_->timeLeft()))));
}

void buildingInfoLayer::askToCancel() {
  if (!building_) return;
  const std::string question(buildState(building_->getState()).cancel);
  question_ =
      me::showConfirm(formatText(question, building_->getDef()["name"].toText()),
                      own([this, plot = building_->getToftId()](bool ok) {
                        if (ok)
                          request(build::CITY_BUILDING_CANCEL(plot), own([this](const Value&) { close(); }));
                      }));
}

void buildingInfoLayer::showOutput() {
  constexpr std::pair<std::string_view, TextId> outputs[] = {{BUILDING_TYPE_FOOD, "foodToCollect"_text},
                                                             {BUILDING_TYPE_LUMBER, "woodToCollect"_text},
                                                             {BUILDING_TYPE_STONE, "stoneToCollect"_text}};
  const std::string type = building_ ? building_->type() : "";
  const auto* output = std::ranges::find(outputs, type, [](auto& one) { return one.first; });
  // The search comes first for a reason: without a building the type is empty and matches no
  // output, so record() is called only on a building that exists. A resource building with no
  // record, such as one still going up for the first time, shows no output either.
  const auto standing = output == std::end(outputs) ? nullptr : building_->record();
  widget("Image_food_info").setVisible(standing != nullptr);
  if (!standing) return;
  setText("output",
          output->second + std::string(wordSpace()) + me::formatThousands(standing->data.toNumber()));
  setText("workers", formatText("workersOfMost"_text, standing->worker, building_->getDef()["inmaxfarmer"]));
}
