#pragma once

#include <functional>

namespace Kelbo {

class Entity;
class GameEditor;

// Which flag one has to get to in order to win.
namespace WinningFlag {

// A first flag is what one has to get to, unless the maker has chosen something else.
void Offer(const GameEditor& editor, Entity& flag);
// Some of these have gone. If none is left and one had to get there, another flag that stands takes
// its place: else nobody could win any more. Gives back what undoes that, if anything.
std::function<void()> Replace(GameEditor& editor, const Entity& gone);

}  // namespace WinningFlag
}  // namespace Kelbo
