#include <gmock/gmock.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"
#include "Runtime/EditorParameters.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RegisterStorage.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/ParameterEnums.h"
#include "Tables/ColorLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/Theme.h"

namespace Kelbo {
namespace {

using Engine::Value;

class ParameterTest : public testing::Test {
 protected:
  ParameterTest() {
    RegisterStorage(app.assets);
    auto colors = app.assets.Get<ColorLibrary>();
    colors->noColor->guid = "no color";
    colors->colors = {Named<ColorData>("red")};
    app.assets.Get<EasingLibrary>()->eases = {Named<EasingData>("ease")};
    app.assets.Get<EffectsLibrary>()->effects = {Named<EffectAsset>("burst")};
    auto sounds = app.assets.Get<AudioLibrary>();
    sounds->tables = {{AudioLibrary::AssetType::Sound, {Clip("step")}},
                      {AudioLibrary::AssetType::Music, {Clip("song")}}};
    sounds->noAudioClip = Clip("none");

    crate->guid = "crate";
    const auto chest = Entity::Create();  // of which the game has none
    chest->guid = "chest";
    library.prototypes = {crate, chest};
    library.Initialize();
    for (const char* guid : {"e1", "e2"}) {
      auto entity = crate->Clone();
      entity->guid = guid;
      library.entities.AddEntity(entity);
    }
  }

  template <class T>
  std::shared_ptr<T> Named(const char* guid) {
    auto entry = std::make_shared<T>();
    entry->guid = guid;
    return entry;
  }
  static std::shared_ptr<Engine::AudioClip> Clip(const char* name) {
    return std::make_shared<Engine::AudioClip>(name, std::vector<float>());
  }
  template <class T>
  std::shared_ptr<T> Type() {
    auto type = std::make_shared<T>();
    type->guid = "type";
    type->displayName = "Power";
    return type;
  }
  Engine::Ref<Entity> EntityOf(const char* guid) { return library.entities.GetByGuid(guid).get(); }

  // What is stored of a value that was read and validated.
  Value Reread(ParameterType& type, const Value& stored) {
    auto value = type.CreateValue();
    value->ReadFrom({{}, type.guid, stored}, library);
    value->ValidateValue();
    return Stored(*value);
  }
  static Value Stored(const IParameter& value) {
    ParameterData data;
    value.WriteTo(data);
    EXPECT_EQ(data.guid, value.Type()->guid);
    return data.value;
  }

