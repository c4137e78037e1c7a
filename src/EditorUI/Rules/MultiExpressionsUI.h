#pragma once

#include "EditorUI/Rules/LineExpressionUI.h"

namespace Kelbo {

// The lines and blocks of a page, or of a branch of a block, one below the other. Each
// change keeps references to the values of lines right and shows the page anew.
class MultiExpressionsUI final : public Engine::Component {
 public:
  Engine::Ref<FunctionUI> page;

  // The last line of a callable is shown by itself.
  void LoadExpressions(SegmentList& segments, float width, bool skipLastLine = false);
  const SegmentList& Segments() const { return *_segments; }
  int IndexOf(const Segment& segment) const;
  // Without a last line that is shown by itself.
  int Count() const { return int(_segments->list.size()) - _skipLastLine; }
  // One for each segment, from top to bottom.
  const std::vector<Engine::Ref<Engine::SceneObject>>& Rows() const { return _rows; }

  // At the end; a block in the place of an empty last line, which would keep the rule from running.
  void AddSegment(SegmentPtr segment);
  // A block takes the place of an empty line before it.
  void AddSegmentAt(SegmentPtr segment, int index);
  void RemoveExpression(int index);
  void DeleteElse(int index);
  void CloneBelowExpression(int index);
  // The second index counts after the segment was taken out.
  void ReorderExpression(int startIndex, int moveToIndex);
  void ChangeParent(int startIndex, MultiExpressionsUI& target, int moveToIndex);

 private:
  Engine::SceneObject& CreateExpressionUI(const SegmentPtr& segment, float width);

  SegmentList* _segments = nullptr;
  bool _skipLastLine = false;
  std::vector<Engine::Ref<Engine::SceneObject>> _rows;
};

// Offers what can come next in a list.
class AddSegmentUI final : public PageRow {
 public:
  Engine::Ref<MultiExpressionsUI> expressions;
  // Of a block that may get a second branch.
  SegmentList* elseBranch = nullptr;
  void Load() const { SetHeight(WordButton::height); }

 protected:
  void Build() override;

 private:
  void AddElse();
};

// An if or while block: its condition, and its branches between coloured edges.
class BlockExpressionUI final : public Engine::Component {
 public:
  Engine::Ref<FunctionUI> page;
  Engine::Ref<MultiExpressionsUI> list;
  void Load(const SegmentPtr& segment, float width);

 private:
  void AddBranch(SegmentList& branch, float width, SegmentList* elseBranch);
};

// Lets the last line of a page stand out, after each change.
class HighlightExpression final : public Engine::Component {
 public:
  // Its lists are made anew with each change, so the page is what is watched.
  Engine::Ref<FunctionUI> page;

  void HighlighLastWhen() const;
  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace Kelbo
