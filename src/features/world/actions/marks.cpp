// Marks on the map: the list of them, and what makes one or takes it away.
#include <fmt/format.h>

#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/ArmyChoice.h"
#include "rules/alliance.h"
#include "world/actions/actions.h"
#include "world/actions/tileActions.h"
#include "world/scene/MapMarks.h"
#include "world/world.h"

namespace {

// These numbers also go to the server as the last argument of WORLD_MARK_DELETE, so they can't be
// changed here alone.
constexpr int ofPlayer = 0, ofAlliance = 1;
/// What an alliance's mark says, by its type.
constexpr TextId markTypes[] = {"attack"_text, "defence"_text, "gatherHere"_text, "danger"_text};

std::string coordinates(Tile tile) { return fmt::format("({},{})", tile.x, tile.y); }
// Marks may come without a name; they are shown under a common one.
std::string nameOf(const std::string& name) { return name.empty() ? "landmark"_text : name; }

// ---------------------------------------------------------------- a mark of the alliance

/// Shows a mark, or makes one.
class AllianceMarkDetailView final : public View {
 public:
  using View::View;
  void edit(Tile tile);
  void view(Tile tile);

 private:
  void init() override;
  void setType(int64_t type);
  void setEditable(bool on);

  TextField &name_ = widget<TextField>("img_title_bg"), &content_ = widget<TextField>("img_desc_bg");
  Node& types_ = widget("panel_type");
  // Must be set before setEditable() is called, which prints it.
  Tile tile_;
  int64_t type_ = 0;
};

void AllianceMarkDetailView::init() {
  closeOn({"fixLayout", "close"});
  types_.setVisible(false);
  onClick("img_type_bg", [this] { types_.setVisible(!types_.visible()); });
  // A touch beside the open list of types closes it without a choice.
  types_.onTouchOutside(own([this] { types_.setVisible(false); }));
  for (int64_t type = 0; type < std::ssize(markTypes); type++) {
    Node& item = onClick(fmt::format("item_{}", type), [this, type] {
      types_.setVisible(false);
      setType(type);
    });
    // Types count from 0 but pictures from 1: type 2 has alliance_mark_3.png.
    widgetBelow<Image>(item, "icon").setPicture(fmt::format("alliance_mark_{}.png", type + 1));
    widgetBelow<Text>(item, "name").setText(markTypes[type]);
  }
  onClick("doBtn", [this] {
    // Sends what the fields hold at this moment and closes without waiting for an answer.
    sendCommand(build::FAMILY_MARK_ADD(tile_.x, tile_.y, type_, name_.text(), content_.text()));
    close();
  });
  onClick("jumpBtn", [this] {
    // Copied first, because tile_ belongs to the window that is about to close.
    const Tile tile = tile_;
    close();
    jumpToWorldPos(tile);
  });
}

void AllianceMarkDetailView::setType(int64_t type) {
  // The type may come from the server, and it is an index into markTypes: 9 becomes 3 and -1
  // becomes 0.
  type_ = std::clamp<int64_t>(type, 0, std::ssize(markTypes) - 1);
  setText("text_type", markTypes[type_]);
  widget<Image>("img_type").setPicture(fmt::format("alliance_mark_{}.png", type_ + 1));
}

// Switches between making and looking. Exactly one of the two buttons is shown, doBtn to make the
// mark or jumpBtn to go there. The type falls back to 0, so view() has to set the real one
// afterwards.
void AllianceMarkDetailView::setEditable(bool on) {
  for (Node* field : {static_cast<Node*>(&name_), static_cast<Node*>(&content_), &widget("img_type_bg")})
    field->setEnabled(on);
  widget("type_more").setVisible(on);
  widget("doBtn").setVisible(on);
  widget("jumpBtn").setVisible(!on);
  setText("text_pos", coordinates(tile_));
  setType(0);
}

void AllianceMarkDetailView::edit(Tile tile) {
  tile_ = tile;
  setEditable(true);
  // A new mark carries the player's own name; view() takes the name from the answer instead.
  setText("text_marker", user().name);
}

void AllianceMarkDetailView::view(Tile tile) {
  // The window opens before the mark is known: the place shows at once, the other fields when the
  // answer arrives.
  tile_ = tile;
  setEditable(false);
  const auto show = [this](const Value& c) {
    name_.setText(nameOf(c["name"].toText()));
    content_.setText(c["content"].toText());
    setText("text_marker", c["markerName"].toText());
    setType(c["type"].toInt());
  };
  // Refuses an answer about another tile, which would otherwise fill this window with the wrong
  // mark. A coordinate missing from the answer is taken from the tile asked for, so it does not
  // count against it.
  const auto isIt = ownerless([tile](const Value& c) {
    return Tile{c["x"].toInt(tile.x), c["y"].toInt(tile.y)} == tile;
  });
  shows(build::FAMILY_MARK_VIEW(tile.x, tile.y, 1), show, {.fits = isIt});  // the list of forts asks as well
}

// ---------------------------------------------------------------- whose mark

/// Asks whether it is about the player's mark or that of his alliance.
class markChoice final : public View {
 public:
  using View::View;
  void ask(TextId title, Callback<void(int whose)> then) {
    closeOn({"fixLayout", "close"});
    setText("title", title);
    for (const auto& [button, whose] : {std::pair{"img_mark1", ofPlayer}, {"img_mark2", ofAlliance}})
      onClick(button, [this, then, whose] {
        // The callback is copied out of the handler, because closing the window can destroy the
        // handler with what it holds while it is still running.
        const auto chosen = then;
        close();
        chosen(whose);
      });
  }
};

// `then` gets ofPlayer or ofAlliance after the window has been closed; if the player closes it
// without choosing, `then` is not called.
void chooseMark(TextId title, Owned<void(int whose)> then) {
  winMgr::openOnce<markChoice>([&](markChoice& choice) { choice.ask(title, then); });
}

// ---------------------------------------------------------------- the list

class mapSignLayer final : public View {
 public:
  using View::View;

