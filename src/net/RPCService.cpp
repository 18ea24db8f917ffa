/*
 * Keeps a table of requests under way and ends each of them once. A request enters the table, gets
 * listeners for its answer and for a failure, then perhaps a timer, and only then is it sent.
 * Answer, failure, timeout and failed sending all lead to `End`, which calls the matching callback
 * and removes the entry; logging out removes entries without calling anything. Callbacks find
 * their request by its id, so one that comes late finds no entry and does nothing.
 */
#include "net/RPCService.h"

#include "engine/Log.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "protocol/session/ConnectionEvents.h"
#include "protocol/session/Session.h"

void RPCService::Initialize() {
  Listen(&RPCService::OnRequestFailed);
  Listen(&RPCService::OnLogOut);
}

void RPCService::OnRequestFailed(const RequestFailedCommand& failed) {
  // Logged for every request, even those sent with `SendCommand`.
  LogError("[RPCService] request failure for request={}", failed.CommandType);
}

// The listeners stand before the request is sent, since sending may fail, and so end it, within
// this call; the id returned may then be out of use already.
RPCService::RequestId RPCService::Request(AnyCommand request, const std::type_info& answerType,
                                          std::function<void(const void*)> handler,
                                          Component& context,
                                          std::function<bool(const void*)> inResponseFilter,
                                          std::function<void()> inOnSendFailure,
                                          std::function<void()> inOnTimeout) {
  const RequestId id = Begin(std::move(request), context);
  _waitingRequests.at(id).answer = GetService<GameEventDispatcher>()->AddListenerUntyped(
      answerType,
      [this, id, handler, inResponseFilter = std::move(inResponseFilter)](const void* answer) {
        if (inResponseFilter(answer)) End(id, [&] { handler(answer); });
      },
      &context);
  AddFailureListener(id, [handler = std::move(handler)] { handler(nullptr); });
  Send(id, answerType, std::move(inOnSendFailure), std::move(inOnTimeout));
  return id;
}

RPCService::RequestId RPCService::Begin(AnyCommand request, Component& context) {
  // Those whose screens have closed will never end by themselves.
  std::erase_if(_waitingRequests, [](const auto& each) { return !each.second.context; });
  // Ids start at 1 and count up, so a late callback can't hit a newer request.
  _waitingRequests[++_lastId] = {std::move(request), context};
  return _lastId;
}

void RPCService::AddFailureListener(RequestId id, std::function<void()> answerEmpty) {
  Waiting& request = _waitingRequests.at(id);
  const std::string_view name = request.request.Name();
  const auto listener = [this, id, name,
                         answerEmpty = std::move(answerEmpty)](const RequestFailedCommand& failed) {
    // Matched by the type's name alone: when two requests of one type wait, a failure ends both.
    if (failed.CommandType == name) End(id, answerEmpty);
  };
  request.failure = GetService<GameEventDispatcher>()->AddListener<RequestFailedCommand>(
      listener, request.context.Get());
}

void RPCService::Send(RequestId id, const std::type_info& answerType,
                      std::function<void()> inOnSendFailure, std::function<void()> inOnTimeout) {
  // What can't be sent ends within the call.
  const AnyCommand request = _waitingRequests.at(id).request;
  // Without `inOnTimeout` no timer runs, and silence alone doesn't end the request.
  if (inOnTimeout) {
    _waitingRequests.at(id).timeout = Run(Timeout(
        answerType, [this, id, inOnTimeout = std::move(inOnTimeout)] { End(id, inOnTimeout); }));
  }
  GetService<NetworkedConnection>()->SendCommand(
      request, [me = Ref<RPCService>(*this), id, inOnSendFailure = std::move(inOnSendFailure)] {
        if (me) me->End(id, inOnSendFailure);
      });
}

// Each call removes its entry, so the loop ends; no callback runs.
void RPCService::OnLogOut(const PlayerLogOut&) {
  while (!_waitingRequests.empty()) StopListening(_waitingRequests.begin()->first);
}

Task RPCService::Timeout(const std::type_info& answerType, std::function<void()> action) {
  const auto* connection = GetService<NetworkedConnection>();
  size_t before = 0, now = 0;
  // If 2000 bytes had arrived before the pause and 5000 after it, the wait goes on; at 5000 and
  // 5000, or at 0, it is over.
  do {
    before = connection->Arriving();
    co_await Pause(connection->Patience());
    now = connection->Arriving();
  } while (now != 0 && now != before);
  // It has come, and waits for its turn in the match's queue.
  const auto* queue = GetService<CommandScheduler>();
  co_await Until([=, &answerType] { return !queue->Holds(answerType); });
  // An answer accepted from the queue ends the request, which stops this routine, so this is
  // reached only if none was.
  action();
}

void RPCService::End(RequestId id, const std::function<void()>& tell) {
  const auto found = _waitingRequests.find(id);
  if (found == _waitingRequests.end()) return;
  // The request is forgotten even if `tell` throws.
  struct Forgetting {
    RPCService& service;
    RequestId id;
    ~Forgetting() { service.StopListening(id); }
  } forgetting{*this, id};
  if (tell && found->second.context) tell();
}

void RPCService::StopListening(RequestId request) {
  const auto found = _waitingRequests.find(request);
  if (found == _waitingRequests.end()) return;
  // Taken out of the map first: whatever the calls below set off finds the request ended.
  Waiting ended = std::move(found->second);
  _waitingRequests.erase(found);
  if (auto* bus = GetService<GameEventDispatcher>()) {
    bus->RemoveListener(ended.answer);
    bus->RemoveListener(ended.failure);
  }
  ended.timeout.Stop();
  if (auto* connection = GetService<NetworkedConnection>()) connection->Withdraw(ended.request);
}
