#include "Runtime/RegisterStorage.h"

#include "Engine/Assets/AssetStore.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/WorldTemplate.h"

namespace Kelbo {

void RegisterStorage(Engine::AssetStore& assets) {
  assets.RegisterKind<IncrementedFloatParameterType>("IncrementedFloatParameterType");
  assets.RegisterKind<InstanceParameterType>("InstanceParameterType");
  assets.RegisterKind<AudioParameterType>("AudioParameterType");
  assets.RegisterKind<EasingParameterType>("EasingParameterType");
  assets.RegisterKind<EffectParameterType>("EffectParameterType");
  assets.RegisterKind<TextListParameterType>("TextListParameterType");
  assets.RegisterKind<LevelTemplate>("LevelTemplate");
  assets.RegisterKind<WorldTemplate>("WorldTemplate");
  assets.RegisterKind<WorldTemplateCollection>("WorldTemplateCollection");

  auto& prototypes = assets.Get<RuntimeLibrary>()->parameterTypePrototypes;
  auto declare = [&]<class T>(const char* name, const char* displayName, const char* guid) {
    prototypes.push_back(assets.Declare<T>(name, [&](T& type) {
      type.displayName = displayName;
      type.guid = guid;
      type.isPerInstance = true;  // rules read the values of their instance
    }));
  };
  declare.operator()<NumberParameterType>("Number", "Number", "9429ff1d-f952-4bbb-aa5c-0dfe4f91383a");
  declare.operator()<BoolParameterType>("Bool", "On or Off", "fc97fa14-4930-4b8c-b4d5-6f11a46b0142");
  declare.operator()<StringParameterType>("String", "Text", "3fe18018-bfac-4845-8271-98f12d505395");
  declare.operator()<VectorParameterType>("Vector", "Vector", "c3d3ffac-9e85-4252-b72c-efbc47646a96");
  declare.operator()<ColorParameterType>("Color", "Color", "b8d38163-bfc5-45d1-9bc0-4458178c3554");
  declare.operator()<EntityParameterType>("Entity", "Object", "f1a0a71a-698d-48dc-a6e3-226ac62c59ff");
  declare.operator()<AniNumberParameterType>("AniNumber", "Animated Number",
                                             "13e2fcf2-881c-4d7f-8479-f5586aa1ad1a");
}

}  // namespace Kelbo
