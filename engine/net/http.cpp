// One network thread runs all requests. Their events are posted to the main thread.
#include "engine/net/http.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <future>
#include <mutex>
#include <thread>

#include "engine/base/events.h"
#include "engine/base/process.h"
#include "engine/files/disk.h"
#include "engine/net/curl.h"
#include "engine/net/services.h"

using namespace std::string_view_literals;

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

std::string lower(std::string_view text) {
  std::string result(text);
  for (char& c : result)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return result;
}

bool consistsOf(std::string_view text, std::string_view allowed) {
  return !text.empty() && text.find_first_not_of(allowed) == text.npos;
}

constexpr std::string_view headerNameCharacters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789!#$%&'*+-.^_`|~";
constexpr std::string_view lettersAndDigits = headerNameCharacters.substr(0, 62);

// URLs are sent as given. Only characters that a request line can't contain are encoded.
std::string encodedUrl(std::string_view url) {
  std::string result;
  for (char c : url) result += c > ' ' && c < 127 ? std::string(1, c) : percentEncoded({&c, 1});
  return result;
}

}  // namespace

struct HttpCall::State : std::enable_shared_from_this<State> {
  explicit State(const HttpRequest& request) : request(request) {}
  ~State() {
    curl_slist_free_all(headers);
    if (bodyFile >= 0) close(bodyFile);
  }

  const HttpRequest request;
  std::atomic<bool> isOver = false;  // ended or cancelled

  // Used on the main thread only.
  HttpEvents events;
  std::shared_ptr<PendingJob> pending;

  // Used by one thread at a time: the caller's, then the network thread, and others after the transfer.
  Curl curl = newTransfer("http,https");
  curl_slist* headers = nullptr;
  int bodyFile = -1;
  std::size_t sent = 0;
  Clock::time_point lastProgress;
  HttpResponse response;
  bool hasHead = false;
  std::unique_ptr<disk::NewFile> file;
  std::string problem;  // the error text; "" if there is no error
  CURLcode result = CURLE_OK;
  bool isRetry = false;
  std::promise<void>* blockedCaller = nullptr;

  bool wantsBegan = false, wantsProgress = false;  // whether `events` has these callbacks
  std::atomic<bool> progressPosted = false;
  std::atomic<double> received = 0, expected = 0;

  bool prepare();
  void setMethod(curl_off_t size);  // `size`: of the request's body
  void setHeaders();
  void setCallbacks();
  void set(auto option, auto value) { curl_easy_setopt(curl.get(), option, value); }
  std::size_t send(char* buffer, std::size_t size);
  void receiveHeader(std::string_view line);
  bool receiveBody(std::string_view piece);
  bool store(std::string_view piece);
  bool prepareRetry();
  void complete();

  template <class Call>
  void postEvent(Call call) {
    post([state = shared_from_this(), call] {
      if (!state->isOver) call(*state);
    });
  }
  void end();
};

using State = HttpCall::State;

// ---- Preparation ----

// Returns false if the request can't be sent; `problem` has the reason.
bool State::prepare() {
  if (request.into && !disk::writablePath(*request.into))
    problem = nameRefused;
  else if (request.into && fileExists(*request.into) && !removeFile(*request.into))
    problem = "An older file can't be replaced.";
  // In the address "https:///books/fox", libcurl would take "books" for the missing name of the server.
  if (request.url.find(":///") != request.url.npos) problem = "The address contains no server name.";
  if (request.bodyFile && (bodyFile = openForUpload(*request.bodyFile)) < 0) problem = fileNotRead;

  set(CURLOPT_URL, encodedUrl(request.url).c_str());
  set(CURLOPT_PATH_AS_IS, 1L);
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 10L);
  // After a change of the network, an open connection may be dead without an error. So a connection is only
  // reused within 1 s, and HTTP/2 isn't used, since it would reuse a dead connection forever.
  set(CURLOPT_MAXAGE_CONN, 1L);
  set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
  setMethod(bodyFile >= 0 ? lseek(bodyFile, 0, SEEK_END) : curl_off_t(request.body.size()));
  setHeaders();
  setCallbacks();
  lastProgress = Clock::now();
  return problem.empty();
}

void State::setCallbacks() {
  auto header = [](char* line, std::size_t, std::size_t size, State* state) {
    state->receiveHeader({line, size});
    return size;
  };
  auto body = [](char* piece, std::size_t, std::size_t size, State* state) {
    return state->receiveBody({piece, size}) ? size : 0;
  };
  auto send = [](char* buffer, std::size_t itemSize, std::size_t items, State* state) {
    return state->send(buffer, itemSize * items);
  };
  auto seek = [](State* state, curl_off_t to, int) {
    state->sent = to;
    return CURL_SEEKFUNC_OK;
  };
  set(CURLOPT_HEADERFUNCTION, +header);
  set(CURLOPT_WRITEFUNCTION, +body);
  set(CURLOPT_READFUNCTION, +send);
  set(CURLOPT_SEEKFUNCTION, +seek);
  for (auto data : {CURLOPT_HEADERDATA, CURLOPT_WRITEDATA, CURLOPT_READDATA, CURLOPT_SEEKDATA})
    set(data, this);
}

