#include "cloud/config.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <openssl/ec.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>
#include <pwd.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "cloud/errors.h"
#include "engine/data/cipher.h"
#include "engine/files/files.h"

namespace cloud {

using namespace engine;

namespace {

unsigned randomNumber() {
  unsigned number = 0;
  RAND_bytes(reinterpret_cast<unsigned char*>(&number), sizeof number);
  return number;
}

// Returns a port below those that the system assigns automatically, so that it is still free at the next
// start. The socket stays open until this program ends, so that other programs don't choose the same port.
int freePort() {
  for (int tries = 0; tries < 1000; ++tries) {
    int port = 20000 + int(randomNumber() % 12000), on = 1;
    int reserved = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(std::uint16_t(port)), .sin_addr = {}, .sin_zero = {}};
    // With this option the services can listen on the same port. It is set after the bind, since otherwise
    // the bind would also accept a port that another program has reserved in this way.
    if (bind(reserved, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 &&
        setsockopt(reserved, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) == 0)
      return port;
    close(reserved);
  }
  return 0;
}

template <class Write>
std::string pem(Write write) {
  auto* memory = BIO_new(BIO_s_mem());
  write(memory);
  char* text = nullptr;
  auto size = BIO_get_mem_data(memory, &text);
  std::string copy(text, std::size_t(size));
  BIO_free(memory);
  return copy;
}

std::string makeKey() {
  auto* key = EVP_EC_gen("P-256");
  auto text = pem([&](BIO* to) { PEM_write_bio_PrivateKey(to, key, nullptr, nullptr, 0, nullptr, nullptr); });
  EVP_PKEY_free(key);
  return text;
}

// Creates a self-signed certificate for `host` and for this machine itself. Apps trust it because it is in
// their settings.
std::string makeCertificate(const std::string& host, const std::string& privateKey) {
  auto* memory = BIO_new_mem_buf(privateKey.data(), int(privateKey.size()));
  auto* key = PEM_read_bio_PrivateKey(memory, nullptr, nullptr, nullptr);
  BIO_free(memory);
  if (!key) throw Refused{"key.pem is damaged. Restore it from a backup of the data folder."};
  auto* certificate = X509_new();
  X509_set_version(certificate, 2);
  ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate), randomNumber());
  // The certificate is valid from 1970 on, because tablets whose clock has stopped start in 1970.
  ASN1_TIME_set(X509_getm_notBefore(certificate), 0);
  ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate), "99991231235959Z");  // it never expires
  X509_set_pubkey(certificate, key);
  auto* name = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>("Storymint services"), -1, -1, 0);
  X509_set_issuer_name(certificate, name);

  in6_addr ignored;
  bool isAddress =
      inet_pton(AF_INET, host.c_str(), &ignored) == 1 || inet_pton(AF_INET6, host.c_str(), &ignored) == 1;
  auto names = "IP:127.0.0.1,DNS:localhost," + (isAddress ? "IP:"s : "DNS:"s) + host;
  for (auto& [kind, value] : {std::pair<int, std::string>{NID_basic_constraints, "critical,CA:TRUE"},
                              {NID_subject_alt_name, names}}) {
    auto* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value.c_str());
    if (extension) X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
  }
  X509_sign(certificate, key, EVP_sha256());

  auto text = pem([&](BIO* to) { PEM_write_bio_X509(to, certificate); });
  X509_free(certificate);
  EVP_PKEY_free(key);
  return text;
}

std::string uuid() {
  auto digits = hex(md5(randomText(40)));
  for (int at : {20, 16, 12, 8}) digits.insert(std::size_t(at), "-");
  return digits;
}

std::string capitals(std::string text) {
  std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::toupper(c); });
  return text;
}

bool writeSettings(const Config& config) {
  return writeFile(documents / "settings.json", config.settings.dump(2) + "\n");
}

// Throws Refused if `host` is no plain name or address. Tablets append a port to it, and the certificate
// contains it.
void checkHost(const std::string& host) {
  in_addr address;
  bool isNumber = host.find_first_not_of("0123456789.") == host.npos,
       isName = std::ranges::all_of(
           host, [](unsigned char c) { return (c < 128 && std::isalnum(c)) || c == '.' || c == '-'; });
  if (host.empty() || !isName ||
      (isNumber && (inet_pton(AF_INET, host.c_str(), &address) != 1 || address.s_addr == INADDR_ANY)))
    throw Refused{
        "\"" + host +
        "\" is not the name or IP address of a machine. Give it without https:// or a port: 192.168.1.10 or "
        "lion.school.org"};
}

