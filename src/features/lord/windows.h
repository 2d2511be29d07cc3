// The lord's own windows, which open from his page.
#pragma once

#include <cstdint>

void openRename();
/// The small picture that others see, and the large one on his page.
void openAvatarChoice();
void openPortraitChoice();
void openTitles();
/// The account of the game and the outside one that it is bound to.
void openAccount();
void openSettings();
void openLanguageChoice();

// ---- honour; a technology by its `techid`
void openHonourLevelUp(int64_t tech);
void openHonourReset();

// ---- artifacts
/// One of those that the lord has, by its GOD_WEAPON row.
void openArtifact(int64_t id);
/// Into its next stage.
void openBreakthrough(int64_t id);