void State::setMethod(curl_off_t size) {
  std::string_view usual = "GET";
  if (request.method == "HEAD") {
    usual = "HEAD";
    set(CURLOPT_NOBODY, 1L);
  } else if (request.method == "POST") {
    usual = "POST";
    set(CURLOPT_POST, 1L);
    set(CURLOPT_POSTFIELDSIZE_LARGE, size);
  } else if (request.method == "PUT" || size > 0) {
    usual = "PUT";
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_INFILESIZE_LARGE, size);
  }
  if (!consistsOf(request.method, lettersAndDigits)) problem = "The request's method isn't valid.";
  if (request.method != usual) set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
}

void State::setHeaders() {
  std::vector<std::string> lines;
  std::string givenNames = "\n";
  for (auto& [name, value] : request.headers) {
    if (!consistsOf(name, headerNameCharacters) || value.find_first_of("\r\n\0"s) != value.npos)
      problem = "A header of the request isn't valid.";
    lines.push_back(value.empty() ? name + ";" : name + ": " + value);
    givenNames += lower(name) + "\n";
  }
  // libcurl adds these headers unless they are disabled.
  for (auto name : {"accept", "content-type", "expect"})
    if (givenNames.find("\n"s + name + "\n") == givenNames.npos) lines.push_back(name + ":"s);
  for (auto& line : lines) headers = curl_slist_append(headers, line.c_str());
  set(CURLOPT_HTTPHEADER, headers);
}

// ---- Transfer ----

std::size_t State::send(char* buffer, std::size_t size) {
  lastProgress = Clock::now();
  ssize_t got;
  if (bodyFile >= 0) {
    got = pread(bodyFile, buffer, size, off_t(sent));
    if (got < 0) return CURL_READFUNC_ABORT;
  } else {
    got = request.body.copy(buffer, size, std::min(sent, request.body.size()));
  }
  sent += got;
  return got;
}

void State::receiveHeader(std::string_view line) {
  lastProgress = Clock::now();
  if (hasHead) return;  // trailers after the body
  while (line.ends_with('\n') || line.ends_with('\r') || line.ends_with(' ')) line.remove_suffix(1);
  auto colon = line.find(':');
  if (line.starts_with("HTTP/")) {
    response = {};
  } else if (colon != line.npos) {
    auto value = line.substr(colon + 1);
    value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
    auto& header = response.headers[lower(line.substr(0, colon))];
    header += (header.empty() ? "" : ", ") + std::string(value);
  } else if (line.empty()) {
    long status = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
    bool isRedirect = status / 100 == 3 && response.headers.contains("location");
    if (status < 200 || isRedirect) return;
    response.status = int(status);
    hasHead = true;
    if (wantsBegan)
      postEvent([head = response](State& state) {
        auto began = state.events.began;  // a copy, since the callback may cancel, which clears `events`
        began(head);
      });
  }
}

