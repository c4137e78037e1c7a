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
NodeUI& AddNodeCard(const Engine::Ui& parent, float width);

}  // namespace Kelbo::Scenes
