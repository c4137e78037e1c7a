/*
 * Builds the modules that cottages, castles and open halls are put together from, and stores them
 * in the `ModuleCollection` with one piece set per block kind. Each block has three columns at
 * three heights. SetMaker first links these nine slots, then adds prototypes for volumes, walls
 * and feet, whose connectors name what both sides know. Knowledge flows from the middle out to
 * edges and corners, and through the top to the foot of the block above. Ids are positions in the
 * prototype list.
 */
#include "Builders/Edifice/BuildingSet.h"

#include <map>

#include "Builders/Edifice/BuildingPieces.h"
#include "Builders/Edifice/PieceSet.h"
#include "Builders/Edifice/Prototype.h"
#include "Engine/Assets/AssetStore.h"
#include "Tables/AudioLibrary.h"

namespace Kelbo::EdificeLevelEditor {
namespace {

// The places within a block: three columns, three heights.
enum Column { Corner, Edge, Middle };
enum Height { Low, Mid, High };

using Connectors = std::map<Direction, std::string>;

bool IsSolid(BlockKind kind) { return kind == BlockKind::Cottage || kind == BlockKind::Castle; }

// The block itself decides first. Only an empty one looks below: air over a cottage gives Tiles,
// over a castle or a hall Terrace, and on the ground Open.
Foot FootOf(BlockKind kind, BlockKind below, bool isOnGround) {
  switch (kind) {
    case BlockKind::Cottage:
      return isOnGround ? Foot::CottageBase : Foot::CottageStorey;
    case BlockKind::Castle:
      return isOnGround ? Foot::CastleBase : Foot::CastleStorey;
    case BlockKind::Hall:
      return Foot::Hall;
    case BlockKind::Air:
      break;
  }
  if (isOnGround || below == BlockKind::Air) return Foot::Open;
  return below == BlockKind::Cottage ? Foot::Tiles : Foot::Terrace;
}

// Every module knows something about the blocks around it, and its connectors name what
// both sides know. So the middle of each block, which is given, decides on all the
// others, and chance only on how a wall or a roof looks: nothing can go wrong.
class SetMaker {
 public:
  SetMaker() {
    // High wraps round to Low, since the top of one block meets the foot of the one above.
    for (Height height : {Low, Mid, High}) {
      JoinSides(height);
      for (Column column : {Corner, Edge, Middle}) {
        const Height next = Height((height + 1) % 3);
        Join(column, height, Up, column, next, Down);
      }
    }
  }

  void AddAll() {
    for (int i = 0; i < blockKindCount; ++i) {
      AddVolume(BlockKind(i));
      AddWalls(BlockKind(i));
      AddFootMiddles(BlockKind(i));
    }
    for (int i = 0; i < footCount; ++i) AddFoot(Foot(i));
    _openIds.push_back(Add("Nothing", Edge, High, {}));
    _openIds.push_back(Add("Nothing", Corner, High, {}));
    // Has to come last, because it copies lists that each AddEdge may still extend.
    ForbidLookAlikes();
  }

  void Fill(ModuleCollection& collection) const {
    collection.modules = BuildModules(_prototypes);
    collection.floorIds = _floorIds;
    collection.openIds = _openIds;
  }
  int VolumeId(BlockKind kind) const { return _volumeIds[size_t(kind)]; }

 private:
  void Join(Column column, Height height, Direction side, Column other, Height otherHeight, Direction back) {
    ModuleType& type = _types[column][height];
    type.neighbors[side] = &_types[other][otherHeight];
    type.inverseDirections[side] = back;
    _types[other][otherHeight].neighbors[back] = &type;
    _types[other][otherHeight].inverseDirections[back] = side;
  }
  // As slots meet after their turn around the middle of the block.
  void JoinSides(Height height) {
    Join(Corner, height, Right, Edge, height, Left);
    Join(Corner, height, Forward, Edge, height, Right);
    Join(Corner, height, Left, Corner, height, Back);
    Join(Edge, height, Back, Edge, height, Back);
    // All four sides lead to the same Edge type, whose Forward entry keeps only the last of them.
    // Middle modules therefore need equal connectors on all four sides.
    for (Direction side : {Right, Left, Back, Forward}) Join(Middle, height, side, Edge, height, Forward);
  }

  const Connector* GetConnector(const std::string& description) {
    auto& connector = _connectors[description];
    if (!connector) connector = std::make_unique<Connector>(description);
    return connector.get();
  }

