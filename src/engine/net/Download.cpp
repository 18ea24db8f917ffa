#include <atomic>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/file.hpp>
#include <charconv>
#include <fstream>

#include "engine/net/Http.h"
#include "engine/net/HttpExchange.h"
#include "engine/net/NetThread.h"

namespace asio = boost::asio;
namespace beast = boost::beast;

namespace {
using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds kPause(1);

/// Throws a failure that names the file.
void CheckFile(const boost::system::error_code& error, const std::filesystem::path& file) {
  if (error) throw HttpFailure(file.string() + ": " + error.message());
}

/// The numbers of "bytes 200-999/1000"; -1 for those left out.
struct ContentRange {
  int64_t first = -1;
  int64_t total = -1;

  explicit ContentRange(std::string_view text) {
    if (!text.starts_with("bytes ")) return;
    const char* const end = text.data() + text.size();
    std::from_chars(text.data() + 6, end, first);
    const size_t slash = text.find('/');
    if (slash != std::string_view::npos) std::from_chars(text.data() + slash + 1, end, total);
  }
};

}  // namespace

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
    HttpExchange exchange;
    Promise<void> result;
    beast::file file;
    Clock::time_point heard = Clock::now();
  };

  std::shared_ptr<Progress> progress = std::make_shared<Progress>();
  std::weak_ptr<Job> job;
  Future<void> result;

  ~Transfer() { Cancel(); }
  void Cancel() {
    if (result.Ended()) return;
    asio::post(NetThread::Context(), [weak = job] {
      if (const auto running = weak.lock()) running->exchange.Abort();
    });
  }

  static asio::awaitable<void> Run(std::shared_ptr<Job> job);
  static asio::awaitable<void> Fetch(Job& job, bool resume);
  static asio::awaitable<void> Save(Job& job);
};

asio::awaitable<void> Http::Download::Transfer::Run(std::shared_ptr<Job> job) {
  const std::chrono::duration<double> patience(job->request.silence);
  std::string fault;
  for (bool resume = job->request.resume, isOver = false; !isOver; resume = true) {
    try {
      co_await Fetch(*job, resume);
      boost::system::error_code error;
      job->file.close(error);
      CheckFile(error, job->request.file);
      co_return job->result.Complete();
    } catch (const boost::system::system_error& e) {
      // Cancelled, and so is the promise when it is dropped.
      if (e.code() == asio::error::operation_aborted) co_return;
      fault = TextOf(e.code());
    } catch (const std::exception& e) {
      fault = e.what();
      isOver = !job->exchange.IsOutOfOrder();
    }
    isOver |= Clock::now() + kPause - job->heard > patience;
    if (!isOver)
      co_await asio::steady_timer(NetThread::Context(), kPause).async_wait(asio::use_awaitable);
  }
  boost::system::error_code unused;
  job->file.close(unused);
  job->result.Fail(std::move(fault));
}

asio::awaitable<void> Http::Download::Transfer::Fetch(Job& job, bool resume) {
  const std::filesystem::path& file = job.request.file;
  std::error_code none;
  const auto size = resume ? std::filesystem::file_size(file, none) : 0;
  const int64_t have = none ? 0 : static_cast<int64_t>(size);
  co_await job.exchange.Ask({.url = job.url, .from = have, .silence = job.request.silence});

  const ContentRange range(job.exchange.Header(beast::http::field::content_range));
  const bool continues = job.exchange.Status() == 206;
  Progress& progress = *job.progress;
  if (have > 0 && (job.exchange.Status() == 416 || (continues && range.first != have))) {
    progress.done = progress.total = have;
    // Unless it was complete, what is there is no beginning of this file.
    if (range.total != have) co_await Fetch(job, false);
    co_return;
  }
  job.exchange.CheckStatus();
  progress.done = continues ? have : 0;
  progress.total = job.exchange.Length() ? progress.done + *job.exchange.Length() : 0;
  boost::system::error_code error;
  job.file.open(file.c_str(), continues ? beast::file_mode::append : beast::file_mode::write,
                error);
  CheckFile(error, file);
  co_await Save(job);
  progress.total = progress.done.load();
}

asio::awaitable<void> Http::Download::Transfer::Save(Job& job) {
  std::vector<char> block(64 << 10);
  while (const size_t arrived = co_await job.exchange.Read(block)) {
    job.heard = Clock::now();
    if (job.progress->done + static_cast<int64_t>(arrived) > job.request.longest) {
      throw HttpFailure("the server sends more than the file has");
    }
    boost::system::error_code error;
    job.file.write(block.data(), arrived, error);
    CheckFile(error, job.request.file);
    job.progress->done += static_cast<int64_t>(arrived);
  }
}

Http::Download::Download(DownloadRequest request) : _transfer(std::make_shared<Transfer>()) {
  auto job = std::make_shared<Transfer::Job>();
  _transfer->job = job;
  _transfer->result = job->result.GetFuture();
  const std::optional<Url> url = HttpExchange::ParseAddress(request.url);
  if (!url) {
    job->result.Fail("not an HTTP address: " + request.url);
    return;
  }
  if (standIn) {
    const auto save = [job, progress = _transfer->progress,
                       file = request.file](const Future<std::string>& answer) {
      if (!answer.Succeeded()) return job->result.Fail(answer.Error());
      std::ofstream(file, std::ios::binary) << answer.Value();
      progress->done = progress->total = int64_t(answer.Value().size());
      job->result.Complete();
    };
    standIn(request.url, request.silence).Then(save);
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
