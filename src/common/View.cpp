#include "common/View.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "engine/core/report.h"
#include "engine/ui/Text.h"

void View::missing(const Node& root, std::string_view name) {
  reportProblem(fmt::format("\"{}\" has no fitting widget \"{}\"", root.name(), name));
}

void View::setText(std::string_view name, std::string text) { widget<Text>(name).setText(std::move(text)); }

void View::work(Job job) {
  engine().timers.stop(jobTimer_);
  job_ = std::move(job);
  jobTimer_ = every(0, [this](double, bool) {
    if (!job_.step()) engine().timers.stop(jobTimer_);
  });
}

void View::onEvent(std::string_view name, Callback<void(const Value&)> f) {
  client().events.listen(name, own(std::move(f)), life());
}
