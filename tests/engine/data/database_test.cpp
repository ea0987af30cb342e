#include "engine/data/database.h"

#include "engine/data/limit.h"

#include "tests/engine/engine_test.h"

using namespace engine;

class Databases : public EngineTest {
 protected:
  Database books = openDatabase(documents / "user/books.db");

  void SetUp() override {
    ASSERT_TRUE(
        books.run("CREATE TABLE IF NOT EXISTS Books (ID INTEGER PRIMARY KEY, title, price, status);"));
  }
};

TEST_F(Databases, BindValuesAndReturnThemByName) {
  std::string title = "Ann's \"lion\"; DROP TABLE Books --";
  ASSERT_TRUE(books.run("INSERT INTO Books VALUES (NULL, ?, ?, ?)", {title, 5.0, std::nullopt}));
  ASSERT_TRUE(books.run("INSERT INTO Books VALUES (NULL, ?, ?, ?)", {"two", 0.5, "true"}));
  auto rows = books.rows("SELECT * FROM Books WHERE title LIKE ? AND ID = ?", {"%'s%", 1});
  ASSERT_EQ(rows.size(), 1u);
  EXPECT_EQ(rows[0]["title"], title);
  EXPECT_EQ(rows[0]["price"], "5");
  EXPECT_TRUE(rows[0].has("ID") && !rows[0].has("status") && !rows[0].has("absent"));
  EXPECT_EQ(rows[0]["status"] + rows[0]["absent"], "");
  EXPECT_EQ(books.rows("SELECT ID FROM Books ORDER BY ID LIMIT ?", {1}).size(), 1u);
}

TEST_F(Databases, ReportFailedStatements) {
  for (int times = 0; times < 3; ++times) EXPECT_TRUE(books.rows("SELECT * FROM Missing").failed);
  EXPECT_FALSE(books.run("INSERT INTO Books VALUES (1, ?, ?, ?)", {"too few"}));
  EXPECT_FALSE(books.run("DELETE FROM Books; DROP TABLE Books"));
  EXPECT_FALSE(Database().run("SELECT 1"));

  Database copy = books;
  copy.close();
  EXPECT_FALSE(books);
  EXPECT_FALSE(books.run("SELECT 1"));

  ASSERT_TRUE(writeFile(documents / "no.db", std::string(5000, 'x')));
  EXPECT_FALSE(openDatabase(documents / "no.db"));
  EXPECT_FALSE(openDatabase(documents / "../no.db"));
  EXPECT_EQ(log.size(), 7u) << "the same error is logged only once";
}

TEST_F(Databases, WaitBrieflyForAnotherWriter) {
  Database other = openDatabase(documents / "user/books.db");
  other.runTransaction([&] {
    EXPECT_FALSE(books.run("DELETE FROM Books"));
    return true;
  });
  EXPECT_TRUE(books.run("DELETE FROM Books"));
}

TEST_F(Databases, InterruptStatementsAtTheTimeLimit) {
  const auto count =
      "WITH RECURSIVE n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n LIMIT 30000000) SELECT max(i) FROM n";
  limitStatements(50ms);
  EXPECT_TRUE(books.rows(count).failed);
  EXPECT_TRUE(books.run("INSERT INTO Books (ID, title) VALUES (3, 'next')"));
  limitStatements(0ms);
}

TEST_F(Databases, RollBackFailedTransactions) {
  auto add = [&](int id) { return books.run("INSERT INTO Books (ID) VALUES (?)", {id}); };
  EXPECT_TRUE(books.runTransaction([&] { return add(1) && books.runTransaction([&] { return add(2); }); }));
  EXPECT_FALSE(books.runTransaction([&] { return add(3) && false; }));
  // `add(1)` fails, because there is a row with this ID already. The transaction has to fail, too, although
  // its function ignores the error and returns true.
  EXPECT_FALSE(books.runTransaction([&] {
    add(4);
    add(1);
    add(5);
    return true;
  }));
  EXPECT_THROW(books.runTransaction([&]() -> bool { throw add(6); }), bool);
  EXPECT_EQ(books.rows("SELECT ID FROM Books").size(), 2u);
}

TEST_F(Databases, CommitAtomically) {
  books.close();
  auto file = documents / "user/books.db";
  withEveryDiskFault(
      [&] {
        auto fresh = openDatabase(file);
        fresh.run("DELETE FROM Books");
        ASSERT_TRUE(fresh.run("INSERT INTO Books (ID, title) VALUES (1, ?)", {"old"}));
      },
      [&] {
        auto changed = openDatabase(file);
        return changed.runTransaction([&] {
          changed.run("UPDATE Books SET title = ?", {"new"});
          return changed.run("INSERT INTO Books (ID, title) VALUES (2, ?)", {std::string(10000, 'n')});
        });
      },
      [&](std::optional<bool> done) {
        auto rows = openDatabase(file).rows("SELECT title FROM Books ORDER BY ID");
        ASSERT_TRUE(rows.size() == 1 || rows.size() == 2);
        EXPECT_EQ(rows[0]["title"], rows.size() == 2 ? "new" : "old");
        if (done) {
          EXPECT_EQ(rows.size() == 2, *done);
        }
      });
}
