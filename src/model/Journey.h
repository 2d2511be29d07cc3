// Where the player is: on his own server, or on that of a cross-server event.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Timers.h"
#include "engine/core/lifetime.h"
#include "model/ById.h"
#include "model/time.h"
#include "protocol/Message.h"

struct bastionData;

/// The player's two servers, and where a message came from.
enum ServerKind : int64_t { SERVER_MAIN = 0, SERVER_CROSS = 1 };

/// Cross-server events, each with a map of its own.
enum CrossActivity : int64_t {
  CROSS_ACT_NETBATTLE = 1,
  CROSS_ACT_PVP = 2,  // played from the own server
  CROSS_ACT_FLAG = 3,
  CROSS_ACT_ALLIANCE_WAR_A = 5,
  CROSS_ACT_ALLIANCE_WAR_B = 6,
  CROSS_ACT_ALLIANCE_WAR_C = 7,
};

/// The player's way to the server of an event and back. The own server grants it, the other one lets him in;
/// if the link breaks, it is sought again. While he is away, his city stands on the map there.
class Journey final : public Living {
 public:
  // ---- where the player is
  bool isAway() const { return now_.isAway; }
  /// Whether he is away at that event, a CrossActivity.
  bool isAt(int64_t event) const { return now_.isAway && now_.event == event; }
  /// Whether the map of the event is shown.
  bool isOnMap() const;
  /// The last event that let him in, also after he has left it.
  int64_t event() const { return now_.event; }

  // ---- the event that the own server tells of
  bool isThroneFought() const { return now_.toldState == 1; }
  Deadline ends() const { return now_.ends; }  // if that was told

  /// Whether the map of his server can be opened now. If the link is broken, it is sought.
  bool mayOpenMap();

  // ---- what the servers tell, in the order of a journey
  void told(const Value& event);
  void granted(const Value& grant);
  void letIn();
  void placed(const Value& place);
  /// He has left, or the event is over.
  void cameHome();
  /// The own server tells of the city there (ROLE_INFO). While the player is away, its place and its lands
  /// are those that he goes back to.
  void toldOfHome(Value& city);
  /// Those that a server tells of: while he is away, home's wait for him.
  ById<bastionData>& strongholds(ServerKind teller);

  /// Forgets everything, as before a new sign-in.
  void forget();

 private:
  struct Place {
    int64_t x, y, lansize, Maxlansize, movecity;
  };
  void ask();
  void changeMap();
  void lost();
  void seek();
  void seekLater();
  void found();

  struct State {
    bool isAway = false;
    int64_t event = 0;
    std::optional<Place> home;      // what he goes back to
    ById<bastionData> strongholds;  // there, while he is away
    bool staysInCity = false;       // nobody has asked for the map there
    bool hasGivenUp = false;        // a broken link
    bool hasLeft = false;           // the own server may have said before that he is there
    int64_t toldState = 0, toldId = 0;
    Deadline ends;
  } now_;
  static constexpr int most = 3;
  int tries_ = most;            // until the player is asked; a link that lasts gives them back
  Timer lasts_;                 // until it has
  Timer retry_;                 // while the link is sought
  std::shared_ptr<void> wait_;  // so long on the map
  uint64_t states_ = 0;         // on the connection
};

Journey& journey();

/// The server that a command goes to; see messages.def.
ServerKind serverOf(MsgType command);
/// Sends a command that nobody waits for, to the server that takes it or to the one that is named.
void sendCommand(const Message& command);
void sendCommand(const Message& command, ServerKind to);
