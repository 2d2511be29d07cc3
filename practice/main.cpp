// The practice server as a program. The first line that it prints is the address to give to the client; it
// ends together with the program that started it.
#include <unistd.h>

#include <cstdio>
#include <exception>

#include "practice/PracticeServer.h"

int main() try {
  const pid_t parent = getppid();
  PracticeServer server;
  std::puts(server.url().c_str());
  std::fflush(stdout);
  while (getppid() == parent) server.poll(std::chrono::milliseconds(100));
  return 0;
} catch (const std::exception& problem) {
  std::fprintf(stderr, "practice: %s\n", problem.what());
  return 1;
}
