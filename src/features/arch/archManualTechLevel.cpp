/*
 * Lets the player pick stacks of finds and hand them in for one tech of the manual. The tech is
 * looked up anew from shared state by `menu_` whenever it is needed, and its config row says which
 * finds it takes and how much exp the level wants. `chosen_` holds the picks; `missing` subtracts
 * them from what the level still wants, and this caps further picks. `refresh` first drops picks
 * that no longer hold and then redraws everything, while a mere change of picks needs only
 * `showTotals`.
 */
#include <algorithm>
#include <map>
#include <ranges>

#include "arch/bookCell.h"
#include "arch/windows.h"
#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/relicBooks.h"

namespace {

/// Finds that a tech takes, the commonest first.
std::vector<Book> findsFor(const Value& tech) {
  const std::string kinds = tech["useType"].toText();
  const auto wanted = me::splitStr(kinds, ',');
  std::vector<Book> finds;
  // The kinds are compared as whole texts: a `useType` of "1,12" takes finds of kind "1" and of
  // kind "12", but not of kind "2".
  for (const auto& [uid, find] : itemState().bookPkg)
    if (std::ranges::count(wanted, find->getDef()["bookskillType"].toText())) finds.push_back(find);
  // Sorted upwards by `qualityOf`, with ties left in the order of the package. `chooseAll` walks
  // the list in this order, so it uses up the lowest values first.
  std::ranges::stable_sort(finds, {}, qualityOf);
  return finds;
}

/// The player gives finds away, and a tech of the manual rises.
class archManualTechLevel final : public View {
 public:
  using View::View;
  void setTech(int64_t menu) {
    menu_ = menu;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void showTotals();
  int64_t chosen() const;
  /// What the next level still takes.
  int64_t missing() const { return def()["exp"].toInt() - tech()["exp"].toInt() - chosen(); }
  void choose(const Book& find);
  void chooseAll();
  void give();

  const Value& tech() const;
  const Value& def() const { return cfgStore().row(CfgType::BOOK_TECH, tech()["techId"]); }

  int64_t menu_ = 0;
  std::map<int64_t, int64_t> chosen_;  // how many of each stack, by uid
  GridList<Book> finds_{
      *this,
      "list",
      "book",
      [this](Row& row, const Book& find) {
        // A stack without an entry counts as 0, since only counts above zero are ever stored.
        const auto some = chosen_.find(find->uid);
        viewOn<bookCell>(row.node()).showChoice(*find, some == chosen_.end() ? 0 : some->second);
      },
      {.tap = [this](Row&, const Book& find) { choose(find); }, .empty = "noFindsHelpHere"_text}};
};

void archManualTechLevel::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_ChooseAll", [this] { chooseAll(); });
  onClick("Button_LevelUp", [this] { give(); });
}

const Value& archManualTechLevel::tech() const {
  // The empty value is static because a reference to it is returned and must outlive the call.
  static const Value none;
  const auto techs = techState().arch_tech_book.items();
  const auto found = std::ranges::find(techs, menu_, [](const Value& tech) { return tech["id"].toInt(); });
  return found == techs.end() ? none : *found;
}

void archManualTechLevel::refresh() {
  // A stack that has shrunk below its pick loses the whole pick: 5 chosen of a stack that now
  // holds 3 become none, not 3. This comes before the check of `missing`, which counts the
  // remaining picks.
  std::erase_if(chosen_, [](const auto& some) { return getBookPkgCount(some.first) < some.second; });
  if (missing() < 0) chosen_.clear();  // it has risen meanwhile
  setText("Text_Title", def()["name"].toText() + " " + getLvPrefix() + def()["level"].toText());
  setText("Text_tech_name", def()["desc"].toText());
  widget<Image>("Image_tech_icon").setPicture(techIcon(def()["icon"]));
  setText("Text_tech_pro", formatText("nowIs"_text, def()["beforetxt"]));
  const std::string next = def()["successtxt"].toText();
  setText("Text_tech_pro_next", next.empty() ? "" : formatText("nextLevelIs"_text, next));
  finds_.setRecords(findsFor(def()));
  showTotals();
}

int64_t archManualTechLevel::chosen() const {
  int64_t sum = 0;
  for (const int64_t count : chosen_ | std::views::values) sum += count;
  return sum;
}

void archManualTechLevel::showTotals() {
  // With 40 exp, 25 chosen and 100 wanted, the text reads 65/100, one bar stands at 40 and the
  // other at 65.
  const double exp = tech()["exp"].toNumber(), given = double(chosen()), most = def()["exp"].toNumber();
  setText("Text_process", most > 0 ? me::formatThousands(exp + given) + "/" + me::formatThousands(most)
                                   : "highestLevel"_text);
  widget<Bar>("tech_loadbar").setFraction(exp, most);
  widget<Bar>("tech_loadbar_add").setFraction(exp + given, most);
  setText("Text_Num", formatText("chosenFinds"_text, me::formatThousands(given)));
  finds_.reload();
}

void archManualTechLevel::choose(const Book& find) {
  // A second tap on a stack takes its whole pick back. Otherwise the pick is as much as still
  // fits: with 30 missing, a stack of 50 gives 30.
  if (!chosen_.erase(find->uid)) {
    const int64_t count = std::min(missing(), find->count);
    if (count <= 0) return showTip("nextLevelTakesNoMore"_text);
    chosen_[find->uid] = count;
  }
  showTotals();
}

void archManualTechLevel::chooseAll() {
  chosen_.clear();
  // `missing` is worked out again for each stack and already counts the picks before it: with 50
  // missing, stacks of 30 and 40 give 30 and 20.
  for (const Book& find : finds_.records())
    if (const int64_t count = std::min(missing(), find->count); count > 0) chosen_[find->uid] = count;
  showTotals();
}

void archManualTechLevel::give() {
  if (!def()["exp"].toInt()) return showTip("highestLevelReached"_text);
  // If the exp already fills the level, nothing need be chosen, and the request goes out with an
  // empty list.
  if (missing() > 0 && !chosen()) return showTip("chooseFindsFirst"_text);
  confirmThen("askStudyFinds"_text, own([this] {
                // The list is built once the player has agreed, from the picks as they stand then.
                // Finds are sent by `defId`, not `uid`, so two stacks of one kind make two
                // entries.
                Value finds = Value::list();
                for (const Book& find : finds_.records())
                  if (const auto some = chosen_.find(find->uid); some != chosen_.end())
                    finds.push(Value::table({{"bid", find->defId}, {"num", some->second}}));
                // This replaces the count while the request runs; if it fails, `showTotals` writes
                // the count back.
                setText("Text_Num", "studying"_text);
                request(build::MSG_BOOK_TECH_UP_LEVL(tech()["techId"], finds), own([this](const Value& c) {
                          chosen_.clear();
                          if (c["upLevel"].toBool()) wordEffect("EFFECT_WORD_LEVELUP_COMPLETE");
                        }),
                        {.button = &widget("Button_LevelUp"), .failed = own([this] { showTotals(); })});
              }));
}

}  // namespace

void openTechLevel(int64_t menu) {
  winMgr::openOnce<archManualTechLevel>([menu](archManualTechLevel& window) { window.setTech(menu); });
}
