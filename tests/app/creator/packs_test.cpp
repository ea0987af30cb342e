// Asset packs, downloaded from the real services.
#include "app/creator/catalogue.h"
#include "app/creator/pack_dialogs.h"
#include "tests/app/client/person.h"

namespace app {
namespace {

class Child : public Person {
 public:
  explicit Child(const Cloud& cloud) : Person(cloud) {
    signIn("anna");
    touch("assets/create.png");
    settle(1s);
  }
  // Returns the statuses of these packs, in this order.
  std::string statuses(const std::vector<std::string>& names) {
    return App::run(
        [](std::vector<std::string> names) {
          std::string all;
          for (auto& name : names)
            all += creatorClient().getSchedulingData("Assets/" + name).value_or(AssetPack()).status + " ";
          return all;
        },
        names);
  }
  void request(const std::vector<std::string>& names) {
    App::run(
        [](std::vector<std::string> names) {
          for (auto& name : names) {
            auto pack = creatorClient().getSchedulingData("Assets/" + name).value();
            creatorClient().scheduleAssetsDownloads(pack.url, pack.folderName, pack.objectId);
          }
        },
        names);
  }
};

}  // namespace

TEST(Packs, AreListedOnANewTabletAndDownloadedOneByOne) {
  Cloud cloud;
  Child anna(cloud);
  EXPECT_EQ(anna.statuses({"Abc", "Animals", "Animation"}), "DOWNLOADED none none ");
  EXPECT_TRUE(anna.has("documents/Assets/Abc/Text"));
  EXPECT_TRUE(anna.has("documents/Assets/Animals"));

  anna.run([] {
    creator::helpAnimation::wantToDownload(creatorClient().getSchedulingData("Assets/Animals").value());
  });
  anna.settle();
  EXPECT_TRUE(anna.shows("asset_promotion.png"));
  anna.touch("creator/yes.png");
  anna.request({"Sea", "Space"});
  anna.run([] {
    creator::helpAnimation::cancelDownload(creatorClient().getSchedulingData("Assets/Sea").value());
  });
  anna.touch("creator/yes_final.png");
  anna.settle();
  EXPECT_EQ(anna.statuses({"Animals", "Sea", "Space"}), "DOWNLOADED none DOWNLOADED ");
  EXPECT_FALSE(
      anna.run([](std::string folder) { return listFolder(documents / folder); }, "Assets/Animals").empty());
  EXPECT_FALSE(anna.find("Downloading Assets pack 3/3.."));

  anna.run([] {
    creator::helpAnimation::deleteAssetsPack(creatorClient().getSchedulingData("Assets/Animals").value());
  });
  anna.touch("creator/yes_final.png");
  EXPECT_EQ(anna.statuses({"Animals"}), "none ");
  EXPECT_TRUE(
      anna.run([](std::string folder) { return listFolder(documents / folder); }, "Assets/Animals").empty());

  // After a cancelled download, the next one starts.
  cloud.fail({{.service = "web", .path = "Animals.zip", .how = "wait"}});
  anna.request({"Animals", "Toys"});
  anna.run([] {
    creatorClient().cancelAssetDownload(creatorClient().getSchedulingData("Assets/Animals")->objectId);
  });
  anna.settle();
  EXPECT_EQ(anna.statuses({"Animals", "Toys"}), "none DOWNLOADED ");
}

TEST(Packs, AreListedOnceTheNetworkWorks) {
  Cloud cloud;
  cloud.fail({{.service = "web", .path = "query", .how = "refused"}});
  Child anna(cloud);
  EXPECT_FALSE(anna.has("documents/Assets/Animals"));
  cloud.heal();
  anna.touch("assets/back.png");
  anna.touch("assets/create.png");
  anna.settle(1s);
  EXPECT_TRUE(anna.has("documents/Assets/Animals"));
}

TEST(Packs, AreAllListedAfterAPowerCut) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  const auto known = [&] {
    anna.start();
    anna.touch("assets/create.png");
    anna.settle(1s);
    return anna.run([] { return int(StorymintGlobalDb.rows("SELECT ID FROM Assets").size()); });
  };
  anna.dieAtDiskOperation(30);
  anna.touch("assets/create.png");
  anna.settle(1s);
  EXPECT_FALSE(anna.running());
  EXPECT_GT(known(), 15);

