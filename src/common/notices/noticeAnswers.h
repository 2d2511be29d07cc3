#pragma once

class Client;

/// Answers what the player's state asks of notices and effects.
void answerWithNotices(Client& client);
