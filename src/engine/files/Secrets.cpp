/*
 * Keeps secrets in the desktop's secret service through libsecret, or in a file when the service
 * is absent or fails. read and write work on entries in memory, and ask brings an entry and its
 * store together, with one call per key at a time. Answers arrive while poll runs the GLib main
 * context; done passes them to answered, which updates the entry and asks again, in case more is
 * left to do.
 */
#include "engine/files/Secrets.h"

#include <libsecret/secret.h>

#include <memory>

#include "engine/core/report.h"

namespace {
const SecretSchema schema = {
    "game.secret",
    SECRET_SCHEMA_NONE,
    {{"key", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"folder", SECRET_SCHEMA_ATTRIBUTE_STRING}}};
}  // namespace

struct Secrets::Call {
  // Cleared by giveUp, after which the call only waits for its callback to free it.
  Secrets* owner;  // none once nobody waits for the answer
  std::string key;
  std::optional<std::string> saving;  // none: looking it up
  bool asksUser = false;              // to open what he has locked away
  std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now();
  std::unique_ptr<GCancellable, decltype(&g_object_unref)> cancel{g_cancellable_new(), g_object_unref};

  void begin() {
    GHashTable* attributes =
        secret_attributes_build(&schema, "key", key.c_str(), "folder", owner->folder_.c_str(), nullptr);
    const int lookingUp = SECRET_SEARCH_LOAD_SECRETS | (asksUser ? SECRET_SEARCH_UNLOCK : 0);
    if (!saving)
      secret_service_search(nullptr, &schema, attributes, SecretSearchFlags(lookingUp), cancel.get(), done,
                            this);
    else if (saving->empty())
      secret_password_clearv(&schema, attributes, cancel.get(), done, this);
    else
      secret_password_storev(&schema, attributes, SECRET_COLLECTION_DEFAULT, "Sign-in of the game",
                             saving->c_str(), cancel.get(), done, this);
    g_hash_table_unref(attributes);
  }

  static void done(GObject*, GAsyncResult* result, gpointer data) {
    // The call owns itself while libsecret works on it; from here on it is freed on return unless
    // it is released for another round.
    std::unique_ptr<Call> call(static_cast<Call*>(data));
    if (!call->owner) return;
    GError* error = nullptr;
    std::optional<std::string> value = call->saving;
    if (!value)
      value = found(result, &error);
    else if (value->empty())
      secret_password_clear_finish(result, &error);
    else
      secret_password_store_finish(result, &error);
    // The item was found but its secret couldn't be loaded. The first time, the search is repeated
    // with leave to ask the user; the second time, this counts as a failure.
    const bool isLocked = !value && !error;
    if (error) value.reset();
    g_clear_error(&error);
    if (isLocked && !std::exchange(call->asksUser, true)) return call.release()->begin();
    call->owner->answered(*call, std::move(value));
  }

  /// Nothing while the user has locked the secrets away.
  static std::optional<std::string> found(GAsyncResult* result, GError** error) {
    // Stays empty when no item matches, which is a valid answer, unlike none.
    std::optional<std::string> value = "";
    GList* items = secret_service_search_finish(nullptr, result, error);
    if (items) {
      SecretValue* secret = secret_item_get_secret(SECRET_ITEM(items->data));
      const char* text = secret ? secret_value_get_text(secret) : nullptr;
      value = text ? std::optional<std::string>(text) : std::nullopt;
      if (secret) secret_value_unref(secret);
    }
    g_list_free_full(items, g_object_unref);
    return value;
  }
};

Secrets::Secrets(const Files& files, std::chrono::milliseconds patience)
    : folder_(files.writable().string()),
      file_(files, "secrets.json"),
      patience_(patience),
      desktop_(patience.count() > 0) {}

Secrets::~Secrets() {
  for (auto& [key, entry] : entries_) {
    if (entry.call) giveUp(*entry.call);
    // What the service hasn't confirmed goes into the file, where ask looks first.
    if (entry.unsaved) file_.set(key, *entry.value);
  }
}

std::string Secrets::value(std::string_view key) const {
  auto found = entries_.find(key);
  return found == entries_.end() ? "" : found->second.value.value_or("");
}

void Secrets::read(std::string_view key, Reader then) {
  auto& [name, entry] = *entries_.try_emplace(std::string(key)).first;
  entry.readers.push_back(std::move(then));
  if (entry.value)
    tell(entry);
  else
    ask(name, entry);
}

void Secrets::write(std::string_view key, std::string value) {
  auto& [name, entry] = *entries_.try_emplace(std::string(key)).first;
  // Before the first answer there is no value, so even an empty text gets past this.
  if (entry.value == value) return;
  entry.value = std::move(value);
  entry.unsaved = true;
  ask(name, entry);
  tell(entry);
}

void Secrets::tell(Entry& entry) {
  // The copy and the emptied list let a reader call read or write for the same key; each reader is
  // told once.
  const std::string value = *entry.value;
  for (auto& reader : std::exchange(entry.readers, {})) reader(value);
}

void Secrets::ask(const std::string& key, Entry& entry) {
  // A change made during a call isn't lost: answered comes back here when the call ends.
  if (entry.call) return;
  if (!entry.value && (!desktop_ || file_.has(key))) {
    entry.value = file_.text(key);
    entry.unsaved = desktop_;  // the service answers again: it moves there
    tell(entry);
  }
  if (entry.value && !entry.unsaved) return;
  if (!desktop_) {
    entry.unsaved = false;
    file_.set(key, *entry.value);
    file_.flush();
    return;
  }

  entry.call = new Call{this, key, entry.value};
  entry.call->begin();
}

void Secrets::answered(const Call& call, std::optional<std::string> value) {
  Entry& entry = entries_[call.key];
  entry.call = nullptr;
  if (!value) {
    if (desktop_) sayLine("no secret service: secrets are kept in a file that only you can read");
    desktop_ = false;
  } else if (call.saving) {
    // If "a" was being saved while "b" was written, the answer is "a", the entry stays unsaved,
    // and the ask below saves "b".
    entry.unsaved = entry.value != value;  // changed again meanwhile
    // The copy in the file goes only once the service has confirmed the secret.
    file_.remove(call.key);
    file_.flush();
  } else if (!entry.value) {
    entry.value = std::move(value);
    tell(entry);
  }
  ask(call.key, entry);
}

void Secrets::giveUp(Call& call) {
  // Cleared before cancelling, so that the callback can't reach this object any more.
  call.owner = nullptr;
  g_cancellable_cancel(call.cancel.get());
}

void Secrets::poll() {
  bool waiting = false;
  for (auto& [key, entry] : entries_) waiting |= entry.call != nullptr;
  if (!waiting) return;
  // Handles what is ready without blocking the frame.
  while (g_main_context_iteration(nullptr, false)) {
  }
  for (auto& [key, entry] : entries_) {
    Call* call = entry.call;
    // The desktop may ask the user first, who takes his time.
    if (!call || call->saving || call->asksUser || std::chrono::steady_clock::now() - call->since < patience_)
      continue;
    giveUp(*call);
    // An answer without a value turns to the file, for this key and for later requests.
    answered(*call, {});
  }
}
