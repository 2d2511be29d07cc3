#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/textCheck.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "lord/windows.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/map.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/gameConstants.h"

namespace {

constexpr int shortest = 4, longest = 12;  // as textWidth counts

void refuse(TextId why) { showTip(why, "ff0000"); }

/// The answer comes without the name, and maybe after the window has closed.
void renamed(const std::string& name, const Value& answer) {
  if (!answer["name"].toBool()) {
    constexpr std::pair<int64_t, TextId> reasons[] = {{463, "someWordsCantBeUsed"_text},
                                                      {202, "nameCantBeUsed"_text},
                                                      {408, "notEnoughGems"_text},
                                                      {407, "nameIsTaken"_text}};
    for (const auto& [alert, text] : reasons)
      if (answer["alertId"].toInt() == alert) refuse(text);
    return;
  }
  renameLord(name, answer["updateName"]);
  showTip("youHaveNewName"_text);
  client().events.post(News::lordRenamed);
  winMgr::removeWindowByName("lordChangeName");
}

/// The lord chooses another name. The first one is free, the next ones take an item or paid gems.
class lordChangeName final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showPrice();
  void rename();

  TextField& name_ = widget<TextField>("Node_1");
  int64_t price_ = 0;  // in paid gems
  HttpRequest check_;
};

void lordChangeName::init() {
  closeOn({"close"});
  onClick("doBtn", [this] { rename(); });
  name_.setMaxLength(longest);
  shows([this] { showPrice(); });
}

void lordChangeName::showPrice() {
  // "328:1|9017:200": so many items, or else so much of a currency.
  const std::string costs = cfgStore().constant(PRICES_OF_LORD_NAME).toText();
  const auto parts = me::splitStr(costs, '|');
  const auto cost = [&](size_t i) { return i < parts.size() ? parsePairs(parts[i])[0] : Value(); };
  const int64_t item = cost(0)[0].toInt(), currency = cost(1)[0].toInt(), owned = getItemCount(item);
  const bool isFree = user().updateName.toInt(1) == 1;
  widget<Image>("cost").setPicture(itemIcon(!isFree && owned > 0 ? item : currency));
  price_ = 0;
  if (isFree) return setText("price", "free"_text);
  if (owned > 0) return setText("price", std::to_string(owned) + "/" + cost(0)[1].toText());
  price_ = cost(1)[1].toInt();
  setText("price", me::formatThousands(price_));
}

void lordChangeName::rename() {
  const std::string name = me::cleanInputText(name_.text());
  const int width = textWidth(name);
  if (name.empty()) return refuse("writeNameFirst"_text);
  if (width < shortest) return refuse("nameIsTooShort"_text);
  if (width > longest) return refuse("nameIsTooLong"_text);
  if (user().paygem < price_) return refuse("notEnoughPaidGems"_text);
  check_ = checkName(name, ownerless([name] {
                       request(build::LORD_RENAME(name),
                               ownerless([name](const Value& answer) { renamed(name, answer); }));
                     }));
}

}  // namespace

void openRename() { winMgr::openOnce<lordChangeName>(); }
