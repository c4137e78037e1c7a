#include <gmock/gmock.h>

#include "Runtime/Entity.h"
#include "Runtime/KitDescriptor.h"
#include "Runtime/Model.h"
#include "Runtime/RuntimeLibrary.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

class ModelTest : public testing::Test {
 protected:
  ModelTest() {
    cube->guid = "cube";
    library.AddCustomRuntime(cube);
    auto palette = std::make_shared<ColorLibrary>();
    auto red = std::make_shared<ColorData>(Engine::Color::Red);
    red->guid = "red";
    palette->colors = {red};
    palette->noColor = std::make_shared<ColorData>();
    library.colorLibrary = palette;
    // "sphere" is a type that this program does not know.
    for (const char* type : {"cube", "sphere", "cube"}) {
      ShapeData& shape = stored.shapes.emplace_back();
      shape.guid = "shape" + std::to_string(stored.shapes.size());
      shape.shape = type;
      shape.color = "#FF800080";
      shape.size = Vector3(1, 2, 3);
      shape.scale = Vector3(0, 0, 0.5f);
    }
    stored.guid = "model";
    stored.shapes[2].color = "red";
  }

  std::shared_ptr<Model> Load() {
    auto model = std::make_shared<Model>();
    model->Initialize(stored);
    model->ReadFrom(stored, library);
    return model;
  }
  static std::string Text(const ModelData& data) {
    std::string text = data.guid;
    for (const ShapeData& s : data.shapes)
      text += " " + s.guid + ":" + s.shape + ":" + s.color + ":" + std::to_string(s.size.z + s.scale.z);
    return text;
  }

  RuntimeLibrary library;
  std::shared_ptr<ShapeType> cube = std::make_shared<ShapeType>();
  ModelData stored;
};

TEST_F(ModelTest, SurvivesLoadingAndStoringWithShapesThatAreUnknownHere) {
  const auto model = Load();
  ASSERT_EQ(model->Shapes().size(), 2u);
  EXPECT_EQ(model->Shapes()[0]->shapeType, cube);
  EXPECT_EQ(model->Shapes()[1]->color, library.colorLibrary->colors[0]);
  ModelData written;
  model->WriteTo(written);
  EXPECT_EQ(Text(written), Text(stored));
}

TEST_F(ModelTest, GivesOldShapesAScale) {
  stored.shapes[0].scale = Vector3::Zero;
  const auto model = Load();
  EXPECT_EQ(model->Shapes()[0]->scale, Vector3::One);
  EXPECT_EQ(model->Shapes()[1]->scale, Vector3(0, 0, 0.5f));
}

TEST_F(ModelTest, RemixesIntoShapesOfItsOwn) {
  const auto source = Load();
  Model remix;
  remix.guid = "remix";
  remix.AddShape(std::make_shared<Shape>());
  remix.RemixFrom(*source);
  EXPECT_EQ(remix.guid, "remix");
  ASSERT_EQ(remix.Shapes().size(), 2u);
  EXPECT_NE(remix.Shapes()[0]->guid, source->Shapes()[0]->guid);
  EXPECT_EQ(remix.Shapes()[0]->size, Vector3(1, 2, 3));
  remix.RemoveShape(*remix.Shapes()[0]);
  EXPECT_EQ(remix.Shapes().size(), 1u);
  EXPECT_EQ(source->Shapes().size(), 2u);
}

TEST_F(ModelTest, KitsNeedTheEntityOfTheirIcon) {
  const auto cat = std::make_shared<Entity>();
  cat->guid = "cat";
  library.AddCustomRuntime(cat);
  std::vector<KitData> kits(3);
  kits[0].icon = "cat";
  kits[0].name = "Cats";
  kits[0].numUses = 7;
  kits[1].icon = "dog";
  std::vector<KitDescriptor> descriptors;
  StorageHelper::Initialize(descriptors, kits);
  StorageHelper::ReadFromData(descriptors, kits, library);
  ASSERT_EQ(descriptors.size(), 2u);
  EXPECT_EQ(descriptors[0].name, "Cats");
  KitData written;
  written.numUses = 3;
  descriptors[0].WriteTo(written);
  EXPECT_EQ(written.icon, "cat");
  EXPECT_EQ(written.numUses, 3);
}

}  // namespace
}  // namespace Kelbo
