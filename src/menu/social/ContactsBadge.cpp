/*
 * Sizes a badge by the waiting requests and online friends that PlayerContactsService holds, and
 * asks for that data when a scene starts. The badge refreshes when enabled and on
 * PlayerContactsUpdated.
 */
#include "menu/social/ContactsBadge.h"

#include "core/ListenToAny.h"
#include "data/social/PlayerContactsService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(WidgetContactRequestAlert);
REGISTER_COMPONENT(ContactsListServiceInitializer);

void WidgetContactRequestAlert::Enabled() {
  ListenToAny<PlayerContactsUpdated>(*this, &WidgetContactRequestAlert::Refresh);
  Refresh();
}

void WidgetContactRequestAlert::Refresh() {
  const auto* contacts = GetService<PlayerContactsService>();
  if (!contacts->IsLoaded()) return;
  const auto isOnline = [](const auto& entry) {
    return entry.second.Presence.VisibilityId == PlayerVisibility::PlayerOnline;
  };
  const size_t requests = contacts->PendingReceived().size();
  // Without a text for them, online friends count as 0, so they neither show the badge nor affect
  // the trigger.
  const auto online = _onlineCount ? std::ranges::count_if(contacts->Friends(), isOnline) : 0;
  const bool hasNews = requests > 0 || online > 0;

  // An earlier scaling may still be running and would work against the new one.
  StopTweens(*this);
  ScaleTo(*this, hasNews ? 1.f : 0.f, 0.15).Ease(Ease::OutElastic);
  if (requests > 0) _requestCount->SetText(std::to_string(requests));
  if (online > 0) _onlineCount->SetText(std::to_string(online));
  if (!hasNews || !_animator) return;
  // 2 requests and 0 friends online give PendingRequestOnly.
  _animator->Trigger(requests == 0 ? "FriendOnlineOnly"
                     : online == 0 ? "PendingRequestOnly"
                                   : "FriendOnlineAndPendingRequest");
}

void ContactsListServiceInitializer::Started() {
  GetService<PlayerContactsService>()->Request();
}
