#include "common/blocks/Stars.h"

#include "engine/ui/Image.h"

void showHeroStars(Node& node, int count) {
  node.removeChildren();
  count = std::min(count, 4);
  for (int i = 1; i <= count; i++) {
    auto& star = node.make<Image>("shengjiang_tubiao_xingxing_huang.png");
    star.setAnchor({0.5, 1});
    star.setPosition({node.size().width / (count + 1) * i, node.size().height + 20});
  }
}
