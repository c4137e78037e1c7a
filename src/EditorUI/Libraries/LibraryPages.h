#pragma once

#include <memory>
#include <string>
#include <vector>

#include "EditorUI/Libraries/LibraryUI.h"
#include "Engine/Core/Task.h"

// The pages from which makers add something to their game. Each fills its rows when it
// is shown.
namespace Kelbo {

class CustomBlock;
class CustomSprite;
class Entity;
class GameEditor;
class Instance;
class LibraryCategoryID;
class Property;
class Rule;
class ViewSelectionController;

class LibraryPage : public Engine::Component {
 public:
  Engine::Ref<LibraryUI> libraryUI;

  void OnCreated() override;
  void OnEnabled() override;

 protected:
  virtual void Fill() = 0;
  virtual void Select(int row, int column) = 0;
};

// What players painted for any game. It is asked for whenever the page is shown; what is here already shows
// at once.
class PaintedLibraryPage : public LibraryPage {
 public:
  Engine::Ref<Engine::SceneObject> failedSign;

  Engine::Task<> Load();
  void OnEnabled() override;

 protected:
  virtual Engine::Task<> LoadAll() const = 0;
  virtual size_t Count() const = 0;  // of those that are here
};

// Blocks that players painted and the game does not have yet; first, a new one.
class BlockLibraryPage final : public PaintedLibraryPage {
 public:
  std::shared_ptr<Engine::Sprite> newBlockSprite;

  // Takes the pictures that are still missing, as many as a frame has time for.
  void OnUpdate() override;

 protected:
  Engine::Task<> LoadAll() const override;
  size_t Count() const override;
  void Fill() override;
  void Select(int row, int column) override;

 private:
  struct Waiting {
    Engine::Ref<ZuboButtonBase> button;
    std::shared_ptr<CustomBlock> block;
  };
  bool IsSeen(const Waiting& each) const;

  std::vector<std::vector<std::shared_ptr<CustomBlock>>> _blockLibraryData;
  std::vector<Waiting> _waiting;
};

// Painted pictures; first, a new one.
class SpriteLibraryPage final : public PaintedLibraryPage {
 public:
  std::shared_ptr<Engine::Sprite> newSprite;

 protected:
  Engine::Task<> LoadAll() const override;
  size_t Count() const override;
  void Fill() override;
  void Select(int row, int column) override;

 private:
  std::vector<std::vector<std::shared_ptr<CustomSprite>>> _spriteLibraryData;
};

// Things for the world. What is chosen becomes the game's own, and is placed next.
class EntityLibraryPage : public LibraryPage {
 public:
  Engine::Ref<GameEditor> context;
  std::vector<std::shared_ptr<Property>> entityProperties;  // with any of these
  bool createInstance = false;                              // at once
  bool showPaging = false;                                  // where its library has pages

  // A kit's thing, by its GUID. Unknown ones change nothing.
  void SelectKit(const std::string& guid) const;

 protected:
  void Fill() override;
  void Select(int row, int column) override;
  virtual void OnInstanceCreated(Instance&) {}

 private:
  std::vector<std::vector<std::shared_ptr<Entity>>> _entityLibraryData;
};

// Elements of the screen, which stand there at once.
class ViewEntityLibraryPage final : public EntityLibraryPage {
 public:
  Engine::Ref<ViewSelectionController> viewSelectionController;

 protected:
  void OnInstanceCreated(Instance& instance) override;
};

// What the selected thing can learn: rules that makers write, and ready abilities.
class RuleLibraryPage final : public LibraryPage {
 public:
  Engine::Ref<GameEditor> context;
  Engine::Ref<ToggleStrip> tabs;
  // Leads from the own rules to what beginners look for.
  Engine::Ref<Engine::SceneObject> wayToReadyMade;
  std::shared_ptr<Rule> customRule;  // each choice of it makes a new one
  std::vector<std::shared_ptr<LibraryCategoryID>> initialCategories;
  // For a game, its worlds and its screen, too: the others need a body to work.
  std::vector<std::shared_ptr<LibraryCategoryID>> bodilessCategories;

  void OnOptionChanged(int index);
  void RefreshContent();
  bool ShouldShowInLibrary(const std::shared_ptr<Property>& property) const;
  Engine::Task<> AddProperty(std::shared_ptr<Property> property);

  void OnCreated() override;

 protected:
  void Fill() override;
  void Select(int row, int column) override;

 private:
  bool IsForgotten(const std::shared_ptr<Property>& property) const;
  void AddBins(const LibraryRow& row, const std::vector<std::shared_ptr<Property>>& properties);
  void DeleteRule(const std::shared_ptr<Rule>& rule);

  std::vector<std::vector<std::shared_ptr<Property>>> _ruleLibraryData;
  bool _showCustom = true;
};

}  // namespace Kelbo
