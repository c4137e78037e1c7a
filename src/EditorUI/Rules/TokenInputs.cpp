#include "EditorUI/Rules/TokenInputs.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Editor/VectorInput.h"
#include "EditorUI/Parameters/ChoiceViews.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Collections.h"
#include "Foundation/TextUtils.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/Tags.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/World.h"
#include "Storage/GameData.h"
#include "Tables/AudioLibrary.h"
#include "Tables/ColorLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/MenuButtonLibrary.h"
#include "Vocabulary/PropertyTokens.h"
#include "Vocabulary/ReferenceTokens.h"
#include "Widgets/ColorCreator.h"
#include "Widgets/StripItems.h"
#include "Widgets/TagsInput.h"

namespace Kelbo {
namespace {

using Engine::TextField;
using Engine::Ui;

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

// ---- Typed ones

class TokenInputUINumber final : public TokenInputUI<Number> {
 public:
  static void Build(const Ui& column, TokenInputUINumber& input) {
    const Ui row = column.AddRow();
    const auto add = [&](const char* icon, float change) {
      Engine::Button& step = row.AddIconButton(
          icon, [&input, change] { input.Step(change); }, Engine::ButtonLook::Normal);
      Ui(step).Get<Engine::LayoutElement>().min.x = Engine::InterfaceTheme::Get().controlHeight;
    };
    add("minus", -1);
    input._text = &row.AddInput("0", [&input](const std::string& text) { input.OnValueSet(text); });
    Ui(*input._text).Grow();
    add("plus", 1);
  }

 private:
  void OnInitialize() override {
    _text->filter = TMProUtils::OnValidateCharacterForInputField;
    _text->SetTextSilently(_token->ValueString());
    _text->Focus();
    _text->SelectAll();
  }
  // What is no number changes nothing.
  void OnValueSet(const std::string& text) {
    try {
      _token->SetUserValue(Number(TMProUtils::GetValue(text)));
    } catch (const Engine::FormatError&) {
      _text->SetTextSilently(_token->ValueString());
    }
  }
  bool IsOneText() const override { return true; }
  void Step(float change) {
    _token->SetUserValue(Number(float(_token->UserValue()) + change));
    _text->SetTextSilently(_token->ValueString());
  }

  Engine::Ref<TextField> _text;
};

class TokenInputUIString final : public TokenInputUI<std::string> {
 public:
  static void Build(const Ui& column, TokenInputUIString& input) {
    input._text = &column.AddInput("Write something",
                                   [&input](const std::string& text) { input._token->SetUserValue(text); });
  }

 private:
  void OnInitialize() override {
    _text->SetTextSilently(_token->UserValue());
    _text->Focus();
  }
  bool IsOneText() const override { return true; }
  Engine::Ref<TextField> _text;
};

class TokenInputUIVector final : public TokenInputUI<Engine::Vector3> {
 public:
  static void Build(const Ui& column, TokenInputUIVector& input) {
    input._input = &VectorInput::AddTo(column);
  }

 private:
  void OnInitialize() override {
    _input->SetVector(_token->UserValue());
    _input->onUpdated = [this](Engine::Vector3 vector) { _token->SetUserValue(vector); };
  }
  Engine::Ref<VectorInput> _input;
};

// ---- Made of other inputs

class TokenInputUIColor final : public TokenInputUI<std::shared_ptr<ColorData>> {
 public:
  static void Build(const Ui& column, TokenInputUIColor& input) {
    input._colors = &ColorCreator::AddTo(column);
  }

 private:
  void OnInitialize() override {
    _colors->Initialize(_token->UserValue());
    _colors->onColorChanged.Add(
        *this, [this](const std::shared_ptr<ColorData>& color) { _token->SetUserValue(color); });
  }
  bool IsSet() const override { return _token->UserValue() != nullptr; }
  Engine::Ref<ColorCreator> _colors;
};

class TokenInputUITags final : public TokenInputUI<std::shared_ptr<Tags>> {
 public:
  static void Build(const Ui& column, TokenInputUITags& input) {
    Engine::Button& selector = column.AddButton("", [&input] { input.OnSelectorToggled(); });
    input._selectorText = selector.Object().GetInChildren<Engine::Label>(true);
    input._input = &TagsInput::AddTo(column);
  }

