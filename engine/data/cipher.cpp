#include "engine/data/cipher.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <sys/random.h>

#include <algorithm>
#include <memory>

namespace engine {
namespace {

const unsigned char* raw(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* raw(Bytes& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

std::optional<Bytes> des(std::string_view text, std::string_view key, bool enciphers) {
  // One round of EVP_BytesToKey with MD5 and no salt is the digest itself: 8 bytes of key and 8 of IV.
  // OpenSSL keeps single DES out of its usual ciphers; triple DES with one key three times gives the same
  // bytes.
  Bytes made = md5(key), once = made.substr(0, 8), thrice = once + once + once, iv = made.substr(8);
  std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                          EVP_CIPHER_CTX_free);
  Bytes result(text.size() + 16, 0);
  int size = 0, rest = 0;
  if (!EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, raw(thrice), raw(iv), enciphers) ||
      !EVP_CipherUpdate(context.get(), raw(result), &size, raw(text), int(text.size())) ||
      !EVP_CipherFinal_ex(context.get(), raw(result) + size, &rest))
    return {};
  result.resize(size + rest);
  return result;
}

constexpr std::string_view codes = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

Bytes encryptDes(std::string_view plain, std::string_view key) { return des(plain, key, true).value(); }

std::optional<Bytes> decryptDes(std::string_view enciphered, std::string_view key) {
  return des(enciphered, key, false);
}

Bytes hmacSha1(std::string_view key, std::string_view text) {
  Bytes digest(20, 0);
  HMAC(EVP_sha1(), key.data(), int(key.size()), raw(text), text.size(), raw(digest), nullptr);
  return digest;
}

Bytes md5(std::string_view text) {
  Bytes digest(16, 0);
  EVP_Digest(text.data(), text.size(), raw(digest), nullptr, EVP_md5(), nullptr);
  return digest;
}

std::string hex(std::string_view bytes) {
  std::string text;
  for (unsigned char byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

std::string toBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, 0);  // one more for the zero byte that OpenSSL adds
  text.resize(EVP_EncodeBlock(raw(text), raw(bytes), int(bytes.size())));
  return text;
}

std::optional<Bytes> fromBase64(std::string_view text) {
  Bytes bytes;
  bytes.reserve(text.size() / 4 * 3);
  unsigned held = 0;
  int count = 0, fill = 0;
  for (char c : text) {
    if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
    auto code = codes.find(c);
    if (c == '=')
      ++fill;
    else if (code == codes.npos || fill)
      return {};
    held = held << 6 | unsigned(c == '=' ? 0 : code);
    if (++count % 4 == 0) bytes.append({char(held >> 16), char(held >> 8), char(held)});
  }
  if (count % 4 || fill > 2) return {};
  bytes.resize(bytes.size() - fill);
  return bytes;
}

std::string randomText(int length) {
  constexpr std::string_view letters = codes.substr(0, 62);
  std::string text;
  while (int(text.size()) < length) {
    unsigned char byte;
    // Bytes beyond the last whole round of the letters would make the first ones likelier.
    if (getrandom(&byte, 1, 0) == 1 && byte < 256 / 62 * 62) text += letters[byte % 62];
  }
  return text;
}

}  // namespace engine
