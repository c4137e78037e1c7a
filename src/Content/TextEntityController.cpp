/*
 * Sets the words or colour of a world text; new words are laid out right away, so the box collider
 * matches their size.
 */
#include "Content/TextEntityController.h"

#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/WorldText.h"

namespace Kelbo {

void TextEntityController::SetText(std::string newText) {
  text->text = std::move(newText);
  const Engine::Vector2 size = text->Layout().Size();
  collider->SetSize({size.x, size.y, colliderThickness});
}

void TextEntityController::SetColor(const Engine::Color& color) { text->color = color; }

}  // namespace Kelbo
