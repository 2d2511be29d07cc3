/*
 * Shows the books of one menu, what the chosen one costs, and makes or raises it. A ring on the
 * left picks the menu, a grid the book, and refresh rebuilds both from the item state, ending in
 * showBook for the details. Making is paced by a bar: presses add to queued_, each full bar sends
 * one order and moves it to ordered_, and the two together are held back from the materials shown.
 * Whatever changes the book or menu or closes the window must first send what is still in line,
 * because the orders carry the current book_.
 */
#include <algorithm>

#include "arch/MenuRing.h"
#include "arch/arch.h"
#include "arch/bookCell.h"
#include "arch/windows.h"
#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/Ways.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/TableList.h"
#include "common/blocks/fillScroll.h"
#include "common/effects/effectAni.h"
#include "common/effects/flyAway.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TableView.h"
#include "lord/lord.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "rules/relicBooks.h"

namespace {

constexpr int64_t firstMenu = 1;
constexpr std::string_view lastBook = "archBook";  // in the client's store: what the player looked at

/// What the lord wears in its place is worse, or nothing.
bool isBetterThanWorn(int64_t book) {
  const Value& def = cfgStore().row(CfgType::ETC, book);
  const int64_t useType = def["useType"].toInt();
  if (useType == USE_RELIC_MATERIAL || useType == USE_COMPANION) return false;
  return qualityOf(wornBook(useType)) < def["quality"].toInt();
}

/// Books that can be made of what was dug up. Several of one kind wait in line; the server hears of each as
/// it is finished.
class archLayer final : public View {
 public:
  using View::View;
  void setMenu(int64_t menu);

 private:
  struct Material {
    int64_t item, owned, needed;
  };

  void init() override;
  // Books still in line when the window goes away are ordered at once, so no press is lost.
  void onExit() override { sendQueued(); }

  void buildRing();
  void chooseMenu(int64_t menu);
  void turnTo(int64_t menu);
  void refresh();

  // ---- the chosen book
  const Recipe* recipe() const;
  const Value& row() const { return cfgStore().row(CfgType::BOOK, book_); }
  // A unique book is owned once at most and is raised afterwards; the others can be made again and
  // again.
  bool isUnique() const { return row()["num"].toInt() == 1; }
  void chooseBook(int64_t book);
  void showBook();
  void showText();
  void showMaterials();
  void tellWhereFrom(int64_t item);

  // ---- making it
  TextId whyNotNow() const;
  void make();
  void runBar();
  void finishOne();
  void sendQueued();
  void celebrate();

