/*
 * Builds small zip archives with libzip and unpacks them through Archives, comparing the files
 * found afterwards with those expected. Each test fills the archive with makeArchive, then either
 * lets unpack poll until the callback reports, or drives Archives itself to stop halfway. An empty
 * error text means success. Whatever is refused or stopped must leave no file behind, which files
 * checks over the whole temporary folder, so that an entry landing beside the target is noticed
 * too.
 */
#include "engine/files/Archives.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <zip.h>

#include <fstream>

#include "engine/files/Files.h"
#include "tests/TempFolder.h"

namespace fs = std::filesystem;

namespace {

struct Entry {
  std::string name, content = "content";
  zip_uint32_t mode = S_IFREG | 0644;
};

struct ArchivesTest : testing::Test {
  TempFolder temp;
  fs::path folder = temp.path;
  fs::path archive = folder / "a.zip", target = folder / "target/";

  void makeArchive(const std::vector<Entry>& entries) {
    zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    for (const auto& [name, content, mode] : entries) {
      // The source buffer points into the entry's own string without copying it. That works
      // because libzip reads it in zip_close, while the caller's entries are still alive.
      const auto index =
          zip_file_add(zip, name.c_str(), zip_source_buffer(zip, content.data(), content.size(), 0), 0);
      // Zip keeps the Unix mode in the upper 16 bits of the external attributes, which is how an
      // entry becomes a link or a pipe.
      zip_file_set_external_attributes(zip, zip_uint64_t(index), 0, ZIP_OPSYS_UNIX, mode << 16);
    }
    ASSERT_EQ(zip_close(zip), 0);
  }

  /// What went wrong, and how many polls it took.
  std::pair<std::string, int> unpack(uint64_t largest = 100'000'000) {
    Archives archives(largest);
    std::optional<std::string> result;
    archives.unpack(archive, target, ownerless([&](const std::string& error) { result = error; }));
    // The result may come only from a poll, otherwise the count below would mean nothing.
    EXPECT_FALSE(result);
    int polls = 0;
    for (; !result; ++polls) archives.poll();
    return {*result, polls};
  }

  /// Every file below the folder but the archive.
  std::set<std::string> files() {
    std::set<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
      if (!entry.is_directory() && entry.path() != archive)
        names.insert(entry.path().lexically_relative(folder));
    return names;
  }

  std::string read(const std::string& name) { return Files(folder).read(name).value_or("nothing"); }
};

TEST_F(ArchivesTest, filesJoinThoseInTheFolder) {
  fs::create_directories(target / "res");
  std::ofstream(target / "res/old.txt") << "old";
  std::ofstream(target / "res/both.txt") << "old";
  makeArchive({{"res/", ""},
               {"res/both.txt", "new"},
               {"res/deep/er/new.txt"},
               {"图.png"},
               {"empty", ""},
               {"win\\dows"}});
  EXPECT_EQ(unpack().first, "");
  EXPECT_EQ(files(),
            (std::set<std::string>{"target/res/old.txt", "target/res/both.txt", "target/res/deep/er/new.txt",
                                   "target/图.png", "target/empty", "target/win/dows"}));
  std::ifstream both(target / "res/both.txt");
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(both), {}), "new");
}

TEST_F(ArchivesTest, aBadEntryKeepsEverythingOut) {
  fs::create_directories(target / "folder");
  // Each bad entry follows a good one, so success with the good one alone would show. "good\file"
  // becomes the same path as "good/file", "folder" is a directory in the target already, and the
  // 1000 bytes of "large" exceed the 900 allowed.
  for (const Entry& bad : {Entry{"../up"},
                           {"a/../../up"},
                           {"a\\..\\..\\up"},
                           {"/absolute"},
                           {"\\absolute"},
                           {"link", "/etc", S_IFLNK | 0777},
                           {"pipe", "", S_IFIFO | 0644},
                           {"good\\file"},
                           {"folder"},
                           {"large", std::string(1000, ' ')}}) {
    makeArchive({{"good/file"}, bad});
    EXPECT_NE(unpack(900).first, "") << bad.name;
    EXPECT_EQ(files(), std::set<std::string>{}) << bad.name;
  }
}

TEST_F(ArchivesTest, aDamagedArchiveIsRefused) {
  std::string text;
  for (int i = 0; i < 1000; ++i) text += std::to_string(i * i);
  makeArchive({{"a", "content"}, {"b", text}});
  const auto size = fs::file_size(archive);
  // One byte in the middle is overwritten. The long run of digits in b makes its data fill that
  // part of the archive.
  std::fstream(archive, std::ios::in | std::ios::out | std::ios::binary)
      .seekp(std::streamoff(size) / 2)
      .put('#');
  EXPECT_NE(unpack().first, "");
  // A zip's directory stands at its end, so half an archive has lost it.
  fs::resize_file(archive, size / 2);
  EXPECT_NE(unpack().first, "");
  fs::remove(archive);
  EXPECT_NE(unpack().first, "");
  EXPECT_EQ(files(), std::set<std::string>{});
}

TEST_F(ArchivesTest, aLargeOneTakesManyFramesAndLeavesNothingWhenStopped) {
  makeArchive({{"large", std::string(30'000'000, 'x')}});
  {
    Archives archives;
    archives.unpack(archive, target, [](auto&) { FAIL(); });
    for (int i = 0; i < 3; ++i) archives.poll();
    // After three polls the unfinished file is on disk, and the end of this block destroys
    // Archives, which has to remove it.
    EXPECT_EQ(files().size(), 1);
  }
  EXPECT_TRUE(files().empty());
  const auto [error, polls] = unpack();
  EXPECT_EQ(error, "");
  EXPECT_GT(polls, 3);
  EXPECT_EQ(fs::file_size(target / "large"), 30'000'000);
}

}  // namespace
