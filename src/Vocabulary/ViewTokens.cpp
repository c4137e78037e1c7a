#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/UIContainer.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// What changes a view gives it back, so that changes can follow each other.
template <class T>
auto Setter(void (UIView::*set)(T)) {
  return [set](UIView& view, T value) {
    (view.*set)(value);
    return Engine::Ref<UIView>(&view);
  };
}

}  // namespace

void RegisterViewTokens(Vocabulary& words) {
  words.Category("Screens");
  words.Function({"9a9abcb9-342d-40c1-8235-ce6cf1fb7e42", "GetViewAlphaFunction", "screen opacity"},
                 [](const UIView& view) { return view.Alpha(); });
  words
      .Function({"19ce216c-ffe7-4186-a7d8-30f5b3e0e9bb", "SetViewAlphaFunction", "set screen opacity"},
                Setter(&UIView::SetAlpha))
      .AlsoActs();
  words.Function({"104d5e27-1c42-48d9-a427-2ef9470c70a8", "GetViewOffsetFunction", "screen offset"},
                 [](const UIView& view) { return view.Offset(); });
  words
      .Function({"b94b0a1e-a460-4e28-8adb-869be68c5bcd", "SetViewOffsetFunction", "set screen offset"},
                Setter(&UIView::SetOffset))
      .AlsoActs();
  words.Function({"9a78a837-d2ca-4032-b7ad-0b94180b9073", "GetViewRotationFunction", "screen rotation"},
                 [](const UIView& view) { return view.Rotation(); });
  words
      .Function({"75aec71d-6631-4f60-b123-436dbccea058", "SetViewRotationFunction", "set screen rotation"},
                Setter(&UIView::SetRotation))
      .AlsoActs();
  words.Function({"d728abc6-4502-447d-87d1-9ffd6bd51c95", "GetViewScaleFunction", "screen scale"},
                 [](const UIView& view) { return view.Scale(); });
  words
      .Function({"f8c1bcaa-8e42-456a-9fc6-f5635fd034ea", "SetViewScaleFunction", "set screen scale"},
                Setter(&UIView::SetScale))
      .AlsoActs();
  words.Function({"8aeba29a-934c-41dc-8dcc-c16491aa9a92", "IsViewEnabledFunction", "screen is shown"},
                 [](EvaluationContext& context, const UIView& view) {
                   return context.GetGame().GetStage()->uiContainer->IsViewEnabled(view.viewIndex);
                 });
  words
      .Function({"c4131659-7625-4cbe-a1b8-7f7d6087f908", "SetViewEnabledFunction", "set screen shown"},
                [](EvaluationContext& context, UIView& view, bool isEnabled) {
                  context.GetGame().GetStage()->uiContainer->SetViewEnabled(view.viewIndex, isEnabled);
                  return Engine::Ref<UIView>(&view);
                })
      .AlsoActs();
}

}  // namespace Kelbo