bool State::receiveBody(std::string_view piece) {
  lastProgress = Clock::now();
  if (isOver || !store(piece)) return false;
  curl_off_t length = 0;
  curl_easy_getinfo(curl.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
  expected = double(std::max<curl_off_t>(length, 0));
  received = received + double(piece.size());
  // At most one progress event is queued. It reads the latest numbers when it runs.
  if (wantsProgress && !progressPosted.exchange(true))
    postEvent([](State& state) {
      state.progressPosted = false;
      auto progress = state.events.progress;
      progress(state.received, state.expected);
    });
  return true;
}

bool State::store(std::string_view piece) {
  if (!request.into || response.status >= 400) {
    response.body += piece;
    return true;
  }
  if (!file) file = std::make_unique<disk::NewFile>(disk::unfinishedPath(request.into->base));
  if (file->write(piece)) return true;
  disk::logFailure("write " + disk::nameOf(*request.into));
  problem = fileNotWritten;
  return false;
}

// ---- Completion ----

// Prepares a second attempt if connecting has failed, and starts the local services again if necessary. After
// other errors, a server may have executed the request already. Returns false if there is no second attempt.
bool State::prepareRetry() {
  if (isOver || std::exchange(isRetry, true)) return false;
  if (!prepareIPv6Retry(curl, result) && (result != CURLE_COULDNT_CONNECT || !restartServices()))
    return false;
  // The body has to be sent from its start again. The first attempt may have sent it to a server that
  // redirected the request, and then failed to connect to the next server.
  sent = 0;
  lastProgress = Clock::now();
  return true;
}

// Moves a downloaded file to its final place. After an error, the response contains only the error's text.
void State::complete() {
  if (problem.empty() && result != CURLE_OK) {
    problem = errorText(result);
    print("No answer from " + request.url.substr(0, request.url.find('/', 8)) + ": " + problem);
  }
  if (problem.empty() && request.into && response.status < 400 && !isOver && store("")) {
    auto target = disk::writablePath(*request.into);
    if (!target || !disk::makeFolders(disk::parent(*target)) || !file->moveTo(*target)) {
      disk::logFailure("write " + disk::nameOf(*request.into));
      problem = fileNotWritten;
    }
  }
  file = nullptr;
  if (!problem.empty()) {
    response = {};
    response.error = problem;
  }
}

void State::end() {
  if (isOver.exchange(true)) return;
  pending = nullptr;
  auto ended = std::exchange(events, {}).ended;
  if (ended) ended(response);
}

// ---- The network thread ----

namespace {

class Network {
 public:
  void add(std::shared_ptr<State> state) {
    std::lock_guard lock(mutex_);
    added_.push_back(std::move(state));
    if (!started_) std::thread([this] { run(); }).detach();
    started_ = true;
    curl_multi_wakeup(multi_);
  }
  void wake() { curl_multi_wakeup(multi_); }

 private:
  [[noreturn]] void run() {
    for (;;) {
      startAdded();
      int busy;
      curl_multi_perform(multi_, &busy);
      int more;
      while (CURLMsg* message = curl_multi_info_read(multi_, &more)) {
        CURLcode code = message->data.result;
        remove([handle = message->easy_handle](State& state) { return state.curl.get() == handle; }, code);
      }
      remove([](State& state) { return state.isOver.load(); }, CURLE_ABORTED_BY_CALLBACK);
      remove([](State& state) { return Clock::now() - state.lastProgress >= state.request.timeout; },
             CURLE_OPERATION_TIMEDOUT);

      Ms wait = 1min;
      for (auto& state : running_)
        wait = std::min<Ms>(wait, state->lastProgress + state->request.timeout - Clock::now());
      curl_multi_poll(multi_, nullptr, 0, std::max(0, int(wait.count()) + 1), nullptr);
    }
  }

  void startAdded() {
    std::lock_guard lock(mutex_);
    for (auto& state : added_) {
      curl_multi_add_handle(multi_, state->curl.get());
      running_.push_back(std::move(state));
    }
    added_.clear();
  }

  template <class Which>
  void remove(Which which, CURLcode code) {
    for (std::size_t i = 0; i < running_.size();) {
      if (!which(*running_[i])) {
        ++i;
        continue;
      }
      auto state = std::move(running_[i]);
      running_.erase(running_.begin() + long(i));
      curl_multi_remove_handle(multi_, state->curl.get());
      state->result = code;
      if (state->blockedCaller)
        state->blockedCaller->set_value();
      else if (state->isOver)
        state->file = nullptr;
      else
        inBackground(
            [state] {
              const bool isRetried = state->prepareRetry();
              if (!isRetried) state->complete();
              return isRetried;
            },
            [this, state](bool isRetried) {
              if (isRetried)
                add(state);
              else
                state->end();
            });
    }
  }

  std::mutex mutex_;
  std::vector<std::shared_ptr<State>> added_;
  bool started_ = false;
  CURLM* multi_ = curl_multi_init();
  std::vector<std::shared_ptr<State>> running_;
};

}  // namespace

// ---- The public functions ----

HttpCall http(HttpRequest request, HttpEvents events) {
  auto state = std::make_shared<State>(std::move(request));
  state->wantsBegan = events.began != nullptr;
  state->wantsProgress = events.progress != nullptr;
  state->events = std::move(events);
  state->pending = std::make_shared<PendingJob>();
  if (state->prepare()) {
    perProcess<Network>().add(state);
  } else {
    post([state] {
      state->complete();
      state->end();
    });
  }
  return {state};
}

HttpResponse httpBlocking(const HttpRequest& request) {
  Blocking blocking;
  auto state = std::make_shared<State>(request);
  for (bool isReady = state->prepare(); isReady; isReady = state->prepareRetry()) {
    std::promise<void> done;
    state->blockedCaller = &done;
    perProcess<Network>().add(state);
    done.get_future().wait();
  }
  state->complete();
  return std::move(state->response);
}

void HttpCall::cancel() {
  if (!state || state->isOver.exchange(true)) return;
  state->events = {};
  state->pending = nullptr;
  perProcess<Network>().wake();
}

bool HttpCall::running() const { return state && !state->isOver; }

std::string percentEncoded(std::string_view text, std::string_view allowed) {
  std::string result;
  for (char c : text) {
    if (consistsOf({&c, 1}, lettersAndDigits) || "-._~"sv.find(c) != text.npos ||
        allowed.find(c) != allowed.npos) {
      result += c;
    } else {
      result += '%';
      result += "0123456789ABCDEF"[(c >> 4) & 15];
      result += "0123456789ABCDEF"[c & 15];
    }
  }
  return result;
}

bool isWebAddress(std::string_view address) {
  auto start = lower(address.substr(0, 8));
  auto rest = address.substr(std::min<std::size_t>(start == "https://" ? 8 : 7, address.size()));
  return (start == "https://" || start.starts_with("http://")) && !rest.empty() && rest[0] != '/' &&
         std::all_of(rest.begin(), rest.end(), [](unsigned char c) { return c > ' ' && c != 127; });
}

}  // namespace engine
