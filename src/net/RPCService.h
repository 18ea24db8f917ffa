#pragma once

#include <functional>
#include <map>

#include "core/GameEventDispatcher.h"
#include "protocol/Command.h"

struct PlayerLogOut;
struct RequestFailedCommand;

/// Matches the server's answers with requests; services use it through `Ask`. Answers carry no
/// numbers: the next one of the right type is taken, and it is for everybody who waits for that
/// type.
///
///     GetService<RPCService>()->Request<GetDeckRequest, GetDeckResponse>(
///         {.DeckId = id}, [this](const GetDeckResponse& answer) { Show(answer.Deck); }, this);
///
/// Whatever happens, nothing is called once the context, mostly the caller, is gone, or the player
/// has logged out.
class RPCService : public Component, public IContainerService {
 public:
  /// So long the server may be silent; longer while a connection doesn't come about.
  static constexpr Seconds kTimeout = 10;

  /// A request that hasn't ended yet.
  using RequestId = int;

  void Initialize() override;

  /// When the server can't answer, the handler gets an answer with nothing in it. It isn't called
  /// when the request can't be sent, which `inOnSendFailure` tells, maybe within this call; nor
  /// after `kTimeout` without an answer, for which `inOnTimeout` asks.
  template <Command ReqT, Command ResT>
  RequestId Request(ReqT request, std::function<void(const ResT&)> handler, Component* inContext,
                    std::function<bool(const ResT&)> inResponseFilter = {},
                    std::function<void()> inOnSendFailure = {},
                    std::function<void()> inOnTimeout = {}) {
    return RequestUntyped(
        std::move(request), typeid(ResT),
        [handler = std::move(handler)](const void* answer) {
          answer ? handler(*static_cast<const ResT*>(answer)) : handler(ResT());
        },
        *inContext,
        [accepts = std::move(inResponseFilter)](const void* answer) {
          return !accepts || accepts(*static_cast<const ResT*>(answer));
        },
        std::move(inOnSendFailure), std::move(inOnTimeout));
  }
  /// The same for types that are known only at run time. Null: the server can't answer.
  RequestId RequestUntyped(AnyCommand request, const std::type_info& answerType,
                           std::function<void(const void*)> handler, Component& context,
                           std::function<bool(const void*)> accepts,
                           std::function<void()> onSendFailure, std::function<void()> onTimeout);
  /// For a command that the server answers with one of the same type.
  template <Command SymT>
  RequestId Request(std::function<void(const SymT&)> handler, Component* inContext) {
    return Request<SymT, SymT>({}, std::move(handler), inContext);
  }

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
  void Send(RequestId id, const std::type_info& answerType, std::function<void()> onSendFailure,
            std::function<void()> onTimeout);
  /// The one way a request ends: `tell`, unless it has ended or nobody is there, then it is
  /// forgotten.
  void End(RequestId id, const std::function<void()>& tell);
  /// Silence counts, not length: as long as a message is arriving, the answer may be behind it.
  Task Timeout(const std::type_info& answerType, std::function<void()> action);

  std::map<RequestId, Waiting> _waitingRequests;
  RequestId _lastId = 0;
};
