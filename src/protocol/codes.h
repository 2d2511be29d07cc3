// Numbers that the client and the servers agree on, and the client's own numbers for its scenes.
#pragma once

/// What an army is doing: the `status` of a march that is asked for and the `m_Status` of a troop.
enum TroopState : int {
  TROOP_STATE_RETURN = 40,
  TROOP_STATE_EXPLORE = 41,  // to an event on the map
  TROOP_STATE_ATTACK = 42,
  TROOP_STATE_STATION = 43,  // on the way to station at a tile
  TROOP_STATE_STATIONED = 44,
  TROOP_STATE_EVENT_OCCUPY = 45,
  TROOP_STATE_ARCH = 46,        // to an archaeology site
  TROOP_STATE_ARCH_CLOSE = 47,  // the march screen closes
  TROOP_STATE_DIGGING = 48,
  TROOP_STATE_ARCH_DONE = 50,
  TROOP_STATE_MOBILIZE = 73,       // from the city to an own stronghold
  TROOP_STATE_MOBILIZE_BACK = 74,  // and back
  TROOP_STATE_ATTACK_BOSS = 84,
  TROOP_STATE_RALLY_WAIT = 87,  // gathering
  TROOP_STATE_RALLY_JOINED = 88,
  TROOP_STATE_RALLY_CAPTAIN = 90,  // the player's own
  TROOP_STATE_REINFORCE = 91,
  TROOP_STATE_RALLY_MARCH = 92,  // cannot be called back
  TROOP_STATE_RALLY_WAIT_2 = 93,
  TROOP_STATE_DEFEND = 95,
  TROOP_STATE_FORT_TRIAL = 104,
  TROOP_STATE_OCCUPY = 121,  // on the way to the throne
  TROOP_STATE_THRONE_STATIONED = 122,
  TROOP_STATE_RALLY_WAIT_3 = 123,
  TROOP_STATE_RALLY_JOINED_2 = 124,
  TROOP_STATE_RALLY_125 = 125,
  TROOP_STATE_RALLY_MARCH_2 = 126,
  TROOP_STATE_RUNE_BOSS = 184,  // goes along with an attack on the boss of a rune altar
  TROOP_STATE_HERO_LEVEL = 220,
  TROOP_STATE_PLUNDER = 261,
  TROOP_STATE_DIGORE = 2000,
  TROOP_STATE_MAZE_HUNT = 2014,
};

/// Whether sending such a march ends the player's protection, which the client warns of.
constexpr bool endsProtection(int status) {
  switch (status) {
    case TROOP_STATE_EXPLORE:
    case TROOP_STATE_ATTACK:
    case TROOP_STATE_EVENT_OCCUPY:
    case TROOP_STATE_RALLY_WAIT:
    case TROOP_STATE_RALLY_JOINED:
    case TROOP_STATE_RALLY_CAPTAIN:
    case TROOP_STATE_REINFORCE:
    case TROOP_STATE_RALLY_MARCH:
    case TROOP_STATE_RALLY_WAIT_2:
    case TROOP_STATE_DEFEND:
    case TROOP_STATE_OCCUPY:
    case TROOP_STATE_THRONE_STATIONED:
    case TROOP_STATE_RALLY_WAIT_3:
    case TROOP_STATE_RALLY_JOINED_2:
    case TROOP_STATE_RALLY_125:
    case TROOP_STATE_RALLY_MARCH_2:
    case TROOP_STATE_PLUNDER:
      return true;
    default:
      return false;
  }
}

/// The values of `curSceneId`, which is -1 until the first scene sets it.
enum SceneId : int {
  SCENE_BASE = 4369,  // no scene uses it
  SCENE_LOGIN,
  SCENE_LOADING,  // into the city
  SCENE_CITY,
  SCENE_MAP_LOADING,
  SCENE_WORLD,
  SCENE_UPDATE,
  SCENE_BACK_MENU,  // back to the login screen
  SCENE_CROSS_WORLD,
};
