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

/// A function that is skipped once its maker has ended.
template <class F>
class OwnedFunction {
 public:
  OwnedFunction(Life life, F f) : life_(std::move(life)), f_(std::move(f)) {}
  const Life& life() const { return life_; }

  template <class... Args>
  requires std::is_invocable_v<F&, Args...>
  auto operator()(Args&&... args) const {
    using R = std::invoke_result_t<F&, Args...>;
    if constexpr (std::is_void_v<R>) {
      if (life_) f_(std::forward<Args>(args)...);
    } else {
      return life_ ? f_(std::forward<Args>(args)...) : R();
    }
  }

 private:
  Life life_;
  mutable F f_;
};

/// For a function that holds copies and handles, and nothing that could end: ownerless([id] { open(id); }).
template <class F>
OwnedFunction<F> ownerless(F f) {
  return {Life(), std::move(f)};
}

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
  OwnedFunction<F> own(F f) const {
    return {life(), std::move(f)};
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
  requires(!std::is_base_of_v<Callback, F> && std::is_invocable_r_v<R, F&, Args...>) Callback(F f)
      : function_(std::make_shared<std::function<R(Args...)>>(std::move(f))) {}

  explicit operator bool() const { return function_ != nullptr; }
  R operator()(Args... args) const {
    if (auto running = function_) return (*running)(std::forward<Args>(args)...);
    return R();
  }

 private:
  std::shared_ptr<std::function<R(Args...)>> function_;
};

template <class Signature>
class Owned;

/// Whether a function can be kept by anybody: it captures nothing, or knows its maker.
template <class F>
constexpr bool knowsMaker = std::is_empty_v<F> || std::is_pointer_v<F>;
template <class F>
constexpr bool knowsMaker<OwnedFunction<F>> = true;
template <class Signature>
constexpr bool knowsMaker<Owned<Signature>> = true;

/// A callback that somebody keeps who may outlive its maker: a request, a box, another window. A lambda that
/// captures something has to say whose it is, or it doesn't compile.
///
///   request(build::FAMILY_LIST(), own([this](const Value& c) { fill(c); }));
template <class R, class... Args>
class Owned<R(Args...)> : public Callback<R(Args...)> {
 public:
  Owned() = default;
  Owned(std::nullptr_t) {}
  template <class F>
  requires(!std::is_base_of_v<Owned, F> && std::is_invocable_r_v<R, F&, Args...>) Owned(F f)
      : Callback<R(Args...)>(f) {
    static_assert(knowsMaker<F>,
                  "write own([this] { ... }), or ownerless([id] { ... }) where nothing can end");
    if constexpr (requires { f.life(); }) life_ = f.life();
  }

  /// That of the maker.
  const Life& life() const { return life_; }

 private:
  Life life_;
};
