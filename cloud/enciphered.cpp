#include "cloud/enciphered.h"

#include <zip.h>

#include <list>

#include "engine/data/cipher.h"
#include "engine/files/disk.h"

namespace cloud {

using namespace engine;

namespace {

// What becomes of a member: its new name, or "" when it stays as it is, and its new content.
struct Cipher {
  std::string (*rename)(std::string_view member);
  Bytes (*encipher)(std::string_view content, std::string_view key);
};

const Cipher characters{
    [](std::string_view member) {
      bool is = member.ends_with("/skeleton.json") && member.find("spine_example") == std::string::npos;
      return is ? std::string(member.substr(0, member.size() - 5)) : "";
    },
    [](std::string_view content, std::string_view key) { return toBase64(encryptDes(content, key)); }};

const Cipher pictures{[](std::string_view member) {
                        bool is = member.ends_with(".png") || member.ends_with(".jpg");
                        return is ? std::string(member) + "e" : "";
                      },
                      encryptDes};

// Nothing when it is larger than `room`, which it takes its size from.
std::optional<Bytes> contents(zip_t* zip, zip_uint64_t index, std::uint64_t& room) {
  zip_stat_t info;
  if (zip_stat_index(zip, index, 0, &info) != 0 || info.size > room) return {};
  auto* file = zip_fopen_index(zip, index, 0);
  if (!file) return {};
  room -= info.size;
  Bytes bytes(info.size, '\0');
  bool whole = zip_fread(file, bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
  zip_fclose(file);
  return whole ? std::optional(bytes) : std::nullopt;
}

// All other members stay packed as they are.
bool apply(const Cipher& cipher, const std::string& archive, const std::string& key) {
  auto* zip = zip_open(archive.c_str(), 0, nullptr);
  if (!zip) return false;
  std::list<Bytes> enciphered;       // they are read when the archive is closed
  std::uint64_t room = 100'000'000;  // bytes, far more than any pack has: a few can unpack to all memory
  bool good = true;
  for (zip_int64_t i = 0; good && i < zip_get_num_entries(zip, 0); ++i) {
    auto index = zip_uint64_t(i);
    auto name = cipher.rename(zip_get_name(zip, index, 0));
    if (name.empty()) continue;
    auto content = contents(zip, index, room);
    good = content.has_value();
    if (!good) break;
    auto& bytes = enciphered.emplace_back(cipher.encipher(*content, key));
    good = zip_file_replace(zip, index, zip_source_buffer(zip, bytes.data(), bytes.size(), 0), 0) == 0 &&
           zip_file_rename(zip, index, name.c_str(), 0) == 0;
  }
  if (good && zip_close(zip) == 0) return true;
  zip_discard(zip);
  return false;
}

bool concerns(const Cipher& cipher, const std::string& archive) {
  auto* zip = zip_open(archive.c_str(), ZIP_RDONLY, nullptr);
  bool does = false;
  for (zip_int64_t i = 0; zip && !does && i < zip_get_num_entries(zip, 0); ++i)
    does = !cipher.rename(zip_get_name(zip, zip_uint64_t(i), 0)).empty();
  if (zip) zip_discard(zip);
  return does;
}

bool copyWith(const Cipher& cipher, const Path& archive, const Path& copy, const std::string& key) {
  if (!concerns(cipher, onDisk(archive).value())) return !fileExists(copy) || removeFile(copy);
  auto beside = copy.base / (copy.name + ".new");
  return (copyFile(archive, beside) && apply(cipher, onDisk(beside).value(), key) &&
          renamePath(beside, copy)) ||
         disk::failed("encipher " + archive.name);
}

}  // namespace

bool encipherCharacters(const Path& archive, const Path& copy, const std::string& key) {
  return copyWith(characters, archive, copy, key);
}

bool encipherPictures(const Path& archive, const Path& copy, const std::string& key) {
  return copyWith(pictures, archive, copy, key);
}

}  // namespace cloud
