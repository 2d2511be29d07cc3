/*
 * Shows a long list or grid while holding nodes only for the rows in view and those a finger still
 * holds. `fitInner` asks for the size of each row and works out `places_`, counted along the way
 * it scrolls and across it; `refresh` then compares these with the view, drops rows and makes the
 * missing ones. `refreshing_` keeps `refresh` from running within itself, and `again_` notes that
 * it was asked for meanwhile.
 */
#include "engine/ui/TableView.h"

#include "engine/core/Engine.h"
#include "engine/ui/Attributes.h"

static constexpr int waitingTag = -7101;  // of the action that waits for a finger to let go of a row

void TableView::cloned() {
  ScrollView::cloned();
  removeChildren();  // the rows belong to whoever fills the original
}

void TableView::setRows(Rows rows, std::optional<int> first) {
  rows_ = std::move(rows);
  reload(first);
}

void TableView::reload(std::optional<int> first) {
  for (auto& [row, shown] : shown_) shown.old = true;
  // Neither the new layout nor the move may fill rows yet: they would be made for a place that is
  // about to change.
  bool busy = std::exchange(refreshing_, true);  // until the place is known
  fitInner();
  if (first && *first >= 0 && *first < count()) {
    double along = places_[size_t(*first)].along;
    moveTo(sideways() ? Vec2{along, 0} : Vec2{0, along}, 0);
  }
  refreshing_ = busy;
  // What was asked for meanwhile is covered by the refresh below. If this runs within another
  // refresh, the note must stay for that one.
  if (!busy) again_ = false;
  refresh(!first);
}

void TableView::renew(int row) {
  if (auto it = shown_.find(row); it != shown_.end()) it->second.old = true;
  refresh();
}

Node* TableView::row(int row) const {
  auto it = shown_.find(row);
  return it == shown_.end() ? nullptr : it->second.node.get();
}

void TableView::scrollToRow(int row, double seconds) {
  if (row < 0 || row >= count()) return;
  const Place& place = places_[size_t(row)];
  double from = sideways() ? at().x : at().y, room = sideways() ? size().width : size().height;
  bool fits = place.length <= room && place.along >= from;
  // The least move that shows the row's end: from 100 with room for 200, a row from 350 to 400
  // gives 200. A row before the view or longer than it is shown from its start.
  double to = fits ? std::max(from, place.along + place.length - room) : place.along;
  moveTo(sideways() ? Vec2{to, 0} : Vec2{0, to}, seconds);
}

void TableView::fitInner() {
  double room = sideways() ? size().height : size().width, along = 0;
  // The index in `places_` is the row's number, and the places stay in order along the way, which
  // the search in `refresh` needs.
  places_.clear();
  auto sizeOf = [&](int row) {
    Size size = rows_.size(row);
    return sideways() ? size : Size{size.height, size.width};  // along, across
  };
  for (int row = 0; row < rows_.count;) {
    size_t line = places_.size();
    double across = 0, length = 1;  // never 0, or all rows would be in view
    for (; row < rows_.count; row++) {
      // In a grid with room for 320, a row 100 across makes 3 shares of about 106.7. Without a
      // grid, a row takes all the room.
      Size own = sizeOf(row);
      // Equal shares of the room, each as wide as its row or wider.
      double share =
          room / (rows_.grid && own.height > 0 ? std::max(1.0, std::floor(room / own.height + 0.01)) : 1);
      if (across > 0 && across + share > room + 0.5) break;
      places_.push_back({along, 0, across, share});
      across += share;
      length = std::max(length, own.width);
    }
    // Known only now: a line is as long as its longest row.
    for (; line < places_.size(); line++) places_[line].length = length;
    along += length + gap_;
  }
  if (places_.empty()) return inner().setSize(size());  // room for what is said instead
  along = std::max(0.0, along - gap_);
  inner().setSize(sideways() ? Size{along, size().height} : Size{size().width, along});
}

void TableView::putRow(Node& node, const Place& place) {
  double top = inner().size().height;
  Rect cell = sideways() ? Rect{place.along, top - place.across - place.width, place.length, place.width}
                         : Rect{place.across, top - place.along - place.length, place.width, place.length};
  // Moves by the difference of the centres, so the node's anchor doesn't matter and a row smaller
  // than its cell stands in its middle.
  node.setPosition(node.position() + cell.centre() - node.box().centre());
}

