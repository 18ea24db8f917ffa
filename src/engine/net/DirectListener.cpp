/*
 * Joins clients and a server in one process through a map of numbered lines. What a client sends
 * goes through Take and Tell and reaches the server's events by a post to the main thread, or
 * waits in a list while the lines are held. What the server sends calls the client's function
 * directly, or by way of the carrier if one is set.
 */
#include "engine/net/DirectListener.h"

#include <stdexcept>

namespace {
// Lines use this without a check while they are open, so it may only become null once they are all
// marked closed.
DirectListener* listening = nullptr;

// Servers compress long messages, in which much is said again and again.
constexpr size_t kPiece = 4096, kPacked = 8;
}  // namespace

DirectListener::DirectListener(Events events)
    : _events(std::make_shared<Events>(std::move(events))) {
  if (listening) throw std::logic_error("this process has a server already");
  listening = this;
}

DirectListener::~DirectListener() {
  // Clients may keep their lines longer than the listener lives. Once closed, a line no longer
  // touches the listener.
  for (const auto& [client, line] : _lines) line->_isOpen = false;
  listening = nullptr;
}

void DirectListener::Send(int client, std::string text) {
  const auto found = _lines.find(client);
  if (found == _lines.end()) return;
  if (!carrier) return found->second->_hear(std::move(text));
  const std::weak_ptr<Line> to = found->second;
  // With 10000 bytes, two full pieces go ahead at 512 packed bytes each, and the rest is 1808 / 8
  // = 226.
  const double rest = double(text.size() % kPiece) / (text.size() > kPiece ? kPacked : 1);
  for (size_t come = kPiece; come < text.size(); come += kPiece) {
    carrier(kPiece / kPacked, [to, come] {
      if (const auto line = to.lock()) line->_arriving = come;
    });
  }
  // The line may be cut or dropped while the text is under way, so it is looked up again on
  // arrival.
  carrier(rest, [to, text = std::move(text)] {
    const auto line = to.lock();
    if (!line || !line->_isOpen) return;
    line->_arriving = 0;
    line->_hear(text);
  });
}

void DirectListener::Cut(int client) {
  // Taking the entry out means that a second cut finds nothing and the closing is told once. The
  // extracted entry keeps the line alive until this returns.
  const auto line = _lines.extract(client);
  if (!line) return;
  line.mapped()->_isOpen = false;
  Tell([client](const Events& events) { events.closed(client); });
}

void DirectListener::Hold(bool holds) {
  if (!listening) return;
  listening->_holds = holds;
  if (holds) return;
  // Messages go on in the order in which they were sent; those of clients cut meanwhile are
  // dropped.
  for (Sent& each : std::exchange(listening->_held, {})) {
    if (listening->_lines.contains(each.client)) listening->Take(std::move(each));
  }
}

bool DirectListener::Holds() {
  return listening && listening->_holds;
}

void DirectListener::Take(Sent sent) {
  Tell([client = sent.client, text = std::move(sent.text)](const Events& events) {
    events.received(client, text);
  });
}

void DirectListener::Tell(std::function<void(const Events&)> what) {
  // Holds the events weakly, so what is still queued when the listener goes is dropped. During a
  // call the lock keeps them alive, even if that call destroys the listener.
  MainThread::Post([events = std::weak_ptr(_events), what = std::move(what)] {
    if (const auto still = events.lock()) what(*still);
  });
}

std::shared_ptr<DirectListener::Line> DirectListener::Line::Open(
    std::function<void(std::string)> hear) {
  if (!listening) return nullptr;
  auto line = std::make_shared<Line>();
  line->_hear = std::move(hear);
  line->_client = ++listening->_lastClient;
  listening->_lines[line->_client] = line;
  listening->Tell([client = line->_client](const Events& events) { events.opened(client); });
  return line;
}

void DirectListener::Line::Send(std::string text, Promise<void> taken) {
  if (!_isOpen) return taken.Fail("the socket is closed");
  Sent sent{_client, std::move(text)};
  listening->_holds ? listening->_held.push_back(std::move(sent))
                    : listening->Take(std::move(sent));
  taken.Complete();
}

void DirectListener::Line::Close() {
  if (_isOpen) listening->Cut(_client);
}
