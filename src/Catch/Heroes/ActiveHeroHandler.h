#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Catch/Heroes/HeroCollection.h"
#include "Engine/Core/Ref.h"
#include "Foundation/Singleton.h"

namespace Engine {
struct SceneInfo;
}

namespace Kelbo {

class HeroController;
class HeroData;

// The player's squad: who is in it, and those who walk behind the player now.
class ActiveHeroHandler : public Singleton<ActiveHeroHandler> {
 public:
  using Squad = std::array<std::shared_ptr<HeroData>, HeroCollection::squad_size>;

  bool destroyOnReload() const override { return true; }

  static std::vector<std::shared_ptr<HeroData>> allHeroes();
  const Squad& squad() const { return _squad; }  // null: an empty slot
  const std::vector<Engine::Ref<HeroController>>& activeHeroes() const { return _activeHeroes; }

  // Everybody anew, beside the player.
  void ActivateSquad();
  // Slots count from 0. Whether the hero already has another one is not looked at.
  void SetSquadMember(int index, const std::shared_ptr<HeroData>& hero);
  void NotifyDestroyed(const HeroController& hero);

 protected:
  void Initialize() override;

 private:
  void Clear();
  void ActivateHero(const std::shared_ptr<HeroData>& data, int index);
  void OnSceneChanged(const Engine::SceneInfo& next);

  std::shared_ptr<const HeroCollection> _save;
  Squad _squad;
  std::vector<Engine::Ref<HeroController>> _activeHeroes;
};

}  // namespace Kelbo
