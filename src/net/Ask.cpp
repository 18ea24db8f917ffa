#include "net/Ask.h"

#include <map>
#include <ranges>

#include "core/ShowPopup.h"
#include "core/scenes/SceneLoader.h"
#include "core/scenes/ScreenManager.h"
#include "engine/Log.h"
#include "engine/scene/Guard.h"
#include "net/NetworkedConnection.h"
#include "net/RPCService.h"
#include "net/StartupData.h"
#include "net/playback/CommandScheduler.h"
#include "net/presence/Place.h"
#include "protocol/session/ConnectionEvents.h"

namespace {
/// The requests of one game that haven't ended, in the order in which they were made.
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

  /// The app may never come back: no wish waits for its turn any longer.
  void Paused(bool paused) override {
    _isAway = paused;
    if (!paused) _lastBeforeReturn = _lastId;
    if (!paused || GetService<NetworkedConnection>()->HasAlerts()) return;
    for (const auto& [id, open] : std::map(_open)) BeginNext(open.question);
  }

  std::vector<AnyCommand> Wishes() const {
    std::vector<AnyCommand> wishes;
    for (const auto& [id, open] : _open) {
      if (open.question.isWish && !open.answered) wishes.push_back(open.question.request);
    }
    return wishes;
  }

  void Send(Component& asker, const detail::Question& question) {
    const auto older = WaitingWish(question);
    if (older != _open.end() && question.queue.empty()) {
      Take(older->first).question.end(Ending::NotSent, nullptr, false);
    }
    const int id = ++_lastId;
    _open.emplace(id, Open{question, asker, CauseOf(*this)});
    BeginNext(question);
  }

  void Join(const std::shared_ptr<void>& promise) {
    for (auto& [id, open] : _open) {
      if (open.question.promise == promise) open.askedAt = Place(*this);
    }
  }

  /// Where the player asked for what is being told; null when that isn't an answer.
  const Place* AskedAt() const {
    if (_endingAt) return &*_endingAt;
    const auto told =
        std::ranges::find_if(_open, [](const auto& each) { return each.second.answered; });
    return told != _open.end() ? &told->second.askedAt : nullptr;
  }

  Place CauseOf(const Component& listener) const {
    const Place* askedAt = AskedAt();
    return askedAt ? *askedAt : Place(listener);
  }

 private:
  struct Open {
    detail::Question question;
    Ref<Component> asker;
    Place askedAt;
    GameEventDispatcher::ListenerId early = 0;
    RPCService::RequestId request = 0;
    bool begun = false;  ///< else it waits for its turn
    bool answered = false;
    bool lost = false;   ///< the next session's data show what has become of it
    int64_t before = 0;  ///< what its `proof` said when it was sent
  };

  /// Payments wait for each other, too: what is missing from the purse is then the price of one.
  static bool AreAlike(const detail::Question& a, const detail::Question& b) {
    return *a.answerType == *b.answerType || (a.pays && b.pays);
  }

  static bool AreInOneQueue(const detail::Question& a, const detail::Question& b) {
    return !a.queue.empty() && a.queue == b.queue;
  }

  /// One that still waits for its turn, about the same thing or in the same queue.
  std::map<int, Open>::iterator WaitingWish(const detail::Question& wish) {
    return std::ranges::find_if(_open, [&](const auto& each) {
      const detail::Question& other = each.second.question;
      if (!wish.isWish || !other.isWish || each.second.begun) return false;
      return AreInOneQueue(wish, other) ||
             (other.subject == wish.subject &&
              (!wish.subject.empty() || other.request.Type() == wish.request.Type()));
    });
  }

  /// Whatever waited only for this one.
  void BeginNext(const detail::Question& former) {
    std::vector<int> waiting;
    for (const auto& [id, open] : _open) {
      const bool hasWaited =
          AreAlike(open.question, former) || AreInOneQueue(open.question, former);
      if (hasWaited && !open.begun && !open.lost) waiting.push_back(id);
    }
    for (const int id : waiting) {
      // What can't be sent ends at once, and the next begins with that.
      if (_open.contains(id) && !_open.at(id).begun && !MustWait(id)) Begin(id);
    }
  }