  Engine::App app;
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  std::shared_ptr<Entity> crate = Entity::Create();
};

TEST_F(ParameterTest, EveryKindIsStoredAsItWasRead) {
  auto material = Type<MaterialParameterType>();
  material->materials = {Named<MaterialData>("sky")};
  auto theme = Type<ThemeParameterType>();
  theme->themes = {std::make_shared<Theme>()};
  theme->themes[0]->identifier = "forest";
  auto push = Type<TypedEnumParameterType<PushDirection>>();
  push->AddAll();
  library.AddCustomRuntimes(push->possibleValues);

  const std::pair<std::shared_ptr<ParameterType>, std::string> cases[] = {
      {Type<NumberParameterType>(), "250.5"},
      {Type<IncrementedFloatParameterType>(), "-2.0"},
      {Type<AniNumberParameterType>(), "7.0"},
      {Type<BoolParameterType>(), "true"},
      {Type<StringParameterType>(), R"("Hello")"},
      {Type<VectorParameterType>(), R"({"x": 1.0, "y": 2.0, "z": 3.5})"},
      {Type<ColorParameterType>(), R"("red")"},
      {Type<ColorParameterType>(), R"("#FF800080")"},
      {Type<EntityParameterType>(), R"("e2")"},
      {Type<InstanceParameterType>(), "null"},
      {Type<AudioParameterType>(), R"("step")"},
      {Type<EasingParameterType>(), R"("ease")"},
      {Type<EffectParameterType>(), R"("burst")"},
      {Type<TextListParameterType>(), R"("")"},
      {Type<EntityListParameterType>(), R"("e2|e1")"},
      {Type<NumberListParameterType>(), "[1.5, -2.0]"},
      {Type<ModelParameterType>(), R"("model")"},
      {Type<CameraFilterParameterType>(), R"("filter")"},
      {material, R"("sky")"},
      {theme, R"("forest")"},
      {Type<TagsParameterType>(), R"("&enemy,!boss")"},
      {Type<CameraPresetsParameterType>(),
       R"({"i1": {"version": 1, "type": 1, "followsCharacter": true, "perspective": true, "height": 3.0,
           "zoom": 2.5, "fov": 0.0, "pitch": 0.0, "yaw": 0.0, "roll": 0.0, "damping": 0.0,
           "offset": {"x": 0.0, "y": 0.0, "z": 0.0}}})"},
      {Type<PortalLinksParameterType>(),
       R"([{"guid": "l", "entryRoomGuid": "a", "entryPortalGuid": "p", "exitRoomGuid": "b",
            "exitPortalGuid": "q", "twoWay": true}])"},
      {Type<CharacterSkinDataParameterType>(), R"({"prefabAddress": "hero", "thumbnailUrl": "url"})"},
      {Type<SimpleSkinDataParameterType>(),
       R"({"prefabAddress": "box", "submeshData":
           {"lid": {"colorGuid": "red", "materialGuid": "m", "materialName": "Wood"}}})"},
      {Type<PropSlotsParameterType>(), R"({"1": "sword", "3": "apple"})"},
      {push, "\"" + push->possibleValues[3]->guid + "\""},
  };
  for (const auto& [type, json] : cases) {
    const Value stored = Engine::Json::Parse(json);
    EXPECT_EQ(Reread(*type, stored), stored) << Engine::Class::Of(*type).Name() << " " << json;
    const auto value = type->CreateValue();
    EXPECT_EQ(Reread(*type, Stored(*value)), Stored(*value)) << Engine::Class::Of(*type).Name();
    // A copy holds the same, and rules can pass the value on.
    value->ReadFrom({{}, type->guid, stored}, library);
    EXPECT_EQ(Stored(*ParameterUtils::Clone(*value)), stored) << Engine::Class::Of(*type).Name();
  }
}

// Whoever reads a game then keeps what is stored.
TEST_F(ParameterTest, RefusesWhatItCannotRead) {
  const std::pair<std::shared_ptr<ParameterType>, const char*> cases[] = {
      {Type<NumberParameterType>(), R"("many")"},
      {Type<NumberParameterType>(), "1e300"},
      {Type<BoolParameterType>(), "null"},
      {Type<StringParameterType>(), "5"},
      {Type<VectorParameterType>(), R"({"x": 1, "y": 2})"},
      {Type<AudioParameterType>(), R"("song")"},
      {Type<EasingParameterType>(), R"("gone")"},
      {Type<EffectParameterType>(), R"("gone")"},
      {Type<MaterialParameterType>(), R"("gone")"},
      {Type<NumberListParameterType>(), R"([1, "two"])"},
      {Type<PortalLinksParameterType>(), R"([{"guid": "l"}])"},
      {Type<CharacterSkinDataParameterType>(), "5"},
      {Type<SimpleSkinDataParameterType>(), R"({"prefabAddress": "box", "submeshData": {"lid": {}}})"},
      {Type<PropSlotsParameterType>(), R"({"sword": "1"})"},
  };
  for (const auto& [type, json] : cases)
    EXPECT_THROW(Reread(*type, Engine::Json::Parse(json)), Engine::Error)
        << Engine::Class::Of(*type).Name() << " " << json;
}

TEST_F(ParameterTest, ACharacterWithoutAnAddressKeepsItsUsualSkin) {
  const auto type = Type<CharacterSkinDataParameterType>();
  type->defaultValue->prefabAddress = "usual";
  std::string log;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { log += line.text; });
  EXPECT_EQ(Reread(*type, Value::Map{{"thumbnailUrl", "url"}})["prefabAddress"], Value("usual"));
  EXPECT_EQ(log, "Missing prefabAddress in parameter data for CharacterSkinDataParameter. Skipping.");
}

