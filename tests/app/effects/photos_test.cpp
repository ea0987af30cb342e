// Photo slots: the places in a book where children put photos of themselves and their friends.
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

// Two pages with three photo slots each. The first and the last slot are for the hero. The slot between them
// is for a friend, and has no scale.
Package photoBook() {
  std::string slots;
  for (auto [num, x] : {std::pair(1, 300), {2, 500}, {1, 700}})
    slots += "<i num=\"" + std::to_string(num) + "\" name=\"nil\" x=\"" + std::to_string(x) + R"(" y="400")" +
             (num == 1 ? R"( xScale="0.5" yScale="0.5")" : "") + R"( defaultImg="res/face" defaultX=")" +
             std::to_string(x) + R"(" defaultY="400" defaultScaleX="0.5" defaultScaleY="0.5"/>)";
  auto page = [](int number) {
    return "<p><f><s><w text=\"a\"/><snd><e effectName=\"CaptureSelfImage\" effectType=\"page\" pageNum=\"" +
           std::to_string(number) + R"(" frameNum="1" bgImg="art" x="512" y="342"/></snd></s></f></p>)";
  };
  const std::string area = R"(<p><f x="10" y="10" w="1004" h="1004"/></p>)";
  return {{"coordinates.xml", "<b>" + area + area + "</b>"},
          {"output.xml", "<b>" + page(1) + page(2) + "</b>"},
          {"image_data.xml", "<b><p><f>" + slots + "</f></p><p><f>" + slots + "</f></p></b>"},
          {"effects/art.png", dot()}};
}

struct PhotoBook : Reading {
  explicit PhotoBook(const std::string& folder = {}, const Package& files = photoBook())
      : Reading(folder.empty() ? files : Package(), {.kind = "MyFaceBooks", .folder = folder}) {
    run([] {
      PhotoSource photo = [](auto answer) { answer(readFile("creator/2.jpg")); };
      setPhotoSources({.camera = photo, .library = photo});
    });
    openFrame();
    advance(100ms);
  }
  void takePhoto(double x) {
    touch(x, 400);
    touch("Reader/assets/snap.png");
    settle(100ms);
  }
  void save() {
    touch("Reader/assets/crop_button.png");
    advance(500ms);
  }
  // Returns for each slot the start of its photo's name, or "nil" if the slot is empty.
  Texts names() {
    return run([](const Json&) -> Json {
             Texts all;
             for (auto& page : app::userImageData)
               for (auto& slot : page[0]) all.push_back(textAt(slot, "name").substr(0, 11));
             return all;
           })
        .get<Texts>();
  }
  int photos() {
    int count = 0;
    for (auto& object : findAll())
      count += object.onScreen && object.content.find("recordings/page") != std::string::npos;
    return count;
  }
};

}  // namespace

TEST(PhotoSlots, APhotoFillsAllSlotsOfAPersonAndIsSaved) {
  PhotoBook app;
  app.finger(2, Phase::began, 500, 400);  // a thumb rests on another slot
  app.takePhoto(300);
  app.finger(2, Phase::ended, 500, 400);
  EXPECT_TRUE(app.shows("Reader/assets/crop_area.png") && !app.shows("Reader/assets/snap.png"));
  app.drag({{512, 342}, {480, 300}});
  app.save();
  EXPECT_EQ(app.shownToasts(), Texts{"Image has been saved in the gallery"});
  EXPECT_EQ(app.photos(), 1);
  // Opening another slot and closing it again changes nothing.
  app.touch(500, 400);
  app.touch("Reader/assets/close_button.png");

  const std::string hero = "page1_f1_1_";
  EXPECT_EQ(app.names(), (Texts{hero, "nil", "nil", "nil", "nil", "nil"}));
  app.kill();  // a power failure: the photo is already saved
  PhotoBook later(app.folder());
  EXPECT_EQ(later.photos(), 1);
  later.takePhoto(500);
  later.save();
  later.turn();
  const std::string friends = "page1_f1_2_";
  EXPECT_EQ(later.names(), (Texts{hero, friends, "nil", "nil", friends, "nil"}));
}

TEST(PhotoSlots, AutomaticPageTurnsWaitForThePhoto) {
  Package book = photoBook();
  book["output.xml"].insert(book["output.xml"].find("</snd>"),
                            R"(<e effectType="page" autoNextTimer="3000"/>)");
  PhotoBook app("", book);
  app.takePhoto(300);
  app.advance(5s);
  app.save();
  app.advance(1s);
  EXPECT_EQ(app.page(), "Page:2");
  EXPECT_EQ(app.photos(), 2);  // the hero is on this page, too
}

TEST(PhotoSlots, APhotoIsSavedOrTheChildIsTold) {
  for (int fault = 1, operations = 1; fault <= operations + 1; ++fault) {
    PhotoBook app;
    app.takePhoto(300);
    const int before = app.diskOperations();
    app.failDiskOperation(fault);
    app.save();
    operations = app.diskOperations() - before;
    const bool isSaved = app.shownToasts() == Texts{"Image has been saved in the gallery"};
    EXPECT_TRUE(isSaved || app.toasts() == Texts{"Your photo could not be saved. Please free some space on "
                                                 "this device."});
    EXPECT_EQ(app.photos(), isSaved);
    app.kill();
    EXPECT_EQ(PhotoBook(app.folder()).photos(), isSaved) << "after fault " << fault;
    EXPECT_TRUE(isSaved || fault <= operations);
  }
}

