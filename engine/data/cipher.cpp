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

std::optional<Bytes> des(std::string_view text, std::string_view key, bool encrypts) {
  // The key and the IV are the two halves of an MD5 digest. OpenSSL's EVP_BytesToKey derives the same bytes
  // with MD5, no salt and one round.
  //
  // OpenSSL has single DES only in its legacy provider, so this function uses triple DES with the same key
  // three times. The result is the same.
  Bytes derived = md5(key), once = derived.substr(0, 8), thrice = once + once + once, iv = derived.substr(8);
  std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                          EVP_CIPHER_CTX_free);
  Bytes result(text.size() + 16, 0);
  int size = 0, rest = 0;
  if (!EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, raw(thrice), raw(iv), encrypts) ||
      !EVP_CipherUpdate(context.get(), raw(result), &size, raw(text), int(text.size())) ||
      !EVP_CipherFinal_ex(context.get(), raw(result) + size, &rest))
    return {};
  result.resize(size + rest);
  return result;
}

constexpr std::string_view base64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

Bytes encryptDes(std::string_view plain, std::string_view key) { return des(plain, key, true).value(); }

std::optional<Bytes> decryptDes(std::string_view encrypted, std::string_view key) {
  return des(encrypted, key, false);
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
  unsigned bits = 0;
  int count = 0, padding = 0;
  for (char c : text) {
    if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
    auto digit = base64Digits.find(c);
    if (c == '=')
      ++padding;
    else if (digit == base64Digits.npos || padding)
      return {};
    bits = bits << 6 | unsigned(c == '=' ? 0 : digit);
    if (++count % 4 == 0) bytes.append({char(bits >> 16), char(bits >> 8), char(bits)});
  }
  if (count % 4 || padding > 2) return {};
  bytes.resize(bytes.size() - padding);
  return bytes;
}

std::string randomText(int length) {
  constexpr std::string_view letters = base64Digits.substr(0, 62);
  std::string text;
  while (int(text.size()) < length) {
    unsigned char byte;
    // Skips bytes from 248 (4 * 62) on. Otherwise the first letters would be more likely than the others.
    if (getrandom(&byte, 1, 0) == 1 && byte < 256 / 62 * 62) text += letters[byte % 62];
  }
  return text;
}

}  // namespace engine
