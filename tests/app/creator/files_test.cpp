#include "app/creator/files.h"

#include "app/EncryptionNDecryptionHandler.h"
#include "tests/engine/engine_test.h"
#include "tests/support/shell.h"

namespace app::creator {

class ProjectFiles : public EngineTest {
 protected:
  ProjectFiles() { reset(); }
  ~ProjectFiles() override { reset(); }

  static void reset() {
    arr.clear();
    frame.clear();
    book = {};
    toplevelPath = "Project/";
    projectName = folderName = previousPlotData = "";
    usersessiondata = categoriesList = gradesValue = nullptr;
    ENDHandler = nullptr;
  }

  static void newBook(std::string name, projectFrame only, int rows = 1) {
    reset();
    projectName = std::move(name);
    book = {.ActualProjectName = "Fox", .penName = "Mia", .bookType = "Greeting"};
    arr = {std::vector<std::vector<projectObject>>(rows)};
    frame = {std::vector<std::vector<projectFrame>>(rows, {only})};
  }

  // Returns the tag that the book file contains for an element that is alone in its frame.
  static std::string inBook(projectObject element, projectFrame in, int panelType) {
    element.frame = in;
    element.panelType = panelType;
    newBook("one", in);
    arr[0][0] = {element};
    auto text = createStringToPublish().writeString;
    text = text.substr(text.find("<page num=\"1\">"));
    auto end = text.find("/>\n\t\t</frame>");
    return text.substr(text.rfind('<', end), end - text.rfind('<', end));
  }
};

// Some books that come with the services, such as the contest's, are written by Python code and not by the
// app. Here the same code writes sample books. When the app loads and saves them, their files stay the same,
// apart from the encryption.
TEST_F(ProjectFiles, AreWrittenBackUnchanged) {
  const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  const auto samples = program / "../../../tests/app/creator/samples.py";
  const std::string command =
      "python3 -B " + shellQuoted(samples) + " " + shellQuoted(root / "documents/Project");
  ASSERT_EQ(std::system(command.c_str()), 0);
  for (const DesktopCipher* cipher : {static_cast<const DesktopCipher*>(nullptr), &desktopCipher})
    for (std::string name : {"Comic", "Panels", "Card"}) {
      SCOPED_TRACE(name);
      reset();
      ENDHandler = cipher;
      usersessiondata = {{"isLoggedIn", true}, {"fullname", "Anna"}};
      projectName = name;
      book = readBookInfo("Project/", name);
      ASSERT_TRUE(loadProject("Project/" + name));
      auto text = [&](const std::string& file) {
        auto plain = readFile(projectFolder() / file).value_or("");
        return plain.starts_with('<')
                   ? plain
                   : desktopCipher.decryptXmlData("Project/" + name + "/" + file, documents);
      };
      std::map<std::string, std::optional<std::string>> before;
      for (auto& file : listFolder(projectFolder()))
        if (file.ends_with(".xml")) before[file] = text(file);
      EXPECT_EQ(before.size(), 3);
      const auto elements = arr;
      ASSERT_TRUE(writeAllFiles());
      for (auto& [file, was] : before) EXPECT_EQ(text(file), was) << file;
      EXPECT_EQ(readFile(projectFolder() / "arr.xml")->starts_with('<'), !cipher);
      ASSERT_TRUE(loadProject("Project/" + name));
      EXPECT_EQ(arr.size(), elements.size());
    }
}

TEST_F(ProjectFiles, ConvertCoordinatesForTheReader) {
  const projectFrame left{10, 10, 497, 497}, right{517, 10, 497, 497}, wide{10, 10, 1004, 497},
      panel{5, 5, 502, 502};
  projectObject cow{.object = "cow.png", .x = 700, .y = 400};
  EXPECT_EQ(inBook(cow, right, 2), R"(<obj name="cow.png" x="188" y="228")");
  cow.x = cow.y = 256;
  EXPECT_EQ(inBook(cow, panel, 1), R"(<obj name="cow.png" x="512" y="512" xscale="2" yscale="2")");
  cow.xScale = -0.5;
  EXPECT_EQ(inBook(cow, left, 2), R"(<obj name="cow.png" x="256" y="84" xscale="0.5" xflip="yes")");

  cow.effect = {.isAnimated = "true",
                .animationType = "Static",
                .effectName = "Fly",
                .startX = 101,
                .startY = 300,
                .endX = 200,
                .endY = 300};
  EXPECT_NE(inBook(cow, left, 2).find(R"(startX="304.33" startY="170.24" endX="436" endY="170.24")"),
            std::string::npos);
  EXPECT_NE(inBook(cow, wide, 1).find(R"(startX="101" startY="214" endX="200" endY="214")"),
            std::string::npos);

  projectObject words{.textstr = "Hi", .r = 1, .g = 0.5, .isText = true, .x = 20, .y = 200};
  EXPECT_EQ(inBook(words, left, 2),
            R"(<obj type="text" textstr="Hi" x="20" y="28" w="0" h="0" r="255" g="127" b="0")");
}

TEST_F(ProjectFiles, StateTheAuthorAndWhetherTheBookIsSubmitted) {
  newBook("tale", {10, 10, 1004, 1004});
  auto says = [](const char* part) {
    return createStringToPublish().writeString.find(part) != std::string::npos;
  };
  EXPECT_TRUE(says("published=\"false\""));
  EXPECT_FALSE(says("EditorRating"));
  folderName = "tale";
  categoriesList = {"Story", "Drawing"};
  usersessiondata = {{"isLoggedIn", true}, {"userrole", "Student"}, {"fullname", "Mia Lee"}};
  book.penName = "none";
  EXPECT_TRUE(says("published=\"true\""));
  EXPECT_TRUE(says("textstr=\"{EditorRating:{Story:0;},{Drawing:0;},}\""));
  EXPECT_TRUE(says("type=\"penName\" textstr=\"Mia Lee\""));
  usersessiondata["userrole"] = "Teacher";
  book.isBookPublished = true;
  EXPECT_TRUE(says("published=\"false\""));
}

TEST_F(ProjectFiles, AreWrittenInOneTransaction) {
  auto titles = [] {
    auto texts = [](const char* file) {
      return readFile(documents / ("Project/tale/"s + file)).value_or("");
    };
    return std::pair(readBookInfo("Project/", "tale").ActualProjectName,
                     texts("arr.xml") + texts("frame.xml"));
  };
  newBook("tale", {10, 10, 1004, 1004});
  ASSERT_TRUE(writeAllFiles());
  const auto old = titles();
  auto change = [] {
    book.ActualProjectName = "Fox and Owl";
    arr.push_back(arr[0]);
    frame.push_back(frame[0]);
    return writeAllFiles();
  };
  change();
  const auto fresh = titles();
  withEveryDiskFault(
      [&] {
        newBook("tale", {10, 10, 1004, 1004});
        ASSERT_TRUE(writeAllFiles());
      },
      change,
      [&](std::optional<bool> done) {
        EXPECT_TRUE(titles() == fresh || titles() == old);
        EXPECT_TRUE(!done || *done == (titles() == fresh));
      });
}

TEST_F(ProjectFiles, HaveOtherNamesThanTheAutosave) {
  newBook("unsaved_arr", {10, 10, 1004, 1004});
  ASSERT_TRUE(writeAllFiles());
  book.ActualProjectName = "Owl";
  ASSERT_TRUE(autosaveWith({}));
  EXPECT_EQ(readBookInfo("Project/", "unsaved_arr").ActualProjectName, "Fox");
  EXPECT_TRUE(restoreAutosave());
  EXPECT_EQ(readBookInfo("Project/", "unsaved_arr").ActualProjectName, "Owl");
  ASSERT_TRUE(writeAllFiles());
  EXPECT_TRUE(loadProject("Project/unsaved_arr"));
  EXPECT_EQ(listFolder(projectFolder()).size(), 4u) << "the book and its revision";
}

// The power has failed on another computer while it wrote the autosave.
TEST_F(ProjectFiles, OpenDespiteAnIncompleteAutosave) {
  newBook("Fox", {10, 10, 1004, 1004});
  ASSERT_TRUE(writeAllFiles());
  book.ActualProjectName = "Owl";
  ASSERT_TRUE(autosaveWith({}));
  ASSERT_TRUE(removeFile(projectFolder() / "unsaved_frame.xml"));
  EXPECT_TRUE(restoreAutosave());
  EXPECT_TRUE(loadProject("Project/Fox"));
  EXPECT_EQ(readBookInfo("Project/", "Fox").ActualProjectName, "Fox");
}

TEST_F(ProjectFiles, DetermineTheTypeFromTheFrames) {
  for (auto& [side, type] : std::map<double, std::string>{{1004, "Greeting"}, {502, "Single Panel Book"}}) {
    newBook("card", {10, 10, side, side});
    ASSERT_TRUE(writeAllFiles());
    book.bookType = "Comic Book";
    ASSERT_TRUE(loadProject("Project/card"));
    EXPECT_EQ(book.bookType, type);
  }
}

// Some programs put zero bytes into the text that a child copies and pastes, for example from a PDF file.
TEST_F(ProjectFiles, StoreTextsWithZeroBytes) {
  newBook("tale", {10, 10, 1004, 1004});
  arr[0][0] = {{.textstr = "The\0fox"s, .isText = true, .frame = frame[0][0][0]}};
  ASSERT_TRUE(writeAllFiles());
  ASSERT_TRUE(loadProject("Project/tale"));
  EXPECT_EQ(arr[0][0][0].textstr, "The fox");
}

TEST_F(ProjectFiles, StateTheDefaultDurationOfAnEffect) {
  projectObject fox;
  fox.object = "fox.png";
  fox.effect = {.isAnimated = "true", .animationType = "Static", .effectName = "Blink"};
  EXPECT_NE(inBook(fox, {10, 10, 497, 497}, 2).find("transitTime=\"500\""), std::string::npos);
}

TEST_F(ProjectFiles, LeaveTheOpenBookUnchangedIfDamaged) {
  newBook("tale", {5, 5, 502, 502});
  ASSERT_TRUE(writeAllFiles());
  const auto open = frame;
  ASSERT_TRUE(writeFile(documents / "Project/torn/arr.xml", "<arr><page><panel></page></arr>"));
  EXPECT_FALSE(loadProject("Project/torn"));
  ASSERT_TRUE(writeFile(documents / "Project/torn/arr.xml", "<arr><page><panel></panel></page></arr>"));
  ASSERT_TRUE(writeFile(documents / "Project/torn/frame.xml",
                        "<frame><page><panel><object frameHeight=\"497\"/></panel></page></frame>"));
  EXPECT_FALSE(loadProject("Project/torn")) << "a comic's page has two rows";
  ASSERT_TRUE(writeFile(documents / "Project/torn/torn.xml", "<book><page>"));
  EXPECT_EQ(readBookInfo("Project/", "torn").ActualProjectName, "torn");
  EXPECT_EQ(frame, open);
  EXPECT_EQ(book.ActualProjectName, "Fox");
}

}  // namespace app::creator
