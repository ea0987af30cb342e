#include "cloud/characters.h"

#include <zip.h>

#include <list>

#include "engine/data/cipher.h"
#include "engine/files/disk.h"

namespace cloud {

using namespace engine;

namespace {

constexpr std::string_view plain = "skeleton.json";

// The app reads those of a folder with this name as they are.
bool isSkeleton(std::string_view member) {
  return member.ends_with("/" + std::string(plain)) && member.find("spine_example") == std::string::npos;
}

std::optional<Bytes> contents(zip_t* zip, zip_uint64_t index) {
  zip_stat_t info;
  auto* file = zip_stat_index(zip, index, 0, &info) == 0 ? zip_fopen_index(zip, index, 0) : nullptr;
  if (!file) return {};
  Bytes bytes(info.size, '\0');
  bool whole = zip_fread(file, bytes.data(), bytes.size()) == zip_int64_t(bytes.size());
  zip_fclose(file);
  return whole ? std::optional(bytes) : std::nullopt;
}

// All other members stay packed as they are.
bool encipherIn(const std::string& archive, const std::string& key) {
  auto* zip = zip_open(archive.c_str(), 0, nullptr);
  if (!zip) return false;
  std::list<Bytes> enciphered;  // they are read when the archive is closed
  bool good = true;
  for (zip_int64_t i = 0; good && i < zip_get_num_entries(zip, 0); ++i) {
    std::string name = zip_get_name(zip, zip_uint64_t(i), 0);
    if (!isSkeleton(name)) continue;
    auto skeleton = contents(zip, zip_uint64_t(i));
    if (!(good = skeleton.has_value())) break;
    auto& text = enciphered.emplace_back(toBase64(encryptDes(*skeleton, key)));
    auto shortened = name.substr(0, name.size() - 5);
    good =
        zip_file_replace(zip, zip_uint64_t(i), zip_source_buffer(zip, text.data(), text.size(), 0), 0) == 0 &&
        zip_file_rename(zip, zip_uint64_t(i), shortened.c_str(), 0) == 0;
  }
  if (good && zip_close(zip) == 0) return true;
  zip_discard(zip);
  return false;
}

bool hasCharacters(const std::string& archive) {
  auto* zip = zip_open(archive.c_str(), ZIP_RDONLY, nullptr);
  if (!zip) return false;
  bool has = false;
  for (zip_int64_t i = 0; !has && i < zip_get_num_entries(zip, 0); ++i)
    has = isSkeleton(zip_get_name(zip, zip_uint64_t(i), 0));
  zip_discard(zip);
  return has;
}

}  // namespace

bool encipherCharacters(const Path& archive, const Path& copy, const std::string& key) {
  if (!hasCharacters(onDisk(archive).value())) return !fileExists(copy) || removeFile(copy);
  auto beside = copy.base / (copy.name + ".new");
  return (copyFile(archive, beside) && encipherIn(onDisk(beside).value(), key) && renamePath(beside, copy)) ||
         disk::failed("encipher the characters of " + archive.name);
}

}  // namespace cloud
