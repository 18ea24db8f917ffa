#include "engine/net/Http.h"

#include <atomic>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/file.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <charconv>

#include "engine/Log.h"
#include "engine/net/NetStream.h"
#include "engine/net/NetThread.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = boost::beast::http;

namespace {

constexpr uint64_t kMostBytes = 64 << 20;
constexpr int kMostRedirections = 5;

std::chrono::milliseconds Milliseconds(Seconds seconds) {
  return std::chrono::milliseconds(static_cast<int64_t>(seconds * 1000));
}

std::optional<Url> ParseHttp(std::string_view text) {
  std::optional<Url> url = Url::Parse(text);
  if (url && url->scheme != "http" && url->scheme != "https") url.reset();
  return url;
}

/// What a failed exchange says. Thrown inside the room's coroutines, never out of them.
struct Failure : std::runtime_error {
  using std::runtime_error::runtime_error;
};

using Request = http::request<http::string_body>;

Request MakeRequest(http::verb verb, const Url& url) {
  Request request(verb, url.target, 11);
  request.set(http::field::host, url.HostHeader());
  request.set(http::field::connection, "close");
  return request;
}

/// Where an answer sends us on to, if it does.
std::optional<Url> RedirectionOf(const http::response_header<>& answer, const Url& from) {
  const int status = static_cast<int>(answer.result_int());
  if (status != 301 && status != 302 && status != 303 && status != 307 && status != 308) return {};
  const std::optional<Url> to = from.Resolve(std::string(answer[http::field::location]));
  if (!to || (to->scheme != "https" && (to->scheme != "http" || from.IsSecure()))) {
    throw Failure("the server sends us on to a bad address");
  }
  return to;
}

void CheckStatus(const http::response_header<>& answer) {
  if (answer.result_int() / 100 == 2) return;
  const std::string_view own(answer.reason().data(), answer.reason().size());
  const auto usual = http::obsolete_reason(answer.result());
  throw Failure(fmt::format("HTTP status {} {}", answer.result_int(),
                            own.empty() ? std::string_view(usual.data(), usual.size()) : own));
}

/// One small question and its answer.
struct Question {
  Url url;
  http::verb verb = http::verb::get;
  std::string json;
  NetStream stream{NetThread::Context().get_executor()};
  asio::steady_timer deadline{NetThread::Context()};
  Promise<std::string> answer;
};

asio::awaitable<void> Ask(std::shared_ptr<Question> question) {
  try {
    for (int redirections = 0;; ++redirections) {
      if (redirections > kMostRedirections) throw Failure("the server sends us round in circles");
      co_await question->stream.Connect(question->url);
      Request request = MakeRequest(question->verb, question->url);
      if (question->verb == http::verb::post) {
        request.set(http::field::content_type, "application/json");
        request.body() = question->json;
        request.prepare_payload();
      }
      co_await http::async_write(question->stream, request, asio::use_awaitable);
      beast::flat_buffer buffer;
      http::response_parser<http::string_body> parser;
      parser.body_limit(kMostBytes);
      co_await http::async_read(question->stream, buffer, parser, asio::use_awaitable);
      const auto on = question->verb == http::verb::get ? RedirectionOf(parser.get(), question->url)
                                                        : std::nullopt;
      if (!on) {
        CheckStatus(parser.get());
        question->answer.Complete(std::move(parser.get().body()));
        break;
      }
      question->url = *on;
    }
  } catch (const boost::system::system_error& e) {
    question->answer.Fail(TextOf(e.code()));
  } catch (const std::exception& e) {
    question->answer.Fail(e.what());
  }
  question->deadline.cancel();
}

Future<std::string> Start(http::verb verb, const std::string& address, std::string json,
                          Seconds timeout) {
  const std::optional<Url> url = ParseHttp(address);
  if (!url) {
    Promise<std::string> refused;
    refused.Fail("not an HTTP address: " + address);
    return refused.GetFuture();
  }
  auto question = std::make_shared<Question>();
  question->url = *url;
  question->verb = verb;
  question->json = std::move(json);
  Future<std::string> answer = question->answer.GetFuture();
  asio::post(NetThread::Context(), [question = std::move(question), timeout] {
    question->deadline.expires_after(Milliseconds(timeout));
    question->deadline.async_wait([question](boost::system::error_code ended) {
      if (ended) return;
      question->answer.Fail("no answer in time");
      question->stream.Abort();
    });
    asio::co_spawn(NetThread::Context(), Ask(question), asio::detached);
  });
  return answer;
}

}  // namespace

