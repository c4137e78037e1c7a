#include "EditorUI/Libraries/LibraryPages.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>

#include "Behaviours/InstanceSkin.h"
#include "Builders/CustomPieceLibrary.h"
#include "Builders/PaintedContentLoader.h"
#include "Content/CustomSprite.h"
#include "Database/CurrentGame.h"
#include "Editor/Companions.h"
#include "Editor/EditorEvents.h"
#include "Editor/GameEditor.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/ViewControllers.h"
#include "EditorUI/EditorUIEvents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Foundation/CreationState.h"
#include "Foundation/ObjectID.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/TextUtils.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/GameData.h"
#include "Vocabulary/PropertyTokens.h"
#include "Vocabulary/ReferenceTokens.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {
namespace {

void ChooseEntity(const Entity& entity) {
  const auto palette = StateOf<EntityPaletteData>();
  const auto possible = palette->PossibleEntities();
  const auto found = std::ranges::find(possible, &entity, [](const auto& each) { return each.get(); });
  // The first place is the eraser's.
  if (found != possible.end() && found != possible.begin())
    palette->SelectEntity(int(found - possible.begin()));
}

// The items by their headings, in the order in which these come first.
template <class T>
auto Group(const std::vector<std::shared_ptr<T>>& items,
           const std::function<std::string(const T&)>& headingOf) {
  Engine::OrderedMap<std::string, std::vector<std::shared_ptr<T>>> groups;
  for (const auto& item : items) groups[headingOf(*item)].push_back(item);
  return groups;
}

// A row for each of them.
template <class T>
void AddGroups(LibraryUI& library, std::vector<std::vector<std::shared_ptr<T>>>& table,
               const std::vector<std::shared_ptr<T>>& items,
               const std::function<std::string(const T&)>& headingOf) {
  for (auto& [heading, group] : Group(items, headingOf)) {
    library.AddList(heading, group, int(table.size()));
    table.push_back(std::move(group));
  }
}

// Unlike those that the game has already.
std::string NameOfNewRule() {
  const auto rules = StateOf<RuntimeLibrary>()->GetRuntimes<Rule>();
  return FreeName("My rule", [&](const std::string& name) {
    return std::ranges::any_of(rules, [&](const auto& rule) { return rule->handlerName == name; });
  });
}

// What players painted may have no category.
std::string HeadingOf(const std::string& category) { return category.empty() ? "Others" : category; }

// The row with the one item that opens a workshop.
template <class T>
void AddNew(LibraryUI& library, std::vector<std::vector<std::shared_ptr<T>>>& table,
            const std::shared_ptr<Engine::Sprite>& icon) {
  library.AddList("New", std::vector{std::make_shared<ToggleData>("New", icon)}, 0);
  table = {{}};
}

}  // namespace

void LibraryPage::OnCreated() {
  libraryUI->onLibraryElementSelected.Add(*this, [this](int row, int column) { Select(row, column); });
}

void LibraryPage::OnEnabled() {
  StateOf<CurrentEditorState>()->SetFocusState(EntityFocusMode::Popup, EntityHighlightMode::None);
  libraryUI->Clear();
  Fill();
}

// ---- What players painted

void PaintedLibraryPage::OnEnabled() {
  LibraryPage::OnEnabled();
  Load().Detach();
}

Engine::Task<> PaintedLibraryPage::Load() {
  failedSign->SetActive(false);
  libraryUI->ShowLoader();
  const size_t known = Count();
  const Engine::Task<> loading = LoadAll();
  const Engine::TaskEnd end{loading.State()};
  co_await end;
  libraryUI->HideLoader();
  failedSign->SetActive(loading.HasFailed());
  if (IsLive() && Count() != known) {
    libraryUI->Clear();
    Fill();
  }
  co_await loading;
}

Engine::Task<> BlockLibraryPage::LoadAll() const { return LoadBlocksOfAll(); }
size_t BlockLibraryPage::Count() const { return StateOf<CustomPieceLibrary>()->GetCustomBlocks().Size(); }

Engine::Task<> SpriteLibraryPage::LoadAll() const { return LoadSpritesOfAll(); }
size_t SpriteLibraryPage::Count() const {
  size_t count = 0;
  for (const auto& [guid, sprite] : StateOf<CustomSpriteLibrary>()->CustomSprites())
    count += sprite->spriteSheet != nullptr;
  return count;
}