/// What scrolls in a row.
static void addScrolling(Node& node, std::vector<ScrollView*>& found) {
  // Doesn't look inside a view it has found. The order is that of the children, by which old and
  // new views are matched later.
  for (auto& child : node.children())
    if (auto* view = dynamic_cast<ScrollView*>(child.get()))
      found.push_back(view);
    else
      addScrolling(*child, found);
}
static std::vector<ScrollView*> scrollingIn(Node& row) {
  std::vector<ScrollView*> found;
  addScrolling(row, found);
  return found;
}

void TableView::refresh(bool keepsPlaces) {
  if (std::exchange(refreshing_, true)) {
    again_ = true;  // a row that is being filled changes the table
    return;
  }
  double from = sideways() ? at().x : at().y, to = from + (sideways() ? size().width : size().height);
  auto seen = [&](int row) {
    return row < count() && places_[size_t(row)].along < to &&
           places_[size_t(row)].along + places_[size_t(row)].length > from;
  };

  bool waits = false;
  std::vector<Weak<Node>> gone;
  std::map<int, std::vector<Vec2>> before;  // where the player has scrolled in rows that are made anew
  for (auto it = shown_.begin(); it != shown_.end();) {
    auto& [row, shown] = *it;
    Node* node = shown.node.get();
    // A row under a finger stays, even if old or out of view, so that the touch isn't cut off; it
    // is looked at again in the next step.
    bool stays = node && !shown.old && seen(row), held = node && !stays && engine().touches.holds(*node);
    if (row < count()) shown.place = places_[size_t(row)];
    // Rows that stay are placed again too, as the height they are measured from may have changed.
    if (node) putRow(*node, shown.place);
    waits |= held;
    if (!stays && !held) {
      if (node && shown.old && keepsPlaces)
        for (const ScrollView* view : scrollingIn(*node)) before[row].push_back(view->offset());
      gone.push_back(node);
      it = shown_.erase(it);
    } else {
      ++it;
    }
  }
  // Only after the loop, and through weak pointers, as removing one node may take others along or
  // change the table.
  for (auto& node : gone)
    if (node) node->remove();

  auto first = std::partition_point(places_.begin(), places_.end(),
                                    [&](auto& p) { return p.along + p.length <= from; });
  for (int row = int(first - places_.begin()); row < count() && places_[size_t(row)].along < to; row++) {
    if (shown_.contains(row)) continue;
    auto node = rows_.make(row);
    // Making the row may have changed the table, so the count is checked again and the place read
    // only afterwards.
    if (!node || row >= count()) continue;
    Place place = places_[size_t(row)];
    putRow(*node, place);
    Node& made = add(std::move(node));
    shown_[row] = {made, place};
    const auto views = scrollingIn(made);
    for (size_t i = 0; i < std::min(views.size(), before[row].size()); i++)
      views[i]->scrollTo(before[row][i]);
  }
  refreshing_ = false;

  // Done in the next step and not in a loop here, so that a row that changes the table whenever it
  // is made can't hang the program.
  if (std::exchange(again_, false)) {
    for (auto& [row, shown] : shown_) shown.old = true;
    waits = true;
  }
  if (waits) run(Action::call([this] { refresh(); }), waitingTag);  // in the next step
}

// ---------------------------------------------------------------- layouts

void TableView::setGap(double points) {
  gap_ = points;
  fitInner();
}

void TableView::draw(Canvas& canvas) {
  constexpr double narrow = 420, low = 210, most = 230, margin = 30;
  // What the rows leave free: at the right, or at the bottom.
  const Rect room = sideways() ? Rect{length(), 0, size().width - length(), size().height}
                               : Rect{0, 0, size().width, size().height - length()};
  if (!crest_ || room.width < narrow || room.height < low) return;
  // A room 300 high leaves 240 between the margins, cut to 230; the width follows the picture's
  // proportions.
  const double height = std::min(room.height - 2 * margin, most),
               width = height * crest_->size.width / crest_->size.height;
  canvas.picture(*crest_, {room.x + (room.width - width) / 2, (room.height - height) / 2, width, height});
}

void TableView::load(const Attributes& attributes) {
  crest_ = engine().pictures.get(attributes.text("crest"));
  // Set before `ScrollView::load`, which lays out the rows with it.
  gap_ = attributes.number("gap");
  ScrollView::load(attributes);
}