  bool MustWait(int id) const {
    const auto self = _open.find(id);
    if (_isAway && self->second.question.isWish) return false;
    return std::any_of(_open.begin(), self, [&](const auto& earlier) {
      const Open& other = earlier.second;
      return AreAlike(other.question, self->second.question) ||
             (!other.begun && AreInOneQueue(other.question, self->second.question));
    });
  }

  void Begin(int id) {
    const detail::Question question = _open.at(id).question;
    _open.at(id).begun = true;
    if (question.proof) _open.at(id).before = question.proof();
    // Those who listen to the answer may ask the same again, which is a new request: this one must
    // know that it is answered before any of them does.
    _open.at(id).early = GetService<GameEventDispatcher>()->AddListenerUntyped(
        *question.answerType,
        [this, id](const void* answer) {
          if (IsAnsweredBy(id, answer)) _open.at(id).answered = true;
        },
        this, GameEventDispatcher::Turn::First);
    const auto onAnswer = [this, id, isRefusal = question.isRefusal](const void* answer) {
      End(id, !answer || isRefusal(answer) ? Ending::Refused : Ending::Answered, answer);
    };
    std::function<void()> onTimeout;
    if (!question.isPatient) onTimeout = [this, id] { OnTimeout(id); };
    const auto request = GetService<RPCService>()->Request(
        question.request, *question.answerType, onAnswer, *this,
        [this, id](const void*) { return _open.contains(id) && _open.at(id).answered; },
        [this, id] { OnNotSent(id); }, onTimeout);
    if (_open.contains(id)) _open.at(id).request = request;
  }

  /// Wishes may be under way together while the app is away: the server answers the oldest first.
  bool IsAnsweredBy(int id, const void* answer) const {
    const auto self = _open.find(id);
    if (self == _open.end()) return false;
    const auto isMeant = [&](const auto& each) {
      const Open& open = each.second;
      return open.begun && !open.lost &&
             *open.question.answerType == *self->second.question.answerType &&
             open.question.isMine(answer);
    };
    return std::ranges::find_if(_open, isMeant) == self;
  }

  Open Take(int id) {
    Open open = std::move(_open.extract(id).mapped());
    StopListening(open);
    return open;
  }

  void StopListening(const Open& open) {
    GetService<GameEventDispatcher>()->RemoveListener(open.early);
    GetService<RPCService>()->StopListening(open.request);
  }

  void End(int id, Ending how, const void* answer = nullptr) {
    if (!_open.contains(id)) return;
    const Open open = Take(id);
    // What becomes of a wish that a newer one has replaced doesn't matter.
    const bool counts = how == Ending::Answered || !open.question.queue.empty() ||
                        WaitingWish(open.question) == _open.end();
    const auto outer = std::exchange(_endingAt, open.askedAt);
    if (open.lost && open.question.pays) {
      ShowFailure(*this, "Connection Lost",
                  how == Ending::Unheard
                      ? "The line went dead before the answer came, but it went through."
                  : how == Ending::TimedOut
                      ? "The line went dead before the answer came. If it went through, you have "
                        "it. If not, it still waits for you."
                      : "The line went dead before the answer came. Nothing was spent.",
                  "OK");
    } else if (counts && how != Ending::Answered && how != Ending::NotSent &&
               how != Ending::Unheard) {
      const FailureNotice& notice = open.question.failure;
      LogInfo("{} has failed", open.question.request.Name());
      if (!notice.Body.empty()) ShowFailure(*this, notice.Title, notice.Body, notice.Button);
    }
    Guarded(open.asker.Get(), "the end of a request",
            [&] { open.question.end(how, answer, open.asker && counts); });
    _endingAt = outer;
    BeginNext(open.question);
  }

  void OnNotSent(int id) {
    if (!_open.contains(id)) return;
    // Without an alert it was held for a session that hasn't come about.
    const bool waits = _open.at(id).question.isWish;
    waits || !GetService<NetworkedConnection>()->HasAlerts() ? Lose(id, Ending::CutOff)
                                                             : End(id, Ending::NotSent);
  }

  void OnTimeout(int id) {
    if (!_open.contains(id)) return;
    auto* connection = GetService<NetworkedConnection>();
    const detail::Question& question = _open.at(id).question;
    const bool isInMenu = GetService<SceneLoader>()->CurrentScene() != SceneLoader::kGameSceneName;
    const bool mustEnd = question.pays || (question.proof && isInMenu);
    mustEnd && !connection->Withdraw(question.request) ? connection->BeginAnew()
                                                       : Lose(id, Ending::TimedOut);
  }

