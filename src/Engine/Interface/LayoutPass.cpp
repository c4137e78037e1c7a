/*
 * Collects elements whose layout may have changed and lays out the outermost groups or fitters
 * around them. Running the list finds the root of each marked element, sorts the roots from the
 * outside in and runs them one by one. For a root, a tree of nodes is collected; then each axis is
 * measured from the leaves up and arranged from the root down, width before height. The number in
 * an element's _pass ties this together: it tells whether the element is marked, or which pass
 * reached it last.
 */
#include "Engine/Interface/LayoutPass.h"

#include <algorithm>

#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Layouts that go on changing each other continue in the next frame.
constexpr int MostRounds = 20;
// Stands for the number of a pass.
constexpr int Marked = -1;

// An ignored element is placed after all while its LayoutElement is disabled.
bool IsPlaced(const SceneObject& object) {
  if (!object.IsActive() || object.IsDying()) return false;
  auto* element = object.GetComponent<LayoutElement>();
  return !element || !element->IsEnabled() || !element->IsIgnored();
}

LayoutGroup* GroupOf(const SceneObject& object) {
  auto* group = object.GetComponent<LayoutGroup>();
  return group && group->IsLive() ? group : nullptr;
}

int DepthOf(const SceneObject* object) {
  int depth = 0;
  while ((object = object->Parent())) ++depth;
  return depth;
}

// The outermost element whose layout depends on this one; null if there is none.
RectTransform* RootFor(RectTransform& rect) {
  // Climbs as long as the parent has a live group that places the element. For a text in a row in
  // a column the root is the column, if no group holds that one.
  RectTransform* root = &rect;
  while (SceneObject* parent = root->Object().Parent()) {
    if (!IsPlaced(root->Object()) || !GroupOf(*parent)) break;
    root = RectTransform::Of(*parent);
    if (!root) return nullptr;
  }
  auto* fitter = root->Object().GetComponent<SizeFitter>();
  return GroupOf(root->Object()) || (fitter && fitter->IsLive()) ? root : nullptr;
}

}  // namespace

void LayoutPass::MarkChanged(RectTransform& rect) {
  // The running pass takes care of its own elements.
  if (_running && rect._pass == _running) return;
  if (rect._pass == Marked) return;
  rect._pass = Marked;
  _marked.push_back(&rect);
}

LayoutNode LayoutPass::Collect(RectTransform& rect, int pass) {
  // Pass 0 is for measuring alone and leaves the marks as they are.
  if (pass) rect._pass = pass;
  LayoutNode node{&rect};
  for (const auto& component : rect.Object().Components()) {
    if (!component->IsLive()) continue;
    if (auto* group = dynamic_cast<LayoutGroup*>(component.get()))
      node.group = group;
    else if (typeid(*component) == typeid(SizeFitter))
      node.fitter = static_cast<SizeFitter*>(component.get());
  }
  // Without a group the children take no part in this layout; groups further down are roots of
  // their own.
  if (!node.group) return node;
  const auto& children = rect.Object().Children();
  node.children.reserve(children.size());
  for (SceneObject* child : children)
    if (RectTransform* childRect = RectTransform::Of(*child); childRect && IsPlaced(*child))
      node.children.push_back(Collect(*childRect, pass));
  return node;
}