Future<std::string> Http::PostJson(std::string url, std::string json, Seconds timeout) {
  return Start(http::verb::post, url, std::move(json), timeout);
}

Future<std::string> Http::Get(std::string url, Seconds timeout) {
  return Start(http::verb::get, url, {}, timeout);
}

/// The handle's part. The job itself belongs to the thread, which ends it.
struct Http::Download::Transfer {
  struct Progress {
    std::atomic<int64_t> done = 0;
    std::atomic<int64_t> total = 0;
  };
  struct Job {
    DownloadRequest request;
    Url url;
    std::shared_ptr<Progress> progress;
    NetStream stream{NetThread::Context().get_executor()};
    Promise<void> result;
    beast::file file;
  };

  std::shared_ptr<Progress> progress = std::make_shared<Progress>();
  std::weak_ptr<Job> job;
  Future<void> result;

  ~Transfer() { Cancel(); }
  void Cancel() {
    if (result.Ended()) return;
    asio::post(NetThread::Context(), [weak = job] {
      if (const auto job = weak.lock()) job->stream.Abort();
    });
  }

  static asio::awaitable<void> Run(std::shared_ptr<Job> job);
  static asio::awaitable<bool> Fetch(Job& job);
  static asio::awaitable<void> Save(Job& job, beast::flat_buffer& buffer,
                                    http::response_parser<http::buffer_body>& parser);
};

namespace {

/// Throws a failure that names the file.
void CheckFile(const boost::system::error_code& error, const std::filesystem::path& file) {
  if (error) throw Failure(file.string() + ": " + error.message());
}

/// The numbers of "bytes 200-999/1000"; -1 for those left out.
struct ContentRange {
  int64_t first = -1;
  int64_t total = -1;

  explicit ContentRange(std::string_view text) {
    if (!text.starts_with("bytes ")) return;
    text.remove_prefix(6);
    std::from_chars(text.data(), text.data() + text.size(), first);
    const size_t slash = text.find('/');
    if (slash != std::string_view::npos)
      std::from_chars(text.data() + slash + 1, text.data() + text.size(), total);
  }
};

}  // namespace

asio::awaitable<void> Http::Download::Transfer::Run(std::shared_ptr<Job> job) {
  std::string fault;
  try {
    for (int redirections = 0; !co_await Fetch(*job); ++redirections) {
      if (redirections > kMostRedirections) throw Failure("the server sends us round in circles");
    }
  } catch (const boost::system::system_error& e) {
    // Cancelled, and so is the promise when it is dropped.
    if (e.code() == asio::error::operation_aborted) co_return;
    fault = TextOf(e.code());
  } catch (const std::exception& e) {
    fault = e.what();
  }
  boost::system::error_code error;
  job->file.close(error);
  if (fault.empty() && error) fault = job->request.file.string() + ": " + error.message();
  if (fault.empty()) {
    job->result.Complete();
  } else {
    job->result.Fail(std::move(fault));
  }
}

