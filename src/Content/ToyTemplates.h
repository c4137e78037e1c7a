#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "Content/ToyCharacters.h"
#include "Content/ToyEffects.h"
#include "Content/ToyModels.h"
#include "Engine/Scene/Template.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class ToyMoves;

// The builders of templates. What their copies share is made with the first one,
// so that a game pays only for what it shows.

using FindSprite = std::function<std::shared_ptr<Engine::Sprite>(std::string_view picture)>;

Engine::Template::Builder BuildEffect(ToyEffect effect, FindSprite findSprite);
// `aura`: none, or what glows around it.
Engine::Template::Builder BuildModel(ToyModel model, std::string guid, Engine::Template::Builder aura,
                                     FindSprite findSprite);
Engine::Template::Builder BuildCharacter(ToyCharacter character, std::shared_ptr<const ToyMoves> moves);

}  // namespace Kelbo
