#pragma once

#include <memory>
#include <string_view>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Runtime/ParameterKinds.h"
#include "Tables/ColorLibrary.h"
#include "Tables/EffectsLibrary.h"

// How kinds set up the parameters of their settings.
namespace Kelbo {

inline auto NumberBetween(float least, float most, float usual) {
  return [=](NumberParameterType& type) {
    type.minValue = least;
    type.maxValue = most;
    type.defaultValue = usual;
  };
}

inline auto Switch(bool usual, const char* on = "On", const char* off = "Off") {
  return [=](BoolParameterType& type) {
    type.defaultValue = usual;
    type.trueDisplayText = on;
    type.falseDisplayText = off;
  };
}

// What the instance remembers; players never see it.
template <class T>
auto Memory(T usual) {
  return [=](auto& type) {
    type.defaultValue = usual;
    type.SetHidden(true);
  };
}

inline constexpr auto FullSize = [](VectorParameterType& type) { type.defaultValue = Engine::Vector3::One; };

template <class E>
auto Choice(E usual) {
  return [=](TypedEnumParameterType<E>& type) {
    type.AddAll();
    type.defaultValue = type.FindValue(int64_t(usual));
  };
}

// By their names among the app's content; without it they start silent and plain.
inline auto Sound(std::string_view usual) {
  return [=](AudioParameterType& type) {
    type.defaultValue = Engine::App::Current().assets.Find<Engine::AudioClip>(usual);
  };
}
inline auto ColorNamed(std::string_view usual) {
  return [=](ColorParameterType& type) {
    if (auto color = Engine::App::Current().assets.Find<ColorData>(usual)) type.defaultValue = color;
  };
}
inline auto EffectNamed(std::string_view usual) {
  return [=](EffectParameterType& type) {
    type.defaultValue = Engine::App::Current().assets.Find<EffectAsset>(usual);
  };
}

// Where nothing is chosen it is white.
inline Engine::Color ColorOf(const std::shared_ptr<ColorData>& chosen) {
  return chosen ? chosen->color : Engine::Color::White;
}

}  // namespace Kelbo
