#pragma once

#include <functional>
#include <vector>

#include "EditorUI/Rules/MultiExpressionsUI.h"

namespace Engine {
class ScrollView;
}

namespace Kelbo {

class Function;
struct RuleEditing;

// Shows a page of a rule.
class FunctionUI final : public Engine::Component {
 public:
  static FunctionUI& AddTo(const Engine::Ui& parent);

  Engine::Event<LineExpressionUI&> onSelected, onDeselected;
  // A word was exchanged or taken away: what was offered fits no more.
  Engine::Event<> onTokenUpdated;
  // The player wants to do something with the whole line or block.
  Engine::Event<LineExpressionUI&> onMenu;
  // All lines are others now.
  Engine::Event<> onReloaded;
  // For a page without lines: whether it begins with a block.
  Engine::Event<bool> onFirstLine;

  void LoadPage(std::shared_ptr<Function> function, RuleEditing& editing);
  void Clear();
  // After a change of lines, or of the screen's size.
  void Reload();
  // Lines that use the value of another line go on doing so.
  void UpdateLineOrder(const std::function<void()>& operation);
  // Opens a line for writing, at its end.
  void Write(const Segment& segment);
  // So that it can be seen.
  void ScrollTo(const Engine::SceneObject& part) const;
  // Types may have changed with another line.
  void RecheckLines() const;
  // Whether another line takes the value of this one.
  bool IsUsed(const Segment& line) const;

  const std::shared_ptr<Function>& Page() const { return _function; }
  RuleEditing& Editing() const { return *_editing; }
  const std::shared_ptr<Engine::Template>& WordTemplate() const { return _word; }
  // Adds a row below the others of the container.
  template <class Row>
  Row& AddRow(const Engine::Ui& container) {
    Row& row = AddRowObject(container).AddComponent<Row>();
    row.page = this;
    _rows.push_back(&row);
    return row;
  }
  // All lists of the page, the outermost first.
  std::vector<MultiExpressionsUI*> Lists() const;
  Engine::SceneObject& Content() const { return *_content; }

 private:
  static Engine::SceneObject& AddRowObject(const Engine::Ui& container);
  void ShowSeenRows() const;

  Engine::Ref<Engine::ScrollView> _scroll;
  Engine::Ref<Engine::SceneObject> _content;
  Engine::Ref<Engine::SceneObject> _emptySign;
  std::shared_ptr<Engine::Template> _word = WordButton::Make();
  std::shared_ptr<Function> _function;
  RuleEditing* _editing = nullptr;
  std::vector<Engine::Ref<PageRow>> _rows;
  float _width = 0;
};

}  // namespace Kelbo
