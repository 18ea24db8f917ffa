#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <limits>
#include <memory>
#include <string>

#include "engine/Future.h"
#include "engine/Math.h"

class DownloadPace;

// The net module talks to servers: here in questions and answers, in `WebSocket.h` both ways.

/// Asks web servers: small JSON questions and downloads into files. Everything runs on the net
/// module's own thread; results arrive on the main thread. Whatever keeps the answer from being a
/// good one is a failure with its text: no connection, a certificate that doesn't fit, the
/// time-out, an HTTP error status.
namespace Http {

/// Posts UTF-8 JSON and gives the answer's text.
Future<std::string> PostJson(std::string url, std::string json, Seconds timeout = 10);

/// Gives a small file's bytes, 64 MB at most.
Future<std::string> Get(std::string url, Seconds timeout = 10);

struct DownloadRequest {
  std::string url;
  /// Written as the bytes come. Its folder must exist.
  std::filesystem::path file;
  /// Goes on after the bytes that the file has already, if the server can; else starts anew.
  bool resume = false;
  /// What the file may have at most, in bytes, where that is known: more is a failure.
  int64_t longest = std::numeric_limits<int64_t>::max();
  /// The download fails when nothing has come for this long. A line that breaks, or a server that
  /// is out of order, is tried again until then.
  Seconds silence = 20;
  /// Shared with other downloads: they leave the line to the game. None: the whole file at once.
  std::shared_ptr<DownloadPace> pace = nullptr;
};

/// One download under way. Dropping the last handle ends it, and so does `Cancel`; what has arrived
/// stays in the file, so that a later one can resume.
class Download {
 public:
  /// An empty one: ended, cancelled, of no size.
  Download() = default;
  explicit Download(DownloadRequest request);

  /// Bytes in the file by now, those resumed from included.
  int64_t Done() const;
  /// Bytes that the whole file will have; 0 while the server hasn't said.
  int64_t Total() const;
  /// Ends when the file is complete and closed.
  Future<void> Result() const;
  /// The player waits for it: it comes before others of its pace.
  void Hurry();
  void Cancel();

 private:
  struct Transfer;
  std::shared_ptr<Transfer> _transfer;
};

/// What `Get` and `Download` ask for: at most this many bytes of the file, from there on.
struct Question {
  std::string url;
  int64_t from = 0;
  int64_t most = 0;
  /// After a silence this long it's a failure.
  Seconds silence = 0;
  std::function<bool()> isWanted = [] { return true; };
};
/// Answers instead of the net, for tests whose clock moves by frames.
inline std::function<Future<std::string>(const Question&)> standIn;

/// Accepts servers whose certificates lead to this authority (PEM), beside those that the system
/// trusts; for servers of one's own. Holds for connections opened afterwards, WebSockets too.
void TrustAuthority(std::string pem);

}  // namespace Http
