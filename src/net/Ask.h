#pragma once

#include <functional>
#include <string>

#include "engine/Future.h"
#include "engine/scene/Component.h"
#include "protocol/Command.h"

class Place;

// The one way in which a service asks the server for something that the player wants:
//
//     Asked<DeleteDeckResponse> DeckDatabaseService::DeleteDeck(uint32_t id) {
//       return Ask<DeleteDeckResponse>(*this, DeleteDeckRequest{.DeckId = id},
//                                      {.Failure = {"Deck Deletion Failed", "Please try again."}});
//     }
//
// and in which a screen waits for it:
//
//     _buttons->While(GetService<DeckDatabaseService>()->DeleteDeck(_deckId))
//         .Then(*this, [this](const auto& reply) { if (reply) Close(); });
//
// It always ends. While it is under way the same request joins it, so a double tap does a thing
// once. A failure is only logged, unless the caller says what to tell the player. The answer is
// also an event like any other, whose listeners have had it by the time the request ends.
//
// It may also come late, when he is doing something else. What would then lead him somewhere, or
// open something, asks first:
//
//     if (IsStillThere(*this)) GoToDeckBuilder(*this, event.Deck);
//
// Answers carry no numbers. So one request of a kind is under way at a time; the next is sent when
// that has ended.
//
// What the player can choose again at any time says `.IsWish = true`. Of such requests only the
// newest waits for its turn, or for a connection. What he has chosen and the server hasn't answered
// are his `Wishes`: the data services show them on top of the server's word, so that a choice
// counts at once, and no longer when it fails (`DatabaseService::Change`).
//
// What the player pays for says in `.Pays` what shows that he has. A second try must never
// pay twice, so a payment without an answer ends the session: what the server hasn't done by then
// it never will. The request ends when the next session has brought its data, and the player is
// told whether he has paid.

enum class Ending {
  Answered,
  /// The answer names an error, or the server said that it has no answer.
  Refused,
  TimedOut,
  /// There is no connection, and an alert has told the player so, or a newer wish has taken its
  /// place. Nothing has happened.
  NotSent,
  /// The connection was lost before the answer, or the player logged out.
  CutOff,
  /// For what `Pays` or `Changes`: the answer is lost, but it is done. What he wanted is his.
  Unheard,
};

/// How a request ended. Tests true when the server did what was asked.
template <class A>
struct Reply {
  Ending How = Ending::CutOff;
  A Answer = {};  ///< empty when none came
  bool HasAnswer = false;

  explicit operator bool() const { return How == Ending::Answered; }
  /// What was asked for is done, whether or not the answer has come.
  bool IsDone() const { return How == Ending::Answered || How == Ending::Unheard; }
  /// The server may have done it all the same: what it would have changed must be read again.
  bool IsUncertain() const { return How == Ending::TimedOut || How == Ending::CutOff; }
};

/// A request under way. A task says `const auto reply = (co_await asked).Value();`.
template <class A>
class Asked : public Future<Reply<A>> {
 public:
  Asked() = default;
  explicit Asked(Future<Reply<A>> future, bool hasJoined = false)
      : Future<Reply<A>>(std::move(future)), _hasJoined(hasJoined) {}

  /// Calls back when it has ended, maybe within this call, unless the owner is gone by then.
  const Asked& Then(Component& owner, std::function<void(const Reply<A>&)> callback) const {
    Future<Reply<A>>::Then([alive = Ref(owner), callback = std::move(callback)](const auto& ended) {
      if (alive && ended.Succeeded()) callback(ended.Value());
    });
    return *this;
  }
  /// The same for what must come of it only once, however often he has asked: not after a request
  /// that has joined another.
  const Asked& ThenOnce(Component& owner, std::function<void(const Reply<A>&)> callback) const {
    return _hasJoined ? *this : Then(owner, std::move(callback));
  }

 private:
  bool _hasJoined = false;
};

/// The pop-up that tells the player of a failed request; without a body there is none. What wasn't
/// sent needs none.
struct FailureNotice {
  std::string Title = {};
  std::string Body = {};
  std::string Button = "OK";
};

/// Of requests that were joined, the first one's options count. Its callbacks are not called once
/// the asker is gone or the player has logged out.
template <class A>
struct AskOptions {
  FailureNotice Failure = {};
  /// It costs something. Gives what changes when the player has paid, such as the level of his
  /// card, or else his balance. `Failure` is then only for refusals.
  std::function<int64_t()> Pays = {};
  /// The same for what costs nothing, but must not be done any more once the player has been told
  /// that it failed, such as throwing a deck away: gives what changes then. During a match no
  /// session ends for it.
  std::function<int64_t()> Changes = {};
  /// The server may take as long as it needs: only the end of the session ends it.
  bool IsPatient = false;
  /// What it is about, "card 7": a request of the same type and subject joins it, whatever else it
  /// says. Without one, only the very same request does.
  std::string Subject = {};
  /// A choice of which only the last counts. It takes the place of one that hasn't been sent yet
  /// and is about the same subject or, without subjects, of the same type: that ends as `NotSent`.
  /// Without a connection it waits for the next session, and it fails in silence when there is a
  /// newer one.
  bool IsWish = false;
  /// Where each choice builds on those before, as an emote is free only once its slot is: none in
  /// the same queue, such as "emotes", takes another's place or overtakes it, whatever their types.
  std::string Queue = {};
  /// Tells answers apart when several of one type can be under way. Without it, the next counts.
  std::function<bool(const A&)> IsMine = {};
  /// Without it: `Error` or `Err` has a text, or `Success` is false.
  std::function<bool(const A&)> IsRefusal = {};
  std::function<void(const A&)> OnAnswer = {};
  std::function<void(const Reply<A>&)> OnFailure = {};
};

