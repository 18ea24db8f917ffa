#include <atomic>
#include <boost/asio/detached.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/file.hpp>
#include <charconv>
#include <fstream>

#include "engine/device/Uptime.h"
#include "engine/net/DownloadPace.h"
#include "engine/net/Http.h"
#include "engine/net/HttpExchange.h"
#include "engine/net/NetThread.h"

namespace asio = boost::asio;
namespace beast = boost::beast;

namespace {
using Clock = std::chrono::steady_clock;
// Between two attempts. Run also counts it towards the silence that it allows.
constexpr std::chrono::seconds kPause(1);
constexpr const char* kTooLong = "the server sends more than the file has";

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
  // Written by the job and read by the handle on different threads, hence the atomics. Shared, so
  // that the numbers outlive the job.
  struct Progress {
    std::atomic<int64_t> done = 0;
    std::atomic<int64_t> total = 0;
    std::atomic<bool> isUrgent = false;
  };
  struct Job {
    DownloadRequest request;
    Url url;
    std::shared_ptr<Progress> progress;
    HttpExchange exchange;
    Promise<void> result;
    beast::file file;
    // Becomes false when an answer to a request for a part doesn't fit; the file is then asked for
    // whole.
    bool hasParts = true;  // the server gives them
    // When bytes last came. Time spent waiting for a turn is added, so that it doesn't count as
    // silence.
    Clock::time_point heard = Clock::now();

    /// What there is of the file that it may go on with.
    int64_t Kept() const {
      // A missing file gives an error and so counts as 0 bytes. Without resume the size isn't even
      // looked at, and the download starts from 0.
      std::error_code none;
      const auto size = request.resume ? std::filesystem::file_size(request.file, none) : 0;
      return none ? 0 : static_cast<int64_t>(size);
    }
    // Holds the progress and not the job, so a pace that keeps this function doesn't keep the job
    // alive.
    std::function<bool()> IsUrgent() const {
      return [progress = progress] { return progress->isUrgent.load(); };
    }
  };

  std::shared_ptr<Progress> progress = std::make_shared<Progress>();
  std::weak_ptr<Job> job;
  Future<void> result;

  ~Transfer() { Cancel(); }
  void Cancel() {
    if (result.Ended()) return;
    // The exchange is used on the network thread, so it is aborted there. The job may have ended
    // by the time the post runs.
    asio::post(NetThread::Context(), [weak = job] {
      if (const auto running = weak.lock()) running->exchange.Abort();
    });
  }

  /// What a download may ask for now. Others of its pace go on when this ends.
  struct Turn {
    Turn(std::shared_ptr<DownloadPace> pace, int64_t bytes) : pace(std::move(pace)), bytes(bytes) {}
    Turn(const Turn&) = delete;
    // Runs on every way out of a fetch, failures included, so the pace always gets its bytes back.
    // It gets a duration only if the data came.
    ~Turn() {
      if (!pace) return;
      pace->End(bytes, hasCome ? std::optional(Uptime() - began) : std::nullopt, journey);
    }

    const std::shared_ptr<DownloadPace> pace;
    const int64_t bytes;
    const Seconds began = Uptime();
    // From the start of the turn until the answer's header is there.
    Seconds journey = 0;
    bool hasCome = false;
  };

  static asio::awaitable<void> Run(std::shared_ptr<Job> job);
  /// False: there is more of it.
  static asio::awaitable<bool> Fetch(Job& job);
  static asio::awaitable<std::unique_ptr<Turn>> AwaitTurn(Job& job, int64_t wanted);
  static asio::awaitable<void> Save(Job& job);
  static void AskStandIn(const std::shared_ptr<Job>& job, const std::weak_ptr<Transfer>& asker);
};

asio::awaitable<void> Http::Download::Transfer::Run(std::shared_ptr<Job> job) {
  const std::chrono::duration<double> patience(job->request.silence);
  std::string fault;
  for (bool isOver = false; !isOver; job->request.resume = true) {
    try {
      while (!co_await Fetch(*job)) continue;
      // Closed before the result is told, so that whoever waits for it finds a finished file. An
      // error in closing is a failure of the download.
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
      // Connection errors are caught above and tried again. Other failures are final, unless the
      // exchange says that it is out of order.
      isOver = !job->exchange.IsOutOfOrder();
    }
    // Gives up now if the pause would outlast the patience: with 10 seconds allowed, 9.5 of
    // silence plus 1 is too much, while 8 plus 1 permits another attempt.
    isOver |= Clock::now() + kPause - job->heard > patience;
    // The wait stands here because co_await isn't allowed inside a catch handler; the handlers
    // only note what happened.
    if (!isOver)
      co_await asio::steady_timer(NetThread::Context(), kPause).async_wait(asio::use_awaitable);
  }
  boost::system::error_code unused;
  job->file.close(unused);
  job->result.Fail(std::move(fault));
}