/// False: there is more to ask, at another address or without a range.
asio::awaitable<bool> Http::Download::Transfer::Fetch(Job& job) {
  Progress& progress = *job.progress;
  std::error_code none;
  const auto size = std::filesystem::file_size(job.request.file, none);
  const int64_t have = job.request.resume && !none ? static_cast<int64_t>(size) : 0;

  job.stream.next_layer().expires_after(Milliseconds(job.request.silence));
  co_await job.stream.Connect(job.url);
  Request request = MakeRequest(http::verb::get, job.url);
  if (have > 0) request.set(http::field::range, fmt::format("bytes={}-", have));
  co_await http::async_write(job.stream, request, asio::use_awaitable);

  beast::flat_buffer buffer;
  http::response_parser<http::buffer_body> parser;
  parser.body_limit(boost::none);
  co_await http::async_read_header(job.stream, buffer, parser, asio::use_awaitable);
  const auto& answer = parser.get();
  if (const auto on = RedirectionOf(answer, job.url)) {
    job.url = *on;
    co_return false;
  }
  const ContentRange range{std::string_view(answer[http::field::content_range])};
  const bool continues = answer.result() == http::status::partial_content;
  if (have > 0 && (answer.result() == http::status::range_not_satisfiable ||
                   (continues && range.first != have))) {
    progress.done = progress.total = have;
    if (range.total == have) co_return true;
    // What is there is no beginning of this file.
    job.request.resume = false;
    co_return false;
  }
  CheckStatus(answer);
  progress.done = continues ? have : 0;
  progress.total =
      parser.content_length() ? progress.done + static_cast<int64_t>(*parser.content_length()) : 0;
  boost::system::error_code error;
  job.file.open(job.request.file.c_str(),
                continues ? beast::file_mode::append : beast::file_mode::write, error);
  CheckFile(error, job.request.file);
  co_await Save(job, buffer, parser);
  progress.total = progress.done.load();
  co_return true;
}

asio::awaitable<void> Http::Download::Transfer::Save(
    Job& job, beast::flat_buffer& buffer, http::response_parser<http::buffer_body>& parser) {
  std::vector<char> block(64 << 10);
  while (!parser.is_done()) {
    auto& body = parser.get().body();
    body.data = block.data();
    body.size = block.size();
    job.stream.next_layer().expires_after(Milliseconds(job.request.silence));
    boost::system::error_code error;
    co_await http::async_read_some(job.stream, buffer, parser,
                                   asio::redirect_error(asio::use_awaitable, error));
    // What came before a broken connection is kept.
    const size_t arrived = block.size() - body.size;
    boost::system::error_code full;
    job.file.write(block.data(), arrived, full);
    CheckFile(full, job.request.file);
    job.progress->done += static_cast<int64_t>(arrived);
    if (error && error != http::error::need_buffer) throw boost::system::system_error(error);
  }
}

Http::Download::Download(DownloadRequest request) : _transfer(std::make_shared<Transfer>()) {
  auto job = std::make_shared<Transfer::Job>();
  _transfer->job = job;
  _transfer->result = job->result.GetFuture();
  const std::optional<Url> url = ParseHttp(request.url);
  if (!url) {
    job->result.Fail("not an HTTP address: " + request.url);
    return;
  }
  job->url = *url;
  job->request = std::move(request);
  job->progress = _transfer->progress;
  asio::post(NetThread::Context(), [job = std::move(job)]() mutable {
    asio::co_spawn(NetThread::Context(), Transfer::Run(std::move(job)), asio::detached);
  });
}

int64_t Http::Download::Done() const {
  return _transfer ? _transfer->progress->done.load() : 0;
}

int64_t Http::Download::Total() const {
  return _transfer ? _transfer->progress->total.load() : 0;
}

Future<void> Http::Download::Result() const {
  return _transfer ? _transfer->result : Future<void>();
}

void Http::Download::Cancel() {
  if (_transfer) _transfer->Cancel();
}

void Http::TrustAuthority(std::string pem) {
  asio::post(NetThread::Context(), [pem = std::move(pem)] {
    boost::system::error_code error;
    NetThread::Certificates().add_certificate_authority(asio::buffer(pem), error);
    if (error) LogError("a certificate authority can't be read: {}", error.message());
  });
}
