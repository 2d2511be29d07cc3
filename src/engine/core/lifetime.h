// Who holds what: a parent owns its nodes, a node owns its controllers, everyone else holds a Weak handle or
// a callback that knows its maker, and neither ever reaches something that has ended.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

/// Says whether its maker is still there.
class Life {
 public:
  Life() = default;  // the life of nothing: never ends
  explicit operator bool() const { return !alive_ || *alive_; }

 private:
  friend class Living;
  std::shared_ptr<bool> alive_;
};

/// Something whose end others must notice.
class Living {
 public:
  Living() = default;
  Living(const Living&) {}  // a copy lives a life of its own
  Living& operator=(const Living&) = delete;
  virtual ~Living();

  Life life() const;

  /// Wraps a function so that it is skipped once this has ended.
  template <class F>
  auto own(F f) const {
    return [life = life(), f = std::move(f)](auto&&... args) mutable {
      using R = std::invoke_result_t<F&, decltype(args)...>;
      if constexpr (std::is_void_v<R>) {
        if (life) f(std::forward<decltype(args)>(args)...);
      } else {
        return life ? f(std::forward<decltype(args)>(args)...) : R();
      }
    };
  }

 protected:
  /// From now on every handle reads as nothing, also those taken later.
  void end();

 private:
  mutable Life life_;
};

/// Points at something that others own; reads as nothing once that has ended.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* object) : object_(object) {
    if (object) life_ = object->life();
  }
  Weak(T& object) : Weak(&object) {}

  T* get() const { return object_ && life_ ? object_ : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }
  bool operator==(const Weak& o) const { return get() == o.get(); }

 private:
  T* object_ = nullptr;
  Life life_;
};

/// A function that may be absent, and may be replaced while it runs.
template <class Signature>
class Callback;

template <class R, class... Args>
class Callback<R(Args...)> {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}
  template <class F>
  requires(!std::is_same_v<std::decay_t<F>, Callback> && std::is_invocable_r_v<R, F&, Args...>) Callback(F f)
      : function_(std::make_shared<std::function<R(Args...)>>(std::move(f))) {}

  explicit operator bool() const { return function_ != nullptr; }
  R operator()(Args... args) const {
    if (auto running = function_) return (*running)(std::forward<Args>(args)...);
    return R();
  }

 private:
  std::shared_ptr<std::function<R(Args...)>> function_;
};