// ---- Painted blocks

void BlockLibraryPage::Fill() {
  const auto& known = StateOf<CurrentGame>()->GetGameData()->blocks;
  std::vector<std::shared_ptr<CustomBlock>> blocks;
  for (const auto& [guid, block] : StateOf<CustomPieceLibrary>()->GetCustomBlocks())
    if (std::ranges::find(known, guid) == known.end()) blocks.push_back(block);
  AddNew(*libraryUI, _blockLibraryData, newBlockSprite);
  _waiting.clear();
  const auto headingOf = [](const CustomBlock& block) { return HeadingOf(block.category); };
  for (auto& [heading, group] : Group<CustomBlock>(blocks, headingOf)) {
    // Each block is photographed when it is first shown, which takes a while.
    std::vector<std::shared_ptr<ToggleData>> names;
    for (const auto& block : group) names.push_back(std::make_shared<ToggleData>(block->title));
    const LibraryRow& row = libraryUI->AddList(heading, names, int(_blockLibraryData.size()));
    for (size_t i = 0; i < group.size(); ++i) _waiting.push_back({row.strip->Buttons()[i], group[i]});
    _blockLibraryData.push_back(std::move(group));
  }
}

bool BlockLibraryPage::IsSeen(const Waiting& each) const {
  const auto& page = *Engine::RectTransform::Of(Object());
  const Engine::Vector2 way =
      Engine::RectTransform::Of(each.button->Object())->ScreenCenter() - page.ScreenCenter();
  return std::abs(way.x) < page.Width() / 2 && std::abs(way.y) < page.Height() / 2;
}

void BlockLibraryPage::OnUpdate() {
  using Clock = std::chrono::steady_clock;
  constexpr auto share = std::chrono::milliseconds(4);
  const auto start = Clock::now();
  while (!_waiting.empty() && Clock::now() - start < share) {
    const auto seen = std::ranges::find_if(_waiting, [this](const Waiting& each) { return IsSeen(each); });
    const auto next = seen == _waiting.end() ? _waiting.begin() : seen;
    const Waiting chosen = *next;
    _waiting.erase(next);
    chosen.button->UpdateContents(*chosen.block);
  }
}

void BlockLibraryPage::Select(int row, int column) {
  if (row == 0) {
    StateOf<CurrentCustomBlock>()->Clear();
    return StateOf<EditorUIEvents>()->onGoToBlockCreator();
  }
  const std::shared_ptr<CustomBlock> block = _blockLibraryData.at(size_t(row)).at(size_t(column));
  StateOf<CurrentGame>()->GetGameData()->blocks.push_back(block->guid);
  const RoomManager& rooms = *StateOf<RoomManagerReference>()->Reference();
  if (LevelBuilderBase* builder = rooms.CurrentBuilder()) builder->UpdateCustomPieceSets();
  const auto palette = StateOf<WorldPaletteData>();
  palette->SetPieceIndex(int(palette->PieceSets().size()) - 1);
  StateOf<EditorUIEvents>()->onLibraryDone();
}

// ---- Painted pictures

void SpriteLibraryPage::Fill() {
  std::vector<std::shared_ptr<CustomSprite>> sprites;
  for (const auto& [guid, sprite] : StateOf<CustomSpriteLibrary>()->CustomSprites())
    if (sprite->spriteSheet) sprites.push_back(sprite);
  AddNew(*libraryUI, _spriteLibraryData, newSprite);
  AddGroups<CustomSprite>(*libraryUI, _spriteLibraryData, sprites,
                          [](const CustomSprite& sprite) { return HeadingOf(sprite.data.category); });
}

void SpriteLibraryPage::Select(int row, int column) {
  const auto events = StateOf<EditorUIEvents>();
  if (row == 0) {
    StateOf<CurrentCustomSprite>()->Clear();
    return events->onGoToSpriteCreator();
  }
  events->onSpriteSelected(_spriteLibraryData.at(size_t(row)).at(size_t(column))->data.guid);
  events->onLibraryDone();
}

// ---- Things and elements

void EntityLibraryPage::Fill() {
  if (auto* paged = dynamic_cast<LibraryUIPaged*>(libraryUI.Get())) paged->SetPagingVisible(showPaging);
  std::vector<std::shared_ptr<Entity>> offered;
  for (const auto& entity : StateOf<RuntimeLibrary>()->GetRuntimes<Entity>())
    if (!entity->IsHidden() && entity->categoryID && entity->HasAnyProperties(entityProperties))
      offered.push_back(entity);
  _entityLibraryData.clear();
  AddGroups<Entity>(*libraryUI, _entityLibraryData, offered,
                    [](const Entity& entity) { return entity.categoryID->displayName; });
}

