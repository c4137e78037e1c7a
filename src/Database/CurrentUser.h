#pragma once

#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Storage/UserData.h"

namespace Kelbo {

// Who is signed in.
class CurrentUser : public StatefulObject {
 public:
  UserData user;
  bool isAnonymous = true;   // without a name, as everybody is before the first sign-in
  bool hasReturned = false;  // what others played on this device meanwhile is theirs

  // After every sign-in.
  void Initialize(UserData userData, bool anonymous, bool returned = false);
  // Until somebody signs in, all wait as they did at the first start.
  void Leave();
  // Ends with the first sign-in.
  Engine::Task<> SignedIn() const { return _signedIn.GetTask(); }

 private:
  Engine::CompletionSource<> _signedIn;
};

}  // namespace Kelbo
