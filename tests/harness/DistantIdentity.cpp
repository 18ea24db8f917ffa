/*
 * Delays, holds back or fails questions to the local identity provider. Each override wraps its
 * base call in a function for Ask, which calls it at once on a plain line and otherwise leaves it
 * to a Travel task. That task waits, calls it and passes the outcome to the promise whose future
 * the caller already holds. The line is kept by reference, so it can change while a question is
 * under way, and it must outlive this object.
 */
#include "tests/harness/DistantIdentity.h"

#include "core/GameContainer.h"
#include "engine/scene/World.h"

namespace harness {
namespace {
template <class T>
Task Travel(Component& /*owner*/, const IdentityLine& line, std::function<Future<T>()> question,
            std::shared_ptr<Promise<T>> answer) {
  Pause way(line.delay);
  // The delay is fixed when the question sets out, but silence is checked until it ends, and only
  // then does a break count.
  co_await Until([&] { return way.Over() && !line.isSilent; });
  if (line.isBroken) {
    answer->Fail("a network error has occurred");
    co_return;
  }
  const Future<T> ended = co_await question();
  if (ended.Succeeded()) answer->Complete(ended.Value());
  if (ended.Status() == ::Outcome::Failed) answer->Fail(ended.Error());
}
}  // namespace

template <class T>
Future<T> DistantIdentity::Ask(std::function<Future<T>()> question) {
  auto* game = World::Current().Find<GameContainer>();
  // Without a game container nothing could run the task, so the question is asked directly.
  if (!game || (_line.delay == 0 && !_line.isSilent && !_line.isBroken)) return question();
  const auto answer = std::make_shared<Promise<T>>();
  game->Run(Travel<T>(*game, _line, std::move(question), answer));
  return answer->GetFuture();
}

Future<std::string> DistantIdentity::CheckDependencies() {
  // The phone's own business, which may take its time, too.
  if (_line.isBroken) return LocalIdentity::CheckDependencies();
  return Ask<std::string>([this] { return LocalIdentity::CheckDependencies(); });
}

Future<IdentityResult> DistantIdentity::FindGuest() {
  return Ask<IdentityResult>([this] { return LocalIdentity::FindGuest(); });
}

Future<IdentityResult> DistantIdentity::FindLinked(IdentityCredential credential) {
  // The credential is copied, since the function may run after this call has returned.
  return Ask<IdentityResult>([=, this] { return LocalIdentity::FindLinked(credential); });
}

Future<std::string> DistantIdentity::Token(User user, bool fresh) {
  return Ask<std::string>([=, this] { return LocalIdentity::Token(user, fresh); });
}

Future<IdentityResult> DistantIdentity::Link(User user, IdentityCredential credential) {
  return Ask<IdentityResult>([=, this] { return LocalIdentity::Link(user, credential); });
}

Future<IdentityResult> DistantIdentity::Unlink(User user, std::string providerId) {
  return Ask<IdentityResult>([=, this] { return LocalIdentity::Unlink(user, providerId); });
}

Future<IdentityResult> DistantIdentity::Delete(User user) {
  return Ask<IdentityResult>([=, this] { return LocalIdentity::Delete(user); });
}

}  // namespace harness
