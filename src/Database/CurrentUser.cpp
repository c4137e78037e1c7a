/*
 * Fills in the user before completing the sign-in wait; leaving renews only a finished one,
 * keeping current waiters.
 */
#include "Database/CurrentUser.h"

namespace Kelbo {

void CurrentUser::Initialize(UserData userData, bool anonymous, bool returned) {
  user = std::move(userData);
  isAnonymous = anonymous;
  hasReturned = returned;
  _signedIn.Set();
}

void CurrentUser::Leave() {
  user = {};
  isAnonymous = true;
  if (_signedIn.IsDone()) _signedIn = {};
}

}  // namespace Kelbo
