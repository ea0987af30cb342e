// Chains of requests that read from top to bottom:
//
//   Chain signUp(std::string name) {                  // arguments by value: they outlive the call
//     Reply taken = co_await run("getusers", with("newusername", name));
//     if (taken.failed()) co_return tell(...);
//     ...
//   }
//
// A chain starts within the call and goes on by itself, on the app's one thread; nobody waits for it. One
// that others wait for gives them a result with `co_return`, and starts when they do:
//
//   Awaited<std::string> fileFetched(std::string name);
//
// Keep braces out of a co_await expression: GCC 12 destroys such temporaries twice. `with` stands in for
// them.
#pragma once

#include <coroutine>

#include "app/parse/backend.h"
#include "app/progress.h"

namespace app::cloud {

struct ChainEnd {
  std::suspend_never final_suspend() noexcept { return {}; }
  void unhandled_exception() {  // reaches the app's error listener, like that of any callback
    engine::post([error = std::current_exception()] {
      if (progressDialogShown()) stopProgressDialog("");  // nobody else is left to close it
      std::rethrow_exception(error);
    });
  }
};

struct Chain {
  struct promise_type : ChainEnd {
    Chain get_return_object() { return {}; }
    std::suspend_never initial_suspend() { return {}; }
    void return_void() {}
  };
};

// What a chain waits for: `start` gets the callback that the answer, which comes later, has to call.
template <class Value>
class Awaited {
 public:
  explicit Awaited(std::function<void(std::function<void(Value)>)> start) : start_(std::move(start)) {}
  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<> chain) {
    auto start = std::move(start_);
    start([this, chain](Value value) {
      value_.emplace(std::move(value));
      chain.resume();
    });
  }
  Value await_resume() { return std::move(*value_); }

  struct promise_type;
  struct End : std::suspend_always {  // all that the step has held is let go before others go on
    void await_suspend(std::coroutine_handle<promise_type> step) noexcept {
      auto answer = std::move(step.promise().answer);
      auto result = std::move(step.promise().result);
      step.destroy();
      if (result) answer(std::move(*result));
    }
  };
  struct promise_type : ChainEnd {
    Awaited get_return_object() {
      return Awaited([this](auto done) {
        answer = std::move(done);
        std::coroutine_handle<promise_type>::from_promise(*this).resume();
      });
    }
    std::suspend_always initial_suspend() { return {}; }
    End final_suspend() noexcept { return {}; }
    void return_value(Value value) { result.emplace(std::move(value)); }
    std::function<void(Value)> answer;
    std::optional<Value> result;  // none after an error
  };

 private:
  std::function<void(std::function<void(Value)>)> start_;
  std::optional<Value> value_;
};

// For a chain that has its answer at once: it comes later than the call all the same.
inline Awaited<bool> later() {
  return Awaited<bool>([](auto done) { engine::post([done] { done(true); }); });
}

// with("username", name, "limit", 1) is {"username": name, "limit": 1}.
inline engine::Json with() { return engine::Json::object(); }
template <class Value, class... More>
engine::Json with(const char* key, Value&& value, More&&... more) {
  engine::Json all = with(std::forward<More>(more)...);
  all[key] = std::forward<Value>(value);
  return all;
}

inline engine::Json only(const engine::Json& record, std::initializer_list<const char*> names) {
  engine::Json some = engine::Json::object();
  for (auto name : names)
    if (record.contains(name)) some[name] = record[name];
  return some;
}

using backend::Reply;
using AwaitedReply = Awaited<Reply>;

inline AwaitedReply run(std::string function, engine::Json parameters) {
  return AwaitedReply([=](auto replied) { backend::run(function, parameters, replied); });
}
inline AwaitedReply query(std::string objectClass, engine::Json where, int limit = 999, int skip = 0) {
  return AwaitedReply([=](auto replied) { backend::query({objectClass, where, limit, skip}, replied); });
}
// All that there are, the oldest first. Each page begins behind the last object of the one before, so that
// none is missed when somebody changes those that were listed.
AwaitedReply queryAll(std::string objectClass, engine::Json where);
inline AwaitedReply getObject(std::string objectClass, std::string objectId) {
  return AwaitedReply([=](auto replied) { backend::get(objectClass, objectId, replied); });
}
inline AwaitedReply createObject(std::string objectClass, engine::Json fields) {
  return AwaitedReply([=](auto replied) { backend::create(objectClass, fields, replied); });
}
inline AwaitedReply updateObject(std::string objectClass, std::string objectId, engine::Json changedFields) {
  return AwaitedReply([=](auto replied) { backend::update(objectClass, objectId, changedFields, replied); });
}
inline AwaitedReply deleteObject(std::string objectClass, std::string objectId) {
  return AwaitedReply([=](auto replied) { backend::remove(objectClass, objectId, replied); });
}

inline AwaitedReply uploaded(std::string name, engine::Path file) {
  return AwaitedReply([=](auto replied) { backend::upload(name, file, replied); });
}

inline Awaited<engine::HttpAnswer> fetched(std::string url, engine::Path into) {
  return Awaited<engine::HttpAnswer>([=](auto ended) {
    engine::http({.url = url, .into = into}, std::function<void(const engine::HttpAnswer&)>(ended));
  });
}
inline Awaited<engine::UnzipError> unpacking(engine::Path archive, engine::Path folder,
                                             engine::UnpackLimits limits) {
  return Awaited<engine::UnzipError>([=](auto done) { engine::unzip(archive, folder, done, {}, limits); });
}
inline Awaited<bool> packed(engine::Path archive, engine::Path file, std::string as) {
  return Awaited<bool>(
      [=](auto done) { engine::addToZip(archive, file, as, [done](bool isError) { done(!isError); }); });
}

}  // namespace app::cloud
