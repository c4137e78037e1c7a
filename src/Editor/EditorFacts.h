#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Behaviours/CameraProperties.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"
#include "Runtime/EditorParameters.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/RuleBase.h"

// Rows in an entity's list for settings that are no properties. Their values live
// only here; whoever fills them hears of each change by the player.
namespace Kelbo {

class CameraManager;
class SimpleSkinController;

// What the skin's parts wear.
class EntitySkinRule final : public Engine::Asset, public FactBase {
 public:
  using StartsEmpty = void;
  using Changed = std::function<void(const std::string& submeshGuid, const SubmeshData& data)>;
  EntitySkinRule();

  void Initialize(const SimpleSkinController& controller,
                  const Engine::OrderedMap<std::string, SubmeshData>& submeshData, Changed onChanged);
  std::vector<std::shared_ptr<IParameter>> Parameters() const override { return _parameters; }

 private:
  std::shared_ptr<SubmeshDataParameterType> _submeshDataParamType;
  std::vector<std::shared_ptr<IParameter>> _parameters;
  Changed _onChanged;
};

// How the game's camera stands.
class GameView final : public Engine::Asset, public FactBase {
 public:
  using StartsEmpty = void;
  GameView();

  // The manager hears of the player's changes; the preset's own values tell nobody.
  void Initialize(CameraManager& cameraManager, const CameraPreset& preset);
  std::vector<std::shared_ptr<IParameter>> Parameters() const override;

 private:
  std::shared_ptr<CameraTypeParameterType> _cameraTypeParameterType;
  std::shared_ptr<NumberParameterType> _cameraDistanceParameterType;
  std::shared_ptr<BoolParameterType> _followsCharacterParameterType;
  Engine::Ref<CameraManager> _cameraManager;
  std::shared_ptr<EnumParameter> _cameraType;
  std::shared_ptr<ParameterValue<Number>> _cameraDistance;
  std::shared_ptr<ParameterValue<bool>> _followsCharacter;
};

// One setting of an instance, or of all instances of its entity at once.
template <class T, class TParameter, class TType>
class EntityFact : public Engine::Asset, public FactBase {
 public:
  using Changed = std::function<void(T value, bool applyToAll)>;

  const std::shared_ptr<TType> parameterType = std::make_shared<TType>();

  void Initialize(T value, Changed onChanged) {
    if (!_parameter) {
      _parameter = std::make_shared<TParameter>(parameterType);
      _parameter->onValueChanged.Add([this] {
        if (_onChanged) _onChanged(T(_parameter->Get()), _parameter->ApplyToAll());
      });
    }
    _onChanged = nullptr;
    _parameter->Set(value);
    _parameter->SetApplyToAll(false);
    _onChanged = std::move(onChanged);
  }
  std::vector<std::shared_ptr<IParameter>> Parameters() const override { return {_parameter}; }

 private:
  std::shared_ptr<TParameter> _parameter;
  Changed _onChanged;
};

class EntityBoolRule final : public EntityFact<bool, BoolInstanceParameter, BoolParameterType> {};
class EntityFloatRule final
    : public EntityFact<float, FloatInstanceParameter, IncrementedFloatParameterType> {};

}  // namespace Kelbo
