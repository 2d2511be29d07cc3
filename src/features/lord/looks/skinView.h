#pragma once

#include "rules/skins.h"

class View;

/// The city in it, or the city that the player has with that totem: the widgets "icon" and "totom". Looks of
/// armies stand on "Node_Ani_Army", "_Follow" and "_Nameplate". A totem's skills of a level stand in
/// "Node_Ani"; a tap explains them.
void showSkin(View& window, const skinData& skin, const Value& level);

/// One star more, for an own skin.
void openSkinStars(int64_t id);
