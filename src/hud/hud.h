// What the HUDs of the city and the world map have in common.
#pragma once

class SceneView;

/// Puts it together on a scene whose layout includes "hudShared". What only one of them has is up to a part
/// of that scene, which finds the others by `scene().part<HudButtons>()`.
void addHud(SceneView& scene);