void EntityLibraryPage::Select(int row, int column) {
  const auto entity = context->CreateEntity(*_entityLibraryData.at(size_t(row)).at(size_t(column)));
  if (!createInstance) {
    ChooseEntity(*entity);
    return StateOf<EditorUIEvents>()->onLibraryDone();
  }
  Instance& instance = context->SpawnInstance(entity, Engine::Vector3());
  OnInstanceCreated(instance);
  StateOf<EditorUIEvents>()->onLibraryDone();
  StateOf<SelectedInstanceData>()->SetInstance(instance, true);
}

void EntityLibraryPage::SelectKit(const std::string& guid) const {
  if (const auto entity = StateOf<RuntimeLibrary>()->entities.GetByGuid(guid)) ChooseEntity(*entity);
}

void ViewEntityLibraryPage::OnInstanceCreated(Instance& instance) {
  viewSelectionController->PutInCurrentView(instance);
}

// ---- Rules and abilities

void RuleLibraryPage::OnCreated() {
  LibraryPage::OnCreated();
  tabs->onSelectionChanged.Add(*this, [this](int index) { OnOptionChanged(index); });
}

void RuleLibraryPage::Fill() {
  _showCustom = true;
  tabs->Init(
      std::vector{std::make_shared<ToggleData>("My own rules"), std::make_shared<ToggleData>("Ready-made")});
  tabs->Select(0);
  RefreshContent();
}

void RuleLibraryPage::OnOptionChanged(int index) {
  _showCustom = index == 0;
  RefreshContent();
}

// What a rule names as its own thing's, such as "this Health", and what other rules among these name.
static void AddNamed(const Property& property, Companions::Properties& found) {
  const auto* rule = dynamic_cast<const Rule*>(&property);
  if (!rule) return;
  const Tokens words = rule->GetAllTokens();
  for (size_t i = 1; i < words.size(); ++i) {
    if (!dynamic_cast<const CurrentInstanceTokenDefinition*>(&words[i - 1]->Definition()) ||
        !dynamic_cast<const GetPropertyTokenDefinition*>(&words[i]->Definition()))
      continue;
    const auto ability =
        StateOf<RuntimeLibrary>()->GetRuntimeWithoutException<Property>(words[i]->ComparisonString());
    if (!ability || std::ranges::find(found, ability) != found.end()) continue;
    found.push_back(ability);
    AddNamed(*ability, found);
  }
}

// Itself and, before it, what it names. That may be itself, too.
static Companions::Properties WithNamed(const std::shared_ptr<Property>& property) {
  Companions::Properties found;
  AddNamed(*property, found);
  std::erase(found, property);
  found.push_back(property);
  return found;
}

bool RuleLibraryPage::ShouldShowInLibrary(const std::shared_ptr<Property>& property) const {
  const auto selected = StateOf<SelectedInstanceData>();
  for (const auto& ability : selected->Abilities())
    if (const auto* own = dynamic_cast<const EntityRule*>(ability.get());
        own && own->Guid() == property->guid)
      return false;
  const Entity& entity = selected->GetEntity();
  const bool hasBody = entity.HasProperty<SkinProperty>();
  const auto isOffered = [](const auto& each) { return each->HasCategory() && !each->IsHidden(); };
  const bool isWritten = dynamic_cast<const Rule*>(property.get()) != nullptr;
  if (_showCustom != isWritten || !isOffered(property)) return false;
  const bool needsBody =
      !isWritten && std::ranges::find(bodilessCategories, property->categoryID) == bodilessCategories.end();
  if (needsBody && !hasBody) return false;
  Companions::Properties learned = WithNamed(property);
  std::erase_if(learned, [&](const auto& each) { return entity.HasProperty(*each); });
  // What it names comes along. But a world cannot be touched, and no look takes the place of another.
  const bool canComeAlong = std::ranges::all_of(learned, [&](const auto& each) {
    const bool isLook = std::dynamic_pointer_cast<SkinProperty>(each) != nullptr;
    return each == property || (hasBody && isOffered(each) && !isLook);
  });
  return canComeAlong && Companions::CanLearn(entity, learned);
}

