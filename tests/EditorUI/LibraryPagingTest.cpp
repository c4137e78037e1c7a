#include "EditorUI/Libraries/LibraryUI.h"
#include "Engine/Interface/ScrollView.h"
#include "Widgets/StripItems.h"
#include "Widgets/ZuboButton.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

class LibraryPagingTest : public Engine::InterfaceTest {};

TEST_F(LibraryPagingTest, ATabShowsItsPageAndWithoutTabsTheFirstShows) {
  const Engine::Ui column = screen.AddColumn();
  auto& library = column.Get<LibraryUIPaged>();
  library.toggleStrip = &ToggleStrip::In(column.AddRow(), StripItems::Tab());
  for (const char* title : {"Things", "Kits"}) library.pages.emplace_back(title, column.AddPanel().Object());
  const auto shown = [&] {
    std::string titles;
    for (const auto& page : library.pages) titles += page.page->IsActive() ? page.title : "";
    return titles;
  };
  library.SetPagingVisible(true);
  app.RunFrames(3);
  EXPECT_EQ(shown(), "Things");
  Tap(*library.toggleStrip->Buttons().at(1));
  EXPECT_EQ(shown(), "Kits");
  library.SetPagingVisible(false);
  EXPECT_EQ(shown(), "Things");
  EXPECT_FALSE(library.toggleStrip->IsLive());
  library.SetPagingVisible(true);
  EXPECT_EQ(shown(), "Kits");
}

// Whoever taps on at the end of a row chooses nothing by that.
TEST_F(LibraryPagingTest, TheWayToMoreStaysUnderTheFinger) {
  auto& library = screen.AddColumn().Get<LibraryUI>();
  library.content = &library.Object();
  library.nestedScrollRect = LibraryRow::MakeTemplate(StripItems::Tab({.isReselectable = true}));
  std::vector<std::shared_ptr<ToggleData>> items;
  for (const char* name : {"To run", "To jump", "To swim", "To climb", "To dig", "To fly", "To sing"})
    items.push_back(std::make_shared<ToggleData>(name));
  const LibraryRow& row = library.AddList("Moves", items, 0);
  int chosen = 0;
  library.onLibraryElementSelected.Add(library, [&](int, int) { ++chosen; });
  app.RunFrames(5);
  const auto* more = row.strip->Object().GetInChildren<Engine::Icon>();
  ASSERT_TRUE(more);
  const Engine::Vector2 place = Center(*more);
  for (int i = 0; i < 8; ++i) player.Tap(place).Wait(0.3f).Finish();
  EXPECT_EQ(chosen, 0);
  EXPECT_FLOAT_EQ(row.strip->scrollRect->NormalizedPosition().x, 1);
}

}  // namespace
}  // namespace Kelbo
