#include "app/aws/s3.h"
#include "app/ftp.h"
#include "tests/cloud/client.h"

namespace app {

class Storage : public CloudTest {
 protected:
  void SetUp() override {
    setFolders({.documents = cloud->folder() + "/app"});
    ASSERT_TRUE(writeFile(documents / "mia.zip", "her work"));
    Client editor(*cloud);
    editor.logInAsEditor(*cloud);
    bucket.session = editor.token;
  }
  void TearDown() override {
    setFolders({});
    CloudTest::TearDown();
  }

  s3::Bucket bucket{setting("reviewBucket"), setting("storageHost")};
  const std::string etag = hex(md5("her work"));
};

TEST_F(Storage, UploadsAndDownloadsFiles) {
  for (std::string name : {"mia.zip", "My Book?#1_ebook.zip", "Fuchs \u00fc.zip"}) {
    EXPECT_EQ(s3::uploadFile(bucket, "sch001/", name, documents / "mia.zip").etag, etag);
    EXPECT_EQ(s3::getETagValue(bucket, "sch001/", name).etag, etag);
    EXPECT_EQ(s3::downloadFile(bucket, "sch001/", name, documents / "back.zip").etag, etag);
    EXPECT_EQ(readFile(documents / "back.zip"), "her work");
    EXPECT_TRUE(s3::deleteFile(bucket, "sch001/" + name).succeeded());
    EXPECT_TRUE(s3::getETagValue(bucket, "sch001/", name).isMissing());
  }
  EXPECT_EQ(s3::uploadFile(bucket, "", "none.zip", documents / "none.zip").error,
            "ERROR - File is not present");
  EXPECT_EQ(s3::getETagValue(bucket, "", "none.zip").error, "404");

  EXPECT_EQ(httpBlocking(s3::signedRequest(bucket, "PUT", "a", "x", {{"x-amz-meta-author", "mia"}})).status,
            200);
}

TEST_F(Storage, ListsFolders) {
  EXPECT_EQ(s3::createDirectory(bucket, "list/").etag, hex(md5("")));
  s3::uploadFile(bucket, "list/hscopy/", "mia_print.zip", documents / "mia.zip");
  Json listing = s3::listDirectory(bucket, "list/").value_or(Json());
  ASSERT_EQ(listing["Contents"].size(), 1);
  EXPECT_EQ(listing["Contents"][0]["Key"], "list/");
  EXPECT_EQ(listing["Contents"][0]["ETag"], "\"" + hex(md5("")) + "\"");
  EXPECT_EQ(listing["CommonPrefixes"][0]["Prefix"], "list/hscopy/");
  EXPECT_EQ(listing["Marker"], false);
  listing = s3::list(bucket, {.prefix = "list/", .marker = "list/"}).value_or(Json());
  ASSERT_EQ(listing["Contents"].size(), 1);
  EXPECT_EQ(listing["Contents"][0]["Key"], "list/hscopy/mia_print.zip");

  EXPECT_TRUE(s3::deleteDirectory(bucket, "list/").succeeded());
  listing = s3::listDirectory(bucket, "list/").value_or(Json());
  EXPECT_FALSE(listing.contains("Contents"));
  EXPECT_EQ(listing["CommonPrefixes"].size(), 1);
  for (auto name : {"a", "b", "c"}) s3::uploadFile(bucket, "list/", name, documents / "mia.zip");
  EXPECT_EQ(s3::listDirectory(bucket, "list/").value_or(Json())["Contents"].size(), 3);
}

TEST_F(Storage, ReportsAFailedDownloadAndKeepsTheOldFile) {
  s3::uploadFile(bucket, "fail/", "mia.zip", documents / "mia.zip");
  for (std::string how : {"503", "refused", "cut", "noETag"}) {
    ASSERT_TRUE(writeFile(documents / "back.zip", "older"));
    cloud->fail({{.service = "storage", .path = "fail/", .how = how}});
    const s3::Result download = s3::downloadFile(bucket, "fail/", "mia.zip", documents / "back.zip");
    EXPECT_EQ(download.succeeded(), how == "noETag") << how;
    EXPECT_EQ(download.error == how, how == "503") << download.error;
    EXPECT_EQ(download.etag, "noetagvalue") << how;
    EXPECT_EQ(readFile(documents / "back.zip"), how == "noETag" ? "her work" : "older") << how;
  }
  for (auto how : {"garbage", "page"}) {
    cloud->fail({{.service = "storage", .how = how}});
    EXPECT_FALSE(s3::listDirectory(bucket, "fail/")) << how;
  }
  cloud->heal();
  EXPECT_FALSE(s3::deleteDirectory({"sch001", "localhost:1"}, "fail/").succeeded());
}

TEST_F(Storage, AcceptsATabletWithAWrongClock) {
  setUnixTime(0);
  EXPECT_EQ(s3::uploadFile(bucket, "clock/", "mia.zip", documents / "mia.zip").etag, etag);
  setUnixTime(4'000'000'000);
  ASSERT_TRUE(s3::listDirectory(bucket, "clock/"));
  EXPECT_EQ(s3::listDirectory(bucket, "clock/")->at("Contents").size(), 1);
}

TEST_F(Storage, LogsNoKeys) {
  std::string log;
  Listener listening = onPrint([&](std::string_view line) { log.append(line).append("\n"); });
  s3::isDebug = true;
  s3::uploadFile(bucket, "", "mia.zip", documents / "mia.zip");
  s3::isDebug = false;
  listening.remove();
  EXPECT_NE(log.find("HTTP request: PUT https://" + bucket.host + "/review/mia.zip"), log.npos);
  EXPECT_NE(log.find("uploadFile: QZ_S3_Status:Success;etag:" + etag + ";"), log.npos);
  for (auto& key : {setting("storageKeyId"), bucket.session}) EXPECT_EQ(log.find(key), log.npos);
}

TEST_F(Storage, PublishesByFtp) {
  FtpConnection server({setting("ftpHost"), std::stoi(setting("ftpPort")), setting("ftpUser"),
                        setting("ftpPassword"), bucket.session});
  EXPECT_EQ(server.mkdir("/VYP/mia"), FtpError());
  EXPECT_EQ(server.upload(documents / "mia.zip", "/VYP/mia/x1-My Book-bk.zip"), FtpError());
  EXPECT_EQ(httpBlocking({.url = setting("webAddress") + "/VYP/mia/x1-My%20Book-bk.zip"}).body, "her work");
  for (auto path : {"/VYP/../x", "/VYP/mia\r\nDELE x/y", "/VYP//x"})
    EXPECT_EQ(server.upload(documents / "mia.zip", path), "The name can't be used on the server.") << path;
  EXPECT_NE(server.upload(documents / "none", "/VYP/mia/none"), FtpError());
}

}  // namespace app
