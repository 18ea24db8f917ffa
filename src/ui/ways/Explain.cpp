/*
 * Passes a wish for an explanation on to the `IHints` service at the asker's root, and when there
 * is none calls `onFinish` itself, so that nobody waits for ever.
 */
#include "ui/ways/Explain.h"

#include "engine/Log.h"
#include "engine/scene/Object.h"

bool Explain(const Component& asker, std::string_view key, bool forceShow,
             std::function<void()> onFinish) {
  auto* hints = asker.GetObject().Root().Get<IHints>();
  if (hints) return hints->ShowFtue(std::string(key), forceShow, std::move(onFinish), &asker);
  // A screen that is being closed this very frame needs nobody any more.
  if (asker.GetObject().IsActive()) LogWarning("nobody can explain {}", key);
  if (onFinish) onFinish();
  return false;
}

Until Explained(const Component& asker, std::string_view key) {
  // Shared, because the callback and the condition both use it after this function has returned.
  const auto closed = std::make_shared<bool>(false);
  Explain(asker, key, false, [closed] { *closed = true; });
  return Until([closed] { return *closed; });
}
