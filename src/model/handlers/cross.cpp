// To the cross server and back, and its contests.
#include "model/families.h"

Rules crossRules() { return {}; }

std::optional<int64_t> getMapSizeX() {
  if (user().Cross_Sever_Status == SERVER_MAIN) return 1201;
  const bool battle = user().crossId == CROSS_ACT_NETBATTLE || user().crossId == CROSS_ACT_FLAG;
  return user().Cross_Sever_Status == SERVER_CROSS && battle ? std::optional<int64_t>(101) : std::nullopt;
}
std::optional<int64_t> getMapSizeY() { return getMapSizeX(); }
