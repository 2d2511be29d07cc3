/*
 * Finds a file by comparing the name with each listed sound.
 */
#include "common/sound/soundFiles.h"

std::string_view soundFiles::named(std::string_view name) {
#define SOUND(sound, file) \
  if (name == #sound) return file;
  SOUND_FILES(SOUND)
#undef SOUND
  return {};
}
