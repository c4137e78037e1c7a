/*
 * Tries out both carousels: each component hooks its logging to a bar in OnStart, then fills the
 * bar with its words.
 */
#include "Widgets/ScrollDemos.h"

#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Widgets/ScrollSnap.h"
#include "Widgets/ScrollTabBar.h"

namespace Kelbo {

void TestScrollSnap::OnStart() {
  scrollSnap->onElementSelected.Add(
      *this, [](int index) { Engine::Log::Info(Engine::Format("ELement selected: {0}", index)); });
  scrollSnap->onElementDeselectedEvent.Add(
      *this, [](int index) { Engine::Log::Info(Engine::Format("Element deselected: {0}", index)); });
  // After the listeners are added, so that the selection Populate makes is logged too.
  if (populatesOnStart) Populate();
}

// Selects the first word at once, with events.
void TestScrollSnap::Populate() { scrollSnap->Populate(items, true); }
void TestScrollSnap::AppendItem() { scrollSnap->AppendItem("new"); }

void TestScrollTabBar::OnStart() {
  tabBar->onElementSelectedEvent.Add(*this, [](int index, const std::string&) {
    Engine::Log::Info(Engine::Format("Element selected: {0}", index));
  });
  tabBar->Populate(items, true);
}

}  // namespace Kelbo
