/*
 * Keeps the editor in step with what happens to the open draft from outside. It passes joined
 * copies on to TakeIn, and tells the player by a question when the game can no longer be changed.
 * To open a draft anew, it notes the player's place, saves and closes the game and loads the Edit
 * scene again. The follower in the new scene puts the player back once the loader has processed
 * the data. The note is kept in a StatefulObject, outside the scene, and is used up by the first
 * return.
 */
#include "EditorUI/NewerDraft.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Editor/Autosave.h"
#include "Editor/EditorStateController.h"
#include "Editor/EntityProxyController.h"
#include "Editor/ExitEditor.h"
#include "Editor/GameEditor.h"
#include "Editor/GameEditorCameraMovement.h"
#include "Editor/OpenGame.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TakeIn.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldGridUI.h"
#include "EditorUI/BringBack.h"
#include "EditorUI/EditorPage.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/PublishUI.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ObjectID.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Storage/GameData.h"

namespace Kelbo::Scenes {
namespace {

// Where the player is in the editor, for when the game opens anew.
class PlaceInEditor final : public StatefulObject {
 public:
  // Things of the game are kept by GUID or number, not by pointer, because loading builds them
  // anew. At most one of `selected` and `stoodFor` is filled.
  struct Place {
    std::string game;
    GameEditorCameraMovement::View view;
    std::shared_ptr<ObjectID> page;
    std::string selected;  // an instance
    std::string stoodFor;  // an entity that is open without one
    std::string inHand;    // an entity
    int piece = -1;        // of the ground
    std::string block;     // the same, if it has a GUID: friends may have painted others before it
    bool isErasing = false;
    PaintModeController::Way painting;
    int screen = 0;  // of the game
    std::string world;
    std::vector<Loss> losses;  // which can still come back
  };
  // Empty except between Remember and the next Return.
  std::optional<Place> place;
};

class DraftFollower final : public Engine::Component {
 public:
  EditorObjects editor;
  Engine::Ref<EditorUI> ui;
  Engine::Ref<PublishUI> publish;
  Engine::Ref<BringBack> back;
  Engine::Ref<Engine::SceneObject> parted, shutOut;  // questions
  Engine::Ref<Engine::Label> whyParted, whyShutOut;

  // Reads `editor` and `ui`, so FollowDraft must have filled them before this runs.
  void OnCreated() override {
    StateOf<OpenGame>()->onShutOut.Add(*this, [this] { Tell(""); });
    StateOf<OpenGame>()->onJoined.Add(
        *this, [this](const GameCopy& here, const GameCopy& joined) { TakeIn(editor, here, joined); });
    editor.loader->onDataProcessed.Add(*this, [this] { Return(); });
    ui->onPageChanged.Add(*this, [this] {
      // Only work pages are noted, so a player who is elsewhere returns to the work page they had
      // last.
      if (IsOnWork()) _workPage = ui->CurrentPageId();
    });
  }

  // The order matters: the place is read while the old game and its scene still stand, and saving
  // is begun before closing. Neither the save nor the scene load is waited for.
  void Open(const std::string& guid) {
    Remember(guid);
    StateOf<OpenGame>()->Save().Detach();  // what was changed at the last moment
    StateOf<OpenGame>()->Close();
    const auto& world = editor.play.rooms->CurrentWorld();
    StateOf<CurrentGame>()->Open({.guid = guid, .world = world ? world->Guid() : ""});
    Engine::App::Current().scenes.Load(Edit).Detach();
  }
  void OpenOther() { Open(_other); }

 private:
  bool IsOn(std::initializer_list<PageName> pages) const {
    return std::ranges::any_of(pages,
                               [&](PageName page) { return ui->CurrentPageId() == EditorPageId(page); });
  }

  bool IsOnWork() const { return IsOn({PageName::Ground, PageName::Things, PageName::Screen}); }

