/*
 * Offers three ways to pay and passes the chosen mode to the host with Ask::pay. It knows nothing
 * of the offer, which payMgr has remembered since the player asked to buy it.
 */
#include "common/winMgr.h"
#include "items/payUrls.h"
#include "model/Ask.h"
#include "model/Host.h"
#include "model/UserDataModel.h"

namespace {

/// How the player wants to pay what he has chosen.
class payView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    for (const auto& [button, mode] :
         {std::pair{"appleBtn", PAY_MODE_APPLE}, {"aliBtn", PAY_MODE_ALIPAY}, {"wechatBtn", PAY_MODE_WECHAT}})
      onClick(button, [mode = int64_t(mode)] { host().ask(Ask::pay, mode); });
  }
};

}  // namespace

void openPayMethods() { winMgr::openOnce<payView>(); }