TEST_F(ParameterTest, AValueTellsOfChangesAndKeepsToWhatIsAllowed) {
  auto type = Type<AudioParameterType>();
  ParameterValue<std::shared_ptr<Engine::AudioClip>> sound(type);
  int changes = 0;
  sound.onValueChanged.Add([&] { ++changes; });
  const auto& library = *app.assets.Get<AudioLibrary>();
  type->defaultValue = library.noAudioClip;

  sound.Set(library.GetAudio(AudioLibrary::AssetType::Sound, "step"));
  EXPECT_EQ(sound.Get()->name, "step");
  const auto song = library.GetAudio(AudioLibrary::AssetType::Music, "song");
  sound.SetValue(song);  // rules are not held back
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(sound.Get(), song);
  sound.ValidateValue();
  EXPECT_EQ(sound.Get()->name, "none");
  sound.SetWithoutNotify(nullptr);
  EXPECT_EQ(sound.Get()->name, "none");
  EXPECT_EQ(changes, 1);
}

TEST_F(ParameterTest, NothingThatChangesIsShared) {
  auto type = Type<AniNumberParameterType>();
  type->defaultValue->SetValue(5);
  using Held = std::shared_ptr<AniNumber>;
  auto first = type->CreateValue();
  auto second = ParameterUtils::Clone(*first);
  auto ownType = std::static_pointer_cast<AniNumberParameterType>(type->Clone());
  first->Get<Held>()->SetValue(1);
  ownType->defaultValue->SetValue(2);
  EXPECT_EQ(second->Get<Held>()->GetSettledValue(), 5);
  EXPECT_EQ(type->defaultValue->GetSettledValue(), 5);
}

TEST_F(ParameterTest, EntitiesOfTheGameStandInForPrototypes) {
  auto type = Type<EntityParameterType>();
  type->defaultValue = crate.get();
  EXPECT_EQ(type->PossibleEntities().size(), 2u);
  EXPECT_EQ(type->DefaultEntity(), EntityOf("e1"));
  EXPECT_EQ(Reread(*type, "deleted"), Value("e1"));
  EXPECT_EQ(Reread(*type, ""), Value());
  auto fresh = type->CreateValue();
  fresh->ValidateValue();
  EXPECT_EQ(Stored(*fresh), Value("e1"));
  EXPECT_EQ(Reread(*Type<EntityListParameterType>(), "gone||e2|crate|chest"), Value("e2|e1|chest"));
}

TEST_F(ParameterTest, AChoiceIsAlwaysAPossibleOne) {
  auto type = Type<TypedEnumParameterType<WanderStyle>>();
  type->Add(WanderStyle::Random, "Random", "Random");
  type->Add(WanderStyle::ZigZag, "ZigZag", "Zigzag");
  EnumParameter choice(type);
  int changes = 0;
  choice.onValueChanged.Add([&] { ++changes; });
  const WanderStyle& held = choice.Get<WanderStyle>();
  EXPECT_EQ(held, WanderStyle::Random);
  EXPECT_TRUE(choice.TrySetEnum(int64_t(WanderStyle::ZigZag)));
  EXPECT_FALSE(choice.TrySetEnum(int64_t(WanderStyle::Stationary)));
  EXPECT_EQ(held, WanderStyle::ZigZag);
  choice.SetValue(RuleValue::Create(WanderStyle::Random));
  EXPECT_EQ(held, WanderStyle::Random);
  EXPECT_EQ(changes, 0);

  const auto other = std::make_shared<EnumObject>(type->enumClass, int64_t(WanderStyle::ZigZag));
  choice.Set(other);
  EXPECT_EQ(choice.GetObject(), other);
  choice.ReadName("Nowhere");
  EXPECT_EQ(choice.EnumName(), "Random");
  EXPECT_EQ(changes, 2);
}

