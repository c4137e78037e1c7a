/*
 * Sends web requests with libcurl on worker jobs and turns failures into ServiceErrors. Send first
 * looks for a registered site whose prefix fits and otherwise queues Perform, which blocks its job
 * until the transfer ends. GetJson and SendForm build on Send, but a form whose setting has no
 * address is appended to a file instead. The Transfer ties the curl callbacks to their request:
 * Receive fills its body and IsUnwanted watches the shared closing flag.
 */
#include "Services/LocalWebRequests.h"

#include <curl/curl.h>

#include <memory>

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Json.h"
#include "Services/LineLog.h"

namespace Services {

namespace {

constexpr int requestsAtOnce = 4;
// 1 << 20 is 1048576 bytes, the most that GetJson accepts.
constexpr size_t maxJsonBytes = 1u << 20;

// Lives on the stack of Perform; curl hands its address to both callbacks during the transfer.
struct Transfer {
  WebResponse response;
  size_t maxBytes;
  const std::atomic<bool>& closing;
  bool isTooLarge = false;
};

size_t Receive(char* data, size_t, size_t size, void* context) {
  auto& transfer = *static_cast<Transfer*>(context);
  auto& body = transfer.response.body;
  // An answer of exactly maxBytes still fits. Returning less than `size` makes curl abort, and the
  // flag tells Perform that this was the reason.
  transfer.isTooLarge = body.size() + size > transfer.maxBytes;
  if (transfer.isTooLarge) return 0;
  body.insert(body.end(), data, data + size);
  return size;
}

// Asked about once a second: the program does not wait for others when it ends.
int IsUnwanted(void* context, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
  // Anything but 0 makes curl abort the transfer.
  return static_cast<Transfer*>(context)->closing;
}

std::string Encode(CURL* curl, const std::string& text) {
  // The escaped text belongs to curl and must go back through curl_free. For a length of 0 curl
  // measures the text itself, which works for an empty string because data() ends with a null
  // character.
  std::unique_ptr<char, void (*)(void*)> escaped(curl_easy_escape(curl, text.data(), int(text.size())),
                                                 curl_free);
  return escaped ? escaped.get() : "";
}

[[noreturn]] void Fail(ServiceError::Kind kind, const std::string& url, const std::string& why) {
  // Without the query, which may say more than a log should keep.
  throw ServiceError(kind, "Request to '" + url.substr(0, url.find('?')) + "': " + why);
}

WebResponse Perform(const WebRequest& request, const std::atomic<bool>& closing) {
  // A static local is set once even if several jobs arrive together, so curl starts a single time.
  // If that failed, every later request fails as well.
  static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
  std::unique_ptr<CURL, void (*)(CURL*)> handle(started == CURLE_OK ? curl_easy_init() : nullptr,
                                                curl_easy_cleanup);
  CURL* curl = handle.get();
  if (!curl) Fail(ServiceError::Kind::Unavailable, request.url, "cannot start");

  Transfer transfer{{}, request.maxBytes, closing};
  std::string form;
  // The fields a = "x y" and b = "1&2" become "a=x%20y&b=1%262"; without the encoding, the second
  // value would end at its "&".
  for (const auto& [key, value] : request.form)
    form += (form.empty() ? "" : "&") + Encode(curl, key) + "=" + Encode(curl, value);

  curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
  // A request that begins with https cannot be redirected to plain http, while one that begins
  // with http may go to either.
  curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR,
                   request.url.starts_with("https:") ? "https" : "http,https");
  curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
  // Covers the whole transfer, not only the connecting: 2.5 seconds become 2500.
  curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(request.timeoutSeconds * 1000));
  // Keeps curl from using signals for its timeouts, which does not work well with several threads.
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, IsUnwanted);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
  // Despite its name this must be 0, or curl does not call IsUnwanted at all.
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
  // This also makes the request a POST. curl keeps only the pointer, so `form` must live until the
  // transfer is over.
  if (!request.form.empty()) curl_easy_setopt(curl, CURLOPT_POSTFIELDS, form.c_str());

  CURLcode result = curl_easy_perform(curl);
  // Comes before the check of the result, because the abort by Receive also shows there as a
  // failure and would be reported as Unavailable.
  if (transfer.isTooLarge) Fail(ServiceError::Kind::TooLarge, request.url, "the answer is too large");
  if (result != CURLE_OK) Fail(ServiceError::Kind::Unavailable, request.url, curl_easy_strerror(result));
  long status = 0;
  curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
  // curl counts an error status as a successful transfer, so it is checked here: 404 gives
  // NotFound, 403 or 500 gives Unavailable.
  if (status >= 400)
    Fail(status == 404 ? ServiceError::Kind::NotFound : ServiceError::Kind::Unavailable, request.url,
         "status " + std::to_string(status));
  // The text belongs to the handle and is copied before that is cleaned up. It is null if the
  // answer names no type.
  const char* type = nullptr;
  curl_easy_getinfo(curl, CURLINFO_CONTENT_TYPE, &type);
  transfer.response.status = int(status);
  transfer.response.contentType = type ? type : "";
  return std::move(transfer.response);
}

