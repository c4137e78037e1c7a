#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "EditorUI/Creators/BegunPainting.h"
#include "Engine/Interface/Build.h"

namespace Engine {
class RawImage;
class Texture;
}  // namespace Engine

namespace Kelbo {

class GridPainter;
class LoadingUI;

// What the screens share on which players paint: a bar of pages, what was begun and not saved,
// and the overlay while it is saved.
class CreatorScreen final : public Engine::Component {
 public:
  using Action = std::function<void()>;

  // Before another page shows; then whatever was painted has to be stored.
  Engine::Event<> onPageLeft;
  // The player wants to go. What was painted is kept, or the player knows that it is not.
  Engine::Event<> onLeave;
  Engine::Ref<LoadingUI> loadingUI;

  static CreatorScreen& AddTo(const Engine::Ui& screen);
  // Fills what the bar leaves; the first one shows at the start.
  Engine::Ui AddPage(const std::string& name, Action onShown = {});
  void ShowPage(int index);
  int CurrentPage() const { return _current; }

  void AskToLeave();

  // From here on what `read` gives is kept on this device, whichever way the player leaves. What the
  // same player began under this name before is offered, and given to `show` to go on with it.
  void KeepWork(const std::string& name, std::function<BegunPainting()> read,
                std::function<void(const BegunPainting&)> show);
  // It is saved.
  void ForgetWork();

  // What was painted before has to be here first: who painted over a picture that did not
  // come would lose it. `fetch` says whether it is; the player may try again.
  Engine::Task<> FetchAndOpen(std::function<Engine::Task<bool>()> fetch, std::function<void()> open);

  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  void Keep();

  struct Page {
    Engine::Ref<Engine::SceneObject> object;
    Engine::Ref<Engine::Toggle> tab;
    Action onShown;
  };
  std::vector<Page> _pages;
  int _current = 0;
  Engine::Ref<Engine::SceneObject> _bar, _content, _question, _missing, _offer;
  std::function<void()> _tryAgain, _goOn;

  std::string _name;
  std::function<BegunPainting()> _read;  // empty while there is nothing to keep
  BegunPainting _untouched, _kept;
  double _nextKeep = 0;
};

// The page on which something painted gets its name and is saved.
struct PublishForm {
  Engine::Ref<Engine::RawImage> picture;
  Engine::Ref<Engine::TextField> title, category, subcategory;  // the last one may be absent
  Engine::Ref<Engine::Label> trouble;                           // shown when saving failed

  static PublishForm AddTo(const Engine::Ui& page, bool hasSubcategory, std::function<void()> onSave);
  // Runs the work under the overlay. The player learns of a failure, and so does whoever
  // waits for this.
  static Engine::Task<> Save(PublishForm form, Engine::Ref<LoadingUI> overlay,
                             std::function<Engine::Task<>()> work);
};

// ---- The painter with its tools

struct PainterOptions {
  int gridSize = 16;
  Engine::Color defaultColor{0, 0, 0, 0};
  // More or fewer pixels; without it the size is fixed.
  std::function<void(bool isUp)> onResize;
  // Of what else the creator needs, above the colours; in a window there may be more.
  float headHeight = 44, windowHeadHeight = 44;
};

// Fills the page. Upright screens have everything below each other.
struct PainterPage {
  GridPainter* painter;
  Engine::Ui head;
};
PainterPage AddPainter(const Engine::Ui& page, PainterOptions options);

}  // namespace Kelbo
