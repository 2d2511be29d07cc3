// The members window: a page for each list of players, on its node of the layout.
#pragma once

#include "common/View.h"

class MemberPage : public View {
 public:
  using View::View;
  /// The player turns to the page: its list comes anew from the server.
  virtual void ask() = 0;
};

/// Who belongs to the alliance.
MemberPage& showMembers(Node& page);
/// Whom it may invite.
MemberPage& showCandidates(Node& page);
/// Who wants to join, and on what conditions.
MemberPage& showApplicants(Node& page);
/// Whose cities it holds.
MemberPage& showCaptives(Node& page);

/// "(12,34)", and a tap leads there.
void showPlace(View& row, std::string_view button, int64_t x, int64_t y);
/// What the player may do with a member; `closed` follows in any case.
void openRankMenu(int64_t member, Owned<void()> closed);
