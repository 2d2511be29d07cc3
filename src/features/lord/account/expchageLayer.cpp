#include "common/AtStart.h"
#include "common/Client.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "lord/lord.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// Paid gems become gems, one for one.
class expchageLayer final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    for (const auto& [name, gems] :
         {std::pair{"Button_E1", 100}, {"Button_E10", 1000}, {"Button_E50", 5000}}) {
      View& offer = viewOn<View>(widget(name));
      for (const char* number : {"gems", "price"}) offer.setText(number, me::formatThousands(gems));
      offer.onClick("buy", [gems, &offer] {
        if (gems > user().paygem) return askGoRecharge(1);
        request(build::EXPCHAGE_GEM(gems), {}, {.button = offer.widget("buy")});
      });
    }
    shows([this] {
      setText("ybTxt", me::formatThousands(user().paygem));
      setText("zsTxt", me::formatThousands(user().diamond));
    });
  }
};

}  // namespace

void openGemExchange() { winMgr::openOnce<expchageLayer>(); }

static const AtStart gemExchange([] { client().answer(Ask::openExpchageLayer, openGemExchange); });
