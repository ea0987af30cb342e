#include <set>

#include "cloud/objects.h"
#include "tests/cloud/client.h"
#include "tests/support/folder.h"

namespace engine {

using Objects = CloudTest;

TEST_F(Objects, AreFoundAsTheyWereStored) {
  Client app(*cloud);
  auto lena = app.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  auto cls = "Classroom1";
  auto made = app.create(
      cls, {{"n", 12345678901234}, {"yes", true}, {"name", "5"}, {"half", 1.5}, {"teacherptr", lena}});
  EXPECT_EQ(made["n"], 12345678901234);
  EXPECT_TRUE(made["objectId"].is_string() && made["createdAt"].is_number() && made["updatedAt"].is_number());
  for (int i = 1; i <= 9; ++i) app.create(cls, {{"n", i}, {"name", "sch00" + std::to_string(i % 3) + ".x"}});

  const std::pair<Json, int> cases[] = {
      {{{"n", 12345678901234}}, 1},
      {{{"name", "5"}}, 1},
      {{{"name", 5}}, 0},
      {{{"name", Json::array({"5"})}}, 1},
      {{{"yes", true}}, 1},
      {{{"yes", {{"$ne", true}}}}, 9},
      {{{"name", {{"$ne", "sch001.x"}}}}, 7},
      {{{"half", {{"$nin", {1.5, 2}}}}}, 9},
      {{{"n", {{"$gte", 9}}}}, 2},
      {{{"n", {{"$gt", 2}, {"$lte", 5}}}}, 3},
      {{{"name", {{"$regex", "^sch001"}}}}, 3},
      {{{"name", {{"$regex", "^sch001"}}}, {"n", 4}}, 1},
      {{{"objectId", made["objectId"]}}, 1},
      {Json::object(), 10},
  };
  for (auto& [where, count] : cases)
    EXPECT_EQ(app.get("query", {{"class", cls}, {"where", where}}).size(), count) << where;

  // The pages of a list that is sorted by a number neither skip nor repeat a record.
  std::vector<long long> seen;
  for (int skip = 0; skip < 12; skip += 4) {
    Json page{{"class", cls}, {"limit", 4}, {"skip", skip}, {"sortField", "n"}, {"sortOrder", "DESC"}};
    for (auto& thing : app.get("query", page)) seen.push_back(thing["n"]);
  }
  EXPECT_EQ(seen, (std::vector<long long>{12345678901234, 9, 8, 7, 6, 5, 4, 3, 2, 1}));

  Json which{{"class", cls}, {"objectId", made["objectId"]}}, change = which;
  change["fields"] = {{"n", 7}, {"yes", nullptr}, {"objectId", "another"}};
  auto changed = app.get("update", change);
  EXPECT_EQ(changed["n"], 7);
  EXPECT_EQ(changed["name"], "5");
  EXPECT_FALSE(changed.contains("yes"));
  EXPECT_EQ(app.get("get", which), changed);

  // Apps recognize a changed record by its higher `updatedAt`. So each change increases it, even if the last
  // value came from a clock that was ahead.
  constexpr long long ahead = 9'000'000'000;
  change["fields"] = {{"updatedAt", ahead}};
  EXPECT_EQ(app.get("update", change)["updatedAt"], ahead);
  change["fields"] = {{"n", 8}, {"updatedAt", nullptr}};
  EXPECT_GT(app.get("update", change)["updatedAt"], ahead);
  EXPECT_EQ(app.get("delete", which), true);
  EXPECT_EQ(app.call("get", which), 404);
}

TEST_F(Objects, AreSafeFromInvalidRequests) {
  Client app(*cloud);
  app.signUp("nora");
  Json many{{"username", "nora"}};
  for (int i = 0; i < 480; ++i) many["f" + std::to_string(i)] = {{"$ne", i}};
  const std::tuple<const char*, std::string, int> cases[] = {
      {"query", "", 400},
      {"query", "{\"class\":", 400},
      {"query", "[]", 400},
      {"query", "\xff\xfe", 400},
      {"query", R"({"class":"x' OR 1=1 --"})", 400},
      {"query", R"({"class":"Things","where":{"a') OR 1=1 --":1}})", 400},
      {"query", R"({"class":"Things","where":{"a":{"$where":"1"}}})", 400},
      {"query", R"({"class":"Things","where":{"a":{"$regex":"sch"}}})", 400},
      {"query", R"({"class":"Things","where":5})", 400},
      {"query", R"({"class":"Things","limit":1e300})", 400},
      {"create", R"({"class":"Things","fields":"no"})", 400},
      {"create",
       R"({"class":"Sales","fields":{"username":"nora","a":)" + std::string(60'000, '[') +
           std::string(60'000, ']') + "}}",
       400},
      {"create", R"({"class":"Things","fields":{"a":")" + std::string(5 << 20, 'x') + R"("}})", 413},
      {"getobjects", R"({"class":"_User","queryType":2,"limitCount":9})", 400},
      {"getobjects", R"({"class":"BooksPublished","queryType":99})", 400},
      {"query", R"({"class":"Globals","where":)" + many.dump() + "}", 400},
      {"create", R"({"class":"Sales","fields":)" + many.dump() + "}", 413},
      {"create",
       R"({"class":"Sales","fields":{"username":"nora","a":")" + std::string(70'000, 'x') + R"("}})", 413},
      {"create", R"({"class":"Sales","fields":{"username":12345}})", 400},
      {"register", R"({"username":12345,"password":"x","email":"n@example.org"})", 400},
      {"incrementcounter", R"({"class":"BooksPublished","objectId":"x","index":5})", 400},
      {"incrementcounter", R"({"class":"BooksPublished","objectId":"x","downloadCount":1e14})", 400},
      {"incrementcounter", R"({"class":"BooksPublished","objectId":"x","downloadCount":-1})", 400},
      {"incrementcounter", R"({"class":"BooksPublished","objectId":"x","ratingVal":5})", 400},
      {"incrementcounter", R"({"class":"BooksPublished","objectId":"x","downloadCount":1})", 404},
      {"unknown", "{}", 404},
  };
  for (auto& [call, body, status] : cases)
    EXPECT_EQ(app.post(call, body).status, status) << call << " " << body.substr(0, 90);

  app.settings["apiKey"] = "another";
  EXPECT_EQ(app.call("query", {{"class", "Globals"}}), 401);
}

TEST_F(Objects, AreListedInPartsOfLimitedSize) {
  Client app(*cloud);
  app.signUp("lou");
  for (int i = 0; i < 40; ++i)
    app.create("Sales", {{"username", "lou"}, {"n", i}, {"text", std::string(60'000, 'x')}});
  std::vector<int> seen;
  for (std::size_t more = 1; more > 0;) {
    auto page = app.get("query", {{"class", "Sales"}, {"skip", seen.size()}});
    EXPECT_LT(page.dump().size(), 2'100'000);
    for (auto& large : page) seen.push_back(large["n"]);
    more = page.size();
  }
  EXPECT_EQ(seen.size(), 40);
  EXPECT_TRUE(std::ranges::is_sorted(seen));

  // Fields that aren't part of a list don't count towards its maximum size. So a teacher's list contains all
  // pupils, however much they have written in their records.
  Client pupil(*cloud);
  for (int i = 0; i < 40; ++i) {
    auto name = "sch001.p" + std::to_string(i);
    auto made = pupil.create("Students1", {{"username", name}, {"password", "x"}});
    pupil.token = made["sessionToken"];
    pupil.get("update", {{"class", "Students1"},
                         {"objectId", made["objectId"]},
                         {"fields", {{"about", std::string(60'000, 'x')}}}});
  }
  runSql(*cloud, "UPDATE objects SET fields = json_remove(fields, '$.confirmed') WHERE class = 'Students1'");
  Client teacher(*cloud);
  const auto lena = "sch001.lena"s, password = cloud->password(lena);
  teacher.token = teacher.get(
      "schoollogin", {{"username", lena}, {"password", hash(teacher, lena, password)}})["sessionToken"];
  EXPECT_EQ(teacher.get("query", {{"class", "Students1"}}).size(), 43);
}

TEST_F(Objects, OfTheStoreAreCreatedOnceByParallelCalls) {
  Client editor(*cloud);
  editor.logIn("edith@storymint.example", cloud->password("edith"));
  std::atomic<int> made = 0;
  atOnce(8, [&](int) {
    made += editor
                .call("create", {{"class", "BooksPublished"},
                                 {"fields", {{"title", "Fox"}, {"bookUrl", "/VYP/anna/1-Fox-bk.zip"}}}})
                .contains("result");
  });
  EXPECT_EQ(made, 1);
}

TEST_F(Objects, OfTheStoreAreOnExactlyOnePage) {
  Client editor(*cloud);
  editor.logIn("edith@storymint.example", cloud->password("edith"));
  for (auto& book : editor.get("query", {{"class", "BooksPublished"}}))
    cloud->adminCommand({"delete", "BooksPublished", book["objectId"]});
  // The app's library shows neither of these two kinds of books.
  for (Json other :
       {Json{{"isFree", false}, {"category", "Sci-Fi"}}, Json{{"isFree", true}, {"category", "Toddler"}}})
    for (int i = 0; i < 5; ++i) {
      other.update({{"title", "Other"},
                    {"status", "Published"},
                    {"language", "en"},
                    {"downloadCount", 1},
                    {"createdAt", 1001}});
      editor.create("BooksPublished", other);
    }
  atOnce(10, [&](int app) {
    for (int i = app * 25 + 1; i <= app * 25 + 25; ++i)
      editor.create("BooksPublished",
                    {{"title", i % 50 ? "Tale " + std::to_string(i) : "The Fox’s 100%_Élan Işık - Animated"},
                     {"fullname", i % 2 ? "Anna Silva" : "Tim"},
                     {"username", i % 2 ? "anna" : "tim"},
                     {"language", i % 5 ? "en" : "fr"},
                     {"category", i % 3 ? "AnimalTales" : "Sci-Fi"},
                     {"status", i == 250 ? "UnPublished" : "Published"},
                     {"isFree", true},
                     {"isFeatured", i % 10 == 0},
                     {"index", i},
                     {"createdAt", 1000 + i / 100},
                     {"downloadCount", i / 120}});
  });
  Client child(*cloud);
  for (bool isNew : {false, true}) {
    std::set<std::string> seen;
    std::vector<std::size_t> sizes;
    double last = 1e18;
    Json ask{{"class", "BooksPublished"},
             {"queryType", 2},
             {"limitCount", 96},
             {"language", ""},
             {"isFeatured", ""},
             {"newbooks", isNew},
             {"downloadCount", 10000000000}};
    while (sizes.empty() || sizes.back()) {
      auto page = child.get("getobjects", ask);
      sizes.push_back(page.size());
      for (auto& book : page) {
        double key = book[isNew ? "createdAt" : "downloadCount"];
        EXPECT_LE(key, last);
        last = key;
        EXPECT_TRUE(seen.insert(book["objectId"]).second);
        ask["downloadCount"] = book["pageKey"];
      }
    }
    EXPECT_EQ(sizes, (std::vector<std::size_t>{96, 96, 57, 0}));
  }

  const std::pair<Json, int> cases[] = {
      {{{"queryType", 1}, {"startIdx", 241}}, 9},
      {{{"queryType", 2}, {"downloadCount", 1}}, 119},
      {{{"queryType", 2}, {"language", "fr"}}, 49},
      {{{"queryType", 2}, {"category", "Sci-Fi"}, {"language", "en"}}, 67},
      {{{"queryType", 2}, {"isFeatured", true}}, 24},
      {{{"queryType", 3}, {"username", "anna"}}, 125},
      {{{"queryType", 3}, {"username", "Anna Silva"}}, 0},
      {{{"queryType", 4}, {"title", "- animated"}}, 4},
      {{{"queryType", 4}, {"title", "0%_"}}, 4},
      {{{"queryType", 4}, {"title", "fox's "}}, 4},
      {{{"queryType", 4}, {"title", "élan"}}, 4},
      {{{"queryType", 4}, {"title", "ışık"}}, 4},
      {{{"queryType", 4}, {"title", "e%t"}}, 0},
      {{{"queryType", 5}, {"fullname", "silva"}}, 125},
  };
  for (auto [arguments, count] : cases) {
    arguments.update({{"class", "BooksPublished"}, {"limitCount", 999}});
    if (!arguments.contains("downloadCount")) arguments["downloadCount"] = 10000000000;
    EXPECT_EQ(child.get("getobjects", arguments).size(), count) << arguments;
  }
  auto languages =
      child.get("getobjects", {{"class", "BooksLanguageDB"}, {"queryType", 6}, {"limitCount", 99}});
  EXPECT_EQ(languages, Json::parse(R"([
      {"code": "en", "displaystr": "English", "total": 200,
       "categorydata": "AnimalTales:Animal Tales:133;Sci-Fi:Sci-Fi:67;"},
      {"code": "fr", "displaystr": "Français", "total": 49,
       "categorydata": "AnimalTales:Animal Tales:33;AnimatedBooks:Animated Books:4;Sci-Fi:Sci-Fi:16;"}])"));
  EXPECT_EQ(child.get("getobjectcount", {{"class", "BooksPublished"}, {"queryType", 1}}), 260);
  EXPECT_EQ(child.get("getobjectcount", {{"class", "BooksPublished"}, {"queryType", 2}, {"language", "fr"}}),
            49);
}

TEST_F(Objects, LoseNoCountUnderParallelCalls) {
  Client editor(*cloud);
  editor.logIn("edith@storymint.example", cloud->password("edith"));
  auto id = editor.create("BooksPublished", {{"title", "Counted"}, {"status", "UnPublished"}})["objectId"];
  Json which{{"class", "BooksPublished"}, {"objectId", id}}, count = which;
  count.update({{"ratingVal", 4}, {"numUsersRated", 1}});
  atOnce(8, [&](int) {
    for (int n = 0; n < 25; ++n) Client(*cloud).get("incrementcounter", count);
  });
  auto book = editor.get("get", which);
  EXPECT_EQ(book["numUsersRated"], 200);
  EXPECT_EQ(book["ratingVal"], 800);
}

TEST(ReadConnection, IsTheOnlyOneOfItsThread) {
  const auto folder = freshFolder("storymint-readers");
  setFolders({.resources = "", .documents = folder, .caches = "", .temporary = ""});
  {
    cloud::Objects objects(openDatabase(documents / "cloud.db"));
    objects.allowConcurrentUse(documents / "cloud.db");
    for (int again = 0; again < 2; ++again) {
      cloud::Objects::ReadConnection reader(objects);
      EXPECT_THROW(cloud::Objects::ReadConnection second(objects), std::logic_error);
    }
  }
  std::filesystem::remove_all(folder);
}

}  // namespace engine
