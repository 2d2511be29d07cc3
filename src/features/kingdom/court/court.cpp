/*
 * Writes each amount of a stock into the text named after its resource; a zero goes without the
 * sign.
 */
#include "kingdom/court/court.h"

#include "engine/ui/Text.h"
#include "model/text.h"

void showStock(View& view, std::string_view name, const Stock& amounts, std::string_view sign) {
  Node& stock = view.widget(name);
  for (size_t i = 0; i < amounts.size(); i++)
    view.widgetBelow<Text>(stock, "Text_" + std::string(resources[i].name))
        .setText(std::string(amounts[i] ? sign : "") + me::formatThousands(amounts[i]));
}
