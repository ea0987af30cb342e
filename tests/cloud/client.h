// A client that sends requests as the app does, and waits for each response.
#pragma once

#include <gtest/gtest.h>

#include <thread>

#include "engine/data/cipher.h"
#include "engine/data/database.h"
#include "engine/data/settings.h"
#include "engine/net/ftp.h"
#include "engine/net/http.h"
#include "tests/support/cloud.h"

namespace engine {

struct Client {
  explicit Client(const Cloud& cloud) : settings(cloud.settings()) {}

  std::string operator[](std::string_view name) const { return textAt(settings, name); }

  HttpResponse post(const std::string& call, const std::string& body) const {
    return httpBlocking({.url = "https://" + (*this)["applicationId"] + "/api/" + call,
                         .method = "POST",
                         .headers = {{"X-Api-Key", (*this)["apiKey"]}, {"X-Session-Token", token}},
                         .body = body});
  }

  // Returns {"result": ...} or {"error": "..."}, or the status if it is not 200.
  Json call(const std::string& name, const Json& arguments) const {
    auto response = post(name, arguments.dump());
    return response.status == 200 ? Json::parse(response.body) : Json(response.status);
  }

  // For calls that have to succeed: returns the result.
  Json get(const std::string& name, const Json& arguments) const {
    auto response = call(name, arguments);
    EXPECT_TRUE(response.is_object() && response.contains("result"))
        << name << " " << arguments << ": " << response;
    return response.is_object() ? response.value("result", Json()) : Json();
  }

  Json create(const std::string& cls, const Json& fields) const {
    return get("create", {{"class", cls}, {"fields", fields}});
  }

  // Returns the file's address, or the error.
  std::string upload(const std::string& name, const Bytes& file = "zip") const {
    const auto response = parseJson(post("upload?name=" + name, file).body).value_or(Json());
    return response.contains("error") ? textAt(response, "error")
                                      : (*this)["webAddress"] + "/" + textAt(response["result"], "name");
  }

  // `signUp` and `logIn` start a session, which all later requests of the client use.
  Json signUp(const std::string& name, const std::string& password = "secret") {
    auto account =
        get("register", {{"username", name}, {"password", password}, {"email", name + "@example.org"}});
    token = textAt(account, "sessionToken");
    return account;
  }
  void logIn(const std::string& email, const std::string& password) {
    token = textAt(get("login", {{"email", email}, {"password", password}}), "sessionToken");
  }

  void logInAsEditor(const Cloud& cloud) { logIn("edith@storymint.example", cloud.password("edith")); }
  Json logInAtSchool(const Cloud& cloud, const std::string& name) {
    const auto hash = toBase64(hmacSha1((*this)["passwordHashKey"], name + cloud.password(name)));
    auto account = get("schoollogin", {{"username", name}, {"password", hash}});
    token = textAt(account, "sessionToken");
    return account;
  }

  FtpServer ftp() const {
    return {(*this)["ftpHost"], std::stoi((*this)["ftpPort"]), (*this)["ftpUser"], (*this)["ftpPassword"],
            token};
  }

  // Returns a request to the storage, signed for the current user. `key` begins with the bucket.
  HttpRequest storageRequest(const std::string& method, const std::string& key, const Bytes& body = "",
                             const std::string& query = "", std::time_t time = std::time(nullptr)) const {
    char date[64];
    std::tm utc;  // `std::gmtime` would use one object for all threads that call this function
    std::strftime(date, sizeof date, "%a, %d %b %Y %H:%M:%S GMT", gmtime_r(&time, &utc));
    auto path = "/" + percentEncoded(key, "/"), digest = body.empty() ? "" : toBase64(md5(body));
    auto headers = extraHeaders;
    if (!token.empty()) headers["x-amz-security-token"] = token;
    std::string who;
    for (auto& [name, value] : headers) who += name + ":" + value + "\n";
    auto sign =
        hmacSha1((*this)["storageSecretKey"], method + "\n" + digest + "\n\n" + date + "\n" + who + path);
    HttpRequest request{
        .url = "https://" + (*this)["storageHost"] + path + query,
        .method = method,
        .headers = {{"Date", date},
                    {"Authorization", "AWS " + (*this)["storageKeyId"] + ":" + toBase64(sign)}},
        .body = body};
    if (!digest.empty()) request.headers.push_back({"Content-MD5", digest});
    request.headers.insert(request.headers.end(), headers.begin(), headers.end());
    return request;
  }

  Json settings;
  std::string token{};
  std::map<std::string, std::string> extraHeaders{};  // more headers for the storage, in lower case
};

// The hash that the app sends for a school account's password.
inline std::string hash(const Client& app, const std::string& name, const std::string& password) {
  return toBase64(hmacSha1(app["passwordHashKey"], name + password));
}

// Runs an SQL statement on the services' database.
inline Rows runSql(const Cloud& cloud, const std::string& statement) {
  setFolders({.resources = "", .documents = cloud.folder(), .caches = "", .temporary = ""});
  auto database = openDatabase(documents / "cloud.db");
  auto rows = database.rows(statement);
  database.close();
  setFolders({});
  EXPECT_FALSE(rows.failed) << statement;
  return rows;
}

// Runs `work` for several apps at the same time.
inline void atOnce(int apps, const std::function<void(int app)>& work) {
  std::vector<std::thread> threads;
  for (int app = 0; app < apps; ++app) threads.emplace_back(work, app);
  for (auto& thread : threads) thread.join();
}

// A fixture with a `Cloud`. If several tests of one suite run in the same process, they share it. Requests
// from this process trust the certificate of the `Cloud`.
class CloudTest : public testing::Test {
 public:
  static void trust(const Cloud& cloud) {
    ASSERT_TRUE(openSettings(cloud.folder() + "/app/settings.json"));
    ASSERT_TRUE(changeSettings(cloud.settings()));
  }

 protected:
  static void SetUpTestSuite() {
    cloud = new Cloud;
    trust(*cloud);
  }
  static void TearDownTestSuite() { delete std::exchange(cloud, nullptr); }
  void TearDown() override { cloud->heal(); }

  inline static Cloud* cloud = nullptr;
};

}  // namespace engine
