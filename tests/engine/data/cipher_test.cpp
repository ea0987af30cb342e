#include "engine/data/cipher.h"

using namespace engine;

// The known values were made with the openssl command.
TEST(Cipher, MatchesOpenSsl) {
  EXPECT_EQ(hex(md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(hex(hmacSha1("key", "The quick brown fox jumps over the lazy dog")),
            "de7c9b85b8b78aa6bc8a7a36f70a90701c9db4d9");
  EXPECT_EQ(toBase64(encryptDes("The lion and the mouse", "abcdefghijklmn")),
            "QoKO3XqxJL8bwjNiHMijfc1OUODO6gTP");
  EXPECT_EQ(toBase64(encryptDes("", "abcdefghijklmn")), "AH4UDXp+cQs=");
}

TEST(Cipher, DecryptionNeedsTheKeyAndTheWholeText) {
  Bytes plain = "a\0b\xff"s, encrypted = encryptDes(plain, "key");
  EXPECT_EQ(decryptDes(encrypted, "key"), plain);
  EXPECT_EQ(decryptDes(encrypted, "another"), std::nullopt);
  EXPECT_EQ(decryptDes(encrypted.substr(1), "key"), std::nullopt);
  EXPECT_EQ(decryptDes("", "key"), std::nullopt);
}

TEST(Cipher, ConvertsBase64AndRejectsInvalidTexts) {
  for (auto& [plain, text] :
       {std::pair(""s, ""s), {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xfb\xff\0"s, "+/8A"}}) {
    EXPECT_EQ(toBase64(plain), text);
    EXPECT_EQ(fromBase64(text), plain);
  }
  EXPECT_EQ(fromBase64(" Zm\r\n9v\n"), "foo");
  for (auto text : {"Zg=", "Z", "Zg==Zg==", "Z===", "Zm9v!", "Zm9-"})
    EXPECT_EQ(fromBase64(text), std::nullopt) << text;
}

TEST(Cipher, RandomTextsHaveTheirLengthAndDiffer) {
  EXPECT_EQ(randomText(19).size(), 19u);
  EXPECT_NE(randomText(19), randomText(19));
}
