#include "cloud/encryption.h"

#include <zip.h>

#include <list>

#include "engine/data/cipher.h"
#include "engine/files/disk.h"

namespace cloud {

using namespace engine;

namespace {

// How to encrypt the members of an archive. `rename` returns the new name, or "" for members that stay
// unchanged.
struct Cipher {
  std::string (*rename)(std::string_view member);
  Bytes (*encrypt)(std::string_view content, std::string_view key);
};

const Cipher characters{
    [](std::string_view member) {
      bool isCharacter =
          member.ends_with("/skeleton.json") && member.find("spine_example") == std::string::npos;
      return isCharacter ? std::string(member.substr(0, member.size() - 5)) : "";
    },
    [](std::string_view content, std::string_view key) { return toBase64(encryptDes(content, key)); }};

const Cipher pictures{[](std::string_view member) {
                        bool isPicture = member.ends_with(".png") || member.ends_with(".jpg");
                        return isPicture ? std::string(member) + "e" : "";
                      },
                      encryptDes};

// Returns the content of a member, and subtracts its size from `sizeLimit`. Returns nothing if the member is
// larger than that, or can't be read.
std::optional<Bytes> contents(zip_t* zip, zip_uint64_t index, std::uint64_t& sizeLimit) {
  zip_stat_t info;
  if (zip_stat_index(zip, index, 0, &info) != 0 || info.size > sizeLimit) return {};
  auto* file = zip_fopen_index(zip, index, 0);
  if (!file) return {};
  sizeLimit -= info.size;
  Bytes bytes(info.size, '\0');
  bool whole = zip_fread(file, bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
  zip_fclose(file);
  return whole ? std::optional(bytes) : std::nullopt;
}

// Encrypts and renames the members that the cipher is for. All others stay as they are.
bool apply(const Cipher& cipher, const std::string& archive, const std::string& key) {
  auto* zip = zip_open(archive.c_str(), 0, nullptr);
  if (!zip) return false;
  std::list<Bytes> encrypted;  // has to exist until the archive is closed
  // In bytes. Without a limit, the content of a small archive could fill the memory.
  std::uint64_t sizeLimit = 100'000'000;
  bool good = true;
  for (zip_int64_t i = 0; good && i < zip_get_num_entries(zip, 0); ++i) {
    auto index = zip_uint64_t(i);
    auto name = cipher.rename(zip_get_name(zip, index, 0));
    if (name.empty()) continue;
    auto content = contents(zip, index, sizeLimit);
    good = content.has_value();
    if (!good) break;
    auto& bytes = encrypted.emplace_back(cipher.encrypt(*content, key));
    good = zip_file_replace(zip, index, zip_source_buffer(zip, bytes.data(), bytes.size(), 0), 0) == 0 &&
           zip_file_rename(zip, index, name.c_str(), 0) == 0;
  }
  if (good && zip_close(zip) == 0) return true;
  zip_discard(zip);
  return false;
}

bool hasMembersFor(const Cipher& cipher, const std::string& archive) {
  auto* zip = zip_open(archive.c_str(), ZIP_RDONLY, nullptr);
  bool hasAny = false;
  for (zip_int64_t i = 0; zip && !hasAny && i < zip_get_num_entries(zip, 0); ++i)
    hasAny = !cipher.rename(zip_get_name(zip, zip_uint64_t(i), 0)).empty();
  if (zip) zip_discard(zip);
  return hasAny;
}

bool copyWith(const Cipher& cipher, const Path& archive, const Path& copy, const std::string& key) {
  if (!hasMembersFor(cipher, fullPath(archive).value())) return !fileExists(copy) || removeFile(copy);
  auto unfinished = copy.base / (copy.name + ".new");
  return (copyFile(archive, unfinished) && apply(cipher, fullPath(unfinished).value(), key) &&
          renamePath(unfinished, copy)) ||
         disk::logFailure("encrypt " + archive.name);
}

}  // namespace

bool encryptCharacters(const Path& archive, const Path& copy, const std::string& key) {
  return copyWith(characters, archive, copy, key);
}

bool encryptPictures(const Path& archive, const Path& copy, const std::string& key) {
  return copyWith(pictures, archive, copy, key);
}

}  // namespace cloud
