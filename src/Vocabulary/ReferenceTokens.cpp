#include "Vocabulary/ReferenceTokens.h"

#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/Game.h"
#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/Stage.h"
#include "Tables/AudioLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Vocabulary/PlainText.h"
#include "Vocabulary/Receivers.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Ref;
using Engine::Value;

template <class T>
T& AppAsset() {
  return *Engine::App::Current().assets.Get<T>();
}

// Damaged data may hold anything.
std::string ReadText(const Value& stored) {
  return stored.GetKind() == Value::Kind::Text ? stored.AsText() : "";
}

// ---- What players pick

class AudioTokenDefinition final : public ValueTokenDefinition<std::shared_ptr<Engine::AudioClip>> {
 public:
  using Clip = std::shared_ptr<Engine::AudioClip>;
  std::string ToText(const Clip& clip) const override { return clip ? clip->name : ""; }
  Value Write(const Clip& clip) const override { return clip ? clip->name : Value(); }
  Clip Read(const Value& stored, RuntimeLibrary&) const override {
    return AppAsset<AudioLibrary>().GetAudio(AudioLibrary::AssetType::Sound, ReadText(stored));
  }
};

// Assets that are known by GUID and shown as the pickers show them.
template <class T>
class AssetTokenDefinition : public ValueTokenDefinition<std::shared_ptr<T>> {
 public:
  using Asset = std::shared_ptr<T>;
  std::string ToText(const Asset& asset) const override { return asset ? asset->Title() : ""; }
  std::shared_ptr<Engine::Sprite> IconOf(const Asset& asset) const override {
    const auto own = asset ? asset->Icon().sprite : nullptr;
    return own ? own : this->icon;
  }
  Engine::Color IconColorOf(const Asset& asset) const override {
    return asset ? asset->Icon().color : Engine::Color::White;
  }
  Value Write(const Asset& asset) const override { return asset ? asset->guid : Value(); }
  Asset Read(const Value& stored, RuntimeLibrary& library) const override {
    return stored.IsNull() ? nullptr : Find(ReadText(stored), library);
  }

 protected:
  virtual Asset Find(const std::string& guid, RuntimeLibrary& library) const = 0;
};
class MaterialDataTokenDefinition final : public AssetTokenDefinition<MaterialData> {
  Asset Find(const std::string& guid, RuntimeLibrary& library) const override {
    return library.GetRuntime<MaterialData>(guid);
  }
};
class ScreenEffectTokenDefinition final : public AssetTokenDefinition<ScreenEffectAsset> {
  Asset Find(const std::string& guid, RuntimeLibrary&) const override {
    return AppAsset<ScreenEffectsLibrary>().GetEffectAsset(guid);
  }
};
class VisualEffectTokenDefinition final : public AssetTokenDefinition<EffectAsset> {
  Asset Find(const std::string& guid, RuntimeLibrary&) const override {
    return AppAsset<EffectsLibrary>().GetEffectAsset(guid);
  }
};

// ---- Found where the line runs

class CurrentInstanceToken final : public Token {
 public:
  explicit CurrentInstanceToken(const TokenDefinition& definition, Ref<Entity> of = {})
      : Token(definition), entity(of) {}
  const Ref<Entity> entity;
  std::string Name() const override { return Definition().displayName; }
  std::string ValueString() const override { return Name(); }
};

// The instance of one of the entities that hold the current world's settings.
class WorldInstanceTokenDefinition : public LiteralTokenDefinition {
 public:
  std::shared_ptr<RoomManagerReference> roomManager;

  RuleType Type() const override {
    const Ref<Entity> entity = FindEntity();
    return entity ? RuleType::InstanceType(entity) : RuleType::Make<Instance>();
  }
  TokenPtr CreateToken() const override { return std::make_shared<CurrentInstanceToken>(*this); }
  void Evaluate(EvaluationContext& context, const Token&) const override {
    const Ref<Entity> entity = FindEntity();
    const Ref<Stage> stage = context.GetGame().GetStage();
    context.Push(Ref<Instance>(entity ? stage->FindFirst(*entity) : nullptr));
  }

