// What a lord reads in the bar of news, and how his battles end.
#pragma once

#include "engine/map/Tile.h"
#include "practice/Lord.h"
#include "tables/notices.h"

/// Tables that goods and soldiers have their names from, as the client numbers them.
enum class Wares : int64_t { goods = 3, soldiers = 16 };

void tellNews(const Lord& lord, Notice what, std::initializer_list<Value> words = {});
/// As a word of news.
std::string wordFor(Tile place);
std::string wordFor(const Amounts& amounts, Wares kind = Wares::goods);