 private:
  void OnInitialize() override {
    _chosen = _token->UserValue();
    _input->Initialize([this] { return Copy(); });
    _input->onValuesUpdated.Add(
        *this, [this](const std::shared_ptr<Tags>& tags) { _token->SetUserValue(_chosen = tags); });
    // With each letter, or the line would be drawn anew under the finger that ends the typing.
    _input->inputText->onChanged.Add(*this, [this](const std::string& typed) {
      const auto tags = Copy();
      if (const std::string tag = Engine::Trim(typed); !tag.empty()) tags->AddTag(tag);
      _token->SetUserValue(tags);
    });
    ShowSelector();
  }
  bool IsSet() const override { return !_token->UserValue()->GetTags().empty(); }
  std::shared_ptr<Tags> Copy() const { return std::static_pointer_cast<Tags>(_chosen->Clone()); }
  bool WantsAll() const { return _token->UserValue()->GetSelector() == Tags::Selector::And; }
  void OnSelectorToggled() {
    const auto changed = Copy();
    changed->SetSelector(WantsAll() ? Tags::Selector::Or : Tags::Selector::And);
    _token->SetUserValue(_chosen = changed);
    ShowSelector();
  }
  void ShowSelector() const { _selectorText->SetText(WantsAll() ? "All" : "Any"); }

  std::shared_ptr<Tags> _chosen;  // without the one that is being typed
  Engine::Ref<TagsInput> _input;
  Engine::Ref<Engine::Label> _selectorText;
};

// ---- Picked ones

using Items = std::vector<std::shared_ptr<const IDataProvider>>;

// What is offered, which of it the token has, and what a choice sets.
template <class T>
class TokenChoiceUI : public TokenInputUI<T> {
 public:
  Engine::Ref<ToggleStrip> strip;
  bool IsSet() const override { return !this->_token->ValueString().empty(); }

 protected:
  virtual Items MakeItems() = 0;
  // Of the items that are there; false for all: none is chosen.
  virtual bool IsChosen(size_t index) const = 0;
  virtual void OnSelected(size_t index) = 0;

  void OnInitialize() override {
    const Items items = MakeItems();
    strip->onSelectionChanged.Remove(*this);
    strip->Init(items);
    for (size_t i = 0; i < items.size(); ++i)
      if (IsChosen(i)) {
        strip->Select(int(i));
        break;
      }
    strip->onSelectionChanged.Add(*this, [this](int index) { OnSelected(size_t(index)); });
  }
};

template <class Input>
void BuildPictures(const Ui& column, Input& input) {
  const Ui grid = column.AddGrid({104, 84}).Spacing(8);
  grid.Get<Engine::GridLayout>().stretches = true;
  input.strip = &ToggleStrip::In(grid, StripItems::Tile());
}
template <class Input>
void BuildWords(const Ui& column, Input& input) {
  const Ui grid = column.AddGrid({150, 44}).Spacing(8);
  grid.Get<Engine::GridLayout>().stretches = true;
  input.strip = &ToggleStrip::In(grid, StripItems::Tab());
}

class TokenInputUIBool final : public TokenChoiceUI<bool> {
  Items MakeItems() override {
    return {std::make_shared<ToggleData>("true"), std::make_shared<ToggleData>("false")};
  }
  bool IsChosen(size_t index) const override { return _token->UserValue() == (index == 0); }
  void OnSelected(size_t index) override { _token->SetUserValue(index == 0); }
};

// Of assets that are items themselves and known by GUID.
template <class T>
class TokenInputUIAsset : public TokenChoiceUI<std::shared_ptr<T>> {
 protected:
  virtual std::vector<std::shared_ptr<T>> Find() const = 0;

 private:
  Items MakeItems() final {
    _assets = Find();
    return {_assets.begin(), _assets.end()};
  }
  bool IsChosen(size_t index) const final {
    const auto& current = this->_token->UserValue();
    return current && current->guid == _assets[index]->guid;
  }
  void OnSelected(size_t index) final { this->_token->SetUserValue(_assets.at(index)); }
  std::vector<std::shared_ptr<T>> _assets;
};
class TokenInputUIEase final : public TokenInputUIAsset<EasingData> {
  std::vector<std::shared_ptr<EasingData>> Find() const override { return Asset<EasingLibrary>()->eases; }
};
class TokenInputUIScreenEffect final : public TokenInputUIAsset<ScreenEffectAsset> {
  std::vector<std::shared_ptr<ScreenEffectAsset>> Find() const override {
    return Asset<ScreenEffectsLibrary>()->effects;
  }
};
class TokenInputUIVisualEffect final : public TokenInputUIAsset<EffectAsset> {
  std::vector<std::shared_ptr<EffectAsset>> Find() const override { return Asset<EffectsLibrary>()->effects; }
};
// Where a setting is changed, those that it can have.
class TokenInputUIMaterial final : public TokenInputUIAsset<MaterialData> {
  std::vector<std::shared_ptr<MaterialData>> Find() const override {
    for (const auto& token : _currentSubExpression)
      if (const auto* type = dynamic_cast<const MaterialParameterType*>(ChangedSetting(*token)))
        return type->materials;
    return StateOf<RuntimeLibrary>()->GetRuntimes<MaterialData>();
  }
};

class TokenInputUIAudio final : public TokenChoiceUI<std::shared_ptr<Engine::AudioClip>> {
 public:
  static void Build(const Ui& column, TokenInputUIAudio& input) {
    BuildWords(column, input);
    input._audioSource = &column.Get<Engine::AudioSource>();
  }

