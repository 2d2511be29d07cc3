// What a lord reads in the bar of news, and how his battles end.
#pragma once

#include "engine/map/Tile.h"
#include "practice/Lord.h"

/// Rows of NOTICE_INFO, each with what fills its text; and numbers for which the client has a picture.
enum class News : int64_t {
  cityAttacked = 1,  // who
  landTaken,         // "", "", where, its row
  landLost,          // the same
  cityScouted,       // who
  joined,            // your alliance: who
  left,
  explored = 13,  // army, what, where, goods
  campDestroyed,
  monsterBeaten,
  fortTaken = 26,    // by whom, his alliance, which, where
  fortLost,          // the same
  throneTaken,       // by whom, his alliance
  rallyCalled = 31,  // by whom, where to
  captured = 37,     // by whom, his alliance, whom, his alliance
  helpHasCome = 39,  // from whom, soldiers
  defeat = 98,
  victory,
};

/// Tables that goods and soldiers have their names from, as the client numbers them.
enum class Wares : int64_t { goods = 3, soldiers = 16 };

void tellNews(const Lord& lord, News what, std::initializer_list<Value> words = {});
/// As a word of news.
std::string wordFor(Tile place);
std::string wordFor(const Amounts& amounts, Wares kind = Wares::goods);
