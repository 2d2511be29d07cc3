/*
 * Tests Secrets against three desktops: one without an answer in the time given, one that unlocks
 * on request and one that accepts a connection and stays silent. Three libsecret functions are
 * replaced here. While vault is set they play a locked keyring, and otherwise they pass the call
 * on to the library. The other two tests check that secrets end up in secrets.json instead.
 */
#include "engine/files/Secrets.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <libsecret/secret.h>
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
  // Polls about once a millisecond, for 5000 turns at most. It also returns when done has not come
  // true, so callers check the outcome themselves.
  static void waitFor(Secrets& secrets, const std::function<bool()>& done) {
    for (int i = 0; i < 5000 && !done(); ++i) {
      secrets.poll();
      std::this_thread::sleep_for(1ms);
    }
  }

  TempFolder temp;
  Files files{temp.path};
  // Must stay below files, which it is initialised from.
  fs::path file = files.writable() / "secrets.json";
};

/// A desktop that keeps "open sesame" locked away until it may ask the user.
struct Vault {
  bool open = false;
}* vault = nullptr;

template <class F>
F* desktops(const char* name) {
  // RTLD_NEXT finds the definition after this program's own. Calling the function by its name
  // would end in the replacement again, without end.
  return reinterpret_cast<F*>(dlsym(RTLD_NEXT, name));
}
}  // namespace

// These stand before the library's own functions, which answer where there is no vault.
extern "C" {
void secret_service_search(SecretService* service, const SecretSchema* schema, GHashTable* attributes,
                           SecretSearchFlags flags, GCancellable* cancel, GAsyncReadyCallback done,
                           gpointer data) {
  if (!vault)
    return desktops<decltype(secret_service_search)>("secret_service_search")(service, schema, attributes,
                                                                              flags, cancel, done, data);
  // Only a search that carries the unlock flag opens the vault, and it stays open from then on.
  vault->open |= (flags & SECRET_SEARCH_UNLOCK) != 0;
  GTask* task = g_task_new(nullptr, cancel, done, data);
  g_task_return_boolean(task, true);
  // The pending result keeps its own reference to the task, so this one can be given up before the
  // callback runs.
  g_object_unref(task);
}
GList* secret_service_search_finish(SecretService* service, GAsyncResult* result, GError** error) {
  if (!vault)
    return desktops<decltype(secret_service_search_finish)>("secret_service_search_finish")(service, result,
                                                                                            error);
  return g_list_append(nullptr, g_object_new(SECRET_TYPE_ITEM, nullptr));
}
SecretValue* secret_item_get_secret(SecretItem* item) {
  if (!vault) return desktops<decltype(secret_item_get_secret)>("secret_item_get_secret")(item);
  // A locked item has no secret to give, so a search without the unlock flag leads to null here.
  return vault->open ? secret_value_new("open sesame", -1, "text/plain") : nullptr;
}
}

TEST_F(SecretsTest, withoutTheServiceAFileOfTheUserKeepsThem) {
  {
    Secrets secrets(files, 0ms);
    std::vector<std::string> read;
    // Asked before the write, so it gets the empty text. With a wait of 0ms both reads are
    // answered without a poll.
    secrets.read("password", ownerless([&](const std::string& value) { read.push_back("first " + value); }));
    secrets.write("password", "open sesame");
    secrets.read("password", ownerless([&](const std::string& value) { read.push_back(value); }));
    EXPECT_EQ(read, (std::vector<std::string>{"first ", "open sesame"}));
    struct stat status;
    ASSERT_EQ(stat(file.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
  }
  Secrets secrets(files, 0ms);
  // A new Secrets knows nothing until read has fetched the value from the file.
  EXPECT_EQ(secrets.value("password"), "");
  secrets.read("password");
  EXPECT_EQ(secrets.value("password"), "open sesame");
}

TEST_F(SecretsTest, whatTheUserHasLockedAwayHeIsAskedToOpen) {
  Vault locked;
  vault = &locked;
  Secrets secrets(files, 10s);
  std::optional<std::string> password;
  secrets.read("password", ownerless([&](const std::string& value) { password = value; }));
  waitFor(secrets, [&] { return password.has_value(); });
  EXPECT_EQ(password, "open sesame");
  // The vault is a local of this test, so the pointer must not outlive it. Later tests reach the
  // library again.
  vault = nullptr;
}

// A message bus that takes the call and never answers.
TEST_F(SecretsTest, aSilentDesktopHoldsNothingUp) {
  sockaddr_un address{AF_UNIX, {}};
  const std::string path = files.writable() / "bus";
  // The last byte is left out and stays zero, which ends the path.
  path.copy(address.sun_path, sizeof address.sun_path - 1);
  const int bus = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(bus, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  // The kernel completes connections to a listening socket by itself, so the client gets through
  // and then waits in vain.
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
    // The poll must return well before the 300ms are over, so waiting for the desktop can't block
    // a frame.
    EXPECT_LT(std::chrono::steady_clock::now() - start, 200ms);
    EXPECT_FALSE(read);
    waitFor(secrets, [&] { return read; });
    EXPECT_TRUE(read);
    secrets.write("password", "open sesame");
  }
  // Restored after Secrets is gone, since the environment is shared with the tests that follow.
  before ? setenv("DBUS_SESSION_BUS_ADDRESS", kept.c_str(), 1) : unsetenv("DBUS_SESSION_BUS_ADDRESS");
  close(bus);
  EXPECT_TRUE(fs::exists(file));
}
