#include <atomic>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/file.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <charconv>

#include "engine/net/Http.h"
#include "engine/net/HttpMessage.h"
#include "engine/net/NetStream.h"
#include "engine/net/NetThread.h"
#include "engine/net/SpareConnections.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = boost::beast::http;

using namespace HttpMessage;
using Parser = http::response_parser<http::buffer_body>;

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
    std::unique_ptr<NetStream> stream;
    bool cancelled = false;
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
      const auto job = weak.lock();
      if (!job) return;
      job->cancelled = true;
      if (job->stream) job->stream->Abort();
    });
  }

  static asio::awaitable<void> Run(std::shared_ptr<Job> job);
  static asio::awaitable<bool> Fetch(Job& job);
  static asio::awaitable<void> Ask(Job& job, int64_t from, beast::flat_buffer& buffer,
                                   std::optional<Parser>& parser);
  static asio::awaitable<void> Save(Job& job, beast::flat_buffer& buffer, Parser& parser);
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

  beast::flat_buffer buffer;
  std::optional<Parser> parser;
  co_await Ask(job, have, buffer, parser);
  const auto& answer = parser->get();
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
  progress.total = parser->content_length()
                       ? progress.done + static_cast<int64_t>(*parser->content_length())
                       : 0;
  boost::system::error_code error;
  job.file.open(job.request.file.c_str(),
                continues ? beast::file_mode::append : beast::file_mode::write, error);
  CheckFile(error, job.request.file);
  co_await Save(job, buffer, *parser);
  progress.total = progress.done.load();
  if (parser->keep_alive() && !job.cancelled)
    SpareConnections::Keep(job.url, std::move(job.stream));
  co_return true;
}

/// Sends the request and reads the head of the answer.
asio::awaitable<void> Http::Download::Transfer::Ask(Job& job, int64_t from,
                                                    beast::flat_buffer& buffer,
                                                    std::optional<Parser>& parser) {
  auto request = MakeRequest(http::verb::get, job.url);
  if (from > 0) request.set(http::field::range, fmt::format("bytes={}-", from));
  for (const bool spare : {true, false}) {
    if (job.cancelled) throw boost::system::system_error(asio::error::operation_aborted);
    job.stream = spare ? SpareConnections::Take(job.url)
                       : std::make_unique<NetStream>(NetThread::Context().get_executor());
    if (!job.stream) continue;
    try {
      job.stream->next_layer().expires_after(Milliseconds(job.request.silence));
      if (!spare) co_await job.stream->Connect(job.url);
      co_await http::async_write(*job.stream, request, asio::use_awaitable);
      buffer.clear();
      parser.emplace();
      parser->body_limit(boost::none);
      co_await http::async_read_header(*job.stream, buffer, *parser, asio::use_awaitable);
      co_return;
    } catch (const boost::system::system_error&) {
      // The server may have closed a spare connection just now.
      if (!spare || job.cancelled) throw;
    }
  }
}

asio::awaitable<void> Http::Download::Transfer::Save(Job& job, beast::flat_buffer& buffer,
                                                     Parser& parser) {
  std::vector<char> block(64 << 10);
  while (!parser.is_done()) {
    auto& body = parser.get().body();
    body.data = block.data();
    body.size = block.size();
    job.stream->next_layer().expires_after(Milliseconds(job.request.silence));
    boost::system::error_code error;
    co_await http::async_read_some(*job.stream, buffer, parser,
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
  const std::optional<Url> url = ParseAddress(request.url);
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