asio::awaitable<std::unique_ptr<Http::Download::Transfer::Turn>>
Http::Download::Transfer::AwaitTurn(Job& job, int64_t wanted) {
  if (!job.request.pace) co_return nullptr;
  const Clock::time_point asked = Clock::now();
  std::unique_ptr<Turn> turn;
  // Never runs out by itself: the pace's call cancels it, and that is the signal.
  asio::steady_timer come(NetThread::Context(), Clock::time_point::max());
  job.request.pace->Ask({wanted, job.IsUrgent(), [&](int64_t bytes) {
                           turn = std::make_unique<Turn>(job.request.pace, bytes);
                           come.cancel();
                         }});
  // A cancelled wait ends with operation_aborted. Thrown, it would look to Run like a cancelled
  // download, so it is caught in a variable.
  boost::system::error_code woken;
  // The pace may call back within Ask. The cancel then came before anybody waited, and waiting now
  // would never end.
  if (!turn) co_await come.async_wait(asio::redirect_error(asio::use_awaitable, woken));
  job.heard += Clock::now() - asked;  // nobody has been silent
  co_return turn;
}

asio::awaitable<bool> Http::Download::Transfer::Fetch(Job& job) {
  const std::filesystem::path& file = job.request.file;
  const int64_t have = job.Kept(), missing = job.request.longest - have;
  // Kept until this fetch returns, so the turn is given back before the next fetch asks for one.
  const std::unique_ptr<Turn> turn = co_await AwaitTurn(job, missing);
  // With 1000 bytes at the longest and 200 there, 800 are missing; a turn of 300 makes this a
  // piece, a turn of 800 leaves the request open-ended.
  const bool isPiece = job.hasParts && turn && turn->bytes < missing;
  co_await job.exchange.Ask({.url = job.url,
                             .from = have,
                             .most = isPiece ? std::optional(turn->bytes) : std::nullopt,
                             .silence = job.request.silence});
  if (turn) turn->journey = Uptime() - turn->began;

  const ContentRange range(job.exchange.Header(beast::http::field::content_range));
  const bool asksForPart = have > 0 || isPiece;
  // A server that ignores the range answers with the whole file and another status. Then nothing
  // is continued and the file is written anew.
  const bool continues = asksForPart && job.exchange.Status() == 206;
  Progress& progress = *job.progress;
  // 416 means that nothing lies at the place asked for. A part that begins elsewhere can't be
  // appended either.
  if (asksForPart && (job.exchange.Status() == 416 || (continues && range.first != have))) {
    progress.done = progress.total = have;
    // Unless it was complete, what is there isn't the beginning of this file, or the server gives
    // parts other than those that it is asked for. Then the whole is certainly right.
    job.request.resume = have > 0 && range.total == have;
    job.hasParts = job.request.resume;
    co_return job.request.resume;
  }
  job.exchange.CheckStatus();
  if (continues && range.total > job.request.longest) throw HttpFailure(kTooLong);
  progress.done = continues ? have : 0;
  // The range names the whole size. Failing that, the body's length is added to what is there, as
  // in 200 + 800; 0 means unknown.
  progress.total = continues && range.total > 0 ? range.total
                   : job.exchange.Length()      ? progress.done + *job.exchange.Length()
                                                : 0;
  boost::system::error_code error;
  // Appends only to bytes that the server has agreed to continue; in all other cases the old
  // content is cleared.
  job.file.open(file.c_str(),
                have > 0 && continues ? beast::file_mode::append : beast::file_mode::write, error);
  CheckFile(error, file);
  co_await Save(job);
  // Not reached if saving throws, so the pace doesn't take a broken transfer for a measurement.
  if (turn) turn->hasCome = true;
  // The next piece must go on from this one, even if the download was asked to start afresh.
  job.request.resume = true;
  // While the whole size is unknown, pieces are asked for until the server answers that there is
  // nothing further.
  if (continues && (progress.done < range.total || (isPiece && range.total < 0))) {
    // An empty part would lead to the same request again, without end.
    if (progress.done == have) throw HttpFailure("the server sends nothing");
    co_return false;
  }
  progress.total = progress.done.load();
  co_return true;
}