  // Gives the id of the last one.
  int Add(const std::string& name, Column column, Height height, const Connectors& connectors,
          const Variants& variants = {{}}) {
    // Gives one prototype per variant, alike but for shape and weight. The default is a list with
    // one shapeless variant. An empty list would add nothing and return the id of an older module.
    for (const Variant& variant : variants) {
      auto& prototype = *_prototypes.emplace_back(std::make_unique<Prototype>());
      prototype.name = name;
      prototype.type = &_types[column][height];
      prototype.weight = variant.weight;
      prototype.shape = variant.shape;
      for (const auto& [side, description] : connectors)
        prototype.connectors[side] = GetConnector(description);
    }
    return int(_prototypes.size()) - 1;
  }

  // Two edges meet back to back. What both know has no order, so that "a house beside
  // air" would also fit another "house beside air".
  Connectors::value_type Meet(const std::string& what, bool own, bool other) {
    // A cottage beside air gives "walls one", and so does the air beside the cottage, so the two
    // fit. Two solid blocks give "walls both", two open ones "walls none".
    return {Back, what + (own == other ? own ? "both" : "none" : "one")};
  }
  int AddEdge(const std::string& name, Height height, const Connectors& connectors, bool own, bool other,
              const Variants& variants) {
    const size_t first = _prototypes.size();
    const int last = Add(name, Edge, height, connectors, variants);
    if (own != other)
      for (size_t i = first; i < _prototypes.size(); ++i) _unequal[own].push_back(_prototypes[i].get());
    return last;
  }
  // Edges in one list are the same themselves and expect the opposite behind them, so none may
  // stand back to back with another of its list, nor with its own double. Only edges of equal
  // height meet there, so walls and feet can share the lists.
  void ForbidLookAlikes() {
    for (const auto& alike : _unequal)
      for (Prototype* prototype : alike)
        prototype->excludedNeighbors[Back].assign(alike.begin(), alike.end());
  }

  void AddVolume(BlockKind kind) {
    const std::string own = "block " + std::to_string(int(kind));
    const Connectors sides{{Right, own}, {Left, own}, {Forward, own}, {Back, own}, {Up, own}, {Down, own}};
    _volumeIds[size_t(kind)] = Add("Volume", Middle, Mid, sides, DrawVolume(kind));
    // The top passes the kind upwards, as "on block 1" for a cottage, to match the Down connector
    // of the next foot.
    const int top = Add("Top", Middle, High, {{Down, own}, {Up, "on " + own}});
    if (kind == BlockKind::Air) _openIds.push_back(top);
  }

  void AddWalls(BlockKind kind) {
    const std::string own = "block " + std::to_string(int(kind));
    const auto wall = [&](bool isJoined) { return own + " wall " + std::to_string(isJoined); };
    // Joined means that the neighbour is solid, whatever its kind, so a cottage against a castle
    // shows no wall between them.
    for (bool isJoined : {false, true})
      for (bool isOnGround : {false, true}) {
        // Only the two Base feet offer "ground" to the wall above. Air and halls stand on "upper"
        // feet even at the bottom, so a "ground" wall would find no foot.
        if (isOnGround && !IsSolid(kind)) continue;
        const bool isSeen = kind == BlockKind::Hall || (IsSolid(kind) && !isJoined);
        const int id = AddEdge("Wall", Mid,
                               {{Forward, own},
                                {Right, wall(isJoined)},
                                {Left, wall(isJoined)},
                                {Down, isOnGround ? "ground" : "upper"},
                                Meet("walls ", IsSolid(kind), isJoined)},
                               IsSolid(kind), isJoined, isSeen ? DrawWalls(kind, isOnGround) : Variants{{}});
        if (kind == BlockKind::Air && !isJoined) _openIds.push_back(id);
      }
    for (bool left : {false, true})
      for (bool back : {false, true}) {
        // Through its two edges the corner learns only of the left and back blocks, so the
        // diagonal is passed as true without being known.
        const int id = Add("Wall corner", Corner, Mid, {{Right, wall(back)}, {Forward, wall(left)}},
                           {{DrawWallCorner(kind, {left, back, true})}});
        if (kind == BlockKind::Air && !left && !back) _openIds.push_back(id);
      }
  }

