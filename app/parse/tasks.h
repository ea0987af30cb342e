// Coroutines for requests to the services, so that several requests in a row read from top to bottom:
//
//   Reply taken = co_await run("getusers", with("newusername", name));
//   if (taken.failed()) co_return stopProgressDialog(...);
//
// A `DetachedTask` starts immediately, and nothing can wait for it. A `Task` returns a result with
// `co_return`, and starts when another coroutine awaits it. Both run on the main thread. Pass parameters by
// value, unless they exist longer than the coroutine.
//
// Don't create objects with braces within a co_await expression, because GCC 12 destroys them twice. For JSON
// objects, use `with` instead.
#pragma once

#include <coroutine>

#include "app/parse/backend.h"
#include "app/progress.h"

namespace app::cloud {

struct TaskPromise {
  std::suspend_never final_suspend() noexcept { return {}; }
  void unhandled_exception() {  // rethrows in the main loop, as if a callback had thrown
    engine::post([error = std::current_exception()] {
      if (progressDialogShown()) stopProgressDialog("");  // nothing else would close it
      std::rethrow_exception(error);
    });
  }
};

struct DetachedTask {
  struct promise_type : TaskPromise {
    DetachedTask get_return_object() { return {}; }
    std::suspend_never initial_suspend() { return {}; }
    void return_void() {}
  };
};

// An asynchronous operation that a coroutine can await. The function `start` begins the operation. It gets a
// callback for the result. This callback must only be called after `start` has returned.
template <class Value>
class Task {
 public:
  explicit Task(std::function<void(std::function<void(Value)>)> start) : start_(std::move(start)) {}
  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<> caller) {
    auto start = std::move(start_);
    start([this, caller](Value value) {
      value_.emplace(std::move(value));
      caller.resume();
    });
  }
  Value await_resume() { return std::move(*value_); }

  struct promise_type;
  struct FinalAwaiter : std::suspend_always {  // destroys the coroutine before its caller continues
    void await_suspend(std::coroutine_handle<promise_type> coroutine) noexcept {
      auto resultCallback = std::move(coroutine.promise().resultCallback);
      auto result = std::move(coroutine.promise().result);
      coroutine.destroy();
      if (result) resultCallback(std::move(*result));
    }
  };
  struct promise_type : TaskPromise {
    Task get_return_object() {
      return Task([this](auto done) {
        resultCallback = std::move(done);
        std::coroutine_handle<promise_type>::from_promise(*this).resume();
      });
    }
    std::suspend_always initial_suspend() { return {}; }
    FinalAwaiter final_suspend() noexcept { return {}; }
    void return_value(Value value) { result.emplace(std::move(value)); }
    std::function<void(Value)> resultCallback;
    std::optional<Value> result;  // empty after an exception
  };

 private:
  std::function<void(std::function<void(Value)>)> start_;
  std::optional<Value> value_;
};

// Suspends until the next pass of the main loop. A coroutine that knows its result without waiting must
// await this first. Otherwise its caller would get the result while it is still starting the coroutine, which
// `Task` doesn't allow.
inline Task<bool> yieldToMainLoop() {
  return Task<bool>([](auto done) { engine::post([done] { done(true); }); });
}

// Returns a JSON object: with("username", name, "limit", 1) is {"username": name, "limit": 1}.
inline engine::Json with() { return engine::Json::object(); }
template <class Value, class... More>
engine::Json with(const char* key, Value&& value, More&&... more) {
  engine::Json all = with(std::forward<More>(more)...);
  all[key] = std::forward<Value>(value);
  return all;
}

// Returns a copy of the record that only has these fields.
inline engine::Json only(const engine::Json& record, std::initializer_list<const char*> names) {
  engine::Json some = engine::Json::object();
  for (auto name : names)
    if (record.contains(name)) some[name] = record[name];
  return some;
}

using backend::Reply;
using ReplyTask = Task<Reply>;

inline ReplyTask run(std::string function, engine::Json parameters) {
  return ReplyTask([=](auto replied) { backend::run(function, parameters, replied); });
}
inline ReplyTask query(std::string objectClass, engine::Json where, int limit = 999, int skip = 0) {
  return ReplyTask([=](auto replied) { backend::query({objectClass, where, limit, skip}, replied); });
}
// Returns all matching objects, oldest first. This can take several queries. Each one continues after the
// last objectId of the previous reply, so no object is skipped if others are added or deleted meanwhile.
ReplyTask queryAll(std::string objectClass, engine::Json where);
inline ReplyTask getObject(std::string objectClass, std::string objectId) {
  return ReplyTask([=](auto replied) { backend::get(objectClass, objectId, replied); });
}
inline ReplyTask createObject(std::string objectClass, engine::Json fields) {
  return ReplyTask([=](auto replied) { backend::create(objectClass, fields, replied); });
}
inline ReplyTask updateObject(std::string objectClass, std::string objectId, engine::Json changedFields) {
  return ReplyTask([=](auto replied) { backend::update(objectClass, objectId, changedFields, replied); });
}
inline ReplyTask deleteObject(std::string objectClass, std::string objectId) {
  return ReplyTask([=](auto replied) { backend::remove(objectClass, objectId, replied); });
}

inline ReplyTask uploadToBackend(std::string name, engine::Path file) {
  return ReplyTask([=](auto replied) { backend::upload(name, file, replied); });
}

inline Task<engine::HttpResponse> httpDownload(std::string url, engine::Path into) {
  return Task<engine::HttpResponse>([=](auto ended) {
    engine::http({.url = url, .into = into}, std::function<void(const engine::HttpResponse&)>(ended));
  });
}
inline Task<engine::UnzipError> unpackArchive(engine::Path archive, engine::Path folder,
                                              engine::UnpackLimits limits) {
  return Task<engine::UnzipError>([=](auto done) { engine::unzip(archive, folder, done, {}, limits); });
}
inline Task<bool> addToArchive(engine::Path archive, engine::Path file, std::string as) {
  return Task<bool>(
      [=](auto done) { engine::addToZip(archive, file, as, [done](bool isError) { done(!isError); }); });
}

}  // namespace app::cloud
