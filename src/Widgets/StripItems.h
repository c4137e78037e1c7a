#pragma once

#include <memory>

namespace Engine {
class Template;
}

// The buttons of strips in the common look. A template is made once and kept by its
// strip.
namespace Kelbo::StripItems {

struct Options {
  // Choosing the chosen one again counts. Not where a choice selects in the strip
  // itself: that would never end.
  bool isReselectable = false;
  // A finger that stays is reported, too.
  bool longPress = false;
  // On the ground of a page, not on a panel.
  bool isOnPage = false;
  int lines = 1;  // of a tile's title
};

// A picture above its title; a ring while it is chosen.
std::shared_ptr<Engine::Template> Tile(Options options = {});
// A word that is lit while it is chosen.
std::shared_ptr<Engine::Template> Tab(Options options = {});
// A round patch of the item's colour.
std::shared_ptr<Engine::Template> Swatch(Options options = {});
// As a tab, for what can be overridden.
std::shared_ptr<Engine::Template> Overridable();
// A word that is wanted, unwanted, or neither.
std::shared_ptr<Engine::Template> Tag();
// A tile with a bin where it can be deleted. Nothing stays chosen.
std::shared_ptr<Engine::Template> Deletable(Options options = {});
// The same item, for longer words.
std::shared_ptr<Engine::Template> Wide(std::shared_ptr<Engine::Template> item, float width);
// Picture, title, and a line on what it does: for lists.
std::shared_ptr<Engine::Template> Row();

}  // namespace Kelbo::StripItems
