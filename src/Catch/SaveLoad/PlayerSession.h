#pragma once

#include <string>

// Who has asked to keep the progress in the cloud, too. The account is the device's
// own and stays when the player signs out, so that a later sign-in finds the same copy.
namespace Kelbo::PlayerSession {

// Empty where nobody is signed in.
std::string PlayerId();
void Begin(const std::string& account);
// Until `Begin` it holds for this run only: the next start finds nobody signed in.
void Postpone();
void End();

}  // namespace Kelbo::PlayerSession
