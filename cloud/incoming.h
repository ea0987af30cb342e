// Receives a file of any size. It appears at its destination only when it is complete and synced to disk; if
// the transfer breaks off, nothing remains. The MD5 digest is computed on the way.
#pragma once

#include <openssl/evp.h>
#include <sys/statvfs.h>

#include <fstream>
#include <functional>
#include <memory>

#include "engine/files/disk.h"

namespace cloud {

// Passes a file to `receive` in pieces. Returns false if `receive` does, or if the file can't be read.
inline bool eachPiece(const std::string& file, const std::function<bool(std::string_view)>& receive) {
  std::ifstream from(file, std::ios::binary);
  char piece[1 << 16];
  while (from) {
    from.read(piece, sizeof piece);
    if (from.gcount() > 0 && !receive({piece, std::size_t(from.gcount())})) return false;
  }
  return from.eof();
}

class IncomingFile {
 public:
  // Disk space that uploads leave free, in bytes. The database and its write-ahead log need it.
  // `Objects::checkpointLog` normally keeps the log shorter than this.
  static constexpr std::uint64_t reservedSpace = 200'000'000;

  static bool hasRoomFor(double size) {
    struct statvfs disk;
    return statvfs(engine::fullPath(engine::documents / "").value_or(".").c_str(), &disk) != 0 ||
           double(disk.f_bavail) * double(disk.f_frsize) >= size + double(reservedSpace);
  }

  bool write(std::string_view bytes) {
    size_ += bytes.size();
    return EVP_DigestUpdate(digest_.get(), bytes.data(), bytes.size()) == 1 && file_.write(bytes);
  }

  // Like `write`, for uploads. Fails when only the reserved space is left, so that users can still sign in.
  bool writeUpload(std::string_view bytes) { return hasRoomFor(0) && write(bytes); }

  bool moveTo(const engine::Path& target) {
    auto path = engine::fullPath(target);
    return (path && file_.moveTo(*path)) || engine::disk::logFailure("save an uploaded file");
  }

  // The digest of all that has been written. Nothing can be written after this call.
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

  engine::disk::NewFile file_{engine::disk::unfinishedPath(engine::documents)};
  Digest digest_ = begin();
  engine::Bytes md5_;
  std::size_t size_ = 0;
};

}  // namespace cloud
