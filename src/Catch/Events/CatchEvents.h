/*
 * Defines event classes for payloads particular to the catching game, each with a responder alias.
 * An event and its responder must name the same payload type. The types from elsewhere are only
 * declared ahead, which keeps their headers out of this one.
 */
#pragma once

#include <memory>
#include <string>

#include "Foundation/Events/EventChannel.h"

// The catching game's channels.
namespace Kelbo {

class WeatherData;
// It travels by reference, so the declaration is enough here; code that builds one to invoke the
// event needs the full type.
struct CurrencyParticleInfo;  // defined with the game's big numbers
// A scoped enum has int beneath it unless told otherwise, so it can be passed by value before its
// values are known.
enum class GameEffect;

struct AddToCargoInfo {
  std::string guid;
  int amount = 0;
};
class AddToCargoEvent : public TypedEventBase<AddToCargoInfo> {};
using AddToCargoEventResponder = TypedEventResponderBase<AddToCargoEvent, AddToCargoInfo>;

class CurrencyParticleEvent : public TypedEventBase<const CurrencyParticleInfo&> {
 public:
  // FlyToBar uses this one when its caller gives no speed.
  static constexpr float fastSpeed = 6000;
  static constexpr float slowSpeed = 600;
  static constexpr float converterSpeed = 1400;
};
using CurrencyParticleEventResponder =
    TypedEventResponderBase<CurrencyParticleEvent, const CurrencyParticleInfo&>;

class WeatherEvent : public TypedEventBase<std::shared_ptr<WeatherData>> {};
using WeatherEventResponder = TypedEventResponderBase<WeatherEvent, std::shared_ptr<WeatherData>>;

class GameEffectEvent : public TypedEventBase<GameEffect> {};
using GameEffectResponder = TypedEventResponderBase<GameEffectEvent, GameEffect>;

}  // namespace Kelbo
