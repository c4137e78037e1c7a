#include "Builders/Edifice/BuildingPieces.h"

namespace Kelbo::EdificeLevelEditor {
namespace {

using Cut = PieceDrawer::Cut;
using Shapes = std::vector<ToyShape>;

constexpr float Block = PieceDrawer::block, SlotWidth = PieceDrawer::slot, Half = Block / 2;
// Of a tiled roof; a slot is as high.
constexpr float RoofHeight = SlotWidth;

constexpr auto White = "#FFF8EC", Glass = "#8FD3F4", Wood = "#B9774A", DarkWood = "#8E5A3B", Gold = "#FFC83D",
               Pink = "#FF8FB8", Red = "#F4645F", Green = "#58B56B", Yellow = "#FFD95A", Ink = "#4B3F5C";
constexpr auto Plaster = "#FFE9BF", Tile = "#EE6F57", DarkTile = "#DB5A48";
constexpr auto Stone = "#D3D8E8", DarkStone = "#B3BBD3", PaleStone = "#E6EAF5", Cone = "#8E7BEA",
               Paving = "#C6CCDF";
constexpr auto Marble = "#FFF1DC", MarbleShade = "#F0D9B8";
constexpr auto Lawn = "#8BD46E", DarkLawn = "#7DC862", Soil = "#B98A5E";

// The middle part of a wall with what is on it.
Shape DrawWall(std::string_view color, const Shapes& shapes = {}) {
  return PieceDrawer().OnEdge().Moulding({{0, 0, color}, {0, Block}}).WallToys(shapes).Finish();
}

Shapes Join(Shapes shapes, const Shapes& more) {
  shapes.insert(shapes.end(), more.begin(), more.end());
  return shapes;
}

// ---- Cottages

Shapes CottageWindow(const char* shutters) {
  return {Box(White, {Half, 2.05f, 0}, {1.3f, 1.5f, .2f}),
          Box(Glass, {Half, 2.05f, -.03f}, {1.04f, 1.24f, .2f}, .03f),
          Box(White, {Half, 2.05f, -.06f}, {.1f, 1.24f, .2f}, .03f),
          Box(White, {Half, 2.05f, -.06f}, {1.04f, .1f, .2f}, .03f),
          Box(shutters, {1.03f, 2.05f, -.05f}, {.56f, 1.46f, .14f}),
          Box(shutters, {2.97f, 2.05f, -.05f}, {.56f, 1.46f, .14f}),
          Box(White, {1.03f, 2.05f, -.1f}, {.3f, 1.1f, .1f}, .03f),
          Box(White, {2.97f, 2.05f, -.1f}, {.3f, 1.1f, .1f}, .03f)};
}

Shapes FlowerBox() {
  Shapes shapes{Box(Wood, {Half, 1.2f, -.24f}, {1.5f, .3f, .4f}),
                Ball(Green, {Half, 1.36f, -.24f}, {1.44f, .3f, .38f}, 8)};
  const char* colors[] = {Pink, Yellow, Red, White};
  for (int i = 0; i < 4; ++i)
    shapes.push_back(
        Ball(colors[i], {1.45f + .37f * float(i), 1.47f + .05f * float(i % 2), -.3f}, {.26f, .24f, .26f}, 6));
  return shapes;
}

Shapes CottageDoor(const char* color) {
  return {Box(White, {Half, 1.25f, 0}, {1.6f, 2.5f, .24f}),
          Tube(White, {Half, 2.5f, 0}, {1.6f, .24f, 1.2f}, .05f, 16).Turn(90, 0, 0),
          Box(color, {Half, 1.2f, -.04f}, {1.26f, 2.4f, .24f}),
          Tube(color, {Half, 2.4f, -.04f}, {1.26f, .24f, .96f}, .05f, 16).Turn(90, 0, 0),
          Ball(Glass, {Half, 2.25f, -.12f}, {.56f, .5f, .14f}, 10),
          Ball(Gold, {2.42f, 1.15f, -.2f}, {.16f, .16f, .14f}, 8),
          Box(PaleStone, {Half, .08f, -.36f}, {1.9f, .18f, .8f}),
          Ball(Yellow, {3.05f, 2.2f, -.2f}, {.3f, .36f, .3f}, 8),
          Box(DarkWood, {3.05f, 2.4f, -.12f}, {.3f, .08f, .34f}, .03f)};
}

Shapes Balcony() {
  Shapes shapes{Box(White, {Half, 1.75f, 0}, {1.4f, 2.3f, .2f}),
                Box(Glass, {Half, 1.75f, -.04f}, {1.14f, 2.06f, .2f}, .03f),
                Box(White, {Half, 1.75f, -.07f}, {.1f, 2.06f, .2f}, .03f),
                Box(Wood, {Half, .52f, -.5f}, {2.5f, .2f, 1.05f}),
                Box(White, {Half, 1.42f, -.94f}, {2.5f, .13f, .13f}),
                Box(White, {.82f, 1.42f, -.5f}, {.13f, .13f, .96f}),
                Box(White, {3.18f, 1.42f, -.5f}, {.13f, .13f, .96f})};
  for (int i = 0; i < 6; ++i)
    shapes.push_back(Box(White, {.82f + .472f * float(i), 1, -.94f}, {.12f, .84f, .12f}, .03f));
  shapes.push_back(Ball(Pink, {1.1f, 1.56f, -.94f}, {.3f, .26f, .3f}, 8));
  shapes.push_back(Ball(Yellow, {1.4f, 1.55f, -.94f}, {.26f, .24f, .26f}, 8));
  return shapes;
}

Shapes RoundWindow() {
  return {Hoop(White, {Half, 2.1f, -.04f}, {1.4f, .24f, 1.4f}, .14f, 18).Turn(90, 0, 0),
          Tube(Glass, {Half, 2.1f, 0}, {1.1f, .14f, 1.1f}, .02f, 18).Turn(90, 0, 0),
          Box(White, {Half, 2.1f, -.05f}, {.1f, 1.1f, .14f}, .03f),
          Box(White, {Half, 2.1f, -.05f}, {1.1f, .1f, .14f}, .03f)};
}

Variants DrawCottageWalls(bool isOnGround) {
  const Shape window = DrawWall(Plaster, CottageWindow(Green)),
              flowers = DrawWall(Plaster, Join(CottageWindow("#57A5F2"), FlowerBox()));
  if (isOnGround)
    return {{DrawWall(Plaster, CottageDoor("#57A5F2")), 1},
            {DrawWall(Plaster, CottageDoor(Red)), 1},
            {window, 1},
            {flowers, 1.5f}};
  return {{window, 1},
          {flowers, 1.5f},
          {DrawWall(Plaster, Balcony()), 1},
          {DrawWall(Plaster, RoundWindow()), .7f}};
}

// From the wall out under the eaves, around them, and up over four rows of tiles.
const Cut& TilesCut() {
  static const Cut cut = [] {
    constexpr float Eaves = -.42f, Low = -.12f, Lip = .1f;
    constexpr int Rows = 4;
    Cut points{{0, 0, Wood}, {Eaves, Low, White}};
    for (int row = 0; row < Rows; ++row) {
      const auto at = [&](int i) { return float(i) / Rows; };
      const auto depth = [&](float t) { return Engine::Lerp(Eaves, SlotWidth, t); };
      const auto height = [&](float t) { return Engine::Lerp(Low, RoofHeight - Lip, t); };
      const char* color = row % 2 ? DarkTile : Tile;
      points.push_back({depth(at(row)), height(at(row)) + Lip * 1.6f, color});
      points.push_back({depth(at(row + 1)), height(at(row + 1)) + Lip, row + 1 < Rows ? DarkTile : Tile});
    }
    return points;
  }();
  return cut;
}

// ---- Castles

Shapes CastleWindow() {
  return {Box(PaleStone, {Half, 1.85f, 0}, {1.1f, 1.5f, .24f}),
          Tube(PaleStone, {Half, 2.6f, 0}, {1.1f, .24f, 1.1f}, .05f, 16).Turn(90, 0, 0),
          Box(Ink, {Half, 1.85f, -.03f}, {.76f, 1.3f, .24f}, .03f),
          Tube(Ink, {Half, 2.5f, -.03f}, {.76f, .24f, .76f}, .03f, 16).Turn(90, 0, 0),
          Box(Yellow, {Half, 1.85f, -.05f}, {.58f, 1.2f, .24f}, .03f),
          Tube(Yellow, {Half, 2.45f, -.05f}, {.58f, .24f, .58f}, .03f, 16).Turn(90, 0, 0),
          Box(Ink, {Half, 2, -.08f}, {.08f, 1.4f, .22f}, .02f),
          Box(Ink, {Half, 1.9f, -.08f}, {.58f, .08f, .22f}, .02f),
          Box(PaleStone, {Half, 1.08f, -.1f}, {1.3f, .18f, .36f})};
}

Shapes Bricks() {
  return {Box(PaleStone, {1.66f, 3.3f, 0}, {.6f, .3f, .1f}),
          Box(DarkStone, {2.35f, 2.7f, 0}, {.56f, .3f, .1f}),
          Box(DarkStone, {1.7f, 1.4f, 0}, {.6f, .3f, .1f}), Box(PaleStone, {2.3f, .9f, 0}, {.5f, .3f, .1f})};
}

Shapes Banner(const char* color) {
  return {Box(Gold, {Half, 3.35f, -.1f}, {1.3f, .14f, .16f}),
          Box(color, {Half, 2.4f, -.07f}, {1.05f, 1.8f, .1f}, .03f),
          Box(color, {1.74f, 1.42f, -.07f}, {.5f, .5f, .1f}, .03f),
          Box(color, {2.26f, 1.42f, -.07f}, {.5f, .5f, .1f}, .03f),
          Plate(Yellow, StarOutline(), {Half, 2.5f, -.13f}, {.7f, .7f, .12f}, .03f)};
}

Shapes Gate() {
  Shapes shapes{Box(PaleStone, {Half, 1.2f, 0}, {2.3f, 2.4f, .34f}),
                Tube(PaleStone, {Half, 2.4f, 0}, {2.3f, .34f, 1.7f}, .06f, 18).Turn(90, 0, 0),
                Box(Wood, {Half, 1.15f, -.05f}, {1.8f, 2.3f, .34f}),
                Tube(Wood, {Half, 2.3f, -.05f}, {1.8f, .34f, 1.4f}, .05f, 18).Turn(90, 0, 0),
                Box(Ink, {Half, .8f, -.09f}, {1.8f, .14f, .32f}, .03f),
                Box(Ink, {Half, 1.9f, -.09f}, {1.8f, .14f, .32f}, .03f),
                Box(DarkWood, {Half, 1.45f, -.08f}, {.08f, 2.9f, .32f}, .02f),
                Hoop(Gold, {1.76f, 1.3f, -.27f}, {.26f, .1f, .26f}, .2f, 10).Turn(90, 0, 0),
                Hoop(Gold, {2.24f, 1.3f, -.27f}, {.26f, .1f, .26f}, .2f, 10).Turn(90, 0, 0),
                Box(DarkStone, {Half, .07f, -.4f}, {2.5f, .16f, .8f})};
  return shapes;
}

Variants DrawCastleWalls(bool isOnGround) {
  const Shape window = DrawWall(Stone, CastleWindow()), bricks = DrawWall(Stone, Bricks());
  if (isOnGround) return {{DrawWall(Stone, Gate()), 1.2f}, {window, 1}, {bricks, .8f}};
  return {
      {window, 2}, {bricks, .6f}, {DrawWall(Stone, Banner(Pink)), .6f}, {DrawWall(Stone, Banner(Cone)), .6f}};
}

// A low wall around a terrace, with teeth.
const Cut TerraceCut{
    {0, -.3f, DarkStone}, {-.12f, -.16f, PaleStone}, {-.12f, .5f, PaleStone}, {.3f, .5f, Stone}, {.3f, .02f}};

ToyShape Tooth(float x, float z, bool isAlongX) {
  return Box(PaleStone, {x, .68f, z},
             isAlongX ? Engine::Vector3(.72f, .5f, .42f) : Engine::Vector3(.42f, .5f, .72f), .06f);
}

Shapes Turret() {
  return {Tube(PaleStone, {.2f, .35f, .2f}, {1.15f, 1.1f, 1.15f}, .08f, 14).Top(1.12f),
          Tube(Cone, {.2f, 1.55f, .2f}, {1.55f, 1.4f, 1.55f}, .05f, 14).Top(.06f),
          Ball(Gold, {.2f, 2.3f, .2f}, {.24f, .24f, .24f}, 8)};
}

// ---- Halls

// An arch from pillar to pillar, as thick as they are.
Shape DrawArch() {
  PieceDrawer drawer;
  constexpr int Parts = 8;
  constexpr float Left = .55f, Right = Block - Left, Spring = 2.3f, Top = 3.35f, Front = .08f, Back = .62f;
  const auto at = [&](int i) {
    const float angle = Engine::Pi * float(i) / Parts;
    return Engine::Vector2(Half - std::cos(angle) * (Right - Left) / 2,
                           Spring + std::sin(angle) * (Top - Spring));
  };
  for (int i = 0; i < Parts; ++i) {
    const auto a = at(i), b = at(i + 1);
    drawer.Quad({{{a.x, a.y, Front}, {a.x, Block, Front}, {b.x, Block, Front}, {b.x, b.y, Front}}}, Marble);
    drawer.Quad({{{b.x, b.y, Back}, {b.x, Block, Back}, {a.x, Block, Back}, {a.x, a.y, Back}}}, Marble);
    drawer.Quad({{{a.x, a.y, Back}, {a.x, a.y, Front}, {b.x, b.y, Front}, {b.x, b.y, Back}}}, MarbleShade);
  }
  return drawer
      .Toys({Box(MarbleShade, {Half, 3.5f, .06f}, {.42f, .62f, .24f}),
             Box(MarbleShade, {Half, 3.88f, .05f}, {Block, .2f, .2f}, .03f)})
      .Finish();
}

Shape DrawPillar() {
  constexpr float Middle = .4f, Width = .62f;
  return PieceDrawer()
      .Toys({Tube(Marble, {Middle, Half, Middle}, {Width, Block, Width}, .02f, 14),
             Tube(MarbleShade, {Middle, .16f, Middle}, {.84f, .34f, .84f}, .08f, 14),
             Tube(MarbleShade, {Middle, 2.3f, Middle}, {.84f, .26f, .84f}, .08f, 14),
             Box(Marble, {.36f, 3.2f, .36f}, {.62f, 1.6f, .62f}, .02f)})
      .SolidBox({.1f, 0, .1f}, {.7f, Block, .7f})
      .Finish();
}

Shape DrawCeiling() {
  return PieceDrawer()
      .Quad({{{0, 3.7f, Block}, {0, 3.7f, 0}, {Block, 3.7f, 0}, {Block, 3.7f, Block}}}, MarbleShade)
      .Toys({Tube(DarkWood, {Half, 3.5f, Half}, {.06f, .5f, .06f}, .01f, 6),
             Ball(Yellow, {Half, 3.15f, Half}, {.46f, .4f, .46f}, 10),
             Tube(Gold, {Half, 3.34f, Half}, {.36f, .12f, .36f}, .03f, 10)})
      .SolidBox({0, 3.7f, 0}, {Block, Block, Block})
      .Finish();
}

// ---- Floors

PieceDrawer DrawPlane(float height, std::string_view color, std::string_view other) {
  PieceDrawer drawer;
  for (int x = 0; x < 2; ++x)
    for (int z = 0; z < 2; ++z) {
      const float left = Half * float(x), back = Half * float(z);
      drawer.Quad({{{left, height, back},
                    {left, height, back + Half},
                    {left + Half, height, back + Half},
                    {left + Half, height, back}}},
                  (x + z) % 2 ? color : other);
    }
  return drawer;
}

Shape DrawUnderside(std::string_view color) {
  return PieceDrawer().Quad({{{0, 0, Block}, {0, 0, 0}, {Block, 0, 0}, {Block, 0, Block}}}, color).Finish();
}

Variants DrawTerraceFloor() {
  const auto floor = [](const Shapes& shapes) {
    return DrawPlane(.02f, Stone, Paving).Toys(shapes).Finish();
  };
  return {{floor({}), 4},
          {floor({Tube(Wood, {Half, 1.4f, Half}, {.14f, 2.8f, .14f}, .03f, 8),
                  Ball(Gold, {Half, 2.85f, Half}, {.26f, .26f, .26f}, 8),
                  Box(Pink, {2.62f, 2.35f, Half}, {1.15f, .72f, .08f}, .03f),
                  Plate(Yellow, StarOutline(), {2.62f, 2.35f, Half}, {.5f, .5f, .14f}, .03f),
                  Tube(DarkStone, {Half, .12f, Half}, {.6f, .24f, .6f}, .06f, 10)}),
           1}};
}

Variants DrawRoofTop() {
  const auto roof = [](const Shapes& shapes) {
    PieceDrawer drawer;
    drawer.Quad({{{SlotWidth, RoofHeight, SlotWidth},
                  {SlotWidth, RoofHeight, 2 * SlotWidth},
                  {2 * SlotWidth, RoofHeight, 2 * SlotWidth},
                  {2 * SlotWidth, RoofHeight, SlotWidth}}},
                Tile);
    return drawer.Toys(shapes).Finish();
  };
  return {
      {roof({}), 1.5f},
      {roof({Box(DarkTile, {Half, RoofHeight + .12f, Half}, {SlotWidth, .34f, SlotWidth}, .08f).Top(.5f)}),
       2},
      {roof({Box(White, {Half, RoofHeight + .5f, Half}, {.7f, 1.1f, .7f}),
             Box(DarkTile, {Half, RoofHeight + 1.08f, Half}, {.9f, .22f, .9f}),
             Tube(Wood, {Half, RoofHeight + 1.25f, Half}, {.36f, .3f, .36f}, .04f, 10)}),
       1}};
}

}  // namespace

// ---- The middle layer of a block

Variants DrawWalls(BlockKind kind, bool isOnGround) {
  static const Variants arch{{DrawArch()}};
  return kind == BlockKind::Cottage  ? DrawCottageWalls(isOnGround)
         : kind == BlockKind::Castle ? DrawCastleWalls(isOnGround)
                                     : arch;
}

Shape DrawWallCorner(BlockKind kind, Joints joints) {
  if (kind == BlockKind::Air) return nullptr;
  if (kind == BlockKind::Hall) return DrawPillar();
  if (joints.left && joints.back) return nullptr;
  const bool isCastle = kind == BlockKind::Castle;
  PieceDrawer drawer;
  drawer.OnCorner(joints).Moulding({{0, 0, isCastle ? Stone : Plaster}, {0, Block}});
  if (!joints.left && !joints.back)
    drawer.Toys({isCastle ? Tube(PaleStone, {.2f, Half, .2f}, {.95f, Block, .95f}, .01f, 14)
                          : Box(Wood, {.13f, Half, .13f}, {.42f, Block, .42f}, .04f)});
  return drawer.Finish();
}

Variants DrawVolume(BlockKind kind) { return {{kind == BlockKind::Hall ? DrawCeiling() : nullptr}}; }

// ---- Its foot

static PieceDrawer& DrawFootCut(PieceDrawer& drawer, Foot foot) {
  switch (foot) {
    case Foot::Tiles:
      return drawer.Moulding(TilesCut()).TrimMoulding({{-.3f, 0}, {SlotWidth, RoofHeight}});
    case Foot::Terrace:
      return drawer.Moulding(TerraceCut).TrimMoulding({{0, 0}, {0, .9f}, {.3f, .9f}, {.3f, 0}});
    case Foot::CottageStorey:
      return drawer.Moulding({{0, -.16f, Wood}, {-.12f, -.16f, Wood}, {-.12f, .16f, Wood}, {0, .16f}});
    case Foot::CottageBase:
      return drawer.Moulding({{-.12f, 0, DarkStone}, {-.12f, .4f, PaleStone}, {0, .46f}});
    case Foot::CastleStorey:
      return drawer.Moulding(
          {{0, -.12f, DarkStone}, {-.1f, -.08f, PaleStone}, {-.1f, .12f, PaleStone}, {0, .16f}});
    case Foot::CastleBase:
      return drawer.Moulding({{-.18f, 0, DarkStone}, {-.1f, .6f, DarkStone}, {0, .7f}});
    default:
      return drawer;
  }
}

static bool HasFootCut(Foot foot) { return foot != Foot::Open && foot != Foot::Hall; }

// The flat part of a roof, and the gables where it could meet another kind of roof.
static PieceDrawer& DrawLevelRoof(PieceDrawer& drawer, float left) {
  const float right = left + SlotWidth;
  return drawer
      .Quad({{{left, RoofHeight, 0},
              {left, RoofHeight, SlotWidth},
              {right, RoofHeight, SlotWidth},
              {right, RoofHeight, 0}}},
            Tile)
      .Quad({{{left, 0, 0}, {left, RoofHeight, 0}, {right, RoofHeight, 0}, {right, 0, 0}}}, Plaster);
}

static void DrawGables(PieceDrawer& drawer, Joints joints) {
  const Cut& cut = TilesCut();
  const float foot = cut[1].height;
  for (size_t i = 1; i + 1 < cut.size(); ++i) {
    const auto &a = cut[i], &b = cut[i + 1];
    if (joints.left)
      drawer.Quad({{{0, foot, b.depth}, {0, b.height, b.depth}, {0, a.height, a.depth}, {0, foot, a.depth}}},
                  Plaster);
    if (joints.back)
      drawer.Quad({{{a.depth, foot, 0}, {a.depth, a.height, 0}, {b.depth, b.height, 0}, {b.depth, foot, 0}}},
                  Plaster);
  }
}

Shape DrawFootEdge(Foot foot, bool isJoined) {
  if (!HasFootCut(foot)) return nullptr;
  PieceDrawer drawer;
  if (isJoined) return foot == Foot::Tiles ? DrawLevelRoof(drawer, SlotWidth).Finish() : nullptr;
  DrawFootCut(drawer.OnEdge(), foot);
  if (foot == Foot::Terrace) drawer.Toys({Tooth(Half, .09f, true)});
  return drawer.Finish();
}

Shape DrawFootCorner(Foot foot, Joints joints) {
  if (!HasFootCut(foot)) return nullptr;
  PieceDrawer drawer;
  if (joints.left && joints.back && joints.diagonal) {
    if (foot != Foot::Tiles) return nullptr;
    return DrawLevelRoof(drawer, 0)
        .Quad({{{0, 0, SlotWidth}, {0, RoofHeight, SlotWidth}, {0, RoofHeight, 0}, {0, 0, 0}}}, Plaster)
        .Finish();
  }
  DrawFootCut(drawer.OnCorner(joints), foot);
  if (foot == Foot::Tiles) DrawGables(drawer, joints);
  if (foot == Foot::CastleBase && !joints.left && !joints.back)
    drawer.Toys({Tube(DarkStone, {.2f, .35f, .2f}, {1.2f, .74f, 1.2f}, .06f, 14)});
  if (foot == Foot::Terrace) {
    if (!joints.left && !joints.back) drawer.Toys(Turret());
    if (joints.left && !joints.back) drawer.Toys({Tooth(SlotWidth / 2, .09f, true)});
    if (!joints.left && joints.back) drawer.Toys({Tooth(.09f, SlotWidth / 2, false)});
  }
  return drawer.Finish();
}

Variants DrawFloor(BlockKind kind, BlockKind below) {
  static const Variants roof = DrawRoofTop(), terrace = DrawTerraceFloor();
  if (kind == BlockKind::Air)
    return below == BlockKind::Air ? Variants{{}} : below == BlockKind::Cottage ? roof : terrace;
  if (kind == BlockKind::Hall)
    return {{DrawPlane(.03f, Marble, MarbleShade)
                 .Quad({{{0, -.02f, Block}, {0, -.02f, 0}, {Block, -.02f, 0}, {Block, -.02f, Block}}},
                       MarbleShade)
                 .SolidBox({0, -.2f, 0}, {Block, .03f, Block})
                 .Finish()}};
  if (below != BlockKind::Air) return {{}};
  return {{DrawUnderside(kind == BlockKind::Cottage ? Wood : DarkStone)}};
}

Variants DrawGround(BlockKind kind) {
  const auto ground = [&](const Shapes& shapes) {
    const bool isPaved = kind == BlockKind::Hall;
    PieceDrawer drawer = isPaved ? DrawPlane(.03f, Marble, MarbleShade) : DrawPlane(0, Lawn, DarkLawn);
    // Down to the water around it.
    const Engine::Vector3 corners[] = {{0, 0, 0}, {Block, 0, 0}, {Block, 0, Block}, {0, 0, Block}};
    for (int i = 0; i < 4; ++i) {
      const auto &a = corners[i], &b = corners[(i + 1) % 4];
      const Engine::Vector3 down(0, -1.5f, 0);
      drawer.Quad({{a + down, a, b, b + down}}, Soil);
    }
    return drawer.Toys(shapes).Finish();
  };
  if (kind != BlockKind::Air) return {{ground({})}};
  const auto flower = [](const char* color, float x, float z) {
    return Shapes{Tube(Green, {x, .14f, z}, {.06f, .28f, .06f}, .01f, 5),
                  Ball(color, {x, .32f, z}, {.26f, .16f, .26f}, 8),
                  Ball(Yellow, {x, .38f, z}, {.1f, .1f, .1f}, 6)};
  };
  const auto tuft = [](float x, float z) {
    return Shapes{Tube("#6FBF55", {x, .12f, z}, {.14f, .32f, .14f}, .01f, 5).Top(.2f),
                  Tube("#6FBF55", {x + .14f, .08f, z + .05f}, {.12f, .24f, .12f}, .01f, 5).Top(.2f),
                  Tube("#6FBF55", {x - .12f, .08f, z + .07f}, {.12f, .22f, .12f}, .01f, 5).Top(.2f)};
  };
  return {{ground({}), 4},
          {ground(Join(tuft(1, 1.2f), tuft(2.9f, 2.6f))), 4},
          {ground(Join(Join(flower(Pink, 1.3f, 1.4f), flower(White, 1.8f, 1.1f)), flower(Red, 2.9f, 3))), 2},
          {ground(Join(flower(White, 2.8f, 1), Join(flower(Pink, 1, 3), tuft(2.2f, 2.4f)))), 2}};
}

}  // namespace Kelbo::EdificeLevelEditor
