#include "app/parse/backend.h"

namespace app::backend {
namespace {

using namespace engine;

std::string sessionToken;
std::function<void(const std::string&)> sessionEnded;

Reply replyOf(const HttpAnswer& answer) {
  if (!answer.error.empty()) return {.error = "The request timed out."};
  if (answer.status >= 500) return {.error = "Server Error - Check Logs"};
  if (answer.status >= 400) return {.error = "Resource Not Found"};
  auto body = parseJson(answer.body);
  if (body && body->is_object() && body->contains("result")) return {.result = std::move((*body)["result"])};
  std::string refusal = body && body->is_object() ? textAt(*body, "error") : "";
  if (refusal.empty()) return {.error = "Data could not be decoded"};
  return {.error = refusal, .refused = true};
}

}  // namespace

void setSessionToken(const std::string& token) { sessionToken = token; }
void onSessionEnded(std::function<void(const std::string&)> ended) { sessionEnded = std::move(ended); }

void run(const std::string& function, const Json& parameters, Replied replied) {
  HttpRequest request{.url = "https://" + setting("applicationId") + "/api/" + function,
                      .method = "POST",
                      .headers = {{"Content-Type", "application/json"}, {"X-Api-Key", setting("apiKey")}},
                      .body = parameters.dump(-1, ' ', false, Json::error_handler_t::replace)};
  if (!sessionToken.empty()) request.headers.emplace_back("X-Session-Token", sessionToken);
  http(std::move(request), [replied = std::move(replied), token = sessionToken](const HttpAnswer& answer) {
    const Reply reply = replyOf(answer);
    if (reply.error == "Please sign in first." && !token.empty() && token == sessionToken) {
      sessionToken = "";
      if (sessionEnded) sessionEnded(token);
    }
    replied(reply);
  });
}

void query(const Query& query, Replied replied) {
  run("query",
      {{"class", query.objectClass}, {"where", query.where}, {"limit", query.limit}, {"skip", query.skip}},
      [replied = std::move(replied)](const Reply& reply) {
        bool isList = reply.failed() || reply.result.is_array();
        replied(isList ? reply : Reply{.error = "Data could not be decoded"});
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
