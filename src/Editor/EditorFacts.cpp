#include "Editor/EditorFacts.h"

#include "Content/SimpleSkinController.h"
#include "Runtime/CameraManager.h"

namespace Kelbo {

// ---- EntitySkinRule

EntitySkinRule::EntitySkinRule() : _submeshDataParamType(std::make_shared<SubmeshDataParameterType>()) {
  FactBase::name = "Colours";
  description = "What each part looks like.";
  _submeshDataParamType->displayName = "Colour";
}

void EntitySkinRule::Initialize(const SimpleSkinController& controller,
                                const Engine::OrderedMap<std::string, SubmeshData>& submeshData,
                                Changed onChanged) {
  _parameters.clear();
  _onChanged = nullptr;
  if (!controller.submeshes) return;
  for (const Submesh& submesh : *controller.submeshes) {
    auto value = std::make_shared<SubmeshDataParameter>(_submeshDataParamType);
    const SubmeshData* worn = submeshData.Find(submesh.guid);
    value->Set(worn ? *worn : SubmeshData());
    value->submesh = submesh;
    value->onValueChanged.Add([this, changed = value.get()] {
      if (_onChanged) _onChanged(changed->submesh.guid, changed->Get());
    });
    _parameters.push_back(std::move(value));
  }
  _onChanged = std::move(onChanged);
}

// ---- GameView

GameView::GameView()
    : _cameraTypeParameterType(std::make_shared<CameraTypeParameterType>()),
      _cameraDistanceParameterType(std::make_shared<NumberParameterType>()),
      _followsCharacterParameterType(std::make_shared<BoolParameterType>()) {
  FactBase::name = "Camera";
  description = "From where players see the game.";
  _cameraTypeParameterType->guid = "c1b6a8f4-2f0e-4a55-9d0d-83e0f5a1d7c2";
  _cameraTypeParameterType->displayName = "View";
  _cameraTypeParameterType->AddAll();
  _cameraDistanceParameterType->displayName = "Distance";
  _cameraDistanceParameterType->minValue = -35;
  _cameraDistanceParameterType->maxValue = 35;
  _followsCharacterParameterType->displayName = "Follows the player";
}

void GameView::Initialize(CameraManager& cameraManager, const CameraPreset& preset) {
  _cameraManager = &cameraManager;
  if (!_cameraType) {
    _cameraType = std::dynamic_pointer_cast<EnumParameter>(_cameraTypeParameterType->CreateValue());
    _cameraDistance = std::make_shared<ParameterValue<Number>>(_cameraDistanceParameterType);
    _followsCharacter = std::make_shared<ParameterValue<bool>>(_followsCharacterParameterType);
    const auto onChange = [this](IParameter& value, auto apply) {
      value.onValueChanged.Add([this, apply] {
        if (!_cameraManager) return;
        apply(*_cameraManager);
        _cameraManager->UpdateFromSettings();
      });
    };
    onChange(*_cameraType, [this](CameraManager& to) { to.SetCameraType(_cameraType->Get<CameraType>()); });
    onChange(*_cameraDistance,
             [this](CameraManager& to) { to.SetCameraZoom(float(_cameraDistance->Get())); });
    onChange(*_followsCharacter,
             [this](CameraManager& to) { to.SetCameraFollowsPlayer(_followsCharacter->Get()); });
  }
  _cameraType->TrySetEnum(int64_t(preset.type));
  _cameraDistance->SetWithoutNotify(preset.zoom);
  _followsCharacter->SetWithoutNotify(preset.followsCharacter);
}

std::vector<std::shared_ptr<IParameter>> GameView::Parameters() const {
  return {_cameraType, _cameraDistance, _followsCharacter};
}

}  // namespace Kelbo
