// Every sound that the screens play, by name: `sounds.playEffect(soundFiles::MUSIC_EFFECT_BUTTON)`.
#pragma once

#include <string_view>

// The one list behind both the constants below and the lookup in `named`: it hands each pair to
// whatever macro is passed as SOUND, so a sound added here turns up in both places. The lookup
// turns the name itself into a string, so changing the spelling of a name also changes the key
// under which data finds it. Each line but the last must end in a backslash, and remarks inside
// the list must be block comments, because a line comment would swallow the entries that follow
// it.
#define SOUND_FILES(SOUND)                           \
  SOUND(MUSIC_BACK_CITY, "1001_citymusic.mp3")       \
  SOUND(MUSIC_BACK_MAP, "1002_mapmusic.mp3")         \
  /* button and cultures */                          \
  SOUND(MUSIC_EFFECT_BUTTON, "2000.mp3")             \
  SOUND(MUSIC_EFFECT_N_EUROPE, "2001.mp3")           \
  SOUND(MUSIC_EFFECT_ARAB, "2003.mp3")               \
  SOUND(MUSIC_EFFECT_ASIAN, "2004.mp3")              \
  SOUND(MUSIC_EFFECT_AMERICA, "2005.mp3")            \
  SOUND(MUSIC_EFFECT_W_EUROPE, "4005.mp3")           \
  /* city buildings */                               \
  SOUND(MUSIC_EFFECT_CITY_CENTER, "2006.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_HOUSE, "2007.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_DOOR, "2008.mp3")          \
  SOUND(MUSIC_EFFECT_CITY_TOWER, "2009.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_BARRACK, "2010.mp3")       \
  SOUND(MUSIC_EFFECT_CITY_RANGE, "2011.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_HORSE, "2012.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_SIGIE, "2013.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_BLACKSMIT, "2014.mp3")     \
  SOUND(MUSIC_EFFECT_CITY_ABBEY, "2015.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_CASTLE, "2016.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_COLLEGE, "2017.mp3")       \
  SOUND(MUSIC_EFFECT_CITY_FOOD, "2018.mp3")          \
  SOUND(MUSIC_EFFECT_CITY_LUMBER, "2019.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_STONE, "2020.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_MARKET, "2021.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_WONDER, "2022.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_REST, "2023.mp3")          \
  /* city actions and units */                       \
  SOUND(MUSIC_EFFECT_CITY_BUILD_UPGRADE, "2024.mp3") \
  SOUND(MUSIC_EFFECT_CITY_BUILD_STUDY, "2025.mp3")   \
  SOUND(MUSIC_EFFECT_CITY_BUILF_TRAIN, "2025.mp3")   \
  SOUND(MUSIC_EFFECT_CITY_NEWMAIL, "2027.mp3")       \
  SOUND(MUSIC_EFFECT_CITY_WORKER, "2028.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_INFANTRY, "2029.mp3")      \
  SOUND(MUSIC_EFFECT_CITY_SAPPER, "2030.mp3")        \
  SOUND(MUSIC_EFFECT_CITY_SOWAR, "2031.mp3")         \
  SOUND(MUSIC_EFFECT_CITY_V_SOLDIER, "2032.mp3")     \
  SOUND(MUSIC_EFFECT_CITY_END_UPGRADE, "2033.mp3")   \
  SOUND(MUSIC_EFFECT_CITY_END_STUDY, "2035.mp3")     \
  SOUND(MUSIC_EFFECT_WORKER_YES, "2036.mp3")         \
  /* harvests */                                     \
  SOUND(MUSIC_EFFECT_WOOD_HARVEST, "4001.mp3")       \
  SOUND(MUSIC_EFFECT_FOOD_HARVEST, "4002.mp3")       \
  SOUND(MUSIC_EFFECT_STONE_HAVREST, "4003.mp3")      \
  SOUND(MUSIC_EFFECT_GOLD_HAVREST, "4004.mp3")       \
  /* events */                                       \
  SOUND(MUSIC_EFFECT_CHAPTER_ANIMATION, "5001.mp3")  \
  SOUND(MUSIC_EFFECT_ROLE_LEVEL_UP, "5002.mp3")      \
  SOUND(MUSIC_EFFECT_FIGHT_WIN, "5003.mp3")          \
  SOUND(MUSIC_EFFECT_FIGHT_DEFEAT, "5004.mp3")       \
  SOUND(MUSIC_EFFECT_GO_TO_BATTLE, "5005.mp3")       \
  SOUND(MUSIC_EFFECT_AGE_LEVEL_UP, "5006.mp3")       \
  SOUND(MUSIC_EFFECT_BOSS_JUNTUAN, "5007.mp3")       \
  SOUND(MUSIC_EFFECT_BOSS_YIJI, "5008.mp3")          \
  SOUND(MUSIC_EFFECT_BOSS_JULONGJUNTUAN, "5009.mp3") \
  SOUND(MUSIC_EFFECT_BOSS_KONGLONG, "5010.mp3")      \
  SOUND(MUSIC_EFFECT_EVENT_MANZU, "5011.mp3")        \
  SOUND(MUSIC_EFFECT_EVENT_SHANGDUI, "5012.mp3")     \
  SOUND(MUSIC_EFFECT_FORT_THRONE, "5013.mp3")

namespace soundFiles {

// `inline` lets every source file that includes this header share one definition of each constant.
// The views point at string literals, which last as long as the program, so they can be kept
// without a copy.
#define SOUND(name, file) inline constexpr std::string_view name = file;
// Becomes one definition for each entry, such as `inline constexpr std::string_view
// MUSIC_EFFECT_BUTTON = "2000.mp3";`. The semicolon comes from the macro, which is why the list
// has none. SOUND is undefined right afterwards so that the lookup can give it another body.
SOUND_FILES(SOUND)
#undef SOUND

/// The file of a sound whose name is put together from data ("MUSIC_EFFECT_CITY_" and a building's type);
/// empty for an unknown one.
std::string_view named(std::string_view name);

}  // namespace soundFiles