  int64_t menu_ = firstMenu, book_ = 0;
  // Pressed for but not yet sent. The bar runs as long as this is above 0.
  int64_t queued_ = 0;
  int64_t ordered_ = 0;  // of the same, whose price the server has not taken yet
  bool showsNextLevel_ = false;
  // How many menus the ring was built with; refresh compares it to see whether a new ring is
  // needed.
  size_t menus_ = 0;
  ItemCell& shown_ = viewOn<ItemCell>(
      widget("detail"),
      ItemCell::Widgets{.icon = "pitch_icon", .frame = "pitch_quilty", .count = "", .name = "pitch__name"});
  GridList<Recipe> books_{*this,
                          "midlist_node",
                          "book",
                          [](Row& row, const Recipe& recipe) {
                            viewOn<bookCell>(row.node()).showRecipe(recipe);
                            row.widget("Image_xz").setVisible(row.selected);
                          },
                          {.tap = [this](Row&, const Recipe& recipe) { chooseBook(recipe.book); },
                           .empty = "nothingHereYet"_text,
                           .key = [](const Recipe& recipe) { return Value(recipe.book); }}};
  GridList<Material> materials_{
      *this,
      "pitch_group_node",
      "pitch_group_bg",
      [](Row& row, const Material& material) {
        viewOn<ItemCell>(
            row.node(),
            ItemCell::Widgets{.icon = "pitch_group_icon", .frame = "pitch_group_quality", .count = ""})
            .setItem(material.item, 1);
        row.setText("pitch_group_num",
                    me::formatShortNumber(material.owned) + "/" + me::formatShortNumber(material.needed));
        row.widget("pitch_group_num")
            .setColor(Color::hex(material.owned < material.needed ? "ff6464" : "a6e851"));
      },
      {.tap = [this](Row&, const Material& material) { tellWhereFrom(material.item); }}};
};

void archLayer::init() {
  closeOn({"close"});
  onClick("Button_manual", openManual);
  RedPoint(*this, "Button_manual", [] { return !itemState().archRedPoints.items().empty(); });
  onClick("Button_dress", openOutfit);
  onClick("Button_carryabout", [this] {
    // This is read before the window closes, since book_ belongs to the window.
    const bool isHero = cfgStore().row(CfgType::ETC, book_)["useType"].toInt() == USE_HERO_CARD;
    close();
    openLordPage(isHero ? 2 : 1);
  });
  onClick("Button_LevelUp", [this] {
    showsNextLevel_ = !showsNextLevel_;
    showText();
  });
  onClick("Button_Altas", [this] { make(); });
}

// Takes up the book that was looked at last. It may belong to another menu or be 0; refresh then
// falls back to the first book of the list.
void archLayer::setMenu(int64_t menu) {
  menu_ = menu;
  book_ = Value(client().store.text(std::string(lastBook))).toInt();
  shows(build::BOOK_INIT(menu));
  shows([this] { refresh(); });
}

// ---------------------------------------------------------------- menus and books

void archLayer::buildRing() {
  menus_ = itemState().bookHand.size();
  Node& panel = widget("left_list_panel");
  panel.removeChildren();
  // The ring reports places, not ids, so its callback keeps this list to turn a place back into a
  // menu.
  const std::vector<int64_t> menus(itemState().bookHand.begin(), itemState().bookHand.end());
  std::vector<std::unique_ptr<Node>> cards;
  for (const int64_t menu : menus) {
    const Value& row = cfgStore().row(CfgType::BOOKMENU, menu);
    auto card = cloneOf("menu");
    card->tag = int64_t(cards.size());
    View& view = viewOn<View>(*card);
    view.setText("Text_Name", row["name"].toText());
    view.widget<Image>("Image_Icon").setPicture("arch_" + row["icon"].toText() + ".png");
    cards.push_back(std::move(card));
  }
  const auto front = size_t(std::ranges::find(menus, menu_) - menus.begin());
  // A menu that is not in the list is found at the end, and the ring then starts with its first
  // card.
  auto& ring = panel.make<MenuRing>(std::move(cards), front < menus.size() ? front : 0,
                                    own([this, menus](size_t at) { chooseMenu(menus.at(at)); }));
  ring.setPins({.edges = Pins::left | Pins::right | Pins::top | Pins::bottom});
}

void archLayer::chooseMenu(int64_t menu) {
  // The line goes out while book_ is still the book that was pressed for.
  sendQueued();
  // The choice counts at once, before the server answers. The former menu is kept so that a failed
  // request can turn the ring back to it.
  const int64_t last = std::exchange(menu_, menu);
  request(build::BOOK_INIT(menu), own([this, menu](const Value&) {
            chooseBookMenu(menu);
            shows(build::BOOK_INIT(menu), {}, {.isKnown = true});
            turnTo(menu);
          }),
          {.failed = own([this, last] { turnTo(last); })});
}

/// The server has not done what the player saw at once: refused it, or done it after all.
void archLayer::turnTo(int64_t menu) {
  // Nothing is to be done if the window is at this menu already, which is the usual case when the
  // request succeeds. Otherwise the ring is built anew, so that its front card matches.
  if (std::exchange(menu_, menu) == menu) return;
  buildRing();
  refresh();
}

void archLayer::refresh() {
  // The item state is taken to contain the price of the sent orders by now, so they must not be
  // deducted a second time.
  ordered_ = 0;
  // Rebuilding only when the number of menus has changed leaves a turning ring alone during
  // ordinary refreshes. The count starts at 0, so the first menus to arrive build the ring.
  if (menus_ != itemState().bookHand.size()) buildRing();
  const auto makeable = bookRecipeNums(menu_);
  std::vector<Recipe> recipes;
  for (const auto& [id, entry] : itemState().bookAtlas) {
    const Value& row = cfgStore().row(CfgType::BOOK, id);
    if (row["open"].toInt() != 1 || row["bookId"].toInt() != menu_) continue;
    // A book without an entry here can't be made from what is owned, and it is listed with 0
    // times.
    const auto times = makeable.find(id);
    recipes.push_back({id, entry->open == 1, times == makeable.end() ? 0 : times->second});
  }
  std::ranges::stable_sort(recipes, {}, [](const Recipe& recipe) {
    return cfgStore().row(CfgType::BOOK, recipe.book)["order"].toInt();
  });
  const bool isThere = std::ranges::count(recipes, book_, &Recipe::book);
  if (!isThere) {
    book_ = recipes.empty() ? 0 : recipes.front().book;
    showsNextLevel_ = false;
  }
  // This is compared before the new records replace the old ones. The table scrolls to the
  // selection only if the books or their order have changed, so a refresh doesn't pull the player
  // away from where he scrolled.
  const bool isSame = std::ranges::equal(recipes, books_.records(), {}, &Recipe::book, &Recipe::book);
  books_.setRecords(std::move(recipes));
  books_.select(book_);
  if (!isSame && books_.selected() >= 0) books_.table().scrollToRow(books_.selected());
  showBook();
}

// Gives the selected record, or null without one. The pointer leads into the records of books_, so
// it must not be kept across setRecords.
const Recipe* archLayer::recipe() const {
  const int at = books_.selected();
  return at < 0 ? nullptr : &books_.records()[size_t(at)];
}

void archLayer::chooseBook(int64_t book) {
  // This comes before book_ changes, because sendQueued orders whatever book_ names.
  sendQueued();
  book_ = book;
  showsNextLevel_ = false;
  client().store.set(std::string(lastBook), std::to_string(book));
  books_.select(book);
  showBook();
}

// ---------------------------------------------------------------- the chosen book

void archLayer::showBook() {
  widget("detail").setVisible(book_ != 0);
  if (!book_) return;
  shown_.setItem(book_, 1);
  const int64_t owned = countBooks(book_);
  widget("pitch_have").setVisible(owned > 0);
  setText("pitch_have",
          isUnique() ? "youHaveThisOne"_text : "ownedLabel"_text + " " + me::formatThousands(owned));
  showText();
  showMaterials();
}

void archLayer::showText() {
  const Book owned = ownedBook(book_);
  const int64_t level = owned ? owned->level : 0;
  // Only a unique book that is owned has a next level to show. At its highest level there is no
  // text for the next one, which hides the level switch.
  const auto next = isUnique() && owned ? bookText(book_, level + 1) : std::nullopt;
  widget("level").setVisible(next.has_value());
  widget<Button>("Button_LevelUp")
      .setPictures(showsNextLevel_ ? "kaogu_jinshengqian_new.png" : "kaogu_jinshenghou.png");
  setText("Button_LevelUp_txt", formatText(showsNextLevel_ ? "thisLevel"_text : "nextLevel"_text));
  // If the switch is on but there is no next level, the present text is shown in the usual colour.
  fillScrollText(widget<ScrollView>("pitch_details_sr"),
                 showsNextLevel_ && next ? *next : bookText(book_, level).value_or(""), 21,
                 showsNextLevel_ && next ? Color{116, 255, 102} : Color{242, 234, 216});
}

/// What is in line is spent already.
void archLayer::showMaterials() {
  const Book owned = ownedBook(book_);
  const bool raises = owned && isUnique();
  // A unique book that is owned costs what its next level takes; otherwise the price is that of
  // the recipe.
  const Value price = raises ? raisingPrice(row(), owned->level + 1) : parsePairs(row()["recipe"].text());
  std::vector<Material> materials;
  for (const Value& part : price.items()) {
    const int64_t item = part[0].toInt(), needed = part[1].toInt();
    // With 20 owned, 5 needed, 2 in line and 1 ordered, 20 - 3 * 5 leaves 5, shown as 5/5: one
    // more can be made. The next press leaves 0/5, in red.
    materials.push_back({item, countBooks(item) - (queued_ + ordered_) * needed, needed});
  }
  widget("takes").setVisible(!materials.empty());
  materials_.setRecords(std::move(materials));

  constexpr TextId labels[] = {"writeBook"_text, "callHero"_text, "forge"_text,
                               "buildBook"_text, "tame"_text,     "makeBook"_text};
  // A row without a button name counts as 5, and numbers outside 0 to 5 are pulled to the nearest
  // end, so the index stays within the labels.
  const auto label = size_t(std::clamp<int64_t>(row()["buttonname"].toInt(5), 0, 5));
  auto& button = widget<Button>("Button_Altas");
  button.setTitle(formatText(raises ? "raiseBook"_text : labels[label]));
  // It answers in any case, and be it with the reason.
  const bool isBright = whyNotNow().empty();
  button.setBright(isBright);
  button.titleText().setColor(isBright ? Color{227, 226, 198} : Color{150, 150, 150});
}

// Things that lie in the ground open the list of sites. Materials and companions get an
// explanation, and for anything else a tap does nothing.
void archLayer::tellWhereFrom(int64_t item) {
  const Value& def = cfgStore().row(CfgType::ETC, item);
  if (def["bookskillType"].toInt() != 0) return openSites(item);
  if (def["useType"].toInt() == USE_RELIC_MATERIAL) showOkBox("chronicleExplained"_text);
  if (def["useType"].toInt() == USE_COMPANION) showOkBox("companionExplained"_text);
}

// ---------------------------------------------------------------- making it

TextId archLayer::whyNotNow() const {
  // Gives the reason why the button can't act, or an empty text if it can. Both the button's
  // brightness and make rely on it. Raising is settled first, since a book that is owned no longer
  // depends on its recipe being open.
  const Recipe* chosen = recipe();
  if (!chosen) return "bookBeforeItFirst"_text;
  const Book owned = ownedBook(book_);
  if (isUnique() && owned) {
    if (!bookText(book_, owned->level + 1)) return "nothingLeftToDoForBook"_text;
    return canPay(raisingPrice(row(), owned->level + 1)) ? "" : "tooFewMaterials"_text;
  }
  if (!chosen->isOpen) return "bookBeforeItFirst"_text;
  // Copies in line and copies ordered both count against the recipe: if it can be made 3 times, 1
  // in line and 2 ordered leave nothing for a fourth press.
  const int64_t begun = queued_ + ordered_;
  if (isUnique() && begun) return "bookIsBeingMade"_text;
  return begun >= chosen->times ? "tooFewMaterials"_text : "";
}

void archLayer::make() {
  if (const TextId why = whyNotNow()) return showTip(why);
  // Raising is a single request that locks no line and runs no bar; it names the owned copy by its
  // uid, while making names the kind of book.
  if (const Book owned = ownedBook(book_); owned && isUnique())
    return request(build::BOOK_COMPOUND_LEVEL(owned->uid), own([this](const Value&) {
                     showsNextLevel_ = false;
                     showText();
                     wordEffect("EFFECT_WORD_PROMOTION");
                   }),
                   {.button = &widget("Button_Altas")});
  // Only the first press starts the bar. Later ones just lengthen the line, and finishOne starts
  // the bar again for each of them.
  if (++queued_ == 1) runBar();
  setText("loading_num", "x" + std::to_string(queued_));
  showMaterials();
}

// The tag of the bar's action, by which sendQueued stops it.
constexpr int filling = 1;

void archLayer::runBar() {
  // This comes to 0.85 seconds for each book.
  constexpr double seconds = 51.0 / 60;
  widget("arch_amintion").setVisible(true);
  auto& bar = widget<Bar>("LoadingBar_Book");
  bar.run(Action::sequence({Action::tween(seconds,
                                          [](Node& node) {
                                            return [&bar = static_cast<Bar&>(node)](Node&, double progress) {
                                              bar.setFraction(progress);
                                            };
                                          }),
                            Action::call(own([this] { finishOne(); }))}),
          filling);
}

void archLayer::finishOne() {
  if (!gameConn().canSend()) return runBar();  // it is not made until the server hears of it
  // The book moves from one count to the other, so their sum, and with it the materials shown,
  // stays the same until the next refresh.
  queued_--;
  ordered_++;
  sendCommand(build::BOOK_COMPOUND(book_));
  celebrate();
  setText("loading_num", "x" + std::to_string(queued_));
  queued_ ? runBar() : widget("arch_amintion").setVisible(false);
}

/// What is still in line is made at once.
void archLayer::sendQueued() {
  // The bar stops first, or it would go on to finish a book from a line that is already empty.
  widget("LoadingBar_Book").stopAction(filling);
  widget("arch_amintion").setVisible(false);
  ordered_ = 0;
  // The rest goes out as one order with its number: 3 in line become one command for 3. The count
  // is cleared in the same step, so a second call sends nothing.
  if (const int64_t rest = std::exchange(queued_, 0)) sendCommand(build::BOOK_COMPOUND(book_, rest));
}

/// The new book shines, and goes to where the lord can put it on.
void archLayer::celebrate() {
  auto shown = std::make_unique<Node>();
  shown->make<AnimNode>("item_ani").play();
  shown->make<Image>(itemIcon(book_)).setSize({110, 110});
  Node& window = widget("bg");
  const Vec2 middle{window.size().width / 2, window.size().height / 2};
  // The button's point goes through screen coordinates into those of the window, because the
  // flying node moves within the window.
  const Vec2 lord = window.fromScreen(widget("Button_carryabout").toScreen({100, 30}));
  // The book stays in the middle for 1.7 seconds in either case; only a better one then takes half
  // a second to fly to the lord's button.
  flyAway(window, std::move(shown), middle,
          {isBetterThanWorn(book_) ? Action::sequence({Action::delay(1.7), Action::moveTo(0.5, lord)})
                                   : Action::delay(1.7)});
}

}  // namespace

// Opens nothing itself. It sets the menu and the stored book that openArchaeology and setMenu read
// afterwards.
void openBookNext(int64_t menu, int64_t book) {
  chooseBookMenu(menu);
  client().store.set(std::string(lastBook), std::to_string(book));
}

void openArchaeology() {
  // Without a menu chosen before, the id is below 1 and the first menu is taken.
  const int64_t last = itemState().bookHandId, menu = std::max(last, firstMenu);
  winMgr::openOnce<archLayer>([menu](archLayer& window) { window.setMenu(menu); });
}

// Makes the window reachable under the name "compose".
static const Ways ways{{"compose", openArchaeology}};
