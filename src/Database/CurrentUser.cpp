#include "Database/CurrentUser.h"

namespace Kelbo {

void CurrentUser::Initialize(UserData userData, bool anonymous) {
  user = std::move(userData);
  isAnonymous = anonymous;
  _signedIn.Set();
}

void CurrentUser::Leave() {
  user = {};
  isAnonymous = true;
  if (_signedIn.IsDone()) _signedIn = {};
}

}  // namespace Kelbo
