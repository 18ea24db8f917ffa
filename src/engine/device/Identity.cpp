/*
 * Signs players in and out such that only the latest sign-in asked for can change who is current.
 */
#include "engine/device/Identity.h"

void Identity::SignOut() {
  GiveUpSignIn();
  SetCurrentUser(nullptr);
}

Future<IdentityResult> Identity::Enter(const Future<IdentityResult>& account) {
  _signIn = std::make_shared<Promise<IdentityResult>>();
  Future<IdentityResult> result = _signIn->GetFuture();
  // Holds the promise weakly: once `_signIn` is replaced or reset, the promise is gone and a late
  // answer stops at the lock.
  account.Then([this, asked = std::weak_ptr(_signIn)](const Future<IdentityResult>& answer) {
    const auto signIn = asked.lock();
    if (!signIn) return;
    _signIn.reset();
    if (answer.Succeeded()) {
      if (answer.Value().user) SetCurrentUser(answer.Value().user);
      signIn->Complete(answer.Value());
    } else if (answer.Status() == Outcome::Failed) {
      signIn->Fail(answer.Error());
    }
  });
  return result;
}
