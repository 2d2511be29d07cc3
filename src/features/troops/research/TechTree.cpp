/*
 * Draws technologies as cells on a scrolling panel, with lines from each to those it needs. As
 * long as there are no cells, show has makeCells build them and the shape for the lines; after
 * that it refills the same cells and only redraws the lines. The derived window supplies the faces
 * and receives taps through chosen. cellOf and lookAt find nothing before the first show.
 */
#include "troops/research/TechTree.h"

#include <fmt/format.h>

#include "common/blocks/countdown.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/RadialTimer.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Shape.h"
#include "model/constants.h"
#include "model/records/techs.h"
#include "model/techMgr.h"
#include "rules/icons.h"

// Follows "nextid" until a row is missing or its level does not rise, so a chain that leads back
// to itself ends too. Levels 1, 2, 3 and then no row give 3.
int64_t highestLevel(CfgType kind, Value row) {
  int64_t level = row["level"].toInt();
  while ((row = cfgStore().row(kind, row["nextid"])) && row["level"].toInt() > level)
    level = row["level"].toInt();
  return level;
}

class TechTree::Cell final : public View {
 public:
  using View::View;

  void show(const TechFace& face);

 private:
  // Starts the animation only if it was hidden, so that a refresh does not throw a running one
  // back to its start.
  static void play(AnimNode& anim, bool on) {
    if (on && !anim.visible()) anim.play(0, true);
    if (!on) anim.stop();
    anim.setVisible(on);
  }

  Text& time_ = widget<Text>("Text_Time");
};

void TechTree::Cell::show(const TechFace& face) {
  // A technology being studied counts as known here, which keeps its icon in colour.
  const bool isKnown = face.state == TechFace::known || face.state == TechFace::studied;
  setText("Text_Name", face.row["name"].toText());
  widget("Text_Name").setColor(face.state == TechFace::locked ? COLOR_BEIGE : COLOR_GOLD);
  setText("Text_Level", fmt::format("{}/{}", face.level, face.highest));
  auto& icon = widget<Image>("Image_icon");
  icon.setPicture(techIcon(face.row["icon"]));
  icon.setGrey(!isKnown);
  widget<Image>("Button_Center")
      .setPicture(face.state == TechFace::locked ? techData::TECH_UNENABLE : techData::TECH_ENABLE);
  // The first gift ends this animation; from then on the ring shows the progress.
  play(widget<AnimNode>("open"), face.state == TechFace::open && face.given <= 0);
  play(widget<AnimNode>("studied"), face.state == TechFace::studied);

  auto& ring = widget<RadialTimer>("Node_Progress");
  ring.setVisible(face.given > 0);
  ring.setFraction(face.given);
  widget("Image_recomendTag").setVisible(face.recommended);

  widget("Image_TimeBoard").setVisible(face.state == TechFace::studied);
  // Cells are reused, so one whose study is over must have its old countdown stopped.
  face.state == TechFace::studied ? countDown(time_, face.ready) : stopCountdown(time_);
}

void TechTree::show(const std::map<int64_t, TechFace>& faces) {
  if (cells_.empty()) makeCells(faces);
  for (const auto& [techid, cell] : cells_)
    if (const auto face = faces.find(techid); face != faces.end()) cell->show(face->second);

  // What is reached leads on in gold.
  links_->clear();
  // A line is gold once the needed level is reached: a need of level 3 is gold at 3 or 4 and grey
  // at 2. Needs that are not in this tree get no line.
  for (const auto& [techid, face] : faces)
    for (const auto& [needed, level] : techMgr::parseTechNeeds(face.row["needtekId"]))
      if (const auto before = faces.find(needed); before != faces.end())
        links_->addLine({cells_[needed]->node().position(), cells_[techid]->node().position()}, 5,
                        before->second.level >= level ? Color{214, 165, 69} : Color{88, 88, 92});
}

void TechTree::makeCells(const std::map<int64_t, TechFace>& faces) {
  auto& view = widget<ScrollView>("ScrollView_conent");
  links_ = &view.make<Shape>();
  double width = view.size().width;
  for (const auto& [techid, face] : faces) {
    constexpr double columnWidth = 160, margin = 14;
    Node& node = view.add(cloneOf("tech"));
    node.setName(fmt::format("tech_{}", techid));
    const Size size = node.size();
    // "posi" counts from 1: position 3 is column 2 and starts at 14 + 160 * 2 = 334.
    const double column = face.row["posi"].toNumber() - 1, sort = face.row["sort"].toNumber();
    const double line = sort == 2 || sort == 3 ? sort - 1 : 0;  // from the bottom
    node.setPosition({margin + columnWidth * column + size.width / 2,
                      size.height / 2 + line / 2 * (view.size().height - size.height)});
    // Grows to the rightmost column but never below the visible width.
    width = std::max(width, columnWidth * (column + 1) + margin);
    cells_[techid] = &viewOn<Cell>(node);
    cells_[techid]->onClick("Button_Center", [this, techid = techid] { chosen(techid); });
  }
  view.setInnerSize({width, 0});
}

Node* TechTree::cellOf(int64_t techid) const {
  const auto cell = cells_.find(techid);
  return cell == cells_.end() ? nullptr : &cell->second->node();
}

void TechTree::lookAt(int64_t techid, double seconds) {
  const Node* cell = cellOf(techid);
  if (!cell) return;
  auto& view = widget<ScrollView>("ScrollView_conent");
  // The offset is negative for cells right of the middle: in a view 600 wide, a cell at 900 gives
  // 300 - 900 = -600.
  view.scrollTo({view.size().width / 2 - cell->position().x, 0}, seconds);
}
