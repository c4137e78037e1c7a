/*
 * Draws coloured quads that fall and start again at the top, keeping no state for single pieces.
 * Each place follows from the piece's index and the unscaled time since `OnEnabled`, so switching
 * the element on restarts the fall.
 */
#include "Widgets/FallingPieces.h"

#include <cmath>

#include "Engine/Core/App.h"
#include "Engine/Rendering/QuadBatch.h"

namespace Kelbo {

using Engine::Vector2;

void FallingPieces::OnEnabled() {
  Graphic::OnEnabled();
  _start = Engine::App::Current().clock.UnscaledTime();
}

void FallingPieces::Draw(Engine::QuadBatch& batch, const Engine::Rect& rect, const Engine::QuadColors&) {
  const float time = float(Engine::App::Current().clock.UnscaledTime() - _start);
  const float way = rect.height + 2 * pieceSize.y;
  for (int i = 0; i < count; ++i) {
    // Golden steps spread them evenly, without any order to be seen.
    const float place = std::fmod(float(i) * 0.618034f, 1.0f), delay = std::fmod(float(i) * 0.754878f, 1.0f);
    // Speeds range from 0.75 to 1.25 times `speed`, and the delay is up to one whole passage.
    // Piece 1 in a height of 600 falls about 180 units per second and first appears after some 2.6
    // seconds.
    const float fallen = time * speed * (0.75f + 0.5f * place) - delay * way;
    if (fallen < 0) continue;
    const float phase = time * (2 + 2 * delay) + float(i);
    // Runs from one piece height above the element to one below, which hides the jump back.
    const Vector2 middle(rect.x + place * rect.width + std::sin(phase) * sway,
                         rect.y + rect.height + pieceSize.y - std::fmod(fallen, way));
    const float angle = spins ? phase * 1.3f : 0;
    const Vector2 side = Vector2(std::cos(angle), std::sin(angle)) * (pieceSize.x / 2);
    // Paper turns over while it falls.
    const Vector2 up = Vector2(-std::sin(angle), std::cos(angle)) *
                       (pieceSize.y / 2 * (spins ? std::cos(phase * 1.7f) : 1.0f));
    const Engine::Color32 look = colors[size_t(i) % colors.size()].ToColor32();
    const auto corner = [&](Vector2 offset) {
      return Engine::QuadVertex{{middle.x + offset.x, middle.y + offset.y, 0}, {}, look};
    };
    const Engine::QuadVertex corners[] = {corner(-side - up), corner(up - side), corner(side + up),
                                          corner(side - up)};
    batch.AddPolygon(corners);
  }
}

}  // namespace Kelbo
