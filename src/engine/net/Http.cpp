#include "engine/net/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <fstream>

namespace fs = std::filesystem;
using SteadyClock = std::chrono::steady_clock;

struct HttpRequest::Transfer {
  Transfer(HttpLimits limits, Http::Done done) : limits(limits), done(std::move(done)) {}
  ~Transfer() { end(); }

  HttpLimits limits;
  Http::Done done;
  HttpReply reply;
  SteadyClock::time_point deadline = SteadyClock::now() + limits.time;
  int64_t received = 0;
  bool finished = false;
  CURLM* multi = nullptr;
  CURL* easy = nullptr;  // null once this has ended
  curl_slist* headers = nullptr;

  // Downloads only.
  fs::path file, partial;
  std::ofstream out;
  Http::Progress progress;
  int64_t shown = 0, waitedFor = 0;

  void end() {
    if (!easy) return;
    curl_multi_remove_handle(multi, easy);
    curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
    easy = nullptr;
    out.close();
    std::error_code ignored;
    if (!partial.empty()) fs::remove(partial, ignored);
  }

  /// The first reason counts.
  void fail(std::string error) {
    if (reply.error.empty()) reply.error = std::move(error);
    finished = true;
  }

  void failToWrite() {
    reply.cannotWrite = true;
    fail("the file can't be written");
  }

  void openFile() {
    partial = file;
    partial += ".part";
    std::error_code ignored;
    fs::create_directories(file.parent_path(), ignored);
    out.open(partial, std::ios::binary);
    if (!out) failToWrite();
  }

  static size_t receive(char* data, size_t, size_t size, void* transfer) {
    return static_cast<Transfer*>(transfer)->take(data, size) ? size : 0;
  }

  bool take(const char* data, size_t size) {
    received += int64_t(size);
    if (received > limits.size) {
      fail("the answer is too long");
    } else if (file.empty()) {
      reply.body.append(data, size);
    } else {
      constexpr int64_t worthWaiting = 1024;
      if (received - waitedFor >= worthWaiting) {
        waitedFor = received;
        deadline = SteadyClock::now() + limits.time;
      }
      if (!out.write(data, std::streamsize(size))) failToWrite();
    }
    return !finished;
  }

  void finish(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    reply.status = int(status);
    if (result != CURLE_OK) return fail(curl_easy_strerror(result));
    if (status / 100 != 2) return fail("unexpected status " + std::to_string(status));
    finished = true;
    if (file.empty()) return;
    out.close();
    std::error_code error;
    if (out) fs::rename(partial, file, error);
    if (!out || error) failToWrite();
  }

  void showProgress() {
    if (!progress || received == shown) return;
    shown = received;
    curl_off_t total = 0;
    curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
    progress(received, std::max<int64_t>(total, 0));
  }
};

HttpRequest& HttpRequest::operator=(HttpRequest&& other) noexcept {
  HttpRequest(std::move(other)).transfer_.swap(transfer_);
  return *this;
}

HttpRequest::~HttpRequest() {
  if (auto transfer = transfer_.lock()) transfer->end();
}

Http::Http() {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  multi_ = curl_multi_init();
}

Http::~Http() {
  for (const auto& transfer : transfers_) transfer->end();
  curl_multi_cleanup(multi_);
  curl_global_cleanup();
}

HttpRequest Http::get(const std::string& url, Done done, HttpLimits limits) {
  return start(url, std::make_shared<Transfer>(limits, std::move(done)));
}

HttpRequest Http::post(const std::string& url, const std::string& body, const std::string& contentType,
                       Done done, HttpLimits limits) {
  auto transfer = std::make_shared<Transfer>(limits, std::move(done));
  auto request = start(url, transfer);
  transfer->headers = curl_slist_append(nullptr, ("Content-Type: " + contentType).c_str());
  curl_easy_setopt(transfer->easy, CURLOPT_HTTPHEADER, transfer->headers);
  curl_easy_setopt(transfer->easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
  curl_easy_setopt(transfer->easy, CURLOPT_COPYPOSTFIELDS, body.data());
  return request;
}

HttpRequest Http::download(const std::string& url, fs::path file, Done done, Progress progress,
                           HttpLimits limits) {
  auto transfer = std::make_shared<Transfer>(limits, std::move(done));
  transfer->file = std::move(file);
  transfer->progress = std::move(progress);
  if (std::ranges::any_of(transfers_,
                          [&](const auto& other) { return other->easy && other->file == transfer->file; }))
    transfer->fail("the file is being downloaded already");
  else
    transfer->openFile();
  return start(url, std::move(transfer));
}

HttpRequest Http::start(const std::string& url, std::shared_ptr<Transfer> transfer) {
  CURL* easy = transfer->easy = curl_easy_init();
  transfer->multi = multi_;
  curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
  curl_easy_setopt(easy, CURLOPT_PRIVATE, transfer.get());
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, transfer.get());
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &Transfer::receive);
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
  curl_easy_setopt(easy, CURLOPT_FAILONERROR, 1L);
  // Dropping a request whose host is still being looked up must not hold up the frame.
  curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);
  // A proxy for the outside world can't reach a server on this machine.
  if (url.starts_with("http://127.0.0.1")) curl_easy_setopt(easy, CURLOPT_PROXY, "");
  if (!transfer->finished) curl_multi_add_handle(multi_, easy);
  transfers_.push_back(transfer);
  return HttpRequest(transfer);
}

void Http::poll() {
  std::erase_if(transfers_, [](const auto& transfer) { return !transfer->easy; });
  if (transfers_.empty()) return;
  int running = 0, waiting = 0;
  curl_multi_perform(multi_, &running);
  while (CURLMsg* message = curl_multi_info_read(multi_, &waiting)) {
    Transfer* transfer = nullptr;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
    transfer->finish(message->data.result);
  }
  // Callbacks may start and drop requests, and even end this object.
  for (const auto transfers = transfers_; const auto& transfer : transfers) {
    if (transfer->easy) transfer->showProgress();
    if (!transfer->easy) continue;
    if (!transfer->finished && SteadyClock::now() > transfer->deadline) transfer->fail("no answer in time");
    if (!transfer->finished) continue;
    std::erase(transfers_, transfer);
    transfer->end();
    transfer->done(transfer->reply);
  }
}
