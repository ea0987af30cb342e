// The all-in-one client is an older client for the services, which no screen uses. It only writes its results
// to the log, so these tests check the log.
#include <regex>

#include "tests/app/client/person.h"

namespace app {
namespace {

AllInOneClient& client() { return parsehandler_quillon(); }

class Tablet : public Person {
 public:
  explicit Tablet(const Cloud& cloud) : Person(cloud) {
    run([] {
      EXPECT_TRUE(load("parse.parsehandler_quillon"));
      client().init();
    });
  }

  // Runs `act`, and returns the lines that it logs, joined by "|", with "ID" for every objectId and "HOST"
  // for the address of the service.
  std::string messagesOf(Act act, const Json& in = {}) {
    const std::size_t before = printed().size();
    Person::messagesOf(act, in);
    std::string all;
    const Texts lines = printed();
    for (std::size_t i = before; i < lines.size(); ++i) all += (i > before ? "|" : "") + lines[i];
    all = std::regex_replace(all, std::regex("https://[0-9.:]+"), "HOST");
    all = std::regex_replace(all, std::regex("-{71}"), "---");
    return std::regex_replace(all, std::regex("([ /\t])(\\w{20}|\\w{16})(?!\\w)"), "$1ID");
  }
  std::string signIn(const std::string& username, const std::string& password, const std::string& role) {
    return messagesOf(
        [](const Json& in) {
          Json record = *client().loadAppGlobalData();
          client().loginUser(in[0], in[1], in[2], record);
        },
        {username, password, role});
  }
  std::string signIn(const std::string& name) {
    return signIn("global." + name, cloud_.password(name), "Student");
  }
  Json record(const std::string& file) { return Json::parse(read("documents/" + file)); }
};

const std::string signedIn = "stopProgressDialog: action = LoginSuccess",
                  queries = "|loginUser: Querying to cloud....|",
                  wrong = "stopProgressDialog: action = ERROR - Wrong username/password";

}  // namespace

TEST(AllInOne, StoresOneUnencryptedRecordOfTheLastUser) {
  Cloud cloud;
  Tablet tablet(cloud);
  EXPECT_EQ(tablet.record("userdata"), Json({{"sessionToken", ""},
                                             {"userObjectId", ""},
                                             {"username", ""},
                                             {"fullname", ""},
                                             {"isLoggedIn", false}}));
  EXPECT_NE(tablet.signIn("anna").find(signedIn), std::string::npos);
  EXPECT_EQ(tablet.record("userdata")["username"], "anna");
  EXPECT_EQ(tablet.record("appglobal.cfg")["lastloggedinuser"], "anna");

  // The tablet stores one record, for the last user. If that is a school account which is still signed in, it
  // can sign in again without asking the services.
  const std::string mia = "sch001.mia", password = cloud.password(mia);
  EXPECT_EQ(tablet.signIn(mia, "moonlight", "Student"), "login user sch001.mia" + queries + wrong);
  EXPECT_EQ(tablet.signIn(mia, password, "Student"), "login user sch001.mia" + queries + signedIn);
  EXPECT_EQ(tablet.signIn(mia, password, "Student"), "login user sch001.mia|" + signedIn);
  EXPECT_EQ(
      tablet.signIn(mia, password, "Teacher"),
      "login user sch001.mia|stopProgressDialog: action = ERROR - The role is invalid for this username. "
      "Please change the role.");
  EXPECT_EQ(
      tablet.messagesOf([](const Json& session) { client().logoutUser(session); }, tablet.record("userdata")),
      "stopProgressDialog: action = LogoutSuccess");
  EXPECT_EQ(tablet.record("userdata")["sessionToken"], "");
  EXPECT_EQ(tablet.signIn(mia, password, "Student"), "login user sch001.mia" + queries + signedIn);

  auto signUp = [](const Json& name) {
    client().createUser(name, "moonlight", "kim@example.org", "Kim Lund", "7-9");
  };
  EXPECT_EQ(tablet.messagesOf(signUp, "kim!"), "ERROR: Username should only contain alphabets or numbers");
  EXPECT_EQ(tablet.messagesOf(signUp, "kimkimkimkimkimki"),
            "ERROR: Username should be less than \t16\t characters.");
  EXPECT_EQ(
      tablet.messagesOf(signUp, "kim"),
      "Let us first find if the username or email id already matches an existing record|Trying to create "
      "a new user with username = kim|User created successfully - user objectId = ID");
  EXPECT_EQ(tablet.record("userdata")["fullname"], "Kim Lund");
  EXPECT_FALSE(tablet.record("userdata").contains("suffix"));  // mia's record had one

  // In the offline edition of the app, the client that the screens use keeps its own record in this file. The
  // all-in-one client can't decipher that record, and must not overwrite it.
  tablet.write("documents/appglobal.cfg", "enciphered");
  EXPECT_NE(tablet.signIn("anna").find(signedIn), std::string::npos);
  EXPECT_EQ(tablet.read("documents/appglobal.cfg"), "enciphered");
}

TEST(AllInOne, EndsOnlyARejectedSession) {
  Cloud cloud;
  Tablet school(cloud);
  Person tablet(cloud);
  const std::string mia = "sch001.mia", password = cloud.password(mia);
  school.signIn(mia, password, "Student");
  EXPECT_EQ(school.signIn("global.anna", "wrong", "Student").find(signedIn), std::string::npos);
  EXPECT_EQ(school.record("userdata")["username"], mia);

  // A password change on another device takes effect with the next request.
  tablet.signIn(mia);
  tablet.messagesOf(
      [](const Json& old) { parseHandlerPBF->changePasswordUser(usersessiondata, old, "sunshine"); },
      password);
  school.messagesOf([](auto&) { client().getBookStatus("anna", "The Sun"); });
  EXPECT_EQ(school.record("userdata")["isLoggedIn"], false);
  EXPECT_EQ(school.signIn(mia, password, "Student"), "login user sch001.mia" + queries + wrong);
}

TEST(AllInOne, LeavesTheAppsOwnUserSignedIn) {
  Cloud cloud;
  Person tablet(cloud), other(cloud);
  tablet.signIn("anna");
  const std::string mia = "sch001.mia", password = cloud.password(mia);
  tablet.messagesOf(
      [](const Json& password) {
        EXPECT_TRUE(load("parse.parsehandler_quillon"));
        client().init();
        Json record = *client().loadAppGlobalData();
        client().loginUser("sch001.mia", password, "Student", record);
      },
      password);
  other.signIn(mia);
  other.messagesOf(
      [](const Json& old) { parseHandlerPBF->changePasswordUser(usersessiondata, old, "sunshine"); },
      password);
  tablet.messagesOf([](auto&) { client().getBookStatus("anna", "The Sun"); });
  EXPECT_EQ(tablet.alerts(), Texts{});
  EXPECT_EQ(tablet.session()["isLoggedIn"], true);
  EXPECT_EQ(tablet.session()["sessionToken"], tablet.run([] { return backend::sessionToken(); }));
}

TEST(AllInOne, LogsItsResults) {
  Cloud cloud;
  Tablet anna(cloud);
  anna.signIn("anna");
  const std::string moon = Json::parse(cloud.adminCommand(
      {"set", "BooksTodPublished", "new", "title=The Moon", "username=anna", "status=Published",
       "language=xx", "category=Others", "index:=7", "bookVersion:=2", "bookUrl=https://a.example/moon.zip",
       "bookIcon=https://a.example/moon.jpg"}))["objectId"];
  cloud.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "bpobjectId=" + moon});
  anna.write("documents/Fox.zip", "a fox");
  const std::string sent =
      "Trying to upload book filename = Fox.zip|Book File uploaded successfully - name = ID-Fox.zip url = "
      "ID-Fox.zip|updataObject success ID";
  auto upload = [](const Json&) {
    client().createOrUpdateBookUploadFile({.username = "anna",
                                           .title = "Fox",
                                           .bookFileName = "Fox.zip",
                                           .description = "He is red.",
                                           .category = "Others",
                                           .bookType = "Toddler",
                                           .bookVersion = 3,
                                           .language = "en"});
  };

  const struct {
    Person::Act act;
    std::string lines;
  } transcript[] = {
      {[](auto& moon) { client().doRating(moon, 3); },
       "book objectId = \tID\t ratingVal incremented by \t3\t and numUserRated by 1"},
      {[](auto&) { client().doRating("nothing", 3); },
       "book objectId = \tnothing\t ratingVal/numUsersRated increment failed - error = Resource Not Found"},
      {[](auto&) { client().interestCountUpdate("nobody", false); },
       "user objectId = \tnobody\t interestCount change failed"},
      {[](auto&) { client().queryBooks("Others", "en"); },
       "onGetBookQuery -  Zero book matching this query found."},
      {[](auto&) { client().queryBooksSinceLast("updatedAt", "2014"); },
       "startIdx = 0 endIdx = 100|onGetNextSetofBookSinceLastQuery - 1 number of book(s) matching this query "
       "found.|---||i = 1createdAt = NOW title = The Moon index = 7 category = Others|startIdx = 100 endIdx "
       "= "
       "200|onGetNextSetofBookSinceLastQuery -  Zero book matching this query found. Done exiting ...."},
      {upload, "Book object created successfully - bookObjectId = ID|" + sent},
      {upload,
       "Following book exists from same author with same title. |   title = Fox bookVersion = 3 objectId = "
       "ID|Deleting the previous version of book is not there in new server - we need to do clean-up on "
       "backendHOST/ID-Fox.zip|" +
           sent},
      {[](auto&) { client().getBookStatus("anna", "The Sun"); },
       "getBookStatus(): Book not found - should not happen"},
      {[](auto&) { client().getMsg2UserSinceLast("updatedAt", "2014", "anna"); },
       "timestamp in seconds = 10800|username = anna objectId = ID|msg2user = "},
      {[](auto&) { client().putMsgFromUser("x", ""); }, "putMsgFromUser: Error - msg should not be null"},
      {[](auto&) {
         client().queryAllBooksLesserDownloadCount(
             {{"downloadCount", 10'000'000'000}, {"limitCount", 1}, {"title", "rooster"}, {"category", ""}});
       },
       "Searching for books containing titleofbook|i = 1 index = 63 title = Who Woke the Rooster? - Animated "
       "category  = Language downloadCount  = 0"},
      {[](auto&) { client().queryandCountNumberofRecords(2); }, "Total number of records = 1"},
      {[](auto&) { client().queryandCountNumberofRecords(3); },
       "queryandCountNumberofRecords: Error - Unknown query type"},
      {[](auto&) { client().findbookUnknownLanguages(); }, " objectId = ID title = The Moon language = xx"},
      {[](auto&) {
         client().countBooksForEachLanguage({"hi", "xx"}, 1, {"All", "Jokes"}, 1, 0, 0);
       },
       " language = hi category = All count = 4| language = hi category = Jokes count = 0|Total books for "
       "this "
       "language = 4| language = xx category = All count = 0| language = xx category = Jokes count = 0|Total "
       "books for this language = 0|Total books across all languages = 4"},
  };
  for (auto& [act, lines] : transcript)
    EXPECT_EQ(
        std::regex_replace(anna.messagesOf(act, moon), std::regex("createdAt = \\d+"), "createdAt = NOW"),
        lines);
  EXPECT_EQ(Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=Fox"}))["bookVersion"], 4);
  EXPECT_NE(anna.messagesOf([](auto&) { client().queryBooksStatsSinceLast("anna"); })
                .find("title = The Red Balloon comments =  bpobjectId = ID downloadCount = 0 ratingVal = 3 "
                      "numUsersRated = 1|"),
            std::string::npos);
  EXPECT_NE(anna.messagesOf([](auto&) { client().queryBooksLanguageDB(); }).find("||All All "),
            std::string::npos);
}

TEST(AllInOne, DownloadsAnAuthorsBooksOnceWithoutUnpackingThem) {
  Cloud cloud;
  Tablet anna(cloud);
  anna.signIn("anna");
  cloud.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "status=Published"});
  cloud.adminCommand({"set", "ComicsCreated", "new", "status=Published", "username=anna", "title=Zip",
                      "bookXml=https://a.example/zip/comic"});
  auto pull = [](auto&) { client().queryandDownloadPublishedBooks("anna"); };
  const std::string all = anna.messagesOf([](auto&) { downloadFileNext("anna"); });
  EXPECT_NE(all.find("downloadFileNext - The download location bookIdx = 1 looks like: "
                     "submitted-The_Red_Balloon.zip|onFileDownload - File for bookIdx = 1 downloaded "
                     "successfully|onGetPublishedBooksQuery successful. Number of rows in the response = 1"),
            std::string::npos)
      << all;
  EXPECT_TRUE(all.ends_with("|Done....")) << all;
  EXPECT_TRUE(anna.has("caches/submitted-The_Red_Balloon.zip"));
  EXPECT_FALSE(anna.has("caches/comic"));
  EXPECT_EQ(anna.messagesOf(pull), "Done....");
}

TEST(AllInOne, TakesABookThroughTheReview) {
  Cloud cloud;
  Tablet edith(cloud);
  edith.signIn("edith");
  const std::string folder = "submitted-The_Red_Balloon", zip = folder + ".zip";
  auto sync = [](auto& session) { client().ReviewModequerySyncByEditor(session, "BooksCreated"); };
  auto assign = [](auto& session) {
    client().ReviewModeassignToReviewerByEditor(session, "BooksCreated", "The_Red_Balloon", "ravi");
  };
  auto approve = [](auto& session) {
    client().ReviewModeApproveBookByEditor(session, {{"bookscreatorsclass", "BooksCreated"},
                                                     {"bookspublishedclass", booksPublishedClassName},
                                                     {"objectId", "The_Red_Balloon"},
                                                     {"newtitle", "The Red Balloon"}});
  };
  const Json editor{{"username", "edith"}, {"reviewrole", "Editor"}};
  EXPECT_EQ(edith.messagesOf(sync, {{"username", "edith"}}),
            "ReviewModequerySyncByEditor: This function can only be called for a user with editor role");
  EXPECT_EQ(
      edith.messagesOf(sync, editor),
      "ReviewModeonSyncQuery: -  Zero books where I am the editor.  I can go on holiday now "
      ":-)|ReviewModeonGetUploadedBooksQuery: 1 number of new uploaded books found.|---||title = The Red "
      "Balloon reviewstatus = EdDld download status = Initialized|Now download each book that is required to "
      "be downloaded one-by-one ....||ReviewModedownloadFileNext: The download location for objectId = "
      "The_Red_Balloon looks like: " +
          zip +
          " from File Server|ReviewModeonFileDownload: Successfully downloaded book file for objectId = "
          "The_Red_Balloon|unzipMoveRename: Unzipping  filename = " +
          zip +
          "|ReviewModeonFileDownload: Successfully updated book status to EdDld for objectId = "
          "The_Red_Balloon");

  for (auto ending : {"-bk.zip", "-ic.jpg"}) edith.write("documents/" + folder + ending, "the pages");
  const std::string done = edith.messagesOf(approve, editor);
  EXPECT_NE(done.find("|Book zip file uploaded to /VYP/anna/" + folder + "-bk.zip|"), std::string::npos)
      << done;
  EXPECT_TRUE(done.ends_with("|status update booksCreatedClassName class successful |Done")) << done;

  cloud.adminCommand({"set", "BooksCreated", "The_Red_Balloon", "status=Reviewing", "reviewstatus=EdDld"});
  // The all-in-one client packs the book before it uploads it. In the app, a screen packs the book.
  EXPECT_EQ(edith.messagesOf(assign, editor),
            "Zip creation done ...|Now uploading book with objectId = The_Red_Balloon to AWS "
            "S3.|ReviewModeassignToReviewerByEditor: Successfully uploaded book with objectId = "
            "The_Red_Balloon to the AWS S3.|ReviewModeassignToReviewerByEditor: Successfully assigned book "
            "with objectId = The_Red_Balloon to the reviewer");

  cloud.adminCommand(
      {"set", "BooksCreated", "The_Red_Balloon", "reviewstatus=RevwrDone", "revwrbookstatus=Approved"});
  edith.messagesOf(sync, editor);
  const Json back = edith.run([](const Json&) -> Json { return client().booksArray(); })[0];
  EXPECT_EQ(back["revwrbookstatus"], "Approved");
  EXPECT_EQ(back["revwrbookcomments"], "Reviewer has not provided the book comments");
}

}  // namespace app
