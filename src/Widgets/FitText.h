#pragma once

namespace Engine {
class Label;
}

namespace Kelbo {

// As wide as its words, but with so much room on both sides of the screen; the rest
// goes to further lines. For texts that come with what happens.
void FitText(Engine::Label& text, float margin);
// What does not fit into so many lines is left out.
void SetLines(Engine::Label& label, int lines);

}  // namespace Kelbo
