#include "app/ftp.h"

namespace app {
namespace {

// Remote names contain text that authors have typed. Rejects names that lead to another folder or contain
// another FTP command.
template <class Operation>
FtpError withCheckedPath(std::string_view remotePath, Operation operation) {
  for (auto rest = remotePath.substr(remotePath.starts_with('/')); !rest.empty();) {
    auto part = rest.substr(0, rest.find('/'));
    if (!isPathPart(part)) return "The name can't be used on the server.";
    rest.remove_prefix(std::min(part.size() + 1, rest.size()));
  }
  return operation(remotePath);
}

}  // namespace

FtpError FtpConnection::upload(const Path& localFile, const std::string& remoteFile) const {
  return withCheckedPath(remoteFile, [&](auto path) { return ftpStore(account_, localFile, path); });
}

FtpError FtpConnection::append(const Path& localFile, const std::string& remoteFile) const {
  return withCheckedPath(remoteFile, [&](auto path) { return ftpAppend(account_, localFile, path); });
}

FtpError FtpConnection::download(const std::string& remoteFile, const Path& localFile) const {
  return withCheckedPath(remoteFile, [&](auto path) { return ftpFetch(account_, path, localFile); });
}

FtpError FtpConnection::mkdir(const std::string& remoteFolder) const {
  return withCheckedPath(remoteFolder, [&](auto path) { return ftpMakeFolder(account_, path); });
}

FtpError FtpConnection::rmdir(const std::string& remoteFolder) const {
  return withCheckedPath(remoteFolder, [&](auto path) { return ftpRemoveFolder(account_, path); });
}

}  // namespace app
