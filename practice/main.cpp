// The practice server as a program. The first line that it prints is the address to give to the client; it
// ends together with the program that started it.
//
//   practice_server           forgets everything at its end
//   practice_server FOLDER    remembers there. While another one serves from there, it tells that one's
//   address;
//                             once that one has ended, it takes over its players.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <stdexcept>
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

}  // namespace

int main(int count, char** texts) try {
  const std::filesystem::path folder = count > 1 ? texts[1] : "";
  int file = -1, port = 0;
  if (!folder.empty()) {
    umask(077);  // there are passwords in it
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
    server.recall(folder / "journal");
  }
  tell(server.url());
  while (isNeeded()) server.poll(interval);
  return 0;
} catch (const std::exception& problem) {
  std::fprintf(stderr, "practice: %s\n", problem.what());
  return 1;
}