  // Nobody is torn away from a workshop, a dialog or a field, nor from a list or a rule as long as a
  // friend is building.
  bool IsFree() const {
    constexpr double pause = 6;
    if (!Object().IsActiveInHierarchy() || Engine::InterfaceSystem::Get().Focused()) return false;
    const bool isInPanel =
        !OpenPanels::Get().IsEmpty() || publish->Object().IsActive() || editor.worldGrid->Object().IsActive();
    if (isInPanel) return false;
    return IsOnWork() || IsOn({PageName::Abilities}) || pause > 0;
  }

  // Only reads the editor, apart from storing the result, and replaces a place noted earlier.
  void Remember(const std::string& guid) {
    const auto selection = StateOf<SelectedInstanceData>();
    const auto palette = StateOf<EntityPaletteData>();
    PlaceInEditor::Place place{guid, Camera().CurrentView(), _workPage};
    const Instance* selected = selection->GetInstance();
    // With overrides allowed the instance itself was selected; otherwise it merely stands for its
    // entity, and that is what gets opened again.
    if (selected && selection->IsOverrideAllowed()) place.selected = selected->Guid();
    if (selected && !selection->IsOverrideAllowed()) place.stoodFor = selected->GetEntity().guid;
    // Index 0 and below count as nothing in hand, and `inHand` stays empty.
    if (palette->SelectedEntityIndex() > 0) place.inHand = palette->SelectedEntity()->guid;
    if (const auto* builder = editor.play.rooms->CurrentBuilder()) {
      place.piece = builder->SelectedPieceIndex();
      // The GUID is noted beside the number, and TakePiece prefers it. Without a builder or a
      // selected piece, `piece` stays below 0 and is skipped on return.
      if (place.piece >= 0) place.block = builder->GetPieceSets().at(size_t(place.piece))->Guid();
    }
    // The eraser is told differently by page: on Ground it is piece 0, on Things the palette
    // knows. On other pages it counts as not in hand.
    place.isErasing =
        IsOn({PageName::Ground}) ? place.piece == 0 : IsOn({PageName::Things}) && palette->IsEraserSelected();
    place.painting = editor.paintMode->CurrentWay();
    place.screen = Views().CurrentView();
    if (const auto& world = editor.play.rooms->CurrentWorld()) place.world = world->Guid();
    // The other one of two drafts has lost nothing.
    if (guid == StateOf<CurrentGame>()->Guid()) place.losses = back->Offered();
    StateOf<PlaceInEditor>()->place = std::move(place);
  }

  void Return() {
    // Taken out before the check, so a second round of data processing moves nobody, and a place
    // noted for another game is dropped instead of waiting for it.
    const auto place = std::exchange(StateOf<PlaceInEditor>()->place, std::nullopt);
    if (!place || place->game != StateOf<CurrentGame>()->Guid()) return;
    Camera().ReturnTo(place->view);
    TakePiece(*place);
    Views().ShowView(place->screen);
    // Must come before the eraser is taken up below, since opening a page would put it away again.
    ui->ShowPage(*place->page);
    const auto& entities = editor.editor->library->entities;
    // Something deleted in the meantime isn't found by its GUID, and that step is left out while
    // the rest goes on.
    if (const auto entity = entities.GetByGuid(place->inHand))
      StateOf<EntityPaletteData>()->SelectEntity(*entity);
    if (place->isErasing) TakeEraser(*ui->GetPage(*place->page)->strip);
    editor.paintMode->ReturnTo(place->painting);
    if (Instance* selected = editor.stage->GetInstanceByGuid(place->selected))
      StateOf<SelectedInstanceData>()->SetInstance(*selected, true);
    if (const auto entity = entities.GetByGuid(place->stoodFor)) editor.proxies->Edit(entity);
    // Losses are offered only in the world they were noted in.
    if (editor.play.rooms->CurrentWorld()->Guid() == place->world) OfferAgain(place->losses);
  }

