#pragma once

#include "Engine/Navigation/NavigationAgent.h"
#include "tests/Catch/WorldGame.h"
#include "tools/PlayCatch/CatchWishes.h"

namespace Kelbo {

class CatchBuildingSlot;
class Machine;
class MiniBossNode;
class ShipConfig;
class Skill;

// Plays the catching game as somebody sensible would, by its own rules: it walks,
// hooks, pays in, and spends what it has on what helps soonest. Only screens are
// answered without a thumb, and a machine's game counts as won after a while.
class CatchBot {
 public:
  // A restless one wanders about, fights as soon as there is somebody to fight, and loses
  // half of that.
  CatchBot(FullGame& game, bool isRestless, double minutesPlayed = 0);

  // Called after each frame.
  std::function<void()> onFrame;
  double minutesPlayed() const { return _seconds / 60; }
  void Play(double minutes);
  // The same, but the program is closed right then, whatever happens.
  void PlayUntilClosed(double minutes);
  // What was paid for and changed nothing.
  std::vector<std::string> useless;

 private:
  void Frame();
  void Stay(double seconds);
  bool IsInHub() const;
  PlayerController& Player() const;
  Engine::Vector2 Place() const;

  // Says whether it came so near, in time.
  bool WalkTo(const std::function<Engine::Vector2()>& target, float distance, double seconds);
  void Sidestep();
  bool HasWay(const Engine::Vector2& target, std::vector<Engine::Vector3>* corners = nullptr);

  void AnswerScreen();
  void OpenChest();
  void UseGenerator();
  void UseConverter();
  void UseMachine();
  void RepairShip();
  void CompleteShip(ShipConfig& ship);

  void SpendOnSkills();
  void ClaimQuest();
  void Fight();
  bool IsOpen(const CatchBuildingSlot& slot);
  void FightBoss(const MiniBossNode& node);
  void GoDown(const CatchBuildingSlot& burrow, bool hasWon);
  void Wander();
  void SummonHero();
  void TrainHeroes();
  void FillSquad();
  bool VisitBuilding();
  bool IsWorthAVisit(const CatchBuildingSlot& slot) const;
  void GoHome();
  void Hunt();
  ISuckable* FindPrey();
  float WorthOf(const ISuckable& prey) const;

  FullGame& _game;
  CatchWishes _wishes;
  bool _isRestless;
  double _seconds, _closesAt = 1e18;
  int _standingStill = 0;                       // frames
  Engine::Ref<Engine::NavigationAgent> _guide;  // knows the ways
  std::map<std::string, double> _lastVisits;
};

}  // namespace Kelbo
