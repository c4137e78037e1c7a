/*
 * Gives code one place for scene paths and build indices, as compile-time constants in two
 * separate groups. Being inline, they can be included from many source files without a definition
 * elsewhere.
 */
#pragma once

// The scenes that code loads, by path or by the launch profile's build index.
namespace Kelbo::Scenes {

inline constexpr const char* Loader = "Scenes/Main/Loader";
inline constexpr const char* Title = "Scenes/Main/Main";
inline constexpr const char* EditorTitle = "Scenes/Main/EditorMain";
inline constexpr const char* Edit = "Scenes/Main/Editor";
inline constexpr const char* Play = "Scenes/Main/Play";
inline constexpr const char* PlayLevel = "Scenes/Main/PlayLevel";
inline constexpr const char* Workshop = "Scenes/Main/Workshop";
inline constexpr const char* EmailLogin = "Scenes/Main/EmailLogin";
inline constexpr const char* BlockCreator = "Scenes/Main/BlockCreator";
inline constexpr const char* SpriteCreator = "Scenes/Main/SpriteCreator";
inline constexpr const char* Catch = "Scenes/Main/Catch";
inline constexpr const char* CatchLoader = "Scenes/Main/CatchLoader";
// The path has a capital B where the constant has a small one; the text is what counts for
// loading.
inline constexpr const char* CatchOnboarding = "Scenes/Main/CatchOnBoarding";
inline constexpr const char* CatchBoss = "Scenes/Main/CatchBoss";
// This one and Reset lie directly under Scenes, not under Main.
inline constexpr const char* Gallery = "Scenes/Gallery";
inline constexpr const char* Reset = "Scenes/Reset";
inline constexpr const char* CatchRaid = "Scenes/Main/CatchRaid";
inline constexpr const char* CatchReload = "Scenes/Main/CatchReload";

// Each product has its home under index 1.
inline constexpr int TitleSceneIndex = 1;
// The same number as TitleSceneIndex, so an index alone doesn't tell which scene is meant; that
// depends on the launch profile in use. The indices from here on have to agree with the order in
// that profile.
inline constexpr int CatchSceneIndex = 1;
inline constexpr int CatchPlayLevelIndex = 2;
inline constexpr int CatchOnboardingSceneIndex = 3;
inline constexpr int CatchMinibossSceneIndex = 4;
inline constexpr int CatchRaidSceneIndex = 5;
inline constexpr int CatchReloadSceneIndex = 6;

}  // namespace Kelbo::Scenes