TEST_F(ParameterTest, TypesOfAGameComeBackWithTheirDefaults) {
  auto restore = [&](const StorableParameterType& type) {
    ParameterTypeData data;
    type.WriteTo(data);
    auto restored = StorableParameterType::Create(data, library);
    restored->ReadFrom(data, library);
    ParameterTypeData again;
    restored->WriteTo(again);
    EXPECT_EQ(Engine::ToValue(again), Engine::ToValue(data)) << type.name;
    return restored;
  };
  for (const auto& prototype : library.parameterTypePrototypes) {
    auto own = prototype->Clone();
    EXPECT_NE(own->guid, prototype->guid);
    EXPECT_EQ(own->PrototypeGuid(), prototype->guid);
    own->displayName = "Power";
    own->SetHidden(true);
    own->isOverriddenByDefault = true;
    if (auto* number = dynamic_cast<NumberParameterType*>(own.get())) {
      number->defaultValue = 30;
      number->maxValue = 40;
    }
    if (auto* entity = dynamic_cast<EntityParameterType*>(own.get())) entity->defaultValue = EntityOf("e2");
    auto restored = restore(*own);
    EXPECT_EQ(Engine::Class::Of(*restored), Engine::Class::Of(*prototype));
    EXPECT_EQ(Stored(*restored->CreateValue()), Stored(*own->CreateValue()));
  }
}

TEST_F(ParameterTest, ATypeWithAMalformedDefaultKeepsItAndWorks) {
  for (const auto& prototype : library.parameterTypePrototypes)
    for (const Value& stored :
         {Value(Value::List{1}), Value(Value::Map{{"x", "y"}, {"defaultValue", "many"}})}) {
      ParameterTypeData data, again;
      data.guid = "own";
      data.prototypeGuid = prototype->guid;
      data.value = stored;
      const auto type = StorableParameterType::Create(data, library);
      type->ReadFrom(data, library);
      EXPECT_EQ(Stored(*type->CreateValue()),
                Stored(*std::const_pointer_cast<StorableParameterType>(prototype)->CreateValue()));
      type->WriteTo(again);
      EXPECT_EQ(again.value, stored) << prototype->name;
      auto* number = dynamic_cast<NumberParameterType*>(type.get());
      if (!number) continue;
      number->defaultValue = 7;
      type->WriteTo(again);
      EXPECT_EQ(again.value.Find("defaultValue")->AsDouble(), 7) << "what a player sets counts";
    }
}

TEST_F(ParameterTest, AnInfiniteNumberIsStoredAsTheLargest) {
  const auto type = Type<NumberParameterType>();
  const auto value = type->CreateValue();
  value->SetValue(RuleValue(Number(INFINITY)));
  ParameterData data;
  value->WriteTo(data);
  value->SetValue(RuleValue(Number(1)));
  value->ReadFrom(data, library);
  EXPECT_EQ(value->Get<Number>().value, std::numeric_limits<float>::max());
}

TEST_F(ParameterTest, TypesOfAnUnknownKindAreKept) {
  ParameterTypeData data;
  data.guid = "own";
  data.displayName = "Mood";
  data.prototypeGuid = "of a later version";
  data.value = Engine::Json::Parse(R"({"a": [1]})");
  auto type = StorableParameterType::Create(data, library);
  type->ReadFrom(data, library);
  ParameterTypeData again;
  type->WriteTo(again);
  EXPECT_EQ(Engine::ToValue(again), Engine::ToValue(data));
  data.prototypeGuid = crate->guid;
  EXPECT_EQ(StorableParameterType::Create(data, library)->PrototypeGuid(), "crate") << "of another class";

  auto value = type->CreateValue();
  value->ReadFrom({{}, "own", "glad"}, library);
  EXPECT_EQ(value->Name(), "Deprecated Parameter Mood");
  value->SetValue(5);
  EXPECT_EQ(value->Value(), RuleValue(0));
  EXPECT_EQ(Stored(*ParameterUtils::Clone(*value)), Value("glad"));
}

TEST_F(ParameterTest, RowsOfTheEditorAreNotStored) {
  std::string logged;
  auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { logged = line.text; });
  FloatInstanceParameter size(Type<IncrementedFloatParameterType>());
  size.Set(250);
  EXPECT_EQ(size.Get(), 100);
  ParameterData data;
  size.WriteTo(data);
  EXPECT_TRUE(data.guid.empty());
  EXPECT_THAT(logged, testing::StartsWith("This parameter should not be saved."));
}

}  // namespace
}  // namespace Kelbo
