// A file on its way in, of any size: nobody sees it before it is whole and safe on disk, or at all when the
// way breaks off. Its MD5 is worked out as it comes.
#pragma once

#include <openssl/evp.h>
#include <sys/statvfs.h>

#include <fstream>
#include <functional>
#include <memory>

#include "engine/files/disk.h"

namespace cloud {

// A whole file, however large. False when `take` gives false, or it can't be read.
inline bool eachPiece(const std::string& file, const std::function<bool(std::string_view)>& take) {
  std::ifstream from(file, std::ios::binary);
  char piece[1 << 16];
  while (from) {
    from.read(piece, sizeof piece);
    if (from.gcount() > 0 && !take({piece, std::size_t(from.gcount())})) return false;
  }
  return from.eof();
}

class Incoming {
 public:
  // What files from outside leave free. Records need it, and their log, which Objects::keepLogShort keeps
  // shorter than this.
  static constexpr std::uint64_t forRecords = 200'000'000;

  static bool hasRoomFor(double size) {
    struct statvfs disk;
    return statvfs(engine::onDisk(engine::documents / "").value_or(".").c_str(), &disk) != 0 ||
           double(disk.f_bavail) * double(disk.f_frsize) >= size + double(forRecords);
  }

  bool write(std::string_view bytes) {
    size_ += bytes.size();
    return EVP_DigestUpdate(digest_.get(), bytes.data(), bytes.size()) == 1 && file_.write(bytes);
  }

  // From outside. Such files may fill the disk, but not so far that nobody can sign in any more.
  bool take(std::string_view bytes) { return hasRoomFor(0) && write(bytes); }

  bool moveTo(const engine::Path& place) {
    auto there = engine::onDisk(place);
    return (there && file_.moveTo(*there)) || engine::disk::failed("keep an uploaded file");
  }

  // Of what has been written; nothing more can follow.
  const engine::Bytes& md5() {
    if (md5_.empty()) {
      md5_.resize(16);
      EVP_DigestFinal_ex(digest_.get(), reinterpret_cast<unsigned char*>(md5_.data()), nullptr);
    }
    return md5_;
  }

  std::size_t size() const { return size_; }

 private:
  using Digest = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;
  static Digest begin() {
    Digest digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestInit_ex(digest.get(), EVP_md5(), nullptr);
    return digest;
  }

  engine::disk::NewFile file_{engine::disk::besidePlace(engine::documents)};
  Digest digest_ = begin();
  engine::Bytes md5_;
  std::size_t size_ = 0;
};

}  // namespace cloud
