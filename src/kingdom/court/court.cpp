/*
 * Writes the four amounts of a stock into its layout.
 */
#include "kingdom/court/court.h"

#include "engine/ui/Text.h"
#include "model/text.h"

void showStock(View& view, std::string_view name, const Stock& amounts, std::string_view sign) {
  Node& stock = view.widget(name);
  // In the order of Stock. The sign is left out before a zero, so "+" never gives "+0".
  constexpr const char* texts[] = {"Text_food", "Text_wood", "Text_stone", "Text_gold"};
  for (size_t i = 0; i < amounts.size(); i++)
    view.widgetBelow<Text>(stock, texts[i])
        .setText(std::string(amounts[i] ? sign : "") + me::formatThousands(double(amounts[i])));
}
