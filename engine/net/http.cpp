// One thread of its own carries all requests and hands them back at the end. What the app hears is posted.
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

bool isAnyOf(std::string_view text, std::string_view allowed) {
  return !text.empty() && text.find_first_not_of(allowed) == text.npos;
}

constexpr std::string_view inNames =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789!#$%&'*+-.^_`|~";
constexpr std::string_view lettersAndDigits = inNames.substr(0, 62);

// Addresses are sent as they are, but for what no request line can hold.
std::string sendable(std::string_view url) {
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
  std::atomic<bool> over = false;  // ended or cancelled

  // Touched on the app's thread alone.
  HttpEvents events;
  std::shared_ptr<Pending> pending;

  // Touched by whoever has the request in hand: the caller, the network's thread, and then a thread beside.
  Curl curl = newTransfer("http,https");
  curl_slist* headers = nullptr;
  int bodyFile = -1;
  std::size_t sent = 0;
  Clock::time_point alive;
  HttpAnswer answer;
  bool begun = false;
  std::unique_ptr<disk::NewFile> file;
  std::string problem;  // found here, not by the network
  CURLcode result = CURLE_OK;
  bool isSecondTry = false;
  std::promise<void>* waiting = nullptr;

  bool hearsBeginning = false, hearsProgress = false;
  std::atomic<bool> progressPosted = false;
  std::atomic<double> received = 0, expected = 0;

  bool prepare();
  void setMethod(curl_off_t size);  // of the body
  void setHeaders();
  void setCallbacks();
  void set(auto option, auto value) { curl_easy_setopt(curl.get(), option, value); }
  std::size_t send(char* buffer, std::size_t size);
  void hearHeader(std::string_view line);
  bool hear(std::string_view piece);
  bool store(std::string_view piece);
  bool canTryAgain();
  void settle();

  template <class Call>
  void tell(Call call) {
    post([state = shared_from_this(), call] {
      if (!state->over) call(*state);
    });
  }
  void end();
};

using State = HttpCall::State;

// ---- Before ----

// False when the request can't be sent; `problem` says why.
bool State::prepare() {
  if (request.into && !disk::toChange(*request.into))
    problem = nameRefused;
  else if (request.into && fileExists(*request.into) && !removeFile(*request.into))
    problem = "An older file is in the way.";
  // The library would take the next part of the address for the missing host, and ask for it everywhere.
  if (request.url.find(":///") != request.url.npos) problem = "The address names no server.";
  if (request.bodyFile && (bodyFile = openToSend(*request.bodyFile)) < 0) problem = fileNotRead;

  set(CURLOPT_URL, sendable(request.url).c_str());
  set(CURLOPT_PATH_AS_IS, 1L);
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 10L);
  // A line that a proxy keeps open is dead once the tablet has changed its network. So only what follows at
  // once goes on with it (1 s), and not by HTTP/2, which would go on with a dead one for good.
  set(CURLOPT_MAXAGE_CONN, 1L);
  set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
  setMethod(bodyFile >= 0 ? lseek(bodyFile, 0, SEEK_END) : curl_off_t(request.body.size()));
  setHeaders();
  setCallbacks();
  alive = Clock::now();
  return problem.empty();
}

