/*
 * Shows one artifact of the whole list at a time. The arrows move position_ and call showArtifact,
 * which brings it back into range and draws the name, picture and button from that row and from
 * what the lord owns.
 */
#include "common/notices/feedback.h"
#include "engine/ui/Button.h"
#include "lord/page/tabs.h"
#include "lord/windows.h"
#include "model/formatText.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "rules/artifacts.h"

void artifactTab::init() {
  onClick("Image_Left_arr", [this] { position_--, showArtifact(); });
  onClick("Image_Right_arr", [this] { position_++, showArtifact(); });
  shows([this] { showArtifact(); });
}

void artifactTab::showArtifact() {
  const auto all = allArtifacts();
  // With 3 artifacts a position of 3 becomes 2; with none, max keeps the subtraction from wrapping
  // and gives 0.
  position_ = std::min(position_, std::max<size_t>(all.size(), 1) - 1);
  widget("Image_Left_arr").setVisible(position_ > 0);
  widget("Image_Right_arr").setVisible(position_ + 1 < all.size());
  if (all.empty()) return;

  const Value& row = all[position_];
  const int64_t id = row["id"].toInt();
  const auto own = looksState().artifacts[id];
  // An artifact that is not owned is named by the row's initStrength.
  setText("Text_shenqi_name",
          artifactTitle(row, cfgStore().row(CfgType::GOD_WEAPON_STRENGTHEN,
                                            own ? own->strengthen : row["initStrength"].toInt())));
  auto& picture = widget<Image>("Image_shenqi_icon");
  picture.setPicture(artifactPicture(row));
  picture.setGrey(!own);
  widget<Button>("btn_shenqi_chakan").setBright(bool(own));
  onClick("btn_shenqi_chakan", [id, owned = bool(own), from = row["centerLevel"].toInt()] {
    owned ? openArtifact(id) : showTip(formatText("artifactNotFoundYet"_text, from));
  });
}
