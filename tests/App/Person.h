#pragma once

#include "App/Account/SignIn.h"
#include "Engine/Interface/TextField.h"
#include "tests/App/HomeApp.h"

namespace Kelbo {

// On the page that asks for it.
inline void GiveName(HomeApp& home, const std::string& name) {
  home.Tap("Name");
  home.player->Type(name).Finish();
  home.Tap("E-mail (ask your parents)");
  home.player->Type(name + "@home.test").Finish();
  home.Tap("Password, 8 letters or more");
  home.player->Type("secret " + name).Finish();
  home.Run(0.1f);
  home.Tap("That's me!", 1.5f);
}

// Gets an account the way a player does; ends on the player's own page.
inline void SignUp(HomeApp& home, const std::string& name) {
  home.Tap("Me", 1);
  home.Tap("Get a name", 1);
  GiveName(home, name);
}

}  // namespace Kelbo
