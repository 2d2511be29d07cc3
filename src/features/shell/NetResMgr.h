#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/core/lifetime.h"
#include "engine/net/Http.h"
#include "protocol/Value.h"

/// Fetches resource files that the package lacks into a folder of their own: a few at a time, and each once,
/// however many ask for it.
class NetResMgr : public Living {
 public:
  using Done = Owned<void(const std::filesystem::path& file)>;

  explicit NetResMgr(std::string host);

  const std::filesystem::path savePath;
  /// `path` leads from the host and from `savePath` to the file. One that is there already is handed over at
  /// once.
  void loadByPath(const std::string& path, Done onOk, Done onFail);
  /// Has resources looked up in folders below `savePath` too: after those of installed updates, before the
  /// package. A folder for another language is left out.
  void addSearchPaths(const Value& paths);

 private:
  struct Request {
    int retryTimes = 0;
    bool runs = false;
    std::vector<Done> callbacks, failCallbacks;
    HttpRequest transfer;
  };
  void startNext();
  void download(const std::string& path);

  std::string host_;
  std::map<std::string, Request> requests_;
};