  void AddFootMiddles(BlockKind kind) {
    const std::string own = "block " + std::to_string(int(kind));
    const auto add = [&](BlockKind below, bool isOnGround, const Variants& variants) {
      // Air on a cottage gets "foot 1" on its sides, "block 0" above and "on block 1" below, so
      // the edges learn the foot and not what lies underneath.
      const std::string foot = "foot " + std::to_string(int(FootOf(kind, below, isOnGround)));
      const std::string lower = isOnGround ? "ground" : "on block " + std::to_string(int(below));
      const size_t first = _prototypes.size();
      Add("Foot", Middle, Low,
          {{Right, foot}, {Left, foot}, {Forward, foot}, {Back, foot}, {Up, own}, {Down, lower}}, variants);
      // Each ground variant counts as a floor, so all ids from `first` on are stored, not just the
      // last.
      if (isOnGround)
        for (size_t id = first; id < _prototypes.size(); ++id) _floorIds.push_back(int(id));
    };
    add(BlockKind::Air, true, DrawGround(kind));
    for (int i = 0; i < blockKindCount; ++i) add(BlockKind(i), false, DrawFloor(kind, BlockKind(i)));
  }

  void AddFoot(Foot foot) {
    const std::string own = "foot " + std::to_string(int(foot));
    const bool isFilled = foot != Foot::Open;
    const bool isOnGround = foot == Foot::CottageBase || foot == Foot::CastleBase;
    const auto side = [&](bool isJoined) { return own + " side " + std::to_string(isJoined); };
    for (bool isJoined : {false, true}) {
      const int id = AddEdge("Foot edge", Low,
                             {{Forward, own},
                              {Right, side(isJoined)},
                              {Left, side(isJoined)},
                              {Up, isOnGround ? "ground" : "upper"},
                              Meet("feet ", isFilled, isJoined)},
                             isFilled, isJoined, {{DrawFootEdge(foot, isJoined)}});
      if (!isFilled && !isJoined) _openIds.push_back(id);
    }
    // Four corners meet in a point, and each must know about all four blocks.
    const auto around = [](bool a, bool b, bool behindA, bool behindB) {
      std::string text = "around ";
      for (bool block : {a, b, behindA, behindB}) text += block ? '1' : '0';
      return text;
    };
    for (bool left : {false, true})
      for (bool back : {false, true})
        for (bool diagonal : {false, true}) {
          // The Left text must equal the Back text of the left neighbour, which sees the same four
          // blocks from its own place. A lone filled block gives "around 1000" on its Left. The
          // open block to its left has only `back` set and gives "around 1000" on its Back.
          const int id = Add("Foot corner", Corner, Low,
                             {{Right, side(back)},
                              {Forward, side(left)},
                              {Left, around(isFilled, left, back, diagonal)},
                              {Back, around(back, isFilled, diagonal, left)}},
                             {{DrawFootCorner(foot, {left, back, diagonal})}});
          if (!isFilled && !left && !back && !diagonal) _openIds.push_back(id);
        }
  }

  // The types point at each other and the prototypes point into this array, so a SetMaker must
  // stay where it was made.
  ModuleType _types[3][3];
  std::map<std::string, std::unique_ptr<Connector>> _connectors;
  std::vector<std::unique_ptr<Prototype>> _prototypes;
  std::vector<Prototype*> _unequal[2];  // edges that differ from their neighbour, by what they are
  std::array<int, blockKindCount> _volumeIds{};
  std::vector<int> _floorIds, _openIds;
};

}  // namespace

void RegisterBuildingSet(Engine::AssetStore& assets) {
  SetMaker maker;
  maker.AddAll();
  auto collection = assets.Get<ModuleCollection>();
  maker.Fill(*collection);
  const auto sounds = assets.Get<AudioLibrary>();
  const char* names[] = {"Empty", "Cottage", "Castle", "Hall"};
  for (int kind = 0; kind < blockKindCount; ++kind) {
    auto set = std::make_shared<PieceSet>();
    set->name = names[kind];
    set->type = kind;
    set->volumeId = maker.VolumeId(BlockKind(kind));
    set->isSolid = IsSolid(BlockKind(kind));
    if (kind) set->audioClip = sounds->GetAudio(AudioLibrary::AssetType::Sound, "Pop");
    collection->pieceSets.push_back(set);
  }
  // This is the set of kind 0, Air, provided that the collection held no sets before the loop.
  assets.Get<ErasingPieces>()->pieces.push_back(collection->pieceSets.front());
}

}  // namespace Kelbo::EdificeLevelEditor
