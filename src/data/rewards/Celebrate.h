#pragma once

#include <functional>
#include <memory>

class Component;

// What the player has got waits here until he is there to see it: whatever he was asking for, and
// wherever he has gone meanwhile. What he hasn't looked at yet afterwards wears a mark:
// `NewContentPlayerPreference`, `CosmeticDatabaseService::LoadUnseenCosmetics`.

/// Shows what an answer has brought him: within this call if he is still there, else when he is
/// there again or at the dashboard, and has read the pop-up that lies over it. `joins`: something
/// like it is being shown, which takes it in.
void Celebrate(const Component& listener, std::function<void()> show,
               std::function<bool()> joins = {});
/// While somebody keeps what this returns, nothing is celebrated: the player is about to leave.
std::shared_ptr<void> HoldCelebrations(const Component& leaving);
