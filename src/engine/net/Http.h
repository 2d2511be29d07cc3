// Web requests and downloads. They run beside the game and report in poll(), once a frame.
#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/lifetime.h"

struct HttpReply {
  int status = 0;  // 0 when no answer came
  std::string body;
  std::string error;         // why it failed, fit for a log line; empty when all went well
  bool cannotWrite = false;  // a download whose file can't be stored
  explicit operator bool() const { return error.empty(); }
};

struct HttpLimits {
  std::chrono::milliseconds time;  // for the whole answer; for a download: without receiving a kilobyte
  int64_t size;                    // bytes
};

/// A running request. When this goes away, the request ends at once and without a callback.
class HttpRequest {
 public:
  HttpRequest() = default;
  HttpRequest(HttpRequest&&) = default;
  HttpRequest& operator=(HttpRequest&& other) noexcept;
  ~HttpRequest();

  /// Lets the request run on by itself.
  void detach() { transfer_.reset(); }

 private:
  friend class Http;
  struct Transfer;
  explicit HttpRequest(std::weak_ptr<Transfer> transfer) : transfer_(std::move(transfer)) {}

  std::weak_ptr<Transfer> transfer_;
};

/// Every request that isn't dropped calls `done` exactly once, in poll(). Anything but a status of 2xx is a
/// failure.
class Http {
 public:
  using Done = Callback<void(const HttpReply&)>;
  using Progress = Callback<void(int64_t received, int64_t total)>;  // total is 0 when the server didn't say

  static constexpr HttpLimits kTextLimits{std::chrono::seconds(10), 16 << 20};
  static constexpr HttpLimits kFileLimits{std::chrono::seconds(10), int64_t(2) << 30};

  Http();
  ~Http();
  Http(const Http&) = delete;

  [[nodiscard]] HttpRequest get(const std::string& url, Done done, HttpLimits limits = kTextLimits);
  [[nodiscard]] HttpRequest post(const std::string& url, const std::string& body,
                                 const std::string& contentType, Done done, HttpLimits limits = kTextLimits);
  /// The file appears under its name only when it is complete; one that stands there is replaced then.
  [[nodiscard]] HttpRequest download(const std::string& url, std::filesystem::path file, Done done,
                                     Progress progress = {}, HttpLimits limits = kFileLimits);

  void poll();

 private:
  using Transfer = HttpRequest::Transfer;
  HttpRequest start(const std::string& url, std::shared_ptr<Transfer> transfer);

  void* multi_;
  std::vector<std::shared_ptr<Transfer>> transfers_;
};