 protected:
  virtual const std::shared_ptr<Entity>& EntityOf(const World& world) const = 0;

 private:
  Ref<Entity> FindEntity() const {
    const RoomManager* rooms = roomManager->Reference().Get();
    return rooms && rooms->CurrentWorld() ? EntityOf(*rooms->CurrentWorld()).get() : nullptr;
  }
};
class CurrentWorldTokenDefinition final : public WorldInstanceTokenDefinition {
  const std::shared_ptr<Entity>& EntityOf(const World& world) const override { return world.WorldEntity(); }
};
class CurrentCameraTokenDefinition final : public WorldInstanceTokenDefinition {
  const std::shared_ptr<Entity>& EntityOf(const World& world) const override { return world.CameraEntity(); }
};

class NullInstanceTokenDefinition final : public ValueTokenDefinition<Ref<Instance>> {
 public:
  std::string ToText(const Ref<Instance>&) const override { return displayName; }
  Value Write(const Ref<Instance>&) const override { return {}; }
  Ref<Instance> Read(const Value&, RuntimeLibrary&) const override { return {}; }
};

// Stands before the words of its family.
class ReceiverTokenDefinition final : public LiteralTokenDefinition {
 public:
  template <class F>
  void SetValue(F value) {
    _type = SignatureOf<F>().result;
    _value = MakeRuleCall(std::move(value));
  }
  RuleType Type() const override { return _type; }
  void Compile(CodeWriter& code, const Token&) const override { code.Call(_value); }

 private:
  RuleType _type;
  RuleCall _value;
};

template <class F>
void Receiver(Vocabulary& words, const Word& word, F value) {
  words.Add<ReceiverTokenDefinition>(word, [&](auto& entry) { entry.SetValue(std::move(value)); });
}
template <class T>
auto Always() {
  return [value = std::make_shared<T>()] { return value; };
}

std::shared_ptr<World> FindWorld(const WorldReference& reference) {
  const RoomManager* rooms = AppAsset<RoomManagerReference>().Reference().Get();
  return rooms ? rooms->GetWorld(reference.guid) : nullptr;
}

}  // namespace

// ---- Entities

void EntityTokenDefinition::Describe(Engine::Fields<EntityTokenDefinition>& f) {
  f.Base<TokenDefinition>().Field("includeProperties", &EntityTokenDefinition::includeProperties);
}

RuleType EntityTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return RuleType::EntityType(static_cast<const UserValueToken<Value>&>(token).UserValue());
}

std::string EntityTokenDefinition::ToText(const Value& value) const { return value ? value->Title() : ""; }

std::shared_ptr<Engine::Sprite> EntityTokenDefinition::IconOf(const Value& value) const {
  const auto own = value ? value->GetIcon() : nullptr;
  return own ? own : icon;
}

Engine::Value EntityTokenDefinition::Write(const Value& value) const { return value ? value->guid : ""; }

// A rule may name a prototype; it means the game's own entity made from it.
EntityTokenDefinition::Value EntityTokenDefinition::Read(const Engine::Value& stored,
                                                         RuntimeLibrary& library) const {
  const std::string guid = ReadText(stored);
  const auto own = library.entities.GetByGuid(guid);
  return own ? own.get() : library.entities.GetByPrototypeGuid(guid).get();
}

// ---- Worlds

RuleType WorldTokenDefinition::Type() const { return RuleType::Make<World>(); }

std::string WorldTokenDefinition::ToText(const WorldReference& value) const {
  const auto world = FindWorld(value);
  return world ? PlainText(*world) : "";
}

// Forgets a world that was deleted, but not one that merely is not loaded.
Engine::Value WorldTokenDefinition::Write(const WorldReference& value) const {
  return FindWorld(value) || !AppAsset<RoomManagerReference>().Reference() ? value.guid : "";
}

WorldReference WorldTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return {ReadText(stored)};
}

void WorldTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.Evaluate(); }
void WorldTokenDefinition::Evaluate(EvaluationContext& context, const Token& token) const {
  context.Push(FindWorld(static_cast<const UserValueToken<WorldReference>&>(token).UserValue()));
}

