// The practice server as a program. The first line that it prints is the address to give to the client; it
// ends together with the program that started it.
//
//   practice_server           forgets everything at its end
//   practice_server FOLDER    remembers there, also when it crashes. While another one serves from there, it
//                             tells that one's address; once that one has ended, it takes over its players.
#include <fcntl.h>
#include <linux/close_range.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

#include "practice/PracticeServer.h"

namespace {

constexpr std::chrono::milliseconds interval(100);
const pid_t parent = getppid();
bool isNeeded() { return getppid() == parent; }

/// Says once where to play.
void tell(const std::string& url) {
  static bool told = false;
  if (std::exchange(told, true)) return;
  std::puts(url.c_str());
  std::fflush(stdout);
}

/// What a crash needs, which can't make anything any more.
struct {
  const PracticeServer* server;
  const char* program;
  std::string folder, journal, broken;
  char tries = '0';
} crashed;

/// Begins anew. An order that crashes is not in the journal, unless it was possible by older rules: then it
/// is crossed out. Where that doesn't help, the journal stays beside.
void recover(int) {
  const auto say = [](std::string_view text) { return write(STDERR_FILENO, text.data(), text.size()); };
  say("practice: it crashed, and begins anew\n");
  constexpr char most = '9';
  if (const int64_t line = crashed.server->recalled; line < 0) {
    crashed.tries = '0';
  } else if (crashed.tries++ < most) {
    say("practice: an order that it recalled is crossed out in the journal\n");
    const int file = open(crashed.journal.c_str(), O_WRONLY);
    if (pwrite(file, "#", 1, line) < 0) say("practice: that can't be written\n");
  } else {
    say("practice: the journal can't be recalled; it is kept beside as journal.broken\n");
    rename(crashed.journal.c_str(), crashed.broken.c_str());
    crashed.tries = '0';
  }
  close_range(STDERR_FILENO + 1, ~0U, 0);
  const char tries[] = {crashed.tries, 0};
  execl("/proc/self/exe", crashed.program, crashed.folder.c_str(), tries, nullptr);
  _exit(1);
}

void recoverFromCrashes() {
  static char stack[1 << 16];  // the other one may be full
  const stack_t other{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof stack};
  sigaltstack(&other, nullptr);
  struct sigaction action = {};
  action.sa_handler = recover;
  action.sa_flags = SA_ONSTACK | SA_NODEFER;
  for (const int crash : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(crash, &action, nullptr);
}

}  // namespace

int main(int count, char** texts) try {
  const std::filesystem::path folder = count > 1 ? texts[1] : "";
  int file = -1, port = 0;
  if (!folder.empty()) {
    umask(077);  // there are letters in it
    std::filesystem::create_directories(folder);
    file = open((folder / "port").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) throw std::runtime_error("can't write to " + folder.string());
    const auto known = [&] {
      char text[8] = {};
      return pread(file, text, sizeof text - 1, 0) > 0 ? std::atoi(text) : 0;
    };
    for (; flock(file, LOCK_EX | LOCK_NB); std::this_thread::sleep_for(interval)) {
      if (!isNeeded()) return 0;
      if (known()) tell("http://127.0.0.1:" + std::to_string(known()));
    }
    port = known();
  }
  PracticeServer server(PRACTICE_DIR, port);
  if (!folder.empty()) {
    if (ftruncate(file, 0) || dprintf(file, "%d\n", server.port()) < 0)
      throw std::runtime_error("can't write to " + folder.string());
    crashed = {.server = &server,
               .program = texts[0],
               .folder = folder,
               .journal = folder / "journal",
               .broken = folder / "journal.broken",
               .tries = count > 2 ? *texts[2] : '0'};
    recoverFromCrashes();
    server.recall(crashed.journal);
  }
  tell(server.url());
  while (isNeeded()) server.poll(interval);
  return 0;
} catch (const std::exception& problem) {
  std::fprintf(stderr, "practice: %s\n", problem.what());
  return 1;
}