TEST(PhotoSlots, TellWhatToDoOnAFullDisk) {
  PhotoBook app;
  app.takePhoto(300);
  app.save();
  app.settle(5s);
  app.fillDiskAtOperation(1);
  app.touch(300, 400);
  app.touch("Reader/assets/delete_user_img.png");
  app.touch("Reader/assets/yes.png");
  EXPECT_EQ(app.shownToasts(), Texts{"Please free some space on this device and try again."});
  EXPECT_EQ(app.photos(), 1) << "otherwise the child can't try again";
  app.advance(5s);
  app.takePhoto(500);
  EXPECT_EQ(app.shownToasts(), Texts{"This picture could not be added. Please try another one, or free some "
                                     "space on this device."});
}

TEST(PhotoSlots, WorkWithAnyDefaultPicture) {
  Package files = photoBook();
  std::string& slots = files["image_data.xml"];
  slots.replace(slots.find("res/face"), 8, "res/girl");
  PhotoBook app({}, files);
  app.touch(300, 400);
  EXPECT_TRUE(app.shows("Reader/assets/snap.png"));
}

TEST(PhotoSlots, StayUsableWithoutACameraAndALibrary) {
  PhotoBook app;
  app.run([] { setPhotoSources({}); });
  app.touch(300, 400);
  app.touch("Reader/assets/gallery_pick.png");
  EXPECT_EQ(app.alerts(), Texts{"This device does not have a Image Gallery."});
  app.pressAlert("OK");
  app.touch(300, 400);
  EXPECT_TRUE(app.shows("Reader/assets/snap.png"));
}

TEST(PhotoSlots, PhotosCanBeMovedScaledAndDeleted) {
  PhotoBook app;
  for (double x : {300, 500}) {
    app.takePhoto(x);
    app.save();
  }
  app.turn();
  app.turn(-1);
  EXPECT_EQ(app.photos(), 3);

  app.touch(300, 400);
  app.touch("Reader/assets/edit_user_img.png");
  app.finger(1, Phase::began, 290, 400);
  app.finger(1, Phase::moved, 290, 300);
  app.finger(2, Phase::began, 310, 300);
  app.finger(2, Phase::moved, 330, 300);  // twice as far apart
  app.finger(1, Phase::ended, 290, 300);
  // Lifting the first finger has ended the gesture, so the second one doesn't enlarge the photo any more.
  app.finger(2, Phase::moved, 700, 300);
  app.finger(2, Phase::ended, 700, 300);
  EXPECT_EQ(app.run([](const Json&) -> Json { return app::userImageData[0][0][0]; })["y"], 300);
  EXPECT_EQ(app.run([](const Json&) -> Json { return app::userImageData[0][0][0]; })["xScale"], 1);
  app.drag({{300, 300}, {-400, 300}});  // with a mouse, out of the window
  EXPECT_EQ(app.photos(), 3);
  // A small photo that was dragged there with an earlier version.
  app.run([] { app::userImageData[0][0][0].update({{"x", -400}, {"xScale", 0.5}, {"yScale", 0.5}}); });
  app.turn();
  app.turn(-1);
  app.touch(90, 300);
  app.touch("Reader/assets/close_button.png");

  app.advance(2s);
  for (int taps = 0; taps < 2; ++taps) app.touch(500, 400), app.advance(150ms);
  // The first tap has opened a dialog with its "delete" button under the finger. The second tap is ignored.
  EXPECT_TRUE(app.shows("Reader/assets/edit_user_img.png"));
  app.touch("Reader/assets/close_button.png");

  auto remove = [&](double x, const std::string& button) {
    app.touch(x, 400);
    app.touch("Reader/assets/" + button);
    app.touch("Reader/assets/yes.png");
    app.advance(200ms);
  };
  remove(500, "delete_user_img.png");
  EXPECT_EQ(app.photos(), 2);
  remove(700, "delete_all_button.png");
  EXPECT_EQ(app.photos(), 0);
  EXPECT_EQ(app.names(), (Texts{"nil", "nil", "nil", "nil", "page1_f1_2_", "nil"}));
}

// The hero's last slot is close to the side of the screen. The photo has to stay behind the artwork's hole.
TEST(PhotoSlots, CanBeCloseToTheSideOfTheScreen) {
  Package files = photoBook();
  std::string& slots = files["image_data.xml"];
  for (std::size_t at; (at = slots.find("\"700\"")) != slots.npos;) slots.replace(at, 5, "\"20\"");
  PhotoBook app({}, files);
  app.takePhoto(300);
  app.save();
  app.turn();
  std::vector<double> places;
  for (auto& object : app.findAll())
    if (object.content.find("recordings/page") != std::string::npos) places.push_back(object.x);
  EXPECT_EQ(places, (std::vector<double>{300, 20}));
}

// The book can be closed at any moment, also while the camera is open.
TEST(PhotoSlots, AnyStepCanBeInterrupted) {
  for (int steps = 0; steps < 4; ++steps) {
    PhotoBook app;
    if (steps > 0) app.touch(300, 400);
    if (steps > 1) app.touch("Reader/assets/snap.png");
    if (steps > 2) app.settle(100ms);
    app.run([] { goTo("topic_contents_layout"); });
    app.settle(10s);
    for (auto& object : app.findAll())
      ADD_FAILURE() << object.content << " is left after " << steps << " steps";
    EXPECT_FALSE(app.has("caches/Tales/recordings/myImage.jpg"));
  }
}
