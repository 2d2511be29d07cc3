// A finished chapter: its rewards, then the title of the next one. Each goes on with what waits for its end.
#include <fmt/format.h>

#include "common/AtStart.h"
#include "common/Client.h"
#include "common/blocks/itemTips.h"
#include "common/effects/effectAni.h"
#include "common/me.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "rules/icons.h"
#include "task/task.h"

namespace {

// Popup with the rewards of a chapter, filled by setData(). Each of its three tap areas leads to
// goOn(), which closes it and then starts the next waiting message; without that call the queue
// would stand still.
class ChapterRewardView final : public View {
 public:
  using View::View;

  void setData(int64_t chapter, const Value& rewards);

 private:
  void init() override {
    for (const char* place : {"fixLayout", "img_bg", "text_tip"}) onClick(place, [this] { goOn(); });
    widget("text_tip").run(Action::pulse(1.2, 2));
  }
  void goOn() {
    close();
    userDataModel().playNextMsg();
  }
};

void ChapterRewardView::setData(int64_t chapter, const Value& rewards) {
  setText("text_chapter_name", cfgStore().row(CfgType::CAPHTER_TITLE, chapter)["name"].toText());
  Node& list = widget("listView");
  // The list is as wide as its cells, 140 each, up to a limit of 980: three rewards take 420,
  // seven take 980, and more than seven still get 980.
  list.setSize({std::min(140.0 * double(rewards.size()), 980.0), list.size().height});
  for (const Value& reward : rewards.items()) {
    const int64_t item = reward["defId"].toInt(), count = reward["itemNum"].toInt();
    const Value& row = cfgStore().row(CfgType::ETC, item);
    auto& cell = viewOn<View>(list.add(cloneOf("layout_item")));
    cell.widget<Image>("img_quality").setPicture(getItemQualityFrame(item));
    cell.widget<Image>("img_icon").setPicture(itemIcon(item));
    cell.widget("img_desc").setVisible(!row["showtxt"].text().empty());
    cell.setText("text_desc", row["showtxt"].toText());
    // A count of 0 or less leaves the number blank instead of showing a zero.
    cell.setText("text_num", count > 0 ? me::formatShortNumber(count) : "");
    cell.setText("text_name", row["name"].toText());
    cell.node().setTouchable(true);
    cell.node().onClick([item, count] { showItemTip(item, count); });
  }
}

class taskCaphterAni final : public View {
 public:
  using View::View;

  // Two pictures are chosen by the chapter's number, so chapter 3 takes "ui_zjrw_xtext_03.png";
  // the third goes by the icon of its config row.
  void initWithData(int64_t chapter) {
    const Value& row = cfgStore().row(CfgType::CAPHTER_TITLE, chapter);
    setText("name", row["name"].toText());
    auto& title = widget<AnimNode>("title");
    title.setPicture("weizi_3", fmt::format("ui_zjrw_xtext_0{}.png", chapter));
    title.setPicture("weizi_2", fmt::format("ui_zjrw_text_0{}.png", chapter));
    title.setPicture("weizi_1", fmt::format("ui_zjrw_ctext_0{}.png", row["icon"].toInt()));
  }

 private:
  void onEnter() override {
    client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CHAPTER_ANIMATION);
    auto& title = widget<AnimNode>("title");
    title.play(0);
    // The name appears after 0.75 seconds, stays for 1.75 and is gone again after 3.1 in all. The
    // end of the title's animation closes the view, not the end of this sequence.
    widget("name").run(Action::sequence(
        {Action::delay(0.75), Action::fadeTo(0.2, 255), Action::delay(1.75), Action::fadeTo(0.4, 0)}));
    title.onEnd(own([this] {
      close();
      userDataModel().playNextMsg();
    }));
  }
};

}  // namespace

void openChapterReward(int64_t chapter, const Value& rewards) {
  auto view = makeView<ChapterRewardView>();
  view->setData(chapter, rewards);
  me::showPopup(std::move(view), "img_bg");
}

void openChapterTitle(int64_t chapter) {
  // When the title has to wait, nothing is built yet: the function handed over calls in here again
  // with the same chapter.
  if (waitsForTurn("chapter", ownerless([chapter] { openChapterTitle(chapter); }))) return;
  auto view = makeView<taskCaphterAni>();
  view->initWithData(chapter);
  view->node().setName(std::string(chapterTitle));
  // One below the layer of the guide, so that a guide on screen stays on top.
  engine().scene().add(view.release(), me::Z_GUIDE - 1);
}

// Registered by a static object, so these windows can be asked for by their Ask value without a
// direct call.
static const AtStart answers([] {
  client().answer(Ask::ChapterRewardView, openChapterReward);
  client().answer(Ask::taskCaphterAni, openChapterTitle);
});
