#pragma once

#include <functional>
#include <map>

#include "core/GameEventDispatcher.h"
#include "protocol/Command.h"

struct PlayerLogOut;
struct RequestFailedCommand;

/// Matches the server's answers with requests, for `Ask` and the data services. Answers carry no
/// numbers: the next one of the right type is taken, and it is for everybody who waits for that
/// type.
///
/// Whatever happens, nothing is called once the context, mostly the caller, is gone, or the player
/// has logged out.
class RPCService : public Component, public IContainerService {
 public:
  /// How long the server may be silent; longer while no connection comes about.
  static constexpr Seconds kTimeout = 10;

  /// A request that hasn't ended yet.
  using RequestId = int;

  void Initialize() override;

  /// The handler gets null when the server can't answer. It isn't called when the request can't be
  /// sent: then `inOnSendFailure` is, maybe within this call; nor after `kTimeout` without an
  /// answer: then `inOnTimeout` is.
  RequestId Request(AnyCommand request, const std::type_info& answerType,
                    std::function<void(const void*)> handler, Component& context,
                    std::function<bool(const void*)> inResponseFilter,
                    std::function<void()> inOnSendFailure, std::function<void()> inOnTimeout);
  /// What hasn't left yet never will.
  void StopListening(RequestId request);

 private:
  struct Waiting {
    AnyCommand request;
    Ref<Component> context;
    GameEventDispatcher::ListenerId answer = 0;
    GameEventDispatcher::ListenerId failure = 0;
    TaskHandle timeout = {};
  };

  void OnRequestFailed(const RequestFailedCommand& failed);
  void OnLogOut(const PlayerLogOut& event);
  RequestId Begin(AnyCommand request, Component& context);
  void AddFailureListener(RequestId id, std::function<void()> answerEmpty);
  void Send(RequestId id, const std::type_info& answerType, std::function<void()> inOnSendFailure,
            std::function<void()> inOnTimeout);
  /// The one way a request ends: `tell`, unless it has ended or nobody is there, then it is
  /// forgotten.
  void End(RequestId id, const std::function<void()>& tell);
  /// Silence counts, not length: as long as a message is arriving, the answer may be behind it.
  Task Timeout(const std::type_info& answerType, std::function<void()> action);

  std::map<RequestId, Waiting> _waitingRequests;
  RequestId _lastId = 0;
};