 private:
  // A row of the personal list, either a stronghold or a mark. Marks leave the last two fields at
  // their defaults, which hides the army and shows the button to delete.
  struct Place {
    Tile tile;
    std::string name;
    int64_t soldiers = 0;
    bool isHold = false;
  };
  using AllianceMark = MapMarks::Mark;

  void init() override;
  void refresh();
  void leave();

  TabBar tabs_{*this,
               {"Button_tab_person", "Button_tab_alliance"},
               {},
               {.pages = {"page_person", "Panel_List_Alliance"}}};
  TableList<Place> places_{
      *this,
      "Panel_List",
      "mapSignItem",
      [](Row& row, const Place& place) {
        row.setText("Text_sName", place.name);
        row.setText("Text_sCrood", coordinates(place.tile));
        row.widget<Image>("s_icon").setPicture(place.isHold ? "judian_tubiao_judian_judian.png"
                                                            : "waicheng_tubiao_biaoji_xiao.png");
        row.widget("armyIcon").setVisible(place.soldiers > 0);
        row.setText("army_num", me::formatThousands(place.soldiers));
        // Strongholds can't be deleted from here, only marks.
        row.widget("Button_close").setVisible(!place.isHold);
        // The handler keeps a copy of the tile, since refresh() replaces the records.
        row.onClick("Button_close",
                    [tile = place.tile] { sendCommand(build::WORLD_MARK_DELETE(tile.x, tile.y, ofPlayer)); });
      },
      {.tap = [](Row&, const Place& place) { worldMap()->jumpTo(place.tile); },
       .empty = "nothingIsMarkedYet"_text}};
  TableList<AllianceMark> alliance_{
      *this,
      "Panel_List_Alliance",
      "mapSignItem",
      [](Row& row, const AllianceMark& mark) {
        row.setText("Text_sName", nameOf(mark.name));
        row.setText("Text_sCrood", coordinates(mark.tile));
        // Limited to the four types there are pictures for, then counted from 1: type 2 loads
        // alliance_mark_tab_3.png, and so does no other.
        row.widget<Image>("s_icon").setPicture(
            fmt::format("alliance_mark_tab_{}.png", std::clamp<int64_t>(mark.type, 0, 3) + 1));
        row.widget("armyIcon").setVisible(false);
        // Members who don't lead the alliance see its marks but get no button to delete them.
        row.widget("Button_close").setVisible(leadsAlliance());
        row.onClick("Button_close", [tile = mark.tile] {
          sendCommand(build::WORLD_MARK_DELETE(tile.x, tile.y, ofAlliance));
        });
      },
      {.tap =
           [this](Row&, const AllianceMark& mark) {
             // The details are opened first; the list then slides away beneath the new window.
             openAllianceMark(mark.tile);
             leave();
           },
       .empty = "nothingIsMarkedYet"_text}};
};

void mapSignLayer::init() {
  const Tile home = user().majorCityCrood;
  setText("Text_mCrood", coordinates(home));
  setText("Text_mName", user().name);
  onClick("majorCity", [home] { worldMap()->jumpTo(home); });
  tabs_.select(0);
  shows([this] { refresh(); });
  // A touch beside the panel lets it slide out instead of vanishing at once.
  widget("panel").onTouchOutside(own([this] { leave(); }));
}

/// Strongholds first, then the newest marks.
void mapSignLayer::refresh() {
  // The rows of the lists have an "army_num" too, so this one is looked up below majorCity.
  widgetBelow<Text>(widget("majorCity"), "army_num").setText(me::formatThousands(countArmySoldiers()));
  std::vector<Place> places;
  // Strongholds come from worldMapData(), marks from the map's own MapMarks; the two are joined in
  // one list, and the flag tells them apart.
  for (const auto& [id, hold] : worldMapData().bastionData)
    places.push_back({hold->point, hold->name, hold->getBastionSoldierNum(), true});
  const auto& marks = worldMap()->part<MapMarks>();
  for (const auto& mark : MapMarks::newestFirst(marks.ownMarks()))
    places.push_back({mark.tile, nameOf(mark.name)});
  places_.setRecords(std::move(places));
  alliance_.setRecords(MapMarks::newestFirst(marks.ofAlliance()));
}

void mapSignLayer::leave() {
  Node& panel = widget("panel");
  // Without this, a second touch during the slide would start leave() again.
  node().setEnabled(false);
  panel.run(Action::sequence(
      {Action::moveBy(0.2, {panel.size().width + 20, 0}), Action::call(own([this] { close(); }))}));
}

}  // namespace