Task<WebResponse> ReadSite(Task<std::vector<uint8_t>> reading) {
  WebResponse response;
  response.status = 200;
  response.body = co_await reading;
  co_return response;
}

Task<> IgnoreAnswer(Task<WebResponse> sending) { co_await sending; }

Task<Engine::Value> ReadJson(Task<WebResponse> sending) {
  WebResponse response = co_await sending;
  std::string text(response.body.begin(), response.body.end());
  co_return Engine::Json::Parse(text);
}

}  // namespace

Task<Engine::Value> WebRequests::GetJson(std::string url) {
  WebRequest request;
  request.url = std::move(url);
  request.maxBytes = maxJsonBytes;
  return ReadJson(Send(std::move(request)));
}

LocalWebRequests::LocalWebRequests(Engine::Scheduler& scheduler, Addresses addresses, std::string formsFile,
                                   const Connection& connection)
    : _addresses(std::move(addresses)),
      _formsFile(std::move(formsFile)),
      _connection(connection),
      _worker(scheduler, requestsAtOnce) {}

// Members are destroyed after this body, the last declared first. So _worker goes while _closing,
// which its jobs read, still exists; keep it the last member.
LocalWebRequests::~LocalWebRequests() { _closing = true; }

std::string LocalWebRequests::Address(std::string_view setting) const {
  auto found = _addresses.find(setting);
  return found == _addresses.end() ? "" : found->second;
}

Task<WebResponse> LocalWebRequests::Send(WebRequest request) {
  // The prefixes are tried in sorted order, so a shorter one wins over a longer one that begins
  // with it. Forms skip the sites, and sites are asked without a look at the connection.
  for (const auto& [prefix, site] : _sites)
    if (request.url.starts_with(prefix) && request.form.empty())
      return ReadSite(site(request.url, request.maxBytes));
  // The connection is asked now, by the caller, and the job only gets the answer; a change while
  // the job waits does not count.
  return _worker.Run([this, request = std::move(request), reaches = _connection.Reaches()] {
    if (!reaches) Connection::Fail();
    if (request.url.empty())
      throw ServiceError(ServiceError::Kind::NotConfigured, "The address of this request is not set.");
    // A job that starts after closing has begun ends here, before it connects.
    if (_closing) throw Engine::CancelledError();
    return Perform(request, _closing);
  });
}

Task<> LocalWebRequests::SendForm(std::string setting, WebForm form) {
  if (std::string address = Address(setting); !address.empty())
    return IgnoreAnswer(Send({std::move(address), std::move(form)}));
  return _worker.Run(
      [this, setting = std::move(setting), form = std::move(form), reaches = _connection.Reaches()] {
        if (!reaches) Connection::Fail();
        Engine::Value::Map fields;
        for (const auto& [name, text] : form) fields.Set(name, text);
        AppendLine(_formsFile, Engine::Value::Map({{"time", Engine::DateTime::UtcNow().ToIso()},
                                                   {"form", setting},
                                                   {"fields", std::move(fields)}}));
      });
}

}  // namespace Services
