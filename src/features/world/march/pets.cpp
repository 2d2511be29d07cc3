/*
 * Gathers the player's companions, lets him choose one, and draws the small cells for companions
 * and heroes. petsOwned() counts them in the bag; petView lists that result in rows of petCell and
 * reports a tap to the callback it was opened with. heroCell is separate and picks its frame by
 * the quality in a configuration row.
 */
#include "world/march/pets.h"

#include "common/blocks/TableList.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/UserDataModel.h"
#include "model/itemQueries.h"
#include "model/records/items.h"
#include "model/state/items.h"
#include "model/text.h"
#include "rules/icons.h"
#include "tables/goods.h"

std::map<int64_t, int64_t> petsOwned() {
  std::map<int64_t, int64_t> pets;
  // The bag can hold several stacks of one kind, so counts are added up by defId: stacks of 3 and
  // 2 give 5. The map also sorts by id, which sets the order in the list.
  for (const auto& [uid, item] : itemState().bookPkg)
    if (item->getDef()["useType"].toInt() == USE_COMPANION) pets[item->defId] += item->count;
  return pets;
}

// ---------------------------------------------------------------- petCell

void petCell::setData(int64_t defId, int64_t count) {
  widget<Image>("frame").setPicture(getItemQualityFrame(defId));
  widget<Image>("petIcon").setPicture(itemIcon(defId));
  setText("petNum", me::formatThousands(count));
  widget("add").setVisible(false);
  for (const char* name : {"petIcon", "numBg"}) widget(name).setVisible(true);
}

// Without any companion the icon, the number and the plus are all hidden.
void petCell::invite(bool hasAny) {
  for (const char* name : {"petIcon", "numBg"}) widget(name).setVisible(false);
  widget("add").setVisible(hasAny);
  if (hasAny) widget("add").run(Action::pulse());
}

// ---------------------------------------------------------------- petView

namespace {

class petView final : public View {
 public:
  using View::View;
  void fill(int64_t current, Callback<void(int64_t)> chosen) {
    chosen_ = std::move(chosen);
    pets_.select(current);
    // The companions are counted anew each time this runs, while the selection made above is kept
    // by the table.
    shows([this] {
      const auto pets = petsOwned();
      pets_.setRecords({pets.begin(), pets.end()});
    });
  }

 private:
  using Pet = std::pair<int64_t, int64_t>;
  void init() override { closeOn({"fixlayout"}); }

  Callback<void(int64_t)> chosen_;
  TableList<Pet> pets_{*this,
                       "petList",
                       "pet",
                       [this](Row& row, const Pet& pet) {
                         viewOn<petCell>(row.widget("cell")).setData(pet.first, pet.second);
                         row.widget("selectBorder").setVisible(row.selected);
                         // Takes the id by value, as the reference to the pet belongs to the
                         // filling of the row. The tap doesn't close the window, so the player can
                         // change his mind and `chosen_` may run several times.
                         row.onClick("petBtn", [this, id = pet.first] {
                           pets_.select(id);
                           chosen_(id);
                         });
                       },
                       {.key = [](const Pet& pet) { return Value(pet.first); }}};
};

}  // namespace

void openPetView(int64_t current, Owned<void(int64_t)> chosen) {
  winMgr::openOnce<petView>([&](petView& window) { window.fill(current, chosen); });
}

// ---------------------------------------------------------------- heroCell

void heroCell::show(std::string_view frame, const Value& row) {
  constexpr std::string_view colours[] = {"bai", "lv", "lan", "zi", "cheng", "hong"};
  const int64_t quality = row["quality"].toInt();
  // Qualities 1 to 6 lead to entries 0 to 5; others fall back to the first. Quality 4 gives "zi",
  // and with the frame of setHero() "kaogu_kuang_yingxiong_zi.png".
  const std::string_view colour = colours[quality >= 1 && quality <= 6 ? quality - 1 : 0];
  widget<Image>("heroCell").setPicture(std::string(frame).append(colour).append(".png"));
  widget<Image>("icon").setPicture(itemIcon(row["id"].toInt()));
}

void heroCell::setHero(const Value& row, int64_t stars) {
  show("kaogu_kuang_yingxiong_", row);
  // Outside 1 to 5 the stars are hidden and no picture name is built.
  const bool any = stars >= 1 && stars <= 5;
  widget("stars").setVisible(any);
  if (any) widget<Image>("stars").setPicture("ui_ty_star_lv_" + std::to_string(stars) + ".png");
}

void heroCell::setItem(int64_t defId) {
  show("kaogu_kuang_congwu_", cfgStore().row(CfgType::ETC, defId));
  // The cell may have shown a hero before, whose stars would otherwise stay.
  widget("stars").setVisible(false);
}