 private:
  Items MakeItems() override {
    _clips = Asset<AudioLibrary>()->GetClips(AudioLibrary::AssetType::Sound);
    Items items;
    for (const auto& clip : _clips) items.push_back(std::make_shared<ToggleData>(clip->name));
    return items;
  }
  bool IsChosen(size_t index) const override { return _token->UserValue() == _clips[index]; }
  void OnSelected(size_t index) override {
    _token->SetUserValue(_clips.at(index));
    _audioSource->clip = _clips[index];
    _audioSource->Play();
  }
  Engine::Ref<Engine::AudioSource> _audioSource;
  AudioLibrary::Clips _clips;
};

class TokenInputUIBlockType final : public TokenChoiceUI<Number> {
  Items MakeItems() override {
    const RoomManager* rooms = StateOf<RoomManagerReference>()->Reference().Get();
    const LevelBuilderBase* builder = rooms ? rooms->CurrentBuilder() : nullptr;
    Items items;
    if (builder) items.assign(builder->GetPieceSets().begin(), builder->GetPieceSets().end());
    return items;
  }
  bool IsChosen(size_t index) const override { return _token->UserValue().ToInt() == int(index); }
  void OnSelected(size_t index) override { _token->SetUserValue(Number(float(index))); }
};

class TokenInputUIEntity final : public TokenChoiceUI<Engine::Ref<Entity>> {
  Items MakeItems() override {
    const auto& definition = dynamic_cast<const EntityTokenDefinition&>(_token->Definition());
    const EntityLibrary& entities = StateOf<RuntimeLibrary>()->entities;
    _userEntities = entities.GetWithAnyProperty(definition.includeProperties);
    // Lines that came with a game may name what nobody else is offered.
    const auto chosen = _token->UserValue() ? entities.GetByGuid(_token->UserValue()->guid) : nullptr;
    if (chosen) AddUnique(_userEntities, chosen);
    SortForChoice(_userEntities);
    return {_userEntities.begin(), _userEntities.end()};
  }
  bool IsChosen(size_t index) const override { return _token->UserValue() == _userEntities[index].get(); }
  void OnSelected(size_t index) override { _token->SetUserValue(_userEntities.at(index).get()); }
  std::vector<std::shared_ptr<Entity>> _userEntities;
};

class TokenInputUIWorld final : public TokenChoiceUI<WorldReference> {
  Items MakeItems() override {
    const RoomManager* rooms = StateOf<RoomManagerReference>()->Reference().Get();
    if (rooms) _worlds.assign(rooms->GetWorlds().begin(), rooms->GetWorlds().end());
    Items items;
    for (const auto& world : _worlds) {
      const auto place = world->Position();
      items.push_back(
          std::make_shared<ToggleData>("(" + std::to_string(place.x) + ", " + std::to_string(place.y) + ")",
                                       world->Guid(), StateOf<CurrentGame>()->Guid(), ThumbnailType::Room));
    }
    return items;
  }
  bool IsChosen(size_t index) const override { return _token->UserValue().guid == _worlds[index]->Guid(); }
  void OnSelected(size_t index) override { _token->SetUserValue({_worlds.at(index)->Guid()}); }
  std::vector<std::shared_ptr<World>> _worlds;
};

// ---- Names: known ones to pick, and a field for a new one

void AddNew(std::vector<std::string>& names, const std::string& name) {
  if (!name.empty() && std::ranges::find(names, name) == names.end()) names.push_back(name);
}

template <class T>
class TokenInputUITextItem : public TokenChoiceUI<T> {
 public:
  static void Build(const Ui& column, TokenInputUITextItem& input) {
    BuildWords(column, input);
    TextField& text = column.AddInput(
        "A new name", [&input](const std::string& typed) { input._token->SetUserValue({typed}); });
    input._text = &text;
  }

 protected:
  virtual std::vector<std::string> GetAllIDs() const = 0;
  virtual const std::string& GetTokenID() const = 0;

