#include "engine/files/Secrets.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <thread>

#include "tests/TempFolder.h"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {
struct SecretsTest : testing::Test {
  static void waitFor(Secrets& secrets, const std::function<bool()>& done) {
    for (int i = 0; i < 5000 && !done(); ++i) {
      secrets.poll();
      std::this_thread::sleep_for(1ms);
    }
  }

  TempFolder temp;
  Files files{temp.path};
  fs::path file = files.writable() / "secrets.json";
};
}  // namespace

TEST_F(SecretsTest, withoutTheServiceAFileOfTheUserKeepsThem) {
  {
    Secrets secrets(files, 0ms);
    std::vector<std::string> read;
    secrets.read("password", ownerless([&](const std::string& value) { read.push_back("first " + value); }));
    secrets.write("password", "open sesame");
    secrets.read("password", ownerless([&](const std::string& value) { read.push_back(value); }));
    EXPECT_EQ(read, (std::vector<std::string>{"first ", "open sesame"}));
    struct stat status;
    ASSERT_EQ(stat(file.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
  }
  Secrets secrets(files, 0ms);
  EXPECT_EQ(secrets.value("password"), "");
  secrets.read("password");
  EXPECT_EQ(secrets.value("password"), "open sesame");
}

// A message bus that takes the call and never answers.
TEST_F(SecretsTest, aSilentDesktopHoldsNothingUp) {
  sockaddr_un address{AF_UNIX, {}};
  const std::string path = files.writable() / "bus";
  path.copy(address.sun_path, sizeof address.sun_path - 1);
  const int bus = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(bus, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  ASSERT_EQ(listen(bus, 5), 0);
  const char* before = getenv("DBUS_SESSION_BUS_ADDRESS");
  const std::string kept = before ? before : "";
  setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);
  {
    Secrets secrets(files, 300ms);
    bool read = false;
    const auto start = std::chrono::steady_clock::now();
    secrets.read("password", ownerless([&](const std::string&) { read = true; }));
    secrets.poll();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 200ms);
    EXPECT_FALSE(read);
    waitFor(secrets, [&] { return read; });
    EXPECT_TRUE(read);
    secrets.write("password", "open sesame");
  }
  before ? setenv("DBUS_SESSION_BUS_ADDRESS", kept.c_str(), 1) : unsetenv("DBUS_SESSION_BUS_ADDRESS");
  close(bus);
  EXPECT_TRUE(fs::exists(file));
}
