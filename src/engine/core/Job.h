#pragma once

#include <coroutine>
#include <exception>
#include <utility>

/// Work cut into steps, written as one function: Job fill() { for (...) { addRow(); co_await nextFrame; } }
/// It runs a step a frame where Engine or a controller's `work` is given it, and ends with its owner.
class Job {
 public:
  struct promise_type {
    Job get_return_object() { return Job(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { std::terminate(); }
  };

  Job() = default;
  Job(Job&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
  Job& operator=(Job&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  ~Job() {
    if (handle_) handle_.destroy();
  }

  bool done() const { return !handle_ || handle_.done(); }
  /// Runs to the next co_await; true while there is more to do.
  bool step() {
    if (!done()) handle_.resume();
    return !done();
  }

 private:
  explicit Job(std::coroutine_handle<promise_type> handle) : handle_(handle) {}
  std::coroutine_handle<promise_type> handle_;
};

inline constexpr std::suspend_always nextFrame{};
