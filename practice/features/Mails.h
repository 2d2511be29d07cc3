#pragma once

#include <cstdint>
#include <vector>

#include "protocol/Value.h"

class Lord;

/// What lies in a letterbox; each kind has a page of its own.
enum MailKind : int64_t {
  LETTER = 1,
  NOTICE,
  BATTLE,
  SCOUTS,
  CIRCULAR,
  TRIAL = 8,
  INVASION,
  DUEL = 10,
  MINES = 20,
  MAZE = 22
};

/// Into his letterbox, whether he plays or not. Texts are named by their ids, as players read several
/// languages. `pages`: what a report says once it is opened.
void mailTo(Lord& lord, int64_t kind, Value mail, std::vector<Value> pages = {});
