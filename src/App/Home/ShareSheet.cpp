#include "App/Home/ShareSheet.h"

#include "App/Home/Home.h"
#include "Engine/Interface/InterfaceSystem.h"

namespace Kelbo {

void ShareSheet::Share(const Engine::Component& asker, const std::string&, const std::string& text,
                       const OnFinished& onFinished) {
  Engine::InterfaceSystem::Get().clipboard.Set(text);
  Home::Of(asker).Say("Copied! A friend can paste it under Make.");
  if (onFinished) onFinished(Result::Shared, "clipboard");
}

}  // namespace Kelbo
