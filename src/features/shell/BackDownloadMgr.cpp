/*
 * Works off a stored list of resources still to be fetched. checkAndDownload hands each record to
 * files_, and the answer comes back through arrived or failed. A success ends in inPlace, which
 * shortens the list, writes it to disk and updates the waiting mask. underWay_ holds the paths
 * asked for and not yet answered, so a repeated check doesn't ask for them twice.
 */
#include "shell/BackDownloadMgr.h"

#include <fstream>
#include <sstream>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "engine/core/report.h"
#include "engine/files/md5.h"
#include "model/formatText.h"
#include "shell/shell.h"

namespace fs = std::filesystem;

static constexpr const char* indexName = "net_res_data.data";

void startNetResources() {
  constexpr const char* name = "BackDownloadMgr";
  // A later call finds the node again and only repeats the check. The cast below relies on this
  // controller being the first one attached to the node.
  Node* node = engine().overlay().find(name);  // one for the whole run
  if (!node) {
    node = &engine().overlay().make<Node>();
    node->setName(name);
    node->attach(std::make_unique<BackDownloadMgr>(*node));
  }
  static_cast<BackDownloadMgr&>(*node->controllers().front()).checkAndDownload();
}

/// Where they lie unless the update check has named another place.
static std::string resourceHost() {
  if (!client().netResHostOverride.empty()) return client().netResHostOverride;
  return client().store.text("patchServer", client().options.accountServerUrl) +
         "/slg_qz_patch/update/net_res/1";
}

/// What is left of the list that the game came with, or was updated to.
static Value readIndex(const fs::path& rewritten) {
  // The rewritten list counts only while its "original" sum equals the MD5 of the index found now.
  // Another index gives another sum, so the progress is dropped and the full new list is taken.
  const auto original = engine().files.find(indexName);
  const std::string sum = original ? fileMd5(*original) : "";
  std::ostringstream text;
  if (std::ifstream in(rewritten, std::ios::binary); in) text << in.rdbuf();
  Value index = parseJson(text.str());
  if (index && index["original"].text() == sum) return index;
  index = parseJson(engine().files.read(indexName).value_or(""));
  // Records that aren't tables are dropped here, because the code further on reads a "path" from
  // each.
  for (const char* list : {"require_files", "files"}) {
    Value records = Value::list();
    for (const Value& item : index[list].items())
      if (item.kind() == Value::Kind::table) records.push(item);
    index.set(list, records);
  }
  index.set("original", sum);
  return index;
}

// The members build on one another in the order of their declaration: indexFile_ needs savePath
// from files_, and index_ is read from indexFile_.
BackDownloadMgr::BackDownloadMgr(Node& node)
    : Controller(node),
      files_(resourceHost()),
      indexFile_(files_.savePath / indexName),
      index_(readIndex(indexFile_)) {
  files_.addSearchPaths(index_["search_paths"]);
}

void BackDownloadMgr::checkAndDownload() {
  for (const char* list : {"require_files", "files"}) {
    // A file that is there already calls back from within loadByPath, and inPlace then replaces
    // the list in index_. The loop therefore walks a copy.
    const Value items = index_[list].copy();  // some may be there already, and leave the list at once
    for (const Value& item : items.items())
      if (underWay_.insert(item["path"].toText()).second)
        files_.loadByPath(item["path"].toText(),
                          own([this, item](const fs::path& file) { arrived(item, file); }),
                          own([this, item](const fs::path& file) { failed(item, file); }));
  }
}

void BackDownloadMgr::arrived(const Value& item, const fs::path& file) {
  if (file.extension() != ".zip") return inPlace(item);
  engine().archives.unpack(file, files_.savePath, own([this, item, file](const std::string& problem) {
                             if (!problem.empty()) {
                               logLine("[BackDownloadMgr]unzip fail, " + problem);
                               // The archive is deleted by failed, or loadByPath would find the
                               // same broken file next time and hand it over again.
                               return failed(item, file);
                             }
                             std::error_code ignored;
                             fs::remove(file, ignored);
                             inPlace(item);
                           }));
}

void BackDownloadMgr::inPlace(const Value& item) {
  underWay_.erase(item["path"].toText());
  for (const Value& picture : item["files"].items()) engine().pictures.refresh(picture.text());
  for (const char* list : {"require_files", "files"}) {
    Value left = Value::list();
    // Matching goes by path and covers both lists, so duplicates of a record leave together.
    for (const Value& other : index_[list].items())
      if (other["path"].text() != item["path"].text()) left.push(other);
    index_.set(list, left);
  }
  // Written after each arrival, so progress outlives a run that is cut short. If writing fails,
  // the list in memory still holds, but the next start reads the older one.
  if (const std::string problem = replaceFile(indexFile_, toJson(index_)); !problem.empty())
    logLine("*nr ERROR: " + problem);
  if (waiting_) showRequired();
}

// The record stays on the list, so a later check tries it again. An empty `file` means that the
// path was refused and there is nothing to delete.
void BackDownloadMgr::failed(const Value& item, const fs::path& file) {
  std::error_code ignored;
  if (!file.empty()) fs::remove(file, ignored);
  const Value& required = index_["require_files"];
  const std::string path = item["path"].toText();
  underWay_.erase(path);
  const bool isRequired =
      std::ranges::any_of(required.items(), [&](const Value& other) { return other["path"].text() == path; });
  // isOver_ is set only for a required record, as the test before it stops early. Several required
  // failures thus show one box.
  if (!isRequired || std::exchange(isOver_, true)) return;
  showOkBox(formatText("resourceNotDownloaded"_text, path), [](bool) { client().leave(false); });
}

void BackDownloadMgr::waitRequired() {
  // With nothing required outstanding no mask is made, and waiting_ stays as it was.
  if (requiredCount() > 0) waiting_ = showWaitMask();
  if (waiting_) showRequired();
}

void BackDownloadMgr::showRequired() {
  // inPlace calls this after each arrival, so two outstanding parts give a tip for 2, then for 1,
  // and at 0 the token is let go.
  if (requiredCount() > 0) return showTip(formatText("partsStillOnTheirWay"_text, requiredCount()));
  waiting_ = nullptr;
}
