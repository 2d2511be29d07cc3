#include "common/View.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/Shown.h"
#include "engine/core/report.h"
#include "engine/ui/Text.h"
#include "model/UserDataModel.h"

View::View(Node& node) : Controller(node) {}
View::~View() = default;

void View::missing(const Node& root, std::string_view name) {
  reportProblem(fmt::format("\"{}\" has no fitting widget \"{}\"", root.name(), name));
}

Node& View::standIn() {
  // Made at the first miss and shared by the later ones; a view whose layout is complete never has
  // this node.
  if (!standIns_) {
    standIns_ = node().make<Node>();
    standIns_->setVisible(false);
  }
  return *standIns_;
}

void View::setText(std::string_view name, std::string text) { widget<Text>(name).setText(std::move(text)); }

void View::work(Job job) {
  // Stopped before the new job gets its timer, so a view has at most one job running.
  engine().timers.stop(jobTimer_);
  // A job may start the next one, so each knows its own timer and lives until its step has ended.
  auto running = std::make_shared<std::pair<Job, Timer>>(std::move(job), Timer());
  running->second = jobTimer_ = every(0, [running](double, bool) {
    if (!running->first.step()) engine().timers.stop(running->second);
  });
}

void View::showsFrom(std::type_index place, Callback<void()> f) {
  client().shown->fill(*this, place, own(std::move(f)));
}

void View::shows(const Inquiry& question, Callback<void(const Value&)> take) { shows(question, take, {}); }

void View::shows(const Inquiry& question, Callback<void(const Value&)> take, const Asking& how) {
  client().shown->ask(*this, question, own(std::move(take)), how);
}

Events& View::events() { return client().events; }

void View::hear(std::vector<MsgType> types, Callback<void(const Value&)> f) {
  UserDataModel& model = client().model;
  const uint64_t key =
      model.addMsgListener(own([types = std::move(types), f = std::move(f)](const Message& message) {
        if (std::ranges::find(types, message.t) != types.end()) f(message.c);
      }));
  // A shared_ptr made with a deleter runs it even for a null pointer, so dropping the entry
  // removes the listener. The weak pointer covers a model that is destroyed before the view.
  listening_.emplace_back(nullptr, [model = Weak<UserDataModel>(model), key](void*) {
    if (model) model->removeMsgListener(key);
  });
}