// ---- The current instance

RuleType CurrentInstanceTokenDefinition::Type() const { return RuleType::Make<Instance>(); }

RuleType CurrentInstanceTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return RuleType::InstanceType(static_cast<const CurrentInstanceToken&>(token).entity);
}

std::vector<TokenPtr> CurrentInstanceTokenDefinition::CreatePossibleTokens(ITokenFactory& factory) const {
  const Instance* instance = dynamic_cast<TokenFactory&>(factory).instance.Get();
  return {std::make_shared<CurrentInstanceToken>(*this, instance ? &instance->GetEntity() : nullptr)};
}

TokenPtr CurrentInstanceTokenDefinition::CreateToken() const {
  return std::make_shared<CurrentInstanceToken>(*this);
}

void CurrentInstanceTokenDefinition::Compile(CodeWriter& code, const Token&) const {
  static const RuleCall find =
      MakeRuleCall([](EvaluationContext& context) { return Ref<Instance>(&context.GetInstance()); });
  code.Call(find);
}

void RegisterReferenceTokens(Vocabulary& words) {
  const auto roomManager = words.assets.Get<RoomManagerReference>();
  const auto setRooms = [&](WorldInstanceTokenDefinition& entry) { entry.roomManager = roomManager; };

  words.Category("Things");
  words.Add<CurrentInstanceTokenDefinition>(
      {"b5d963d8-47a9-48b9-b0df-e2083aac43c5", "CurrentInstanceTokenDefinition", "this"});
  words.Add<EntityTokenDefinition>(
      {"2898afd0-4353-40f1-b618-05cf208e2eb7", "EntityTokenDefinition", "object"});
  words.Add<NullInstanceTokenDefinition>(
      {"4a9e2ea2-0d3e-4c88-ab03-e6afec015f2d", "NullInstanceTokenDefinition", "nothing"});
  words.Add<CurrentWorldTokenDefinition>(
      {"f37275d0-8093-46ee-84e8-7c8aff043e20", "CurrentWorldTokenDefinition", "this world"}, setRooms);
  words.Add<CurrentCameraTokenDefinition>(
      {"b96502fb-7271-4664-ba0f-90921d7a8506", "CurrentCameraTokenDefinition", "camera"}, setRooms);
  words.Add<WorldTokenDefinition>({"10e1a452-de25-446e-af47-4668d952649b", "WorldTokenDefinition", "world"});
  words.Add<MaterialDataTokenDefinition>(
      {"a9f3585a-8df4-4742-afd3-2a6fb4a33b7f", "MaterialDataTokenDefinition", "material"});
  words.Add<AudioTokenDefinition>({"01895de8-ee98-47c0-98f0-204dde36017a", "AudioTokenDefinition", "sound"});
  words.Add<VisualEffectTokenDefinition>(
      {"d3205ee0-2983-4dc0-833e-add98d9026a1", "VisualEffectTokenDefinition", "effect"});
  words.Add<ScreenEffectTokenDefinition>(
      {"e849bb55-5fda-4714-982f-1576a00401ff", "ScreenEffectTokenDefinition", "screen effect"});

  Receiver(words, {"dbd1f692-44fe-4754-ba32-a1106fb14e39", "GameTokenDefinition", "game"},
           [](EvaluationContext& context) { return Ref<Game>(&context.GetGame()); });
  Receiver(words, {"9e3c94da-33cf-4e82-b255-e14497abd0a3", "InputTokenDefinition", "input"},
           [] { return Ref<InputListener>(InputListener::Instance()); });
  Receiver(words, {"881ec63b-3d0f-4ebf-b620-2353da887418", "MathTokenDefinition", "math"}, Always<Math>());
  Receiver(words, {"50f30441-c3bc-4e53-ab2e-97e6306b7c5d", "HapticsTokenDefinition", "vibration"},
           Always<HapticsContext>());
  Receiver(words, {"1a4afdb4-21e8-4905-a9ca-0d233caa7ea0", "DebugTokenDefinition", "debug"},
           Always<RuleDebug>());
}

}  // namespace Kelbo
