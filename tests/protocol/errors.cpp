/*
 * Checks the table from error names to text ids: its entries have texts in both languages, and an
 * unknown name gives an empty id.
 */
#include "protocol/errors.h"

#include <gtest/gtest.h>

#include "engine/files/Files.h"
#include "engine/ui/Texts.h"
#include "folders.h"

TEST(errors, everyNameHasATextInBothLanguages) {
  Files files(testing::TempDir());
  files.addSearchPath(RESOURCE_DIR);
  Texts texts(files);
  for (const auto* language : {"en", "cn"}) {
    texts.setLanguage(language);
    for (const auto& [name, id] : errorCodeTexts)
      EXPECT_NE(texts.get(id), id.name()) << language << " " << name;
  }
  // Adding or removing an entry means changing this number too.
  EXPECT_EQ(errorCodeTexts.size(), 442u);
}

TEST(errors, areFoundByName) {
  EXPECT_EQ(errorTextId("GEM_NOT_ENOUGH"), "notEnoughGems"_text);
  EXPECT_EQ(errorTextId("NOT_HAVE_FAMILY"), "notInAlliance"_text);
  EXPECT_EQ(errorTextId("NO_SUCH_ERROR"), "");
  EXPECT_EQ(errorTextId("ZZZ"), "");
}
