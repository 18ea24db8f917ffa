#include "net/Ask.h"

#include <map>
#include <ranges>

#include "core/ShowPopup.h"
#include "engine/scene/Guard.h"
#include "net/RPCService.h"
#include "protocol/session/ConnectionEvents.h"

namespace {
/// The requests of one game that haven't ended.
class OpenQuestions : public Component, public IContainerService {
 public:
  void Initialize() override {
    Listen(&OpenQuestions::OnConnection);
    Listen(&OpenQuestions::OnLogOut);
  }

  template <class Matches>
  const detail::Question* FindUnanswered(Matches matches) const {
    for (const auto& [id, open] : _open) {
      if (!open.answered && matches(open.question)) return &open.question;
    }
    return nullptr;
  }

  /// Answers carry no numbers. So of each kind one question is under way; the next waits for its
  /// end.
  void Send(Component& asker, const detail::Question& question) {
    const int id = ++_lastId;
    _open[id] = {question, asker};
    if (IsFirst(id)) Begin(id);
  }

 private:
  struct Open {
    detail::Question question;
    Ref<Component> asker;
    GameEventDispatcher::ListenerId early = 0;
    RPCService::RequestId request = 0;
    bool answered = false;
  };

  bool IsFirst(int id) const {
    const auto isAlike = [&](const auto& each) {
      return *each.second.question.answerType == *_open.at(id).question.answerType;
    };
    return std::ranges::find_if(_open, isAlike)->first == id;
  }

  void Begin(int id) {
    const detail::Question question = _open.at(id).question;
    // Those who listen to the answer may ask the same again, which is a new request: this one must
    // know that it is answered before any of them does.
    _open.at(id).early = GetService<GameEventDispatcher>()->AddListenerUntyped(
        *question.answerType,
        [this, id](const void* answer) {
          const auto open = _open.find(id);
          if (open != _open.end() && open->second.question.isMine(answer)) {
            open->second.answered = true;
          }
        },
        this, GameEventDispatcher::Turn::First);
    const auto onAnswer = [this, id, isRefusal = question.isRefusal](const void* answer) {
      End(id, !answer || isRefusal(answer) ? Ending::Refused : Ending::Answered, answer);
    };
    const auto request = GetService<RPCService>()->RequestUntyped(
        question.request, *question.answerType, onAnswer, *this,
        [this, id](const void*) { return _open.contains(id) && _open.at(id).answered; },
        [this, id] { End(id, Ending::Offline); }, [this, id] { End(id, Ending::TimedOut); });
    if (_open.contains(id)) _open.at(id).request = request;
  }

  Open Take(int id) {
    Open open = std::move(_open.extract(id).mapped());
    GetService<GameEventDispatcher>()->RemoveListener(open.early);
    GetService<RPCService>()->StopListening(open.request);
    return open;
  }

  void End(int id, Ending how, const void* answer = nullptr) {
    if (!_open.contains(id)) return;
    const Open open = Take(id);
    const FailureNotice& notice = open.question.failure;
    if (how != Ending::Answered && !notice.Body.empty()) {
      ShowFailure(*this, notice.Title, notice.Body, notice.Button);
    }
    Guarded(open.asker.Get(), "the end of a request",
            [&] { open.question.end(how, answer, bool(open.asker)); });
    const auto next = std::ranges::find_if(_open, [&](const auto& each) {
      return *each.second.question.answerType == *open.question.answerType;
    });
    if (next != _open.end() && next->second.request == 0) Begin(next->first);
  }

  /// No answer comes on another socket.
  void OnConnection(const ConnectionStateChanged& event) {
    if (event.IsConnected) return;
    std::vector<int> lost;
    for (const auto& [id, open] : _open) {
      if (!open.answered) lost.push_back(id);
    }
    // The newest first: or the next would be sent into the closed socket.
    for (int id : lost | std::views::reverse) End(id, Ending::Offline);
  }

  void OnLogOut(const PlayerLogOut&) {
    for (const int last = _lastId; !_open.empty() && _open.begin()->first <= last;) {
      Take(_open.begin()->first).question.end(Ending::Offline, nullptr, false);
    }
  }

  std::map<int, Open> _open;
  int _lastId = 0;
};
}  // namespace

std::shared_ptr<void> detail::FindQuestion(const Component& asker, const AnyCommand& request,
                                           const std::string& subject) {
  const auto* first = asker.GetService<OpenQuestions>()->FindUnanswered([&](const Question& other) {
    if (other.request.Type() != request.Type()) return false;
    return subject.empty() ? other.request.ToJson() == request.ToJson() : other.subject == subject;
  });
  return first ? first->promise : nullptr;
}

void detail::SendQuestion(Component& asker, Question question) {
  asker.GetService<OpenQuestions>()->Send(asker, question);
}

bool IsAsking(const Component& asker, const std::type_info& requestType) {
  return asker.GetService<OpenQuestions>()->FindUnanswered(
      [&](const detail::Question& each) { return *each.request.Type()->cppType == requestType; });
}

bool IsAsking(const Component& asker, const AnyCommand& request) {
  return detail::FindQuestion(asker, request, "") != nullptr;
}

const std::type_info* AskingAbout(const Component& asker, const std::string& subject) {
  const auto* found = asker.GetService<OpenQuestions>()->FindUnanswered(
      [&](const detail::Question& each) { return each.subject == subject; });
  return found ? found->request.Type()->cppType : nullptr;
}
