#pragma once

#include "Engine/Core/Ref.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

// Shows, in all scenes, that progress cannot be saved, until it can again.
class SaveNotice : public Singleton<SaveNotice> {
 public:
  Engine::Ref<Engine::SceneObject> notice;

  bool destroyOnReload() const override { return true; }
  void OnUpdate() override;

 protected:
  void Initialize() override {}
};

}  // namespace Kelbo