// Sets all settings that contain the host.
void setHost(Config& config, const std::string& host, int webPort, int storagePort) {
  auto web = host + ":" + std::to_string(webPort);
  config.settings.update({
      {"applicationId", web},
      {"webAddress", "https://" + web},
      // The second address must be as long as the first (PROTOCOL.md). For 127.0.0.1 it is "localhost", which
      // also has nine characters. For other hosts both addresses are the same.
      {"secondWebAddress", "https://" + (host == "127.0.0.1" ? "localhost" + web.substr(9) : web)},
      {"storageHost", host + ":" + std::to_string(storagePort)},
      {"ftpHost", host},
      {"trustedCertificate", makeCertificate(host, config.privateKey)},
      // One of the bundled pages; world/publishing.py sets its path.
      {"publishingPolicy", "https://" + web + "/VYP/publishing.html"},
  });
}

}  // namespace

int Config::port(std::string_view name) const {
  auto address = (*this)[name];
  return std::atoi(address.substr(address.rfind(':') + 1).c_str());
}

// Throws Refused if a part of the folder belongs to another user and can't be used. For example, it belongs
// to root if somebody has restored a backup or started the services with "sudo".
static void checkOwner(const std::string& folder) {
  for (auto* part : {"", "/running", "/settings.json", "/key.pem", "/cloud.db", "/web"}) {
    const std::string path = folder + part;
    struct stat info {};
    if (stat(path.c_str(), &info) != 0 || info.st_uid == geteuid()) continue;
    if (access(path.c_str(), R_OK | W_OK) == 0) continue;
    const passwd* owner = getpwuid(info.st_uid);
    throw Refused{path + " belongs to " + (owner ? owner->pw_name : std::to_string(info.st_uid)) +
                  ". To make the whole folder yours: sudo chown -R $USER " + folder};
  }
}

bool useFolder(const std::string& folder, bool mayCreate) {
  checkOwner(folder);
  if (!mayCreate && !std::filesystem::exists(folder + "/settings.json"))
    throw Refused{"No services have been set up in " + folder + ". To set them up: storymint-cloud run"};
  umask(077);  // keys and children's books are private on this machine
  auto program = std::filesystem::read_symlink("/proc/self/exe");
  setFolders(
      {.resources = program.parent_path() / "world", .documents = folder, .caches = "", .temporary = ""});
  // For the files of contests. On a full disk everything else works without it.
  (void)makeFolder(documents / "web/VYPCompete");
  // For published books.
  return makeFolder(documents / "web/VYP/tallowin/icons/kmt");
}

std::optional<Config> openConfig(const std::string& wantedHost) {
  Config config;
  if (!wantedHost.empty()) checkHost(wantedHost);
  if (fileExists(documents / "settings.json")) {
    auto settings = readFile(documents / "settings.json"), key = readFile(documents / "key.pem");
    if (!settings || !key) return {};
    config = {parseJson(*settings).value_or(Json()), *key};
    // An empty key or password would protect nothing.
    for (auto* name : {"apiKey", "storageSecretKey", "ftpPassword"})
      if (config[name].empty())
        throw Refused{"The services' settings.json has no "s + name + ". " + restoreAdvice};
    if (wantedHost.empty() || wantedHost == config["ftpHost"]) {
      const Json before = config.settings;
      // Settings that older versions didn't have.
      config.settings["textPackId"] = "textPack";
      config.settings["publishingPolicy"] = config["webAddress"] + "/VYP/publishing.html";
      return config.settings == before || writeSettings(config) ? std::optional(config) : std::nullopt;
    }
    throw Refused{"The services in this folder have the address " + config["ftpHost"] +
                  ". To change it: storymint-cloud move " + wantedHost};
  }
  const std::string host = wantedHost.empty() ? "127.0.0.1" : wantedHost;

  config.privateKey = makeKey();
  config.settings = {{"apiKey", uuid()},
                     {"storageKeyId", capitals(randomText(20))},
                     {"storageSecretKey", randomText(40)},
                     {"reviewBucket", "review"},
                     {"ftpPort", std::to_string(freePort())},
                     {"ftpUser", "books@storymint"},
                     {"ftpPassword", randomText(18)},
                     {"passwordHashKey", randomText(16)},
                     {"skeletonKey", randomText(21)},
                     {"pageKey", randomText(13)},
                     {"textPackId", "textPack"}};  // the id in world/text_pack.py
  setHost(config, host, freePort(), freePort());
  // settings.json is written last: if it exists, there is a key.pem, too.
  bool written = writeFile(documents / "key.pem", config.privateKey) && writeSettings(config);
  return written ? std::optional(config) : std::nullopt;
}

bool changeHost(Config& config, const std::string& host,
                const std::function<void(const Config& before, const Config& after)>& changeRecords) {
  checkHost(host);
  Config after = config;
  setHost(after, host, config.port("applicationId"), config.port("storageHost"));
  // Apps store the address of the storage when a user signs in. With this list they recognize an old address,
  // and use the new one instead.
  after.settings["formerStorageHosts"] = config["formerStorageHosts"] + " " + config["storageHost"];
  changeRecords(config, after);
  config = std::move(after);
  return writeSettings(config);
}

std::string usualFolder() { return engine::dataHome() + "/services"; }

}  // namespace cloud