void RuleLibraryPage::RefreshContent() {
  wayToReadyMade->SetActive(_showCustom);
  libraryUI->Clear();
  std::vector<std::shared_ptr<Property>> offered;
  for (const auto& property : StateOf<RuntimeLibrary>()->GetRuntimes<Property>())
    if (ShouldShowInLibrary(property)) offered.push_back(property);
  // Copies of the one that makes new ones; its text would promise an empty page.
  for (const auto& property : offered)
    if (property != customRule && dynamic_cast<const Rule*>(property.get()))
      property->description = "Written already. It can do this, too.";
  std::ranges::stable_sort(offered, {}, [this](const auto& property) {
    return std::ranges::find(initialCategories, property->categoryID) - initialCategories.begin();
  });
  // It may have been taken away by mistake.
  std::ranges::stable_partition(
      offered, [this](const auto& property) { return property == customRule || IsForgotten(property); });
  _ruleLibraryData.clear();
  const auto headingOf = [](const Property& property) {
    const auto* rule = dynamic_cast<const Rule*>(&property);
    return rule && !rule->category.empty() ? rule->category : property.categoryID->displayName;
  };
  for (auto& [heading, group] : Group<Property>(offered, headingOf)) {
    AddBins(libraryUI->AddList(heading, group, int(_ruleLibraryData.size())), group);
    _ruleLibraryData.push_back(std::move(group));
  }
}

// A rule that no thing has any more.
bool RuleLibraryPage::IsForgotten(const std::shared_ptr<Property>& property) const {
  return property != customRule && dynamic_cast<const Rule*>(property.get()) &&
         StateOf<RuntimeLibrary>()->entities.GetWithAnyProperty({property}).empty();
}

// For what can go.
void RuleLibraryPage::AddBins(const LibraryRow& row,
                              const std::vector<std::shared_ptr<Property>>& properties) {
  for (size_t i = 0; i < properties.size(); ++i) {
    if (!IsForgotten(properties[i])) continue;
    const auto rule = std::dynamic_pointer_cast<Rule>(properties[i]);
    const ZuboButtonBase& card = *row.strip->Buttons()[i];
    Engine::Button& bin =
        Engine::Ui(card.Object()).AddIconButton("trash", [this, rule] { DeleteRule(rule); });
    Engine::Ui(bin).At({1, 1});
    bin.Object().GetInChildren<Engine::Icon>(true)->color = Engine::InterfaceTheme::Get().danger;
    Engine::RectTransform& title = *Engine::RectTransform::Of(card.text->Object());
    title.SetOffsets(title.OffsetMin(), title.OffsetMax() - Engine::Vector2(40, 0));
  }
}

void RuleLibraryPage::DeleteRule(const std::shared_ptr<Rule>& rule) {
  const auto library = StateOf<RuntimeLibrary>();
  library->RemoveCustomRuntime(rule->guid);
  RefreshContent();
  const auto restore = [page = Engine::Ref(this), library, rule] {
    if (!library->ContainsRuntime(rule->guid)) library->AddCustomRuntime(rule);
    if (page && page->IsLive()) page->RefreshContent();
  };
  StateOf<EditorEvents>()->onDeleted({rule->Title() + " is gone.", restore});
}

void RuleLibraryPage::Select(int row, int column) {
  AddProperty(_ruleLibraryData.at(size_t(row)).at(size_t(column))).Detach();
}

Engine::Task<> RuleLibraryPage::AddProperty(std::shared_ptr<Property> property) {
  if (property == customRule) {
    property = customRule->Clone();
    property->handlerName = NameOfNewRule();
  }
  const auto selected = StateOf<SelectedInstanceData>();
  const Engine::Ref<Instance> learner = selected->GetInstance();
  const Companions::Properties learned = WithNamed(property);
  for (const auto& each : learned) {
    if (!learner) co_return;
    if (learner->GetEntity().HasProperty(*each)) continue;
    const Engine::Task<> learning = context->AddProperty(each, learner);
    co_await learning;
  }
  // New looks take a while; the player may have gone on.
  if (!learner || selected->GetInstance() != learner.Get()) co_return;
  if (IsLive()) StateOf<EditorUIEvents>()->onLibraryDone();
  selected->Reload(true, false);
  selected->SelectRule(int(selected->Abilities().size()) - 1, true);
}

}  // namespace Kelbo