  void Lose(int id, Ending how) {
    if (!_open.contains(id) || _open.at(id).lost) return;
    Open& open = _open.at(id);
    if (open.question.isWish && how == Ending::CutOff) {
      StopListening(open);
      open.begun = false;  // until the next session
      return;
    }
    // No new session begins that could tell: it was never sent, or he is in a match.
    const bool staysUntold = !open.question.pays && how == Ending::TimedOut;
    if (!open.question.proof || staysUntold) return End(id, how);
    open.lost = true;
    StopListening(open);
    if (!_settling.Running()) _settling = Run(SettleLost());
  }

  Task SettleLost() {
    const auto* connection = GetService<NetworkedConnection>();
    co_await Until([connection] { return connection->IsConnected(); });
    // What he has bought on another device would be taken for this.
    const bool isSure = !connection->HasPlayedElsewhere();
    std::vector<std::pair<int, Ending>> lost;
    for (const auto& [id, open] : _open) {
      if (!open.lost) continue;
      const bool isDone = open.begun && open.question.proof() != open.before;
      const Ending done = isSure || !open.question.pays ? Ending::Unheard : Ending::TimedOut;
      lost.emplace_back(id, isDone ? done : Ending::CutOff);
    }
    for (const auto& [id, how] : lost) End(id, how);
  }

  /// No answer comes on another socket.
  void OnConnection(const ConnectionStateChanged& event) {
    if (event.IsConnected) {
      if (GetService<NetworkedConnection>()->HasPlayedElsewhere()) GiveUpWishes();
      for (const auto& [id, open] : std::map(_open)) BeginNext(open.question);
      // They show what he has paid for. A session that comes back to a match reads none by itself.
      auto* data = GetObject().Root().Get<IStartupData>();
      const auto isLost = [](const auto& each) { return each.second.lost; };
      if (data && std::ranges::any_of(_open, isLost)) data->RequestDatabases();
      return;
    }
    const auto* queue = GetService<CommandScheduler>();
    std::vector<int> lost;
    for (const auto& [id, open] : _open) {
      // An answer may have come and be waiting in the match's queue.
      const bool hasCome = open.begun && queue->Holds(*open.question.answerType);
      if (!open.answered && !hasCome) lost.push_back(id);
    }
    // The newest first: otherwise the next would be sent into the closed socket.
    for (int id : lost | std::views::reverse) Lose(id, Ending::CutOff);
  }

  void GiveUpWishes() {
    std::vector<int> old;
    for (const auto& [id, open] : _open) {
      if (open.question.isWish && !open.begun && id <= _lastBeforeReturn) old.push_back(id);
    }
    for (int id : old) End(id, Ending::NotSent);
  }

  void OnLogOut(const PlayerLogOut&) {
    StopTasks();
    for (const int last = _lastId; !_open.empty() && _open.begin()->first <= last;) {
      Take(_open.begin()->first).question.end(Ending::CutOff, nullptr, false);
    }
  }

  std::map<int, Open> _open;
  int _lastId = 0;
  int _lastBeforeReturn = 0;  ///< asked before he last took the phone in hand again
  bool _isAway = false;
  TaskHandle _settling;
  std::optional<Place> _endingAt;  ///< while a request ends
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

void detail::JoinQuestion(const Component& asker, const std::shared_ptr<void>& promise) {
  asker.GetService<OpenQuestions>()->Join(promise);
}

void detail::SendQuestion(Component& asker, Question question) {
  asker.GetService<OpenQuestions>()->Send(asker, question);
}

std::vector<AnyCommand> Wishes(const Component& asker) {
  return asker.GetService<OpenQuestions>()->Wishes();
}

bool IsStillThere(const Component& listener) {
  if (ScreenManager::IsLeaving(listener.GetObject())) return false;
  const Place* askedAt = listener.GetService<OpenQuestions>()->AskedAt();
  return (askedAt ? *askedAt : Place(listener)).IsHere();
}

Place CauseOf(const Component& listener) {
  return listener.GetService<OpenQuestions>()->CauseOf(listener);
}

bool IsAnswer(const Component& listener) {
  return listener.GetService<OpenQuestions>()->AskedAt();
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
