// Tables that come with the game, as JSON or as comma-separated values.
#pragma once

#include <string_view>

#include "protocol/Value.h"

namespace me {

/// The content of a JSON file of the package. A missing or broken one is reported and reads as nothing.
Value readDataFile(std::string_view name);

}  // namespace me

/// The rows of a table with a header line by their `id`; each is a table of texts by column. Fields may be
/// quoted, with
/// "" for a quote, but not span lines. A row without an id spoils the whole table, which is reported.
Value csvLoad(std::string_view file);