  // As if an older app had ended while it wrote the list.
  anna.run([] {
    EXPECT_TRUE(StorymintGlobalDb.run("DELETE FROM Assets WHERE ID > 3"));
    gAppGlobalData.erase("assetsKnownFrom");
    EXPECT_TRUE(parseHandlerPBF->saveAppGlobalData(gAppGlobalData));
  });
  EXPECT_GT(known(), 15);
}

TEST(Packs, AreUpdatedToTheStoresVersion) {
  Cloud cloud;
  Child anna(cloud);
  anna.request({"Sea"});
  anna.settle();
  anna.run([] { EXPECT_TRUE(removeTree(documents / "Assets/Sea")); });
  const std::string id = anna.run([] { return creatorClient().getSchedulingData("Assets/Sea")->objectId; });
  for (int version : {1, 2}) {
    cloud.adminCommand({"set", "Assets", id, "assetVersion:=" + std::to_string(version)});
    anna.run([] { creatorClient().queryAssetsSinceLast(0); });
    anna.settle();
    EXPECT_EQ(anna.has("documents/Assets/Sea"), version == 2);
  }
}

TEST(Packs, ResumeOnTheTitlePage) {
  Cloud cloud;
  Child anna(cloud);
  auto visitTitlePage = [&] {
    anna.touch("assets/back.png");
    anna.settle(300ms);
    EXPECT_EQ(anna.toasts(), Texts{}) << "the child has been told";
    anna.touch("assets/create.png");
    anna.settle(1s);
  };
  cloud.fail({{.service = "web", .path = "Sea.zip", .how = "refused"}});
  anna.request({"Sea", "Space"});
  anna.settle(4s);
  EXPECT_EQ(anna.statuses({"Sea", "Space"}), "NETWORK_ERR DOWNLOAD ");
  visitTitlePage();
  EXPECT_EQ(anna.statuses({"Sea", "Space"}), "NETWORK_ERR DOWNLOADED ") << "it was that pack alone";
  cloud.fail({{.service = "web", .path = "Sea.zip", .how = "404"}});
  visitTitlePage();
  cloud.heal();
  visitTitlePage();
  EXPECT_EQ(anna.statuses({"Sea"}), "DOWNLOADED ");
}

TEST(Packs, AreDownloadedFromTheServicesNewAddress) {
  Cloud cloud(Cloud::full, "127.0.0.2");
  Child anna(cloud);
  anna.end();
  cloud.move("127.0.0.3");
  anna.start();
  anna.touch("assets/create.png");
  anna.settle(1s);
  anna.request({"Sea"});
  anna.settle();
  EXPECT_EQ(anna.statuses({"Sea"}), "DOWNLOADED ");
}

TEST(Packs, AreOfferedOnTheDesktopToo) {
  Cloud cloud;
  App app({.beforeStart = [] { deviceName = "Win32"; }, .cloud = &cloud});
  app.run([] { creatorClient().queryAssetsSinceLast(0); });
  app.settle();
  app.run([] {
    creator::helpAnimation::wantToDownload(creatorClient().getSchedulingData("Assets/Animals").value());
  });
  app.settle();
  EXPECT_TRUE(app.shows("asset_promotion.png"));
  app.touch("creator/yes.png");
  app.settle();
  EXPECT_EQ(app.run([] { return creatorClient().getSchedulingData("Assets/Animals")->status; }),
            "DOWNLOADED");
}

