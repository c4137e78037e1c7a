/*
 * Examines the interface as it stands and puts into words what is cut off, too small, covered or
 * off the screen. InAllShapes passes each size to In, which resizes the app, runs an action, lets
 * things settle and calls Now, once more for each page of the largest list. Now gathers the
 * visible graphics a single time, from back to front, and the checks use a graphic's place in that
 * order to tell what lies above what. CutOf works out what masks leave of an area. The checks read
 * the running app and advance no frames, so the layout must be settled before Now.
 */
#include "tests/Widgets/ScreenCheck.h"

#include <array>
#include <cstdlib>
#include <filesystem>

#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/OpenPanels.h"

namespace Kelbo {
namespace {

using Engine::Rect;
using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Vector2;

// On a small phone, which shows all a little smaller, as much less.
float SmallestTarget() {
  // The full 44 holds from a short side of 390 upwards; a short side of 320 asks for about 36.
  const Vector2 screen = Engine::InterfaceSystem::Get().screen.Size();
  return 44 * std::min(1.0f, std::min(screen.x, screen.y) / 390);
}
// Half a pixel is no fault that anyone sees.
constexpr float Tolerance = 1;
// Thirty frames. An entrance that takes longer would be judged while still moving.
constexpr float SettlingSeconds = 0.5f;
// Of a long list; the rest looks the same.
constexpr int MostPages = 8;

std::string PathOf(const SceneObject& object) {
  return object.Parent() ? PathOf(*object.Parent()) + "/" + object.name : object.name;
}

std::string Quoted(const Engine::Label& label) {
  return PathOf(label.Object()) + " (\"" + label.Text() + "\")";
}

std::string Rounded(const Vector2& size) {
  return std::to_string(int(std::lround(size.x))) + " x " + std::to_string(int(std::lround(size.y)));
}

Rect Shared(const Rect& a, const Rect& b) {
  // Without overlap the far corner is pulled back to the near one, so the size is zero and not
  // negative: 0 to 10 and 20 to 30 give a width of 0 at 20.
  const Vector2 min = Vector2::Max(a.Min(), b.Min()), max = Vector2::Min(a.Max(), b.Max());
  return Rect::FromMinMax(min, Vector2::Max(min, max));
}

// Both sides must exceed the tolerance, so neighbors that merely touch or share a one-pixel strip
// do not count as overlapping.
bool IsSeen(const Rect& area) { return area.width > Tolerance && area.height > Tolerance; }

Rect Around(const Rect& a, const Rect& b) {
  return Rect::FromMinMax(Vector2::Min(a.Min(), b.Min()), Vector2::Max(a.Max(), b.Max()));
}

// Where an area of the element shows.
Rect OnScreen(const RectTransform& element, const Rect& area) {
  const Engine::Canvas* canvas = element.GetCanvas();
  // All four corners are needed, since in a turned element the two extremes alone would not span
  // the area.
  const Vector2 corners[] = {area.Min(), area.Max(), {area.x, area.Max().y}, {area.Max().x, area.y}};
  std::optional<Rect> found;
  for (const Vector2& corner : corners) {
    const Vector2 point =
        canvas->WorldToScreen(element.GetTransform().TransformPoint(Engine::Vector3(corner)));
    // Begins with the first point itself; growing from a default Rect would draw the origin into
    // the result.
    found = found ? Around(*found, Rect(point, {})) : Rect(point, {});
  }
  return *found;
}

bool IsShown(const SceneObject& object) {
  const RectTransform* element = RectTransform::Of(object);
  if (!object.IsLive() || !element || !element->GetCanvas()) return false;
  for (const SceneObject* each = &object; each; each = each->Parent()) {
    // Each group is held against the threshold by itself; opacities along the way are not
    // multiplied.
    const auto* group = each->GetComponent<Engine::OpacityGroup>();
    if (group && group->alpha < 0.05f) return false;
    const auto* canvas = each->GetComponent<Engine::Canvas>();
    // What stands in the world may be anywhere in it.
    if (canvas && (!canvas->IsEnabled() || canvas->mode == Engine::CanvasMode::World)) return false;
  }
  return true;
}

// From the back to the front.
std::vector<Engine::Graphic*> FindGraphics() {
  const std::vector<Engine::Canvas*> canvases = Engine::InterfaceSystem::Get().CanvasesByOrder();
  // A canvas that is not separate takes the order of the one around it, so the climb goes on to
  // the first separate canvas. Its index in the canvas order is the depth.
  const auto depth = [&](const Engine::Graphic* graphic) {
    const Engine::Canvas* canvas = RectTransform::Of(graphic->Object())->GetCanvas();
    while (!canvas->IsSeparate()) canvas = canvas->Outer();
    return std::ranges::find(canvases, canvas) - canvases.begin();
  };
  std::vector<Engine::Graphic*> shown;
  for (Engine::Graphic* graphic : Engine::App::Current().scenes.FindAll<Engine::Graphic>())
    if (graphic->IsLive() && IsShown(graphic->Object())) shown.push_back(graphic);
  // Canvases with a higher index lie further back and therefore come first. The sort has to be
  // stable, because within one canvas the order in which the graphics were found must survive.
  std::ranges::stable_sort(shown, std::greater(), depth);
  return shown;
}

// What is cut off along these axes can be scrolled to, or belongs to a field.
std::array<bool, 2> CutOnPurpose(const SceneObject& mask) {
  // The mask may sit on the scrolling object itself or directly below it, so both are asked. A
  // scroll view tells its own axes; another drag handler counts for both.
  for (const SceneObject* object : {&mask, static_cast<const SceneObject*>(mask.Parent())}) {
    if (!object) continue;
    if (const auto* view = object->GetComponent<Engine::ScrollView>())
      return {view->horizontal, view->vertical};
    if (object->GetComponent<Engine::DragHandler>()) return {true, true};
  }
  return {false, false};
}

// How an area of an element comes out between all that cuts it.
struct Cut {
  // On the screen, like the areas passed in.
  Rect seen;
  // What takes away a part that nobody can scroll to.
  std::string by;
  // It lies in something that scrolls along these axes, so its present place there does not count.
  std::array<bool, 2> scrolls{};
};

// Walks outwards from the parent, so a mask on the object itself is not applied. Content 500 wide
// in a window of 390 sets by, unless that window scrolls sideways; then it sets scrolls for that
// axis instead. If several masks cut, by names the outermost of them.
Cut CutOf(const SceneObject& object, Rect area) {
  Cut cut{area, "", false};
  for (const SceneObject* outer = object.Parent(); outer; outer = outer->Parent()) {
    const auto* mask = outer->GetComponent<Engine::Mask>();
    if (!mask || !mask->IsLive()) continue;
    const Rect window = OnScreen(*RectTransform::Of(*outer), mask->Area());
    const auto onPurpose = CutOnPurpose(*outer);
    for (int axis = 0; axis < 2; ++axis)
      if (!onPurpose[size_t(axis)] && (area.Min()[axis] < window.Min()[axis] - Tolerance ||
                                       area.Max()[axis] > window.Max()[axis] + Tolerance))
        cut.by = PathOf(*outer);
    for (int axis = 0; axis < 2; ++axis) cut.scrolls[size_t(axis)] |= onPurpose[size_t(axis)];
    cut.seen = Shared(cut.seen, window);
    // From here on, only what still shows can be cut.
    if (!IsSeen(cut.seen)) {
      // Nothing is left to look at, so neither axis may be reported as off the screen afterwards.
      cut.scrolls = {true, true};
      break;
    }
    // Keeps an outer mask from being blamed for what an inner one took. A text 500 tall in a list
    // of 300 goes on as 300.
    area = cut.seen;
  }
  return cut;
}

// Along the axes on which it can't be scrolled to.
bool IsOnScreen(const Rect& area, const Cut& cut) {
  const Rect room = Engine::InterfaceSystem::Get().screen.SafeArea();
  for (int axis = 0; axis < 2; ++axis)
    if (!cut.scrolls[size_t(axis)] &&
        (area.Min()[axis] < room.Min()[axis] - Tolerance || area.Max()[axis] > room.Max()[axis] + Tolerance))
      return false;
  return true;
}

// ---- Texts

bool IsShortened(const Engine::Label& label) {
  // The layout ends in an ellipsis that the text itself lacks, so the label has put it there. A
  // text written with one at its end is fine.
  const auto& glyphs = label.GetLayout().Glyphs();
  return !glyphs.empty() && glyphs.back().character == U'…' && !label.Text().ends_with("…");
}

void CheckText(const Engine::Label& label, ScreenCheck::Faults& faults) {
  const RectTransform& element = *RectTransform::Of(label.Object());
  const Rect text = label.TextBounds();
  if (IsShortened(label)) faults.insert(Quoted(label) + " is cut short.");
  const auto* field = label.Object().GetInParents<Engine::TextField>();
  // Text typed into a field may outgrow it, so size and cuts don't matter for the field's own
  // label. Other labels inside the field are still checked.
  if (field && field->label.Get() == &label) return;
  if (const Vector2 room = element.Size();
      text.width > room.x + Tolerance || text.height > room.y + Tolerance)
    faults.insert(Quoted(label) + " needs " + Rounded(text.Size()) + " and has " + Rounded(room) + ".");
  // The size above is compared in the element's own units; from here on the area is in screen
  // coordinates.
  const Cut cut = CutOf(label.Object(), OnScreen(element, text));
  if (!cut.by.empty()) faults.insert(Quoted(label) + " is cut off by " + cut.by + ".");
  // Only the visible part is tested, so what a mask has already taken is not reported a second
  // time as off the screen.
  if (!IsOnScreen(cut.seen, cut)) faults.insert(Quoted(label) + " runs out of the screen.");
}

// ---- What takes touches

struct Target {
  // Not owned; targets live no longer than one pass of the checks.
  const SceneObject* object;
  Rect area;     // on the screen
  size_t place;  // among all graphics, from the back
  Cut cut;
};

bool TakesTouches(const SceneObject& object) {
  for (const auto& component : object.Components()) {
    // A scroll view catches drags over its whole area. Counted as a target, it would swallow
    // everything in the list.
    if (!component->IsLive() || dynamic_cast<Engine::ScrollView*>(component.get())) continue;
    if (dynamic_cast<Engine::ClickHandler*>(component.get()) ||
        dynamic_cast<Engine::DragHandler*>(component.get()) ||
        dynamic_cast<Engine::Control*>(component.get()))
      return true;
  }
  return false;
}

// Starts with the object itself and climbs to the nearest handler; null if nothing up to the root
// takes touches.
const SceneObject* TargetAround(const SceneObject* object) {
  while (object && !TakesTouches(*object)) object = object->Parent();
  return object;
}

float ShareOfScreen(const Rect& area) {
  const Vector2 screen = Engine::InterfaceSystem::Get().screen.Size();
  // On a screen of 390 by 844, an area of 390 by 422 gives 0.5, enough to be a backdrop.
  return area.width * area.height / (screen.x * screen.y);
}

// A picture that can be tapped, say: other things may stand on it.
bool IsBackdrop(const Rect& area) { return ShareOfScreen(area) > 0.4f; }

// What it covers is put away on purpose: a panel beside the page, another page, the
// shade of a dialog.
struct Panel {
  size_t place;  // among all graphics, from the back
  Rect seen;
};

std::vector<Panel> FindPanels(const std::vector<Engine::Graphic*>& graphics) {
  std::vector<Panel> panels;
  for (size_t place = 0; place < graphics.size(); ++place) {
    const Engine::Graphic& graphic = *graphics[place];
    if (!graphic.catchesPointers || graphic.color.a < 0.05f) continue;
    const RectTransform& element = *RectTransform::Of(graphic.Object());
    const Rect seen = CutOf(graphic.Object(), OnScreen(element, element.GetRect())).seen;
    // A nearly opaque area hides what is below, so a fifth of the screen is enough. A translucent
    // one has to span almost all of it, as a shade does: 390 by 200 on 390 by 844 is 0.24 and
    // counts only if opaque.
    if (ShareOfScreen(seen) > (graphic.color.a > 0.9f ? 0.2f : 0.9f)) panels.push_back({place, seen});
  }
  return panels;
}

// The areas of all graphics that lead to the same handler.
std::vector<Target> FindTargets(const std::vector<Engine::Graphic*>& graphics) {
  std::vector<Target> targets;
  for (size_t place = 0; place < graphics.size(); ++place) {
    const Engine::Graphic* graphic = graphics[place];
    if (!graphic->catchesPointers) continue;
    const SceneObject* object = TargetAround(&graphic->Object());
    if (!object) continue;
    const RectTransform& element = *RectTransform::Of(graphic->Object());
    const Rect area = OnScreen(element, graphic->HitArea(element.GetRect()));
    auto known = std::ranges::find(targets, object, &Target::object);
    if (known == targets.end()) {
      targets.push_back({object, area, place, {}});
      continue;
    }
    // Several graphics can lead to one handler, so their areas are joined. As the graphics come
    // from back to front, the last place written is the frontmost.
    known->area = Around(known->area, area);
    known->place = place;
  }
  // Has to wait until all areas are joined, because the cut depends on the whole area.
  for (Target& target : targets) target.cut = CutOf(*target.object, target.area);
  return targets;
}

bool AreNested(const SceneObject& a, const SceneObject& b) { return a.IsUnder(b) || b.IsUnder(a); }

// False where something else gets the touches.
bool CheckReach(const Target& target, ScreenCheck::Faults& faults) {
  const Rect& seen = target.cut.seen;
  const SceneObject* cover = nullptr;
  int reached = 0, tried = 0;
  for (float x : {0.15f, 0.5f, 0.85f})
    for (float y : {0.15f, 0.5f, 0.85f}) {
      // Probes nine points, at 15, 50 and 85 percent of each side of the visible part.
      const Vector2 point = seen.Min() + Vector2::Scale(seen.Size(), {x, y});
      const Engine::Graphic* hit = Engine::InterfaceSystem::Get().FindAt(point);
      ++tried;
      if (hit && hit->Object().IsUnder(*target.object))
        ++reached;
      else if (hit)
        cover = &hit->Object();
    }
  // Misses that hit nothing at all name no culprit, so one successful probe is enough then.
  if (reached == tried || !cover) return reached > 0;
  // What a panel hides as a whole is put away; what it leaves half is forgotten.
  const SceneObject* other = TargetAround(cover);
  // A target reached at some points but covered at others is reported in any case. One that is
  // covered throughout is reported only if the cover leads to another handler that does not
  // contain the target.
  if (reached > 0 || (other && !target.object->IsUnder(*other)))
    faults.insert(PathOf(*target.object) + " lies under " + PathOf(*cover) + ".");
  // Keeps the covered target out of the pairwise comparison, which would report the same overlap
  // again.
  return false;
}

void CheckTargets(const std::vector<Engine::Graphic*>& graphics, ScreenCheck::Faults& faults) {
  const std::vector<Panel> panels = FindPanels(graphics);
  std::vector<Target> reachable;
  for (const Target& target : FindTargets(graphics)) {
    // The panel must lie in front. A target's place is its frontmost graphic, so its own graphics
    // can't put it away.
    const auto covers = [&](const Panel& panel) {
      return panel.place > target.place && IsSeen(Shared(panel.seen, target.cut.seen));
    };
    if (IsBackdrop(target.area) || std::ranges::any_of(panels, covers)) continue;
    const std::string path = PathOf(*target.object);
    // Measured on the whole area, so a button that is half scrolled out of a list does not pass
    // for a small one.
    if (std::min(target.area.width, target.area.height) < SmallestTarget() - Tolerance)
      faults.insert(path + " is too small to touch: " + Rounded(target.area.Size()) + ".");
    if (!target.cut.by.empty()) faults.insert(path + " is cut off by " + target.cut.by + ".");
    if (!IsOnScreen(target.area, target.cut)) faults.insert(path + " lies outside the safe area.");
    if (IsSeen(target.cut.seen) && CheckReach(target, faults)) reachable.push_back(target);
  }
  for (size_t i = 0; i < reachable.size(); ++i)
    for (size_t j = i + 1; j < reachable.size(); ++j) {
      const Target &one = reachable[i], &other = reachable[j];
      // A button inside a larger tappable area is allowed; only targets in separate branches may
      // not share visible space.
      if (!AreNested(*one.object, *other.object) && IsSeen(Shared(one.cut.seen, other.cut.seen)))
        faults.insert(PathOf(*one.object) + " overlaps " + PathOf(*other.object) + ".");
    }
}

bool IsReachable(const SceneObject& object) {
  // Tests the center alone. The object needs a RectTransform, which both callers establish by
  // asking IsShown first.
  const Engine::Graphic* hit =
      Engine::InterfaceSystem::Get().FindAt(RectTransform::Of(object)->ScreenCenter());
  return hit && hit->Object().IsUnder(object);
}

// What shows of an element; it may take touches beyond that.
Rect SeenOf(const SceneObject& object, const std::vector<Engine::Graphic*>& graphics) {
  std::optional<Rect> seen;
  for (const Engine::Graphic* graphic : graphics) {
    if (graphic->color.a < 0.05f || !graphic->Object().IsUnder(object)) continue;
    const RectTransform& element = *RectTransform::Of(graphic->Object());
    const Rect area = OnScreen(element, element.GetRect());
    seen = seen ? Around(*seen, area) : area;
  }
  // With nothing visible the Rect is empty, and an empty one overlaps no text.
  return seen.value_or(Rect());
}

// Whoever holds a stick reads nothing below that thumb.
void CheckThumbs(const std::vector<Engine::Graphic*>& graphics, ScreenCheck::Faults& faults) {
  for (const auto* stick : Engine::App::Current().scenes.FindAll<Engine::Joystick>()) {
    // A stick that is hidden, or covered at its center, can't be held at the moment and so hides
    // no text.
    if (!IsShown(stick->Object()) || !IsReachable(stick->Object())) continue;
    const Rect thumb = SeenOf(stick->Object(), graphics);
    for (const Engine::Graphic* graphic : graphics) {
      const auto* label = dynamic_cast<const Engine::Label*>(graphic);
      // The stick's own labels may lie under the thumb.
      if (!label || label->Text().empty() || label->Object().IsUnder(stick->Object())) continue;
      const Rect text = OnScreen(*RectTransform::Of(label->Object()), label->TextBounds());
      if (IsSeen(Shared(CutOf(label->Object(), text).seen, thumb)))
        faults.insert(Quoted(*label) + " lies under the thumb on " + PathOf(stick->Object()) + ".");
    }
  }
}

// The list that fills most of the screen; null where everything fits.
Engine::ScrollView* LongestList() {
  Engine::ScrollView* found = nullptr;
  float largest = 0;
  for (Engine::ScrollView* view : Engine::App::Current().scenes.FindAll<Engine::ScrollView>()) {
    const RectTransform* element = RectTransform::Of(view->Object());
    if (!view->vertical || !view->content || !IsShown(view->Object()) || !IsReachable(view->Object()))
      continue;
    const float size = element->Width() * element->Height();
    // Content that fits needs no paging. Of lists equal in size the first one found is kept.
    if (view->content->Height() <= element->Height() + Tolerance || size <= largest) continue;
    largest = size;
    found = view;
  }
  return found;
}

// A tap that does nothing in a panel would reach the button around it, and maybe close it.
void CheckCovers(ScreenCheck::Faults& faults) {
  // Begins above the cover, so its own click handler is no fault, and goes on to the root, so each
  // button around it is named.
  for (const Cover* cover : Engine::App::Current().scenes.FindAll<Cover>())
    for (const SceneObject* outer = cover->Object().Parent(); outer; outer = outer->Parent())
      if (outer->GetComponent<Engine::ClickHandler>())
        faults.insert(PathOf(cover->Object()) + " is part of the button " + PathOf(*outer) + ".");
}

}  // namespace

// Faults are unique by their wording: two labels with the same path and text that fail alike give
// one entry.
ScreenCheck::Faults ScreenCheck::Now() {
  const std::vector<Engine::Graphic*> shown = FindGraphics();
  Faults faults;
  for (const Engine::Graphic* graphic : shown)
    if (const auto* label = dynamic_cast<const Engine::Label*>(graphic); label && !label->Text().empty())
      CheckText(*label, faults);
  CheckTargets(shown, faults);
  CheckThumbs(shown, faults);
  CheckCovers(faults);
  return faults;
}

ScreenCheck::Faults ScreenCheck::In(const Engine::Vector2Int& size, const std::function<void()>& show) {
  const std::string shape = std::to_string(size.x) + "x" + std::to_string(size.y);
  Engine::RenderWorld::Get().screenSize = size;
  // A screen may need a moment to lay itself out anew.
  _app.RunFrames(3);
  if (show) show();
  // What moves in has arrived by then.
  _app.RunFrames(int(SettlingSeconds * 60));
  Faults faults;
  const auto look = [&](const std::string& moment) {
    // The size in front keeps the same fault in two shapes apart when the sets are merged.
    for (const std::string& fault : Now()) faults.insert(shape + ": " + fault);
    TakePicture(moment);
  };
  look(shape);
  // Held as a Ref and tested again in the loop, since the frames run in between may destroy the
  // list.
  const Engine::Ref<Engine::ScrollView> list = LongestList();
  if (!list) return faults;
  const float page = RectTransform::Of(list->Object())->Height();
  // Content of 2000 in a view of 600 gives 4 pages. The first has been looked at above, and the
  // others stand at 2/3, 1/3 and 0, the end of the list. With the limit of 8 the stops still span
  // the whole list, but lie further apart.
  const int pages = std::min(int(std::ceil(list->content->Height() / page)), MostPages);
  for (int i = 1; i < pages && list; ++i) {
    list->SetVerticalPosition(1 - float(i) / float(pages - 1));
    _app.RunFrames(2);
    look(shape + "-" + std::to_string(i + 1));
  }
  // Back to the top, so that the next shape starts from there.
  if (list) list->SetVerticalPosition(1);
  return faults;
}

ScreenCheck::Faults ScreenCheck::InAllShapes(const std::function<void()>& show) {
  Faults faults;
  for (const Engine::Vector2Int& size : Shapes) faults.merge(In(size, show));
  return faults;
}

void ScreenCheck::TakePicture(const std::string& moment) {
  const char* folder = std::getenv("KELBO_SCREENSHOTS");
  // Pictures are taken only when the variable names a folder; the checks work the same without it.
  if (!folder) return;
  const Engine::Vector2Int size = Engine::RenderWorld::Get().screenSize;
  // The renderer is added for the first picture and then stays in the app, so later pictures find
  // it.
  if (!_app.FindSystem<Engine::Renderer>()) {
    _app.AddSystem<Engine::Renderer>(Engine::RendererOptions{size});
    _app.RunFrame();  // some pictures in the scene are taken by the first frame that can draw
  }
  std::filesystem::create_directories(folder);
  // The second page of "gallery" at 390 by 844 becomes gallery-390x844-2.png.
  Engine::SaveScreenshot(std::string(folder) + "/" + _name + "-" + moment + ".png");
}

}  // namespace Kelbo
