#include "common/Client.h"

static Client* current = nullptr;

Client& client() { return *current; }

Client::Client() { current = this; }
Client::~Client() { current = nullptr; }