namespace detail {
/// A request without its types.
struct Question {
  AnyCommand request;
  const std::type_info* answerType;
  std::string subject;
  FailureNotice failure;
  bool pays;
  /// Differs once it is done. Only for what must not be done late.
  std::function<int64_t()> proof;
  bool isPatient;
  bool isWish;
  std::string queue;
  std::function<bool(const void* answer)> isMine;
  std::function<bool(const void* answer)> isRefusal;
  /// `answer` may be null. `callAsker`: the callbacks of the options are called, too.
  std::function<void(Ending how, const void* answer, bool callAsker)> end;
  /// The `Promise` of its reply.
  std::shared_ptr<void> promise;
};
/// The promise of the same request, if that is under way.
std::shared_ptr<void> FindQuestion(const Component& asker, const AnyCommand& request,
                                   const std::string& subject);
/// The player asks the same again, maybe from elsewhere.
void JoinQuestion(const Component& asker, const std::shared_ptr<void>& promise);
void SendQuestion(Component& asker, Question question);

template <class A>
bool NamesAnError(const A& answer) {
  if constexpr (requires { answer.Error.empty(); }) {
    if (!answer.Error.empty()) return true;
  }
  if constexpr (requires { answer.Err.empty(); }) {
    if (!answer.Err.empty()) return true;
  }
  if constexpr (requires { !answer.Success; }) return !answer.Success;
  return false;
}
}  // namespace detail

/// What can't be sent ends within this call, unless it is a wish.
template <Command A>
Asked<A> Ask(Component& asker, const AnyCommand& request, AskOptions<A> options = {}) {
  using Promised = Promise<Reply<A>>;
  if (const auto first =
          options.IsWish ? nullptr : detail::FindQuestion(asker, request, options.Subject)) {
    detail::JoinQuestion(asker, first);
    return Asked<A>(static_cast<Promised*>(first.get())->GetFuture(), true);
  }
  const auto promise = std::make_shared<Promised>();
  const auto with = std::make_shared<AskOptions<A>>(std::move(options));
  const auto isMine = [with](const void* answer) {
    return !with->IsMine || with->IsMine(*static_cast<const A*>(answer));
  };
  const auto isRefusal = [with](const void* untyped) {
    const A& answer = *static_cast<const A*>(untyped);
    return with->IsRefusal ? with->IsRefusal(answer) : detail::NamesAnError(answer);
  };
  const auto end = [with, promise](Ending how, const void* answer, bool callAsker) {
    Reply<A> reply{how, answer ? *static_cast<const A*>(answer) : A(), answer != nullptr};
    if (callAsker && reply && with->OnAnswer) with->OnAnswer(reply.Answer);
    if (callAsker && !reply && with->OnFailure) with->OnFailure(reply);
    promise->Complete(std::move(reply));
  };
  detail::SendQuestion(asker, {request, &typeid(A), with->Subject, with->Failure, bool(with->Pays),
                               with->Pays ? with->Pays : with->Changes, with->IsPatient,
                               with->IsWish, with->Queue, isMine, isRefusal, end, promise});
  return Asked<A>(promise->GetFuture());
}

/// For `IsMine`, where answers name what they are about. One that names nothing is an error after
/// which no request of its type is certain any more.
inline bool IsAbout(int64_t answered, int64_t asked) {
  return answered == asked || answered == 0;
}

/// For an operation that has decided without asking, and has told the player why.
template <class A>
Asked<A> NotAsked(Ending how = Ending::Refused) {
  Promise<Reply<A>> promise;
  promise.Complete(Reply<A>{how});
  return Asked<A>(promise.GetFuture());
}

/// For whatever hears an answer, in its event or in `Then`, and not later: whether the player is
/// still there, and not just closing it. Without his asking: whether he isn't at the board.
bool IsStillThere(const Component& listener);
/// Where he asked for what has led to this. What is asked for while an answer is being told follows
/// from that answer, as a story's rewards do.
Place CauseOf(const Component& listener);
/// Whether an answer is being told. While he plays, or is on his way to a match, its pop-ups wait
/// until that is over.
bool IsAnswer(const Component& listener);

/// Whether any request of this type waits for its answer: `IsAsking(*this, typeid(BuyRequest))`.
bool IsAsking(const Component& asker, const std::type_info& requestType);
/// Whether this very request does.
bool IsAsking(const Component& asker, const AnyCommand& request);
/// What the player has chosen and the server hasn't answered yet, the newest last.
std::vector<AnyCommand> Wishes(const Component& asker);
/// The type of the request with this subject that waits for its answer; null when there is none.
const std::type_info* AskingAbout(const Component& asker, const std::string& subject);
