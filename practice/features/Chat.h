#pragma once

#include "protocol/Value.h"
#include "tables/notices.h"

class Lord;

/// He is in another alliance now, or in none: he reads what that one has said.
void changeRoom(Lord& lord);
/// His alliance reads in its chat what he does. `words`: what fills the text of the notice.
void tellAllies(const Lord& lord, Notice what, const Value& words);