TEST(Packs, StayInTheQueueWithoutANetwork) {
  Cloud cloud;
  Child anna(cloud);
  cloud.fail({{.service = "web", .path = "Animals.zip", .how = "404"},
              {.service = "web", .path = "Sea.zip", .how = "refused", .count = 1}});
  anna.request({"Animals", "Sea", "Space"});
  anna.settle();
  EXPECT_EQ(anna.statuses({"Animals", "Sea", "Space"}), "NETWORK_ERR NETWORK_ERR DOWNLOAD ");
  anna.request({"Toys"});
  anna.settle();
  EXPECT_EQ(anna.statuses({"Animals", "Sea", "Space", "Toys"}),
            "NETWORK_ERR DOWNLOADED DOWNLOADED DOWNLOADED ");

  anna.run([] { EXPECT_TRUE(StorymintGlobalDb.run("UPDATE Assets SET status = 'NETWORK_ERR'")); });
  cloud.fail({{.service = "web", .how = "silent"}});  // so that no download adds disk operations
  const int before = anna.diskOperations();
  anna.run([] { creatorClient().rescheduleDownloads(); });
  EXPECT_LT(anna.diskOperations() - before, 30) << "a slow disk would keep her waiting";

  // Unfinished downloads resume at the next start.
  cloud.heal();
  anna.start();
  anna.settle();
  EXPECT_EQ(anna.statuses({"Animals"}), "DOWNLOADED ");
}

TEST(Packs, ReportAFullDisk) {
  Cloud cloud;
  Child anna(cloud);
  anna.run([] { EXPECT_TRUE(makeFolder(temporary / computerName() / "pack.zip/in the way")); });
  anna.request({"Animals"});
  anna.settle(500ms);
  const Texts said = anna.toasts();
  EXPECT_EQ(std::ranges::count(said, "Please free some space on this device and try again."), 1);
  EXPECT_EQ(anna.statuses({"Animals"}), "NETWORK_ERR ");
}

TEST(Packs, AreQueriedOnAFullDisk) {
  Cloud cloud;
  Child anna(cloud);
  anna.fillDiskAtOperation(1);
  anna.run([] { creatorClient().queryAssetsSinceLast(0); });
  anna.settle();
  EXPECT_EQ(anna.statuses({"Abc", "Animals"}), "DOWNLOADED none ");

  anna.request({"Animals"});
  anna.advance(300ms);
  EXPECT_EQ(anna.toasts(), Texts{"Please free some space on this device and try again."});
}

TEST(Packs, InstallOnlyPictures) {
  Cloud cloud;
  Child anna(cloud);
  anna.write("documents/bad.txt", "x");
  anna.run([] {
    addToZip(documents / "bad.zip", documents / "bad.txt", "PBFGlobalDb_online.db",
             [](bool isError) { EXPECT_FALSE(isError); });
  });
  anna.settle();
  std::filesystem::create_directories(cloud.folder() + "/web/VYP/packs");
  std::filesystem::copy_file(anna.folder() + "/documents/bad.zip",
                             cloud.folder() + "/web/VYP/packs/Animals.zip",
                             std::filesystem::copy_options::overwrite_existing);
  anna.request({"Animals"});
  anna.settle();
  EXPECT_EQ(anna.statuses({"Animals", "Sea"}), "NETWORK_ERR none ");
  EXPECT_NE(anna.read("documents/PBFGlobalDb_online.db"), "x");
}

TEST(BuiltInPictures, AreUnpackedAgainByANewerApp) {
  App app;
  app.settle();
  const std::string fox = "documents/Assets/Ideas/Heroes/Fox.png";
  auto restart = [&] {
    app.run([] { EXPECT_TRUE(removeFile(documents / "Assets/Ideas/Heroes/Fox.png")); });
    app.start();
    app.settle();
  };
  restart();
  EXPECT_FALSE(app.has(fox));  // a picture that the child has deleted stays deleted
  app.write(fox, "");
  app.write("documents/Assets.txt", "of an older app");
  restart();
  EXPECT_TRUE(app.has(fox));
}

TEST(Packs, AreUpdatedByTheSmallestArchive) {
  Row pack{{{"fullUrl", "all"}, {"assetD1Url", "one"}, {"assetD2Url", "NULL"}, {"myVersion", "3"}}};
  std::string urls;
  for (auto version : {"3", "4", "5", "6", "2"}) urls += urlByVersion(pack, version) + " ";
  EXPECT_EQ(urls, " one  all all ");
  pack.columns["myVersion"] = "0";
  EXPECT_EQ(urlByVersion(pack, "1"), "all");
}

}  // namespace app