void LayoutPass::Measure(LayoutNode& node, int axis) {
  // Children first, since the group is handed the node with their wishes filled in.
  for (LayoutNode& child : node.children) Measure(child, axis);
  LayoutWish wish;
  LayoutElement* element = nullptr;
  bool hasParts = node.group != nullptr;
  if (node.group) wish = node.group->Measure(node, axis);
  for (const auto& component : node.rect->Object().Components()) {
    if (!component->IsLive()) continue;
    if (typeid(*component) == typeid(LayoutElement)) {
      element = static_cast<LayoutElement*>(component.get());
    } else if (auto* part = dynamic_cast<LayoutPart*>(component.get())) {
      part->AddWish(axis, wish);
      hasParts = true;
    }
  }
  // What the LayoutElement says comes last and replaces the wishes of group and parts; values
  // below 0 leave them as they are.
  if (element && element->min[axis] >= 0) wish.min = element->min[axis];
  if (element && element->preferred[axis] >= 0) {
    wish.preferred = element->preferred[axis];
    wish.isFixed = true;
  } else if (!hasParts && !element) {
    // Without anything that wishes, an element keeps the size that it was given.
    wish.preferred = wish.min = node.rect->Size()[axis];
    wish.isFixed = true;
  }
  if (element && element->flexible[axis] >= 0) {
    wish.flexible = element->flexible[axis];
    // A share of the rest makes a said size flexible: a preferred 100 with flexible 1 is not
    // fixed, with flexible 0 it is.
    wish.isFixed = wish.isFixed && wish.flexible == 0;
  }
  // A min of 50 lifts a preferred 30 to 50.
  wish.preferred = std::max(wish.preferred, wish.min);
  node.wishes[axis] = wish;
}

void LayoutPass::Arrange(LayoutNode& node, int axis) {
  if (node.group) node.group->Arrange(node, axis);
  for (LayoutNode& child : node.children) Arrange(child, axis);
}

void LayoutPass::RunRoot(RectTransform& rect) {
  // The outer number is put back at the end, so that a pass started within another does not end
  // that one's claim on its elements.
  int outer = std::exchange(_running, ++_lastPass);
  LayoutNode root = Collect(rect, _running);
  // Heights last: that of a text depends on its width.
  for (int axis : {0, 1}) {
    Measure(root, axis);
    // The size is set before arranging, so that the group divides the new one. Only the root's
    // fitter is asked; those further down are not.
    if (root.fitter && (axis == 0 ? root.fitter->horizontal : root.fitter->vertical)) {
      Vector2 size = rect.Size();
      size[axis] = root.wishes[axis].preferred;
      rect.SetSize(size);
    }
    Arrange(root, axis);
  }
  _running = outer;
}

void LayoutPass::RunMarked(RectTransform* below) {
  std::vector<Ref<RectTransform>> others;
  std::vector<std::pair<int, RectTransform*>> roots;
  std::unordered_set<RectTransform*> known;
  for (const auto& marked : std::exchange(_marked, {})) {
    if (!marked) continue;
    if (below && !IsWaitingBelow(*marked, *below)) {
      others.push_back(marked);
      continue;
    }
    // Cleared before the roots run, so that the element can be marked again.
    marked->_pass = 0;
    if (!marked->IsLive()) continue;
    RectTransform* root = RootFor(*marked);
    if (root && known.insert(root).second) roots.push_back({DepthOf(&root->Object()), root});
  }
  // Put back before the roots run: marks that they cause are added to this list, and would be lost
  // if it were replaced afterwards.
  _marked = std::move(others);
  // Outer roots first, since they may resize what the inner ones lie in.
  std::stable_sort(roots.begin(), roots.end(), [](auto& a, auto& b) { return a.first < b.first; });
  for (auto& [depth, root] : roots) RunRoot(*root);
}

void LayoutPass::Run() {
  for (int round = 0; round < MostRounds && !_marked.empty(); ++round) RunMarked(nullptr);
}

// What a pass has reached stays marked, for the sake of those around it, but
// does not wait for a pass of its own.
bool LayoutPass::IsWaitingBelow(const RectTransform& rect, const RectTransform& outer) {
  return rect._pass == Marked && rect.Object().IsUnder(outer.Object());
}

void LayoutPass::Run(RectTransform& rect) {
  if (!rect.IsLive()) return;
  // Starts at the element itself, marked or not, without looking for a root further out.
  RunRoot(rect);
  auto waits = [&](const Ref<RectTransform>& marked) { return marked && IsWaitingBelow(*marked, rect); };
  for (int round = 0; round < MostRounds && std::any_of(_marked.begin(), _marked.end(), waits); ++round)
    RunMarked(&rect);
}

LayoutWish LayoutPass::Measure(RectTransform& rect, int axis) {
  LayoutNode node = Collect(rect, 0);
  // Texts break lines at the width that they have.
  Measure(node, axis);
  return node.wishes[axis];
}

}  // namespace Engine
