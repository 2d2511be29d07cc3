/*
 * Downloads files into savePath, with one entry in requests_ for each path. loadByPath adds
 * callbacks to the entry, startNext fills free slots, and download retries until it can report. It
 * then drops the entry, lets the next one start and tells all who asked. addSearchPaths works
 * apart from this and only changes the engine's search order.
 */
#include "shell/NetResMgr.h"

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/net/url.h"
#include "shell/updateLayer.h"

namespace fs = std::filesystem;

static constexpr int downloadsAtATime = 5, mostRetries = 4;

NetResMgr::NetResMgr(std::string host)
    : savePath(engine().files.writable() / "emp_net_res"), host_(std::move(host)) {}

void NetResMgr::loadByPath(const std::string& path, Done onOk, Done onFail) {
  const auto inside = pathInside(path);
  if (!inside) {
    logLine("*nr ERROR: a path that leads elsewhere: " + path);
    return onFail({});
  }
  std::error_code none;
  if (fs::is_regular_file(savePath / *inside, none)) return onOk(savePath / *inside);
  Request& request = requests_[inside->string()];
  // Asking again for a path under way joins the same transfer and gives it its full number of
  // retries anew.
  request.retryTimes = 0;
  request.callbacks.push_back(std::move(onOk));
  request.failCallbacks.push_back(std::move(onFail));
  startNext();
}

void NetResMgr::startNext() {
  auto running = std::ranges::count_if(requests_, [](const auto& entry) { return entry.second.runs; });
  for (auto& [path, request] : requests_) {
    if (running >= downloadsAtATime) return;
    // Marks and tests in one step: a running entry is skipped, a waiting one now counts as
    // running. Entries start in the order of their paths, not of the asking.
    if (std::exchange(request.runs, true)) continue;
    running++;
    download(path);
  }
}

void NetResMgr::download(const std::string& path) {
  requests_[path].transfer = engine().http.download(
      host_ + "/" + urlEncodePath(path), savePath / path, own([this, path](const HttpReply& reply) {
        Request& request = requests_[path];
        // The count is compared before it grows: 0 to 3 lead to a retry and 4 gives up, which
        // makes five attempts. The entry keeps its slot meanwhile.
        if (!reply && request.retryTimes++ < mostRetries) return download(path);
        if (!reply) logLine("*nr ERROR: " + path + ": " + reply.error);
        // Copied first, because erasing the entry destroys its callbacks. They run last, so one
        // that asks for the same path again gets a fresh entry.
        const auto callbacks = reply ? request.callbacks : request.failCallbacks;
        requests_.erase(path);
        startNext();
        for (const Done& done : callbacks) done(savePath / path);
      }));
}

void NetResMgr::addSearchPaths(const Value& paths) {
  auto all = engine().files.searchPaths();
  auto isOfLanguages = [](const fs::path& folder) {
    return folder.string().find("i18n") != std::string::npos;
  };
  const fs::path updates = updateStoragePath();
  // An index, as inserting would invalidate an iterator. Each folder goes in at this same place,
  // so later ones come first: [updates, package] with a and b becomes [updates, b, a, package].
  const auto at =
      std::ranges::find_if(all,
                           [&](const fs::path& folder) {
                             return !folder.string().starts_with(updates.string()) && !isOfLanguages(folder);
                           }) -
      all.begin();
  for (const Value& path : paths.items()) {
    auto inside = pathInside(path.text());
    if (!inside) continue;
    // A path with an extension counts as a file, and its folder is taken: "ui/a.png" adds "ui".
    if (inside->has_extension()) inside = inside->parent_path();
    // Adding "" and taking the parent leaves no trailing slash, even when `inside` is empty, so
    // the duplicate test below compares like with like.
    const fs::path folder = (savePath / *inside / "").parent_path();
    const bool isForOthers =
        isOfLanguages(*inside) && inside->string().find(engine().texts.language()) == std::string::npos;
    if (!isForOthers && std::ranges::find(all, folder) == all.end()) all.insert(all.begin() + at, folder);
  }
  engine().files.setSearchPaths(std::move(all));
  engine().refreshResources();
}
