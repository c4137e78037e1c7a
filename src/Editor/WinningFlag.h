#pragma once

#include <functional>

namespace Kelbo {

class Entity;
class GameEditor;

// Which flag one has to get to in order to win.
namespace WinningFlag {

// Such a thing was placed. A first flag is what one has to get to, unless one wins otherwise.
void Offer(const GameEditor& editor, Entity& placed);
// Some of these have gone. If none is left and one had to get there, another flag that stands takes
// its place: else nobody could win any more. Gives back what undoes that, if anything.
std::function<void()> Replace(GameEditor& editor, const Entity& gone);

}  // namespace WinningFlag
}  // namespace Kelbo
