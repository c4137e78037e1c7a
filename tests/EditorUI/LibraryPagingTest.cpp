#include "EditorUI/Libraries/LibraryUI.h"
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

}  // namespace
}  // namespace Kelbo
