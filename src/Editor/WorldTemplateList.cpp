#include "Editor/WorldTemplateList.h"

#include "Editor/ScreenshotCapture.h"
#include "Editor/WorldGridUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Text/Format.h"
#include "Runtime/LevelBase.h"
#include "Runtime/World.h"
#include "Runtime/WorldTemplate.h"
#include "Widgets/Kit.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Ui;

WorldTemplateList& WorldTemplateList::AddTo(const Ui& screen, WorldGridUI& createUI) {
  const Ui frame = screen.AddPanel("New world").Hidden();
  auto& list = frame.Get<WorldTemplateList>();
  list._createUI = &createUI;
  const Ui page = Kit::AddPage(frame, "What shall it be?", [&list] { list.Hide(); });
  // In a window the copies are in sight, too.
  const Ui content = page.AddScrollColumn().AddGrid({340, 96}).Spacing(12);
  content.Get<Engine::GridLayout>().stretches = true;
  list._content = &content.Object();
  return list;
}

void WorldTemplateList::Show(const std::vector<std::shared_ptr<World>>& worlds) {
  Clear();
  const auto& templates = Engine::App::Current().assets.Get<WorldTemplateCollection>()->templates;
  for (size_t i = 0; i < templates.size(); ++i) AddTemplate(*templates[i], i, templates.size());
  for (const auto& world : worlds) AddClone(world);
  Object().SetActive(true);
}

void WorldTemplateList::Hide() {
  Clear();
  if (_createUI) _createUI->ShowEditToggle();
  Object().SetActive(false);
}

void WorldTemplateList::Clear() { _content->DestroyChildren(); }

Ui WorldTemplateList::AddItem(const std::string& title, const std::string& description,
                              std::function<void()> onChosen) {
  const auto& theme = Engine::InterfaceTheme::Get();
  const Ui row = Ui(*_content).AddRowButton(std::move(onChosen)).Background(theme.surface, theme.radius);
  row.Padding(12).Spacing(12);
  const Ui picture = row.AddPanel("Picture").Background(theme.paleAccent, theme.radius).Size(72, 72);
  picture.Get<Engine::Image>().catchesPointers = false;
  const Ui texts = row.AddColumn().Spacing(2).Aligned(Engine::Align::Center, Engine::Align::Start).Grow();
  texts.AddText(title);
  texts.AddSmallText(description);
  return row;
}

void WorldTemplateList::AddTemplate(const WorldTemplate& worldTemplate, size_t index, size_t count) {
  // What was chosen hides the list, and with it this row.
  const auto create = [grid = _createUI, &worldTemplate] { grid->Create(worldTemplate); };
  const Ui row = AddItem(worldTemplate.title, worldTemplate.description, create);
  row.AddSmallText(Engine::Format("{0} / {1}", index + 1, count));
  const Ui picture(*row.Object().FindChild("Picture"));
  Engine::Image& image = picture.AddImage(PictureOf(worldTemplate), {72, 72});
  image.catchesPointers = false;
  Ui(image).Fill();
}

// Of one without a picture the level itself is shown.
std::shared_ptr<Engine::Sprite> WorldTemplateList::PictureOf(const WorldTemplate& worldTemplate) {
  if (worldTemplate.thumbnail) return worldTemplate.thumbnail;
  auto& known = _pictures[&worldTemplate];
  if (!known)
    if (const auto picture = _createUI->captureWorldThumbnail->CaptureTemplate(worldTemplate))
      known = std::make_shared<Engine::Sprite>(picture);
  return known;
}

void WorldTemplateList::AddClone(const std::shared_ptr<World>& original) {
  const Engine::Vector2Int place = original->Position();
  const auto clone = [grid = _createUI, original] { grid->CloneWorld(*original); };
  // It has the same shape, but none of the hedges that its picture shows.
  const bool turnsIntoBlocks = dynamic_cast<const IConvertableToVoxelLevel*>(original->Level().get());
  const char* about = turnsIntoBlocks ? "Of your world {0}, {1}, built of blocks" : "Of your world {0}, {1}";
  const Ui row = AddItem("A copy", Engine::Format(about, place.x, place.y), clone);
  Thumbnail& picture = Thumbnail::AddTo(Ui(*row.Object().FindChild("Picture")), {72, 72});
  _createUI->ShowPicture(picture, *original);
}

}  // namespace Kelbo