asio::awaitable<void> Http::Download::Transfer::Save(Job& job) {
  std::vector<char> block(64 << 10);
  while (const size_t arrived = co_await job.exchange.Read(block)) {
    // Any arriving block restarts the patience, so a slow download may go on as long as something
    // comes.
    job.heard = Clock::now();
    // Checked before writing, so a block that would exceed the limit doesn't reach the file.
    if (job.progress->done + static_cast<int64_t>(arrived) > job.request.longest) {
      throw HttpFailure(kTooLong);
    }
    boost::system::error_code error;
    job.file.write(block.data(), arrived, error);
    CheckFile(error, job.request.file);
    job.progress->done += static_cast<int64_t>(arrived);
  }
}

Http::Download::Download(DownloadRequest request) : _transfer(std::make_shared<Transfer>()) {
  auto job = std::make_shared<Transfer::Job>();
  // Only weak: the job lives as long as the work on it, and the handle can't prolong it.
  _transfer->job = job;
  // Taken before the address is checked, so that a bad address is also reported through the
  // result.
  _transfer->result = job->result.GetFuture();
  const std::optional<Url> url = HttpExchange::ParseAddress(request.url);
  if (!url) {
    job->result.Fail("not an HTTP address: " + request.url);
    return;
  }
  job->url = *url;
  job->request = std::move(request);
  job->progress = _transfer->progress;
  if (standIn) {
    Transfer::AskStandIn(job, _transfer);
    return;
  }
  asio::post(NetThread::Context(), [job = std::move(job)]() mutable {
    asio::co_spawn(NetThread::Context(), Transfer::Run(std::move(job)), asio::detached);
  });
}

// The same on the main thread, with a test's answers.
void Http::Download::Transfer::AskStandIn(const std::shared_ptr<Job>& job,
                                          const std::weak_ptr<Transfer>& asker) {
  const int64_t have = job->Kept();
  const auto ask = [job, asker, have](int64_t bytes) {
    // Made before the check below: if the download has been dropped meanwhile, its destructor
    // still gives the turn back to the pace.
    auto turn = std::make_shared<Turn>(job->request.pace, bytes);
    if (asker.expired()) return;
    standIn(
        {job->request.url, have, bytes, job->request.silence, [asker] { return !asker.expired(); }})
        .Then([job, asker, have, bytes, turn](const Future<std::string>& answer) mutable {
          if (asker.expired()) return;
          if (!answer.Succeeded()) return job->result.Fail(answer.Error());
          const std::string& text = answer.Value();
          // The temporary stream closes at the end of this statement, so the size read by Kept
          // below includes the new text.
          std::ofstream(job->request.file, have > 0 ? std::ios::app : std::ios::trunc) << text;
          job->progress->done = have + int64_t(text.size());
          job->request.resume = true;
          turn->hasCome = true;
          // Lets go of the turn before the next one is asked for.
          turn = nullptr;
          // Fewer bytes than asked for mean the end: 120 for a request of 300 completes the file.
          // A full answer leads to another request unless the limit is reached.
          const bool isWhole = int64_t(text.size()) < bytes || job->Kept() == job->request.longest;
          isWhole ? job->result.Complete() : AskStandIn(job, asker);
        });
  };
  const int64_t missing = job->request.longest - have;
  job->request.pace ? job->request.pace->Ask({missing, job->IsUrgent(), ask}) : ask(missing);
}

// A handle without a transfer reports 0.
int64_t Http::Download::Done() const {
  return _transfer ? _transfer->progress->done.load() : 0;
}

int64_t Http::Download::Total() const {
  return _transfer ? _transfer->progress->total.load() : 0;
}

Future<void> Http::Download::Result() const {
  return _transfer ? _transfer->result : Future<void>();
}

void Http::Download::Hurry() {
  const auto job = _transfer ? _transfer->job.lock() : nullptr;
  // The exchange returns the old value, so only the first call gets through to the pace.
  if (!job || job->progress->isUrgent.exchange(true) || !job->request.pace) return;
  if (standIn) return job->request.pace->BeginNext();
  // The pace is used on the network thread, and the copied pointer keeps it alive until the post
  // runs.
  asio::post(NetThread::Context(), [pace = job->request.pace] { pace->BeginNext(); });
}

void Http::Download::Cancel() {
  if (_transfer) _transfer->Cancel();
}