void State::setCallbacks() {
  auto header = [](char* line, std::size_t, std::size_t size, State* state) {
    state->hearHeader({line, size});
    return size;
  };
  auto body = [](char* piece, std::size_t, std::size_t size, State* state) {
    return state->hear({piece, size}) ? size : 0;
  };
  auto send = [](char* buffer, std::size_t one, std::size_t size, State* state) {
    return state->send(buffer, one * size);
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
  if (!isAnyOf(request.method, lettersAndDigits)) problem = "The request's method isn't valid.";
  if (request.method != usual) set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
}

void State::setHeaders() {
  std::vector<std::string> lines;
  std::string given = "\n";
  for (auto& [name, value] : request.headers) {
    if (!isAnyOf(name, inNames) || value.find_first_of("\r\n\0"s) != value.npos)
      problem = "A header of the request isn't valid.";
    lines.push_back(value.empty() ? name + ";" : name + ": " + value);
    given += lower(name) + "\n";
  }
  // The library would send these by itself.
  for (auto name : {"accept", "content-type", "expect"})
    if (given.find("\n"s + name + "\n") == given.npos) lines.push_back(name + ":"s);
  for (auto& line : lines) headers = curl_slist_append(headers, line.c_str());
  set(CURLOPT_HTTPHEADER, headers);
}

// ---- On the way ----

std::size_t State::send(char* buffer, std::size_t size) {
  alive = Clock::now();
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

void State::hearHeader(std::string_view line) {
  alive = Clock::now();
  if (begun) return;  // what may follow the body
  while (line.ends_with('\n') || line.ends_with('\r') || line.ends_with(' ')) line.remove_suffix(1);
  auto colon = line.find(':');
  if (line.starts_with("HTTP/")) {
    answer = {};
  } else if (colon != line.npos) {
    auto value = line.substr(colon + 1);
    value.remove_prefix(std::min(value.find_first_not_of(" \t"), value.size()));
    auto& header = answer.headers[lower(line.substr(0, colon))];
    header += (header.empty() ? "" : ", ") + std::string(value);
  } else if (line.empty()) {
    long status = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
    bool leadsOn = status / 100 == 3 && answer.headers.contains("location");
    if (status < 200 || leadsOn) return;
    answer.status = int(status);
    begun = true;
    if (hearsBeginning)
      tell([head = answer](State& state) {
        auto began = state.events.began;  // it may cancel, which drops the original
        began(head);
      });
  }
}

bool State::hear(std::string_view piece) {
  alive = Clock::now();
  if (over || !store(piece)) return false;
  curl_off_t length = 0;
  curl_easy_getinfo(curl.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
  expected = double(std::max<curl_off_t>(length, 0));
  received = received + double(piece.size());
  // One event at a time: it reads the newest numbers when it runs.
  if (hearsProgress && !progressPosted.exchange(true))
    tell([](State& state) {
      state.progressPosted = false;
      auto progress = state.events.progress;
      progress(state.received, state.expected);
    });
  return true;
}

bool State::store(std::string_view piece) {
  if (!request.into || answer.status >= 400) {
    answer.body += piece;
    return true;
  }
  if (!file) file = std::make_unique<disk::NewFile>(disk::besidePlace(request.into->base));
  if (file->write(piece)) return true;
  disk::failed("write " + disk::nameOf(*request.into));
  problem = fileNotWritten;
  return false;
}

// ---- After ----

// Where nobody is there, nothing has been done yet.
bool State::canTryAgain() {
  if (over || std::exchange(isSecondTry, true)) return false;
  if (!mayGoByIPv6(curl, result) && (result != CURLE_COULDNT_CONNECT || !findServicesAgain())) return false;
  sent = 0;  // a server that has sent us on may have read the body
  alive = Clock::now();
  return true;
}

// Makes the answer whole: one error, or all of it with its file in place.
void State::settle() {
  if (problem.empty() && result != CURLE_OK) {
    problem = errorText(result);
    print("No answer from " + request.url.substr(0, request.url.find('/', 8)) + ": " + problem);
  }
  if (problem.empty() && request.into && answer.status < 400 && !over && store("")) {
    auto place = disk::toChange(*request.into);
    if (!place || !disk::makeFolders(disk::parent(*place)) || !file->moveTo(*place)) {
      disk::failed("write " + disk::nameOf(*request.into));
      problem = fileNotWritten;
    }
  }
  file = nullptr;
  if (!problem.empty()) {
    answer = {};
    answer.error = problem;
  }
}

void State::end() {
  if (over.exchange(true)) return;
  pending = nullptr;
  auto ended = std::exchange(events, {}).ended;
  if (ended) ended(answer);
}

// ---- The network's thread ----

namespace {

class Network {
 public:
  void add(std::shared_ptr<State> state) {
    std::lock_guard lock(mutex_);
    coming_.push_back(std::move(state));
    if (!started_) std::thread([this] { run(); }).detach();
    started_ = true;
    curl_multi_wakeup(multi_);
  }
  void wake() { curl_multi_wakeup(multi_); }

 private:
  [[noreturn]] void run() {
    for (;;) {
      takeNew();
      int busy;
      curl_multi_perform(multi_, &busy);
      int more;
      while (CURLMsg* message = curl_multi_info_read(multi_, &more)) {
        CURLcode code = message->data.result;
        remove([handle = message->easy_handle](State& state) { return state.curl.get() == handle; }, code);
      }
      remove([](State& state) { return state.over.load(); }, CURLE_ABORTED_BY_CALLBACK);
      remove([](State& state) { return Clock::now() - state.alive >= state.request.timeout; },
             CURLE_OPERATION_TIMEDOUT);

      Ms wait = 1min;
      for (auto& state : running_)
        wait = std::min<Ms>(wait, state->alive + state->request.timeout - Clock::now());
      curl_multi_poll(multi_, nullptr, 0, std::max(0, int(wait.count()) + 1), nullptr);
    }
  }

  void takeNew() {
    std::lock_guard lock(mutex_);
    for (auto& state : coming_) {
      curl_multi_add_handle(multi_, state->curl.get());
      running_.push_back(std::move(state));
    }
    coming_.clear();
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
      if (state->waiting)
        state->waiting->set_value();
      else if (state->over)
        state->file = nullptr;
      else
        beside(
            [state] {
              const bool isTriedAgain = state->canTryAgain();
              if (!isTriedAgain) state->settle();
              return isTriedAgain;
            },
            [this, state](bool isTriedAgain) {
              if (isTriedAgain)
                add(state);
              else
                state->end();
            });
    }
  }

  std::mutex mutex_;
  std::vector<std::shared_ptr<State>> coming_;
  bool started_ = false;
  CURLM* multi_ = curl_multi_init();
  std::vector<std::shared_ptr<State>> running_;
};

}  // namespace

// ---- The calls ----

HttpCall http(HttpRequest request, HttpEvents events) {
  auto state = std::make_shared<State>(std::move(request));
  state->hearsBeginning = events.began != nullptr;
  state->hearsProgress = events.progress != nullptr;
  state->events = std::move(events);
  state->pending = std::make_shared<Pending>();
  if (state->prepare()) {
    perProcess<Network>().add(state);
  } else {
    post([state] {
      state->settle();
      state->end();
    });
  }
  return {state};
}

HttpAnswer httpNow(const HttpRequest& request) {
  Blocking blocking;
  auto state = std::make_shared<State>(request);
  if (state->prepare()) do {
      std::promise<void> done;
      state->waiting = &done;
      perProcess<Network>().add(state);
      done.get_future().wait();
    } while (state->canTryAgain());
  state->settle();
  return std::move(state->answer);
}

void HttpCall::cancel() {
  if (!state || state->over.exchange(true)) return;
  state->events = {};
  state->pending = nullptr;
  perProcess<Network>().wake();
}

bool HttpCall::running() const { return state && !state->over; }

std::string percentEncoded(std::string_view text, std::string_view kept) {
  std::string result;
  for (char c : text) {
    if (isAnyOf({&c, 1}, lettersAndDigits) || "-._~"sv.find(c) != text.npos || kept.find(c) != kept.npos) {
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
