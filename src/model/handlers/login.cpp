// Accounts and the list of servers.
#include "model/records/login.h"
#include "model/State.h"

// Stores the server list and the login reply in the shared state, and takes the account name from
// cn.account of that reply.
void forgetServers() { keepServers({}, true); }
void keepServers(std::vector<std::shared_ptr<const serverData>> servers, bool decoys) {
  state().servsers = std::move(servers);
  state().loadingObfuscateImg = decoys;
}
void keepAccount(const std::string& name) { state().sdkid = name; }
void keepLogin(const Value& reply) {
  state().curToken = reply;
  keepAccount(reply["cn"]["account"].toText());
}
