/*
 * Turns key presses into calls on an InstanceProps, once for each update. The chosen model and
 * slot change first, even while there is nobody to hold them. Then the target is looked up, and
 * only with one do the keys for loading and clearing count.
 */
#include "Behaviours/InstancePropExperiments.h"

#include "Behaviours/PropProperties.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"

namespace Kelbo {

void InstancePropExperiments::OnUpdate() {
  constexpr const char* models[] = {"model/wand",  "model/sword", "model/axe", "model/hammer",
                                    "model/apple", "model/key",   "model/star"};
  constexpr PropSlotType slots[] = {PropSlotType::WeaponMelee, PropSlotType::DebugProp1,
                                    PropSlotType::DebugProp2};
  using Engine::Key;
  const auto& input = Engine::App::Current().System<Engine::Input>();
  const auto choose = [&](int& chosen, int count, Key back, Key forward) {
    // Adding `count` keeps the sum from going below zero, so both ends wrap: with 7 models, Left
    // at 0 gives (0 - 1 + 7) % 7 = 6, and Right at 6 gives 14 % 7 = 0.
    chosen = (chosen + input.WasPressed(forward) - input.WasPressed(back) + count) % count;
  };
  choose(_model, int(std::size(models)), Key::Left, Key::Right);
  choose(_slot, int(std::size(slots)), Key::Down, Key::Up);
  const auto game = StateOf<GameControllerReference>()->Reference();
  if (const Instance* player = game && !props ? game->GetGame().Player() : nullptr)
    props = player->GetProperty<InstanceProps>();
  if (!props) return;
  if (input.WasPressed(Key::Space)) props->LoadProp(slots[_slot], models[_model]);
  if (input.WasPressed(Key::C)) props->ClearSlot(slots[_slot]);
  if (input.WasPressed(Key::A)) props->ClearAll();
}

}  // namespace Kelbo