void openMarkList() {
  // The list reads its marks from the map and jumps on it, so it can't open without one.
  if (!worldMap()) return;
  auto list = makeView<mapSignLayer>();
  Node& panel = list->widget("panel");
  // A list that is still open, perhaps just sliding out, makes way for the new one.
  winMgr::removeWindowByName(className<mapSignLayer>());
  winMgr::addWindow(std::move(list));
  const Vec2 place = panel.position();
  // Starts outside and slides in, the reverse of leave(): a panel 400 wide begins 420 to the right
  // of its place.
  panel.setPosition(place + Vec2{panel.size().width + 20, 0});
  panel.run(Action::moveTo(0.2, place));
}

// Only to look at the mark; making one goes through openMarkChoice().
void openAllianceMark(Tile tile) {
  winMgr::openOnce<AllianceMarkDetailView>([&](AllianceMarkDetailView& detail) { detail.view(tile); });
}

void openMarkChoice(Tile tile) {
  chooseMark(
      "mark"_text, ownerless([tile](int whose) {
        // The player's own mark needs no further input and is sent at once. The command takes a
        // list of tiles, here with a single entry. For the alliance, a window asks for type, name
        // and content first.
        if (whose == ofPlayer)
          return sendCommand(
              build::WORLD_MARK_ADD(Value::list({Value::table({{"x", tile.x}, {"y", tile.y}})})));
        winMgr::openOnce<AllianceMarkDetailView>([&](AllianceMarkDetailView& detail) { detail.edit(tile); });
      }));
}

// The choice goes to the server as it is, since its numbers are those of the command.
void openUnmarkChoice(Tile tile) {
  chooseMark("unmark"_text,
             ownerless([tile](int whose) { sendCommand(build::WORLD_MARK_DELETE(tile.x, tile.y, whose)); }));
}
