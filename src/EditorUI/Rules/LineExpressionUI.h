#pragma once

#include <memory>
#include <string>
#include <vector>

#include "EditorUI/Rules/LineCheck.h"
#include "EditorUI/Rules/Words.h"
#include "Engine/Interface/Graphic.h"
#include "RuleSystem/Segment.h"

namespace Kelbo {

class FunctionUI;
class MultiExpressionsUI;

// A row of a page. Pages can be long, so its parts are made when it is first seen.
class PageRow : public Engine::Component {
 public:
  Engine::Ref<FunctionUI> page;
  void Show();

 protected:
  virtual void Build() = 0;
  void SetHeight(float height) const;
  bool IsBuilt() const { return _isBuilt; }

 private:
  bool _isBuilt = false;
};

// The edge of a line that makes no sense yet.
class DottedEdge final : public Engine::Graphic {
 public:
  void Draw(Engine::QuadBatch& batch, const Engine::Rect& rect, const Engine::QuadColors& colors) override;
};

// A line as a row of word buttons, with a place for the next word at its end.
class LineExpressionUI final : public PageRow {
 public:
  // The condition of a block stands for the whole block. The last line of a callable
  // keeps its first word.
  enum class Kind { Line, Condition, Return };

  Engine::Ref<MultiExpressionsUI> list;  // which holds the segment

  void Load(const SegmentPtr& segment, Kind kind, float width);
  const SegmentPtr& GetSegment() const { return _segment; }
  Kind GetKind() const { return _kind; }
  const Tokens& GetTokens() const { return _expression->tokens; }

  // The chosen place: a word's, or the one after the last; -1 for none.
  int TokenIndex() const { return _selectedTokenIndex; }
  void SelectToken(int index);
  void ClearSelection();
  // What stands before the chosen place.
  Tokens GetSelectedSubExpression() const;
  // What follows stays, and is marked where it no longer fits; so does the old word where
  // the new one needs it.
  void ReplaceToken(const std::shared_ptr<Token>& token);
  // The same while its value is still being set, so that nothing is lost wherever the player goes on.
  // Null: as it was when the place was chosen.
  void TryToken(const std::shared_ptr<Token>& token);
  // And all that follows.
  void DeleteFromSelectedToken();
  // Another line has changed, which may decide whether this one makes sense.
  void Recheck();
  void ToggleHighlight(bool on);

 protected:
  void Build() override;

 private:
  void Redraw();
  void AddHandle();
  void AddCaption();
  std::vector<TokenUIData> MakeItems() const;
  LineFault FindFault() const;
  float WordsWidth() const;
  float CaptionWidth() const;
  void FillWords(const std::vector<TokenUIData>& items);
  void OnToggleElementSelected(int index);
  void OnToggleElementDeselected(int index);
  // The line as it was, with this word in the chosen place.
  Tokens LineWith(const std::shared_ptr<Token>& token) const;
  void ChangeTokens(Tokens tokens);
  void GoOnWriting(Tokens tokens);
  void ShowState() const;

  SegmentPtr _segment;
  std::shared_ptr<Expression> _expression;
  Kind _kind = Kind::Line;
  float _width = 0;
  int _selectedTokenIndex = -1;
  // Since the place was chosen: the line as it was, and whether the word there was marked.
  Tokens _before;
  bool _wasMarked = false;
  bool _isHighlighted = false;
  LineFault _fault;
  Engine::Ref<TokenToggleStrip> _strip;
  Engine::Ref<Engine::Label> _faultText;
  Engine::Ref<DottedEdge> _dots;
};

}  // namespace Kelbo
