/*
 * Holds back the showing of rewards until the player can see them. Each call of `Celebrate` runs a
 * task that asks every 0.2 seconds whether the moment is right, and then calls `show`. The tasks
 * share the start of the last celebration, which keeps them apart, and a weak pointer that tells
 * whether somebody holds them back.
 */
#include "data/rewards/Celebrate.h"

#include "core/GameEventDispatcher.h"
#include "core/ServiceLocator.h"
#include "core/ShowPopup.h"
#include "net/Ask.h"
#include "net/presence/Place.h"
#include "protocol/session/ConnectionEvents.h"

namespace {
constexpr Seconds kToOpen = 0.5;

class Celebrations : public Component, public IContainerService {
 public:
  void Initialize() override { Listen(&Celebrations::OnLogOut); }

  Task Show(Place askedAt, std::function<void()> show, std::function<bool()> joins) {
    const auto* popups = GetObject().Root().Get<IArticleQueue>();
    const auto isTime = [&] {
      // Joining skips the wait for pop-ups, place and the half second, but not a hold, which the
      // loop tests first.
      if (joins && joins()) return true;
      // Below a pop-up it would go unseen; and one that has just begun is about to cover the place.
      return !(popups && popups->IsShowing()) && Now() > _begunAt + kToOpen &&
             (askedAt.IsHere() || Place(*this).IsHome());
    };
    while (!_leaving.expired() || !isTime()) co_await Pause(0.2);
    // Noted before `show`, so that other waiting tasks stay back for `kToOpen`.
    _begunAt = Now();
    show();
  }

  std::shared_ptr<void> Hold() {
    auto leaving = _leaving.lock();
    // Holders share one object, and the wait ends when the last of them lets go of it.
    if (!leaving) _leaving = leaving = std::make_shared<bool>();
    return leaving;
  }

 private:
  // Ends the waiting tasks, so that one player's rewards don't appear after he has logged out.
  void OnLogOut(const PlayerLogOut&) { StopTasks(); }
  Seconds Now() const { return GetWorld().Time().realNow; }

  std::weak_ptr<void> _leaving;  ///< kept by whatever is about to leave the menu
  Seconds _begunAt = -kToOpen;   ///< the last celebration
};
}  // namespace

void Celebrate(const Component& listener, std::function<void()> show, std::function<bool()> joins) {
  auto* celebrations = listener.GetService<Celebrations>();
  celebrations->Run(celebrations->Show(CauseOf(listener), std::move(show), std::move(joins)));
}

std::shared_ptr<void> HoldCelebrations(const Component& leaving) {
  return leaving.GetService<Celebrations>()->Hold();
}
