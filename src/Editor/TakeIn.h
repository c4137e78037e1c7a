#pragma once

namespace Kelbo {
struct GameCopy;
}

namespace Kelbo::Scenes {

struct EditorObjects;

// Others have built something. `here` is what is open, `joined` what it becomes: the same objects,
// of which only those change that differ. What the player has in hand, selected or open stays so.
// What can't be changed now stays as it is.
void TakeIn(const EditorObjects& editor, const GameCopy& here, const GameCopy& joined);

}  // namespace Kelbo::Scenes