  // Pages put it away when they open.
  static void TakeEraser(ToggleStrip& strip) {
    // Expects the eraser to be the strip's first item. The event is raised by hand so that its
    // listeners act on the choice as well.
    strip.Select(0);
    strip.onSelectionChanged(0);
  }

  // A piece with a GUID is found wherever it is now: one noted at 3 is taken at 4 if another came
  // before it. One without goes by number, capped at the end, so 7 among 5 pieces selects nothing.
  void TakePiece(const PlaceInEditor::Place& place) const {
    LevelBuilderBase* builder = editor.play.rooms->CurrentBuilder();
    if (!builder || place.piece < 0) return;
    const auto& pieces = builder->GetPieceSets();
    const auto piece = place.block.empty() ? pieces.begin() + std::min(place.piece, int(pieces.size()))
                                           : std::ranges::find(pieces, place.block,
                                                               [](const auto& each) { return each->Guid(); });
    if (piece != pieces.end()) builder->SelectPiece(int(piece - pieces.begin()));
  }

  void OfferAgain(const std::vector<Loss>& losses) const {
    for (const Loss& loss : losses) {
      // A loss without `restoreAnew` has no way back in a newly loaded editor.
      if (!loss.restoreAnew) continue;
      // Captures copies, because `losses` belongs to the place that Return drops when it ends,
      // while the offer may be taken up much later. By then the editor may be gone, hence the
      // check.
      const auto restore = [in = editor.editor, restoreAnew = loss.restoreAnew] {
        if (in) restoreAnew(*in);
      };
      editor.editor->events->onDeleted({loss.sentence, restore, loss.restoreAnew});
    }
  }

  void Tell(const std::string& other) {
    _other = other;
    const std::string own = "\"" + StateOf<CurrentGame>()->GetGameData()->title + "\"";
    // Both texts are written each time, whichever question is shown; the last statement picks one.
    whyParted->SetText("It was changed here and elsewhere at the same time. Yours is called " + own +
                       " from now on.");
    whyShutOut->SetText(
        "Its maker has shared it with everybody, deleted it, or makes it alone now. What you made is a "
        "game of your own: " +
        own + ".");
    publish->Object().SetActive(false);
    // By which the player finds it.
    if (const auto pictures = editor.exit->pictures)
      pictures->CaptureDraft(StateOf<CurrentGame>()->Guid()).Detach();
    (other.empty() ? shutOut : parted)->SetActive(true);
  }

  GameEditorCameraMovement& Camera() const {
    return editor.cameraTarget->Require<GameEditorCameraMovement>();
  }

  ViewSelectionController& Views() const {
    return *editor.states->Object().GetInChildren<ViewSelectionController>(true);
  }

  std::string _other;
  // Starts with a real page because Return dereferences it: a place noted before any page change
  // still needs one.
  std::shared_ptr<ObjectID> _workPage = EditorPageId(PageName::Ground);  // the last one
};

}  // namespace

void FollowDraft(const Engine::Ui& screen, EditorUI& ui, PublishUI& publish, BringBack& back,
                 const EditorObjects& editor) {
  using Engine::ButtonLook;
  auto& follower = screen.Get<DraftFollower>();
  follower.editor = editor;
  follower.ui = &ui;
  follower.publish = &publish;
  follower.back = &back;
  // Holds its own copy of `exit`, as the buttons are pressed long after this function has
  // returned.
  const auto stay = [exit = editor.exit] { exit->Stay(); };
  follower.whyParted =
      &AddQuestion(screen, follower.parted, "There are two of this game now", "",
                   {{"Go on with mine", ButtonLook::Primary, stay},
                    {"Open the other", ButtonLook::Normal, [&follower] { follower.OpenOther(); }}});
  follower.whyShutOut = &AddQuestion(screen, follower.shutOut, "You can't change this game any more", "",
                                     {{"Go on with mine", ButtonLook::Primary, stay}});
}

}  // namespace Kelbo::Scenes
