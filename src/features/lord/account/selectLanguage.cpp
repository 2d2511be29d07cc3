#include <algorithm>
#include <filesystem>

#include "common/blocks/TableList.h"
#include "common/winMgr.h"
#include "engine/ui/CheckBox.h"
#include "lord/windows.h"
#include "model/CfgStore.h"
#include "shell/shell.h"

namespace {

/// The languages of the game. Another one takes a new start.
class selectLanguage final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void confirm();

  GridList<Value> languages_{
      *this,
      "Panel",
      "cell",
      [](Row& row, const Value& language) {
        row.setText("txt_name", language["languageList"].toText());
        row.widget<CheckBox>("chooseBox").setChecked(row.selected);
      },
      {.tap = [this](Row&, const Value& language) { languages_.select(language["logo"]); },
       .key = [](const Value& language) { return language["logo"]; }}};
};

bool hasTexts(const std::string& language) {
  return std::ranges::any_of(engine().files.searchPaths(), [&](const auto& folder) {
    std::error_code none;
    return std::filesystem::is_directory(folder / "text" / language, none);
  });
}

void selectLanguage::init() {
  closeOn({"close"});
  onClick("Button_ok", [this] { confirm(); });
  const auto rows = cfgStore()[CfgType::LANGUAGE].items();
  std::vector<Value> languages;
  std::ranges::copy_if(rows, std::back_inserter(languages),
                       [](const Value& row) { return hasTexts(row["logo"].toText()); });
  std::ranges::stable_sort(languages, {}, [](const Value& row) { return row["sorting"].toInt(); });
  languages_.select(engine().texts.language());
  languages_.setRecords(std::move(languages));
  fitToRows(widget("bg_frame"), languages_.table(), {760, 480}, 760);
}

void selectLanguage::confirm() {
  const int chosen = languages_.selected();
  const std::string code = chosen < 0 ? "" : languages_.records()[size_t(chosen)]["logo"].toText();
  if (code.empty() || code == engine().texts.language()) return close();
  me::setLanguage(code);
  openBackMenu();
}

}  // namespace

void openLanguageChoice() { winMgr::openOnce<selectLanguage>(); }
