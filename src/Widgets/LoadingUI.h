#pragma once

#include <string>
#include <vector>

#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
class OpacityGroup;
class Ui;
}  // namespace Engine

namespace Kelbo {

class LoadingUI;

// Holds the overlay up, with a text of its own, until it is disposed or destroyed:
//
//   const LoadingBlock block = loadingUI->CreateLoadingBlock("Saving...");
//   co_await saving;
class [[nodiscard]] LoadingBlock {
 public:
  LoadingBlock() = default;
  LoadingBlock(LoadingBlock&& other) noexcept
      : _loadingUI(std::exchange(other._loadingUI, nullptr)), _id(other._id) {}
  LoadingBlock& operator=(LoadingBlock&& other) noexcept;
  ~LoadingBlock() { Dispose(); }

  // Does nothing the second time, or once the overlay is gone.
  void Dispose();

 private:
  friend class LoadingUI;
  LoadingBlock(LoadingUI& overlay, int id) : _loadingUI(&overlay), _id(id) {}

  Engine::Ref<LoadingUI> _loadingUI;
  int _id = 0;
};

// Covers the screen while any work goes on, and says what the newest of it does.
// Touches are held off at once; what is short never shows.
class LoadingUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> hintText;
  Engine::Ref<Engine::OpacityGroup> group;  // optional
  float showDelay = 0.3f;                   // real seconds

  // Above everything on this screen; hidden until it is needed.
  static LoadingUI& AddTo(const Engine::Ui& screen);

  LoadingBlock CreateLoadingBlock(std::string text);

  void OnEnabled() override;

 private:
  friend class LoadingBlock;
  struct Block {
    int id;
    std::string text;
  };
  void Hide(int id);
  void ShowHint();

  std::vector<Block> _blocks;  // the oldest first
  int _lastId = 0;
};

}  // namespace Kelbo
