/*
 * Gives titles, base bonuses and the remaining kinds of line a layout each; a kind not named in
 * the chain falls to "runeOwnLine".
 */
#include "rune/RuneLineList.h"

RuneLineList::RuneLineList(View& window, std::string_view table, std::string empty)
    : rows_(window, table, "runeLine", [](Row& row, const RuneLine& line) { row.setText("text", line.text); },
            {.empty = std::move(empty), .kind = [](const RuneLine& line) -> std::string {
               return line.kind == RuneLine::title  ? "runeTitle"
                      : line.kind == RuneLine::base ? "runeLine"
                                                    : "runeOwnLine";
             }}) {}
