/*
 * Checks the helpers for piece sets cut from templates: distances between corner codes, the lines
 * and dots drawn over a template, and the gallery that lays out the pieces of a set. Block
 * templates use cubes with eight corners and tile templates squares with four, which explains the
 * factors in the expected counts.
 */
#include <gtest/gtest.h>

#include "Builders/Slicers/DualUtils.h"
#include "Builders/Slicers/PieceSetGallery.h"
#include "Builders/Slicers/PieceSetSlicer.h"
#include "Builders/Slicers/TemplateOverlay.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo::Slicers {
namespace {

TEST(SlicersTest, DualCodesAreAsFarApartAsTheirNearestCorners) {
  const Vector3Int scale = VoxelLevelEditor::Slicer::PieceSetSlicer::defaultDistanceScale;
  // Bits 0 and 7 are opposite corners of the cube, so the weights of the three axes add up to 34.
  EXPECT_EQ(DualUtils::CalculateDualDistance(0b1, 0b1000'0000, scale), 9 + 16 + 9);
  // Bit 2 is one step away, at a cost of 16, and wins over bit 7 with 34.
  EXPECT_EQ(DualUtils::CalculateDualDistance(0b1, 0b1000'0100, scale), 16);
  // A code without corners has no nearest one, so the largest int stands for "no match".
  EXPECT_EQ(DualUtils::CalculateDualDistance(0b1, 0, scale), 2147483647);
  EXPECT_EQ(DualUtils::CalculateDualDistance(0b1, 0b1010, Vector2Int(1, 1)), 1);
  EXPECT_TRUE(DualUtils::HasFlag(0b111, 0b101));
  // Each bit of the second code must be set in the first; here bit 0 is missing.
  EXPECT_FALSE(DualUtils::HasFlag(0b110, 0b101));
}

TEST(SlicersTest, TemplatesShowTheirCellsAndCodes) {
  VoxelLevelEditor::Slicer::PieceSetTemplate blocks;
  blocks.primalGrid.Initialize(Vector3Int::One);
  EXPECT_TRUE(DrawTemplate(blocks.primalGrid).lines.empty());
  blocks.primalGrid.Set({0, 0, 0}, 1);
  // The three switches are tested one at a time. A single cell shows the 12 edges of its cube.
  EXPECT_EQ(DrawTemplate(blocks.primalGrid, {true, false, false}).lines.size(), 12u);
  EXPECT_EQ(DrawTemplate(blocks.primalGrid, {false, true, false}).lines.size(), 8u * 3)
      << "at the set corners";
  EXPECT_EQ(DrawTemplate(blocks.primalGrid, {false, false, true}).lines.size(), 8u * 3)
      << "one for each face";

  TopDownLevelEditor::Slicer::PieceSetTemplate tiles;
  tiles.primalGrid.Initialize(Vector2Int::One);
  tiles.primalGrid.Set({0, 0}, 1);
  const TemplateOverlay overlay = DrawTemplate(tiles.primalGrid, {true, false, false});
  ASSERT_EQ(overlay.dots.size(), 1u);
  // The grid's second axis is z in the world, so tiles lie flat at y = 0.
  EXPECT_EQ(overlay.dots[0], Engine::Vector3(0.5f, 0, 0.5f));
  EXPECT_EQ(overlay.lines.size(), 4u);
  EXPECT_EQ(DrawTemplate(tiles.primalGrid, {false, true, false}).lines.size(), 4u * 4) << "of every code";
  EXPECT_EQ(DrawTemplate(tiles.primalGrid, {false, false, true}).lines.size(), 4u * 2);
}

TEST(SlicersTest, TheGalleryShowsEveryPiece) {
  Engine::App app;
  VoxelLevelEditor::RegisterPieceSets(app.assets);
  VoxelLevelEditor::PieceSetGallery gallery;
  gallery.pieceSet = app.assets.Get<VoxelLevelEditor::PieceSet>("Wood");
  const Engine::SceneObject& root = gallery.CreatePieces();
  EXPECT_EQ(root.name, "Wood");
  // Eight corners allow 256 codes; without the empty and the full one, 254 remain.
  EXPECT_EQ(root.Children().size(), 254u) << "all but nothing and what is hidden";
  EXPECT_EQ(root.FindChild("Piece 3")->transform.LocalPosition(), Engine::Vector3(6, 0, 0));
}

}  // namespace
}  // namespace Kelbo::Slicers
