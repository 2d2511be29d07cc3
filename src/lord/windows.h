// The lord's own windows, which open from his page.
#pragma once

void openRename();
/// The small picture that others see, and the large one on his page.
void openAvatarChoice();
void openPortraitChoice();
void openTitles();
/// The account of the game and the outside one that it is bound to.
void openAccount();
void openSettings();
void openLanguageChoice();
