// Which answers are old after which news.
#pragma once

enum class MsgType : int;

/// Whether a question has another answer after that news, of what the player has done or others. Windows that
/// show it then ask anew.
bool outdates(MsgType news, MsgType question);