 private:
  Items MakeItems() final {
    _IDs = GetAllIDs();
    const auto game = StateOf<CurrentGame>()->GetGameData();
    if (game)
      for (const std::string& guid : game->menuButtons)
        if (const auto button = Asset<MenuButtonLibrary>()->GetButtonData(guid))
          AddNew(_IDs, button->eventID);
    // There is nothing to choose from yet.
    ShowInput(_IDs.empty());
    Items items;
    for (const std::string& id : _IDs) items.push_back(std::make_shared<ToggleData>(id));
    items.push_back(std::make_shared<ToggleData>("+ new"));
    return items;
  }
  bool IsChosen(size_t index) const final {
    return index < _IDs.size() ? _IDs[index] == GetTokenID() : _IDs.empty();
  }
  void OnSelected(size_t index) final {
    ShowInput(index >= _IDs.size());
    if (index < _IDs.size()) this->_token->SetUserValue({_IDs[index]});
  }
  bool IsOneText() const final { return true; }
  void ShowInput(bool isShown) const {
    _text->Object().SetActive(isShown);
    if (!isShown) return;
    _text->SetTextSilently("");
    _text->Focus();
  }

  Engine::Ref<TextField> _text;
  std::vector<std::string> _IDs;
};

class TokenInputUIIdentifier final : public TokenInputUITextItem<Identifier> {
  std::vector<std::string> GetAllIDs() const override {
    return tokenFactory->AutocompleteTypeRegistry().VariableNames();
  }
  const std::string& GetTokenID() const override { return _token->UserValue().identifier; }
};

class TokenInputUIRuleEvent final : public TokenInputUITextItem<RuleEvent> {
  std::vector<std::string> GetAllIDs() const override {
    std::vector<std::string> names;
    for (const auto& [guid, object] : StateOf<RuntimeLibrary>()->Custom())
      if (const auto* rule = dynamic_cast<const Rule*>(object.get()))
        for (const auto& token : rule->GetAllTokens())
          if (const auto* event = dynamic_cast<const UserValueToken<RuleEvent>*>(token.get()))
            AddNew(names, event->UserValue().eventID);
    return names;
  }
  const std::string& GetTokenID() const override { return _token->UserValue().eventID; }
};

// ---- Which input a literal has

template <class Input, class Build>
void Set(const Engine::AssetStore& assets, const char* entry, Build build) {
  assets.Get<LiteralTokenDefinition>(entry)->inputView =
      std::make_shared<Engine::Template>("Input", [build](Engine::SceneObject& object) {
        const Ui root(object);
        root.Get<Engine::ColumnLayout>();
        root.Spacing(Engine::InterfaceTheme::Get().spacing);
        build(root, root.Get<Input>());
      });
}

}  // namespace

void RegisterTokenInputs(const Engine::AssetStore& assets) {
  Set<TokenInputUINumber>(assets, "NumberTokenDefinition", TokenInputUINumber::Build);
  Set<TokenInputUIString>(assets, "StringTokenDefinition", TokenInputUIString::Build);
  Set<TokenInputUIVector>(assets, "VectorTokenDefinition", TokenInputUIVector::Build);
  Set<TokenInputUIColor>(assets, "ColorTokenDefinition", TokenInputUIColor::Build);
  Set<TokenInputUITags>(assets, "TagsTokenDefinition", TokenInputUITags::Build);
  Set<TokenInputUIAudio>(assets, "AudioTokenDefinition", TokenInputUIAudio::Build);
  Set<TokenInputUIIdentifier>(assets, "IdentifierTokenDefinition", TokenInputUIIdentifier::Build);
  Set<TokenInputUIRuleEvent>(assets, "RuleEventTokenDefinition", TokenInputUIRuleEvent::Build);
  Set<TokenInputUIBool>(assets, "BooleanTokenDefinition", BuildWords<TokenInputUIBool>);
  Set<TokenInputUIEase>(assets, "EaseTokenDefinition", BuildWords<TokenInputUIEase>);
  Set<TokenInputUIBlockType>(assets, "BlockTypeTokenDefinition", BuildPictures<TokenInputUIBlockType>);
  Set<TokenInputUIEntity>(assets, "EntityTokenDefinition", BuildPictures<TokenInputUIEntity>);
  Set<TokenInputUIMaterial>(assets, "MaterialDataTokenDefinition", BuildPictures<TokenInputUIMaterial>);
  Set<TokenInputUIScreenEffect>(assets, "ScreenEffectTokenDefinition",
                                BuildPictures<TokenInputUIScreenEffect>);
  Set<TokenInputUIVisualEffect>(assets, "VisualEffectTokenDefinition",
                                BuildPictures<TokenInputUIVisualEffect>);
  Set<TokenInputUIWorld>(assets, "WorldTokenDefinition", BuildPictures<TokenInputUIWorld>);
}

}  // namespace Kelbo
