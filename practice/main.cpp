// The practice server as a program. The first line that it prints is the address to give to the client; it
// ends together with the program that started it.
//
//   practice_server           forgets everything at its end
//   practice_server FOLDER    remembers there, also when it crashes. While another one serves from there, it
//                             tells that one's address; once that one has ended, it takes over its players.
//
// Scripts may give it orders (practice/PracticeServer.h) if it will forget them, or if PRACTICE_SCRIPTS is
// set.
#include <fcntl.h>
#include <linux/close_range.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

#include "engine/files/md5.h"
#include "practice/Land.h"
#include "practice/PracticeServer.h"
#include "practice/moment.h"
#include "practice/tables.h"

namespace {

constexpr std::chrono::milliseconds interval(100);
const pid_t parent = getppid();
volatile sig_atomic_t isEnded = 0;
bool isNeeded() { return getppid() == parent && !isEnded; }

/// Another one wherever the rules can be others: the program, or its tables.
std::string release() {
  size_t sum = 0;
  const auto add = [&sum](const std::filesystem::path& file) {
    sum += std::hash<std::string>()(fileMd5(file));
  };
  add("/proc/self/exe");
  for (const std::string& folder : {RESOURCE_DIR + "/config", PRACTICE_DIR + "/data"})
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
      if (file.is_regular_file()) add(file.path());
  return std::to_string(sum);
}

/// Says once where to play.
void tell(const std::string& url) {
  static bool told = false;
  if (std::exchange(told, true)) return;
  std::puts(url.c_str());
  std::fflush(stdout);
}

/// What a crash needs, which can't make anything any more.
struct {
  const char* program;
  std::string folder, leftOut;
  bool isReady = false;
  char tries = 'a';
} crashed;

/// Begins anew, without the step that crashed it. An order that had just come is nowhere written down anyway.
void recover(int) {
  const auto say = [](std::string_view text) { return write(STDERR_FILENO, text.data(), text.size()); };
  say("practice: it crashed, and begins anew\n");
  if (const Moment step = steps().running; step.number && !steps().isNew) {
    char line[48];
    char* end = std::to_chars(line, std::end(line), step.time).ptr;
    *end++ = ' ';
    end = std::to_chars(end, std::end(line), step.number).ptr;
    *end++ = '\n';
    const int file = open(crashed.leftOut.c_str(), O_WRONLY | O_APPEND | O_CREAT, 0600);
    if (write(file, line, size_t(end - line)) < 0) say("practice: what to leave out can't be written\n");
  }
  constexpr char most = 'z';
  if (crashed.isReady) {
    crashed.tries = 'a';
  } else if (crashed.tries++ == most) {  // it is hardly the world's fault
    say("practice: this world can't be recalled. Nothing of it is lost: ");
    say(crashed.folder);
    say("\n");
    unlink(crashed.leftOut.c_str());
    _exit(1);
  }
  close_range(STDERR_FILENO + 1, ~0U, 0);
  const char tries[] = {crashed.tries, 0};
  execl("/proc/self/exe", crashed.program, crashed.folder.c_str(), tries, nullptr);
  _exit(1);
}

constexpr int crashes[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
void recoverFromCrashes() {
  static char stack[1 << 16];  // the other one may be full
  const stack_t other{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof stack};
  sigaltstack(&other, nullptr);
  struct sigaction action = {};
  action.sa_handler = recover;
  action.sa_flags = SA_ONSTACK | SA_NODEFER;
  for (const int crash : crashes) sigaction(crash, &action, nullptr);
}

}  // namespace

int main(int count, char** texts) try {
  const std::filesystem::path folder = count > 1 ? texts[1] : "";
  if (folder.string().starts_with('-')) {
    std::puts(
        "practice_server           forgets everything at its end\n"
        "practice_server FOLDER    remembers there");
    return folder == "--help" ? 0 : 1;
  }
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
  server.obeysScripts = folder.empty() || std::getenv("PRACTICE_SCRIPTS");
  if (!folder.empty()) {
    if (ftruncate(file, 0) || dprintf(file, "%d\n", server.port()) < 0)
      throw std::runtime_error("can't write to " + folder.string());
    crashed = {.program = texts[0], .folder = folder, .leftOut = folder / "crashed"};
    if (count > 2) crashed.tries = *texts[2];
    recoverFromCrashes();
    std::ifstream leftOut(crashed.leftOut);
    for (Moment step; leftOut >> step.time >> step.number;) steps().leftOut.insert(step);
    server.recall(folder / "journal", release());
    crashed.isReady = true;
    for (const int end : {SIGINT, SIGTERM, SIGHUP}) signal(end, [](int) { isEnded = 1; });
  }
  tell(server.url());
  // Or the first to sign in would wait for it.
  Land::ground({});
  for (const char* kind : {"building", "task_list", "fortdata"}) rows(kind);
  while (isNeeded()) server.poll(interval);
  for (const int crash : crashes) signal(crash, SIG_DFL);  // nobody needs it again
  if (!folder.empty()) server.leave();
  return 0;
} catch (const std::exception& problem) {
  std::fprintf(stderr, "practice: %s\n", problem.what());
  return 1;
}
