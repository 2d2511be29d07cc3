/*
 * Fills one cell layout in three ways: for a recipe, for a book of the manual and for a stack the
 * player picks from. Each sets the item first and then hands the strip its text or the sign for
 * raising, which takes the place of the text.
 */
#include "arch/bookCell.h"

#include "common/blocks/Stars.h"
#include "model/CfgStore.h"
#include "model/text.h"
#include "rules/relicBooks.h"

void bookCell::showStrip(const std::string& text, bool raises) {
  widget("Image_Bar").setVisible(!text.empty() || raises);
  widget("Text_LevelUp").setVisible(raises);
  setText("Text_Num", raises ? "" : text);
}

void bookCell::showRecipe(const Recipe& recipe) {
  item_.setItem(recipe.book, 1);
  item_.node().setGrey(!recipe.isOpen);
  const Book owned = ownedBook(recipe.book);
  showStars(widget("panel_star"), owned ? owned->level : 0, 22);
  const Value price =
      owned ? raisingPrice(cfgStore().row(CfgType::BOOK, recipe.book), owned->level + 1) : Value();
  // An owned book with a price for its next level shows no count: at level 2 the price of level 3
  // is looked up, and the sign appears only if it can be paid.
  if (price.size()) return showStrip("", canPay(price));
  showStrip(recipe.isOpen && recipe.times > 0 ? me::formatThousands(recipe.times) : "");
}

void bookCell::showFound(int64_t defId, bool isFound) {
  item_.setItem(defId, 1);
  item_.node().setGrey(!isFound);
  showStrip("");
}

void bookCell::showChoice(const itemData& find, int64_t chosen) {
  item_.setItem(find.defId, 1);
  widget("Image_xz").setVisible(chosen > 0);
  showStrip(me::formatThousands(chosen) + "/" + me::formatThousands(find.count));
}
