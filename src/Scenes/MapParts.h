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

// A stop on the map as a card with its number, so wide.
void AddNodeCard(const Engine::Ui& parent, NodeUI& node, float width);

}  // namespace Kelbo::Scenes
