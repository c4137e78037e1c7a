#pragma once

#include <memory>

namespace Engine {
class Template;
class Ui;
}  // namespace Engine
namespace Kelbo {
class NodeUI;
}

namespace Kelbo::Scenes {

// A stop on the map as a card with its number, so wide. The game's title can stand below.
void AddNodeCard(const Engine::Ui& parent, NodeUI& node, float width, float titleHeight = 0);

}  // namespace Kelbo::Scenes
