#include "app/parse/backend.h"

#include <algorithm>

#include "app/parse/tasks.h"

namespace app::backend {
namespace {

using namespace engine;

// The service ends a list at 2 MB, even if more records were requested. So a reply of about this size may
// be incomplete.
constexpr std::size_t truncatedListSize = 1'900'000;

std::string currentToken;
std::vector<std::function<void(const std::string&)>> sessionEndListeners;

Reply replyOf(const HttpResponse& response) {
  if (!response.error.empty()) return {.error = "The request timed out."};
  if (response.status >= 500) return {.error = "Server Error - Check Logs"};
  if (response.status >= 400) return {.error = "Resource Not Found"};
  auto body = parseJson(response.body);
  if (body && body->is_object() && body->contains("result"))
    return {.result = std::move((*body)["result"]), .size = response.body.size()};
  std::string refusal = body && body->is_object() ? textAt(*body, "error") : "";
  if (refusal.empty()) return {.error = "Data could not be decoded"};
  return {.error = refusal, .refused = true};
}

void send(HttpRequest request, Replied replied) {
  request.method = "POST";
  request.url = "https://" + setting("applicationId") + "/api/" + request.url;
  request.headers.emplace_back("X-Api-Key", setting("apiKey"));
  if (!currentToken.empty()) request.headers.emplace_back("X-Session-Token", currentToken);
  http(std::move(request),
       [replied = std::move(replied), token = currentToken](const HttpResponse& response) {
         const Reply reply = replyOf(response);
         if (reply.error == "Please sign in first.") endSession(token);
         replied(reply);
       });
}

}  // namespace

void setSessionToken(const std::string& token) { currentToken = token; }
const std::string& sessionToken() { return currentToken; }
void endSession(const std::string& token) {
  if (token.empty() || token != currentToken) return;
  currentToken = "";
  for (auto& listener : sessionEndListeners) listener(token);
}
void onSessionEnded(std::function<void(const std::string&)> ended) {
  sessionEndListeners.push_back(std::move(ended));
}

void run(const std::string& function, const Json& parameters, Replied replied) {
  send({.url = function,
        .headers = {{"Content-Type", "application/json"}},
        .body = parameters.dump(-1, ' ', false, Json::error_handler_t::replace)},
       std::move(replied));
}

void upload(const std::string& name, const Path& file, Replied replied) {
  send({.url = "upload?name=" + percentEncoded(name), .bodyFile = file},
       [replied = std::move(replied)](const Reply& reply) {
         if (reply.failed()) return replied(reply);
         replied({.result = "https://" + setting("applicationId") + "/" + textAt(reply.result, "name")});
       });
}

void query(const Query& query, Replied replied) {
  run("query",
      {{"class", query.objectClass}, {"where", query.where}, {"limit", query.limit}, {"skip", query.skip}},
      [query, replied = std::move(replied)](const Reply& reply) {
        if (reply.failed()) return replied(reply);
        if (!reply.result.is_array()) return replied({.error = "Data could not be decoded"});
        const int found = static_cast<int>(reply.result.size());
        if (reply.size < truncatedListSize || found >= query.limit) return replied(reply);
        backend::query({query.objectClass, query.where, query.limit - found, query.skip + found},
                       [replied, list = reply.result](const Reply& more) mutable {
                         if (more.failed()) return replied(more);
                         list.insert(list.end(), more.result.begin(), more.result.end());
                         replied({.result = std::move(list)});
                       });
      });
}

void get(const std::string& objectClass, const std::string& objectId, Replied replied) {
  run("get", {{"class", objectClass}, {"objectId", objectId}}, std::move(replied));
}

void create(const std::string& objectClass, const Json& fields, Replied replied) {
  run("create", {{"class", objectClass}, {"fields", fields}}, std::move(replied));
}

void update(const std::string& objectClass, const std::string& objectId, const Json& changedFields,
            Replied replied) {
  run("update", {{"class", objectClass}, {"objectId", objectId}, {"fields", changedFields}},
      std::move(replied));
}

void remove(const std::string& objectClass, const std::string& objectId, Replied replied) {
  run("delete", {{"class", objectClass}, {"objectId", objectId}}, std::move(replied));
}

}  // namespace app::backend

namespace app::cloud {

using namespace engine;

ReplyTask queryAll(std::string objectClass, Json where) {
  Json found = Json::array();
  for (std::string last;;) {
    where["objectId"] = with("$gt", last);
    Reply page = co_await run(
        "query", with("class", objectClass, "where", where, "limit", 999, "sortField", "objectId"));
    if (page.failed()) co_return page;
    if (!page.result.is_array()) co_return Reply{.error = "Data could not be decoded"};
    if (page.result.empty()) break;  // a short page may not be the last one: long replies are truncated
    found.insert(found.end(), page.result.begin(), page.result.end());
    last = textAt(found.back(), "objectId");
  }
  std::ranges::stable_sort(found.get_ref<Json::array_t&>(), {},
                           [](auto& object) { return numberAt(object, "createdAt"); });
  co_return Reply{.result = std::move(found)};
}

}  // namespace app::cloud
