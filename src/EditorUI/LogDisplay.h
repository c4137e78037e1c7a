#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Widgets/ToggleStrip.h"

namespace Engine {
class Button;
class Icon;
class Image;
class Label;
}  // namespace Engine

namespace Kelbo {

class ILogItem;
class LogChannelData;
class RuleSystemLog;

// An entry of the console. A long one shows its beginning until it is tapped.
class LogDisplayElement final : public Engine::Component {
 public:
  static LogDisplayElement& AddTo(const Engine::Ui& list);

  void Init(std::shared_ptr<ILogItem> item);
  void UpdateDuplicateCount();
  void SetExpanded(bool expand);
  const std::shared_ptr<ILogItem>& Data() const { return _data; }

  // How much is a long text depends on the screen.
  void OnUpdate() override;

 private:
  Engine::Ref<Engine::Label> _text, _details, _duplicateCount;
  Engine::Ref<Engine::Image> _channelIcon;
  Engine::Ref<Engine::SceneObject> _moreIcon;
  std::shared_ptr<ILogItem> _data;
  float _width = 0;
  bool _isExpanded = false;
};

// What the rules of a test have to say: a sign while it is closed, red after a fault, and
// a list with a tab for each channel.
class LogDisplay final : public Engine::Component {
 public:
  static constexpr int maxElements = 50;
  static LogDisplay& AddTo(const Engine::Ui& screen);

  // A test begins or ends.
  void OnPlaytest(bool active) { active ? StartListening() : StopListening(); }
  void SetDetailsVisible(bool visible);
  void DisplayTab(int index);
  const std::vector<Engine::Ref<LogDisplayElement>>& Elements() const { return _elements; }

  // The newest stay in sight, unless the player has scrolled up.
  void OnUpdate() override;

 private:
  class Tab final : public IDataProvider {
   public:
    Tab(std::string name, std::vector<std::shared_ptr<LogChannelData>> tabChannels)
        : channels(std::move(tabChannels)), _name(std::move(name)) {}
    const std::vector<std::shared_ptr<LogChannelData>> channels;
    bool Holds(const ILogItem& item) const;
    void UpdateCount(const RuleSystemLog& log);
    std::string Title() const override { return _name + " " + std::to_string(_count); }

   private:
    std::string _name;
    int _count = 0;
  };

  void StartListening();
  void StopListening();
  void UpdateHeader();
  void RefreshCounts();
  void ShowLogItem(const std::shared_ptr<ILogItem>& item);
  void OnLogItem(const std::shared_ptr<ILogItem>& item);
  void OnLogItemDuplicate(const std::shared_ptr<ILogItem>& item);
  void UpdateIcon() const;
  void ClearContents();

  Engine::Ref<Engine::SceneObject> _detailsPanel, _container;
  Engine::Ref<Engine::Button> _logIcon;
  Engine::Ref<ToggleStrip> _headerStrip;
  std::shared_ptr<RuleSystemLog> _log;
  std::vector<std::shared_ptr<Tab>> _tabs;
  std::vector<Engine::Ref<LogDisplayElement>> _elements;
  bool _detailsVisible = false;
  bool _isAtEnd = true;
  float _height = 0;  // of the list
  int _currentTabIndex = 0;
};

}  // namespace Kelbo
