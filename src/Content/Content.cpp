#include "Content/Content.h"

#include "Content/SkinTemplates.h"
#include "Content/ToyMoves.h"
#include "Content/ToySounds.h"
#include "Content/ToyTemplates.h"
#include "Content/WorldLooks.h"
#include "Engine/Animation/Clip.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/RuntimeBase.h"
#include "Tables/AudioLibrary.h"
#include "Tables/ColorLibrary.h"
#include "Tables/IconLibrary.h"

namespace Kelbo {

using Engine::AssetStore;
using Engine::SceneObject;
using Engine::Sprite;
using Engine::Template;

namespace {

constexpr auto Owner = "5d0f6a52-3c1e-4c0b-9a55-7f2b8e0c41d6";
constexpr int PhotoSize = 128;

// Particles are shown as they fly after some seconds, or not at all.
std::shared_ptr<Sprite> Photograph(const Template& subject, float heading, float seconds) {
  Engine::PreviewRenderer camera;
  camera.direction = {-0.4f, -0.45f, 1};
  SceneObject& object = subject.Instantiate();
  object.transform.SetEuler({0, heading, 0});
  // Only counts where there is no sun yet.
  SceneObject& lamp = object.AddChild("Light");
  lamp.transform.SetEuler({50, -35, 0});
  lamp.AddComponent<Engine::Light>().castsShadows = false;
  for (auto* system : object.AllInChildren<Engine::ParticleSystem>())
    for (float time = 0; time < seconds; time += 0.02f) system->Animate(0.02f);
  if (seconds > 0) {
    // Particles leave much room around them, and many are white.
    camera.margin = -0.4f;
    camera.background = {0.38f, 0.42f, 0.62f};
  }
  auto photo = std::make_shared<Sprite>(camera.Render(object, PhotoSize));
  object.DestroyNow();
  return photo;
}

struct PaletteColor {
  const char* key;
  const char* title;
  const char* color;
};

// By hue, light ones first, then what has none.
constexpr PaletteColor Palette[] = {
    {"rose", "Rose", "#FFB3C7"},     {"pink", "Pink", "#FF7FAE"},     {"red", "Red", "#F4645F"},
    {"ruby", "Ruby", "#C23B55"},     {"peach", "Peach", "#FFC49B"},   {"orange", "Orange", "#FF9B45"},
    {"brown", "Brown", "#A8693F"},   {"sand", "Sand", "#EBCB95"},     {"yellow", "Yellow", "#FFD54A"},
    {"gold", "Gold", "#F2B12E"},     {"lime", "Lime", "#B6E05F"},     {"green", "Green", "#6CC364"},
    {"forest", "Forest", "#3A8F62"}, {"mint", "Mint", "#98E8C8"},     {"teal", "Teal", "#3FBFB2"},
    {"sky", "Sky", "#8FD3F4"},       {"blue", "Blue", "#57A5F2"},     {"navy", "Navy", "#3D5599"},
    {"lilac", "Lilac", "#CDB4F6"},   {"purple", "Purple", "#A57BEA"}, {"plum", "Plum", "#6E4597"},
    {"white", "White", "#FFFFFF"},   {"silver", "Silver", "#C3CAD9"}, {"grey", "Grey", "#858CA3"},
    {"night", "Night", "#3A3348"},
};

void AddIcons(AssetStore& assets) {
  const auto declare = [&](const std::string& address, const ToyIcon& icon) {
    const auto picture = PaintToyPicture(icon.stamps);
    return assets.Declare<Sprite>(address, [&](Sprite& sprite) {
      sprite.texture = picture->texture;
      sprite.rect = picture->rect;
    });
  };
  const auto library = assets.Get<IconLibrary>();
  for (const ToyIcon& icon : DescribeToyIcons()) {
    const std::string address = "icon/" + icon.key;
    const auto sprite = declare(address, icon);
    library->icons.push_back(assets.Declare<IconAsset>(icon.key, [&](IconAsset& asset) {
      asset.title = icon.title;
      asset.guid = ContentGuid(address);
      asset.icon = sprite;
    }));
  }
  for (const ToyIcon& picture : DescribeParticlePictures()) declare("particle/" + picture.key, picture);
}

void AddColors(AssetStore& assets) {
  const auto library = assets.Get<ColorLibrary>();
  const auto paintIcon = [](ColorData& data) {
    data.icon = std::make_shared<Sprite>(std::make_shared<Engine::Texture>(8, 8, data.color.ToColor32()));
  };
  for (const PaletteColor& entry : Palette)
    library->colors.push_back(assets.Declare<ColorData>(entry.key, [&](ColorData& data) {
      data.displayName = entry.title;
      data.guid = ContentGuid(std::string("color/") + entry.key);
      data.color = ToyColor(entry.color);
      paintIcon(data);
    }));
  paintIcon(*library->noColor);
}

void AddSounds(AssetStore& assets) {
  const auto library = assets.Get<AudioLibrary>();
  const auto declare = [&](const Engine::AudioClip& made) {
    return assets.Declare<Engine::AudioClip>(made.name, [&](Engine::AudioClip& clip) {
      clip.samples = made.samples;
      clip.rate = made.rate;
    });
  };
  const auto add = [&](AudioLibrary::AssetType type, const ToySounds& sounds) {
    AudioLibrary::Table table{type, {}};
    for (const auto& sound : sounds) table.clips.push_back(declare(*sound));
    library->tables.push_back(std::move(table));
  };
  add(AudioLibrary::AssetType::Music, MakeToyMusic());
  add(AudioLibrary::AssetType::Ambience, MakeToyAmbience());
  add(AudioLibrary::AssetType::Sound, MakeToySounds());
  library->noAudioClip = declare(Engine::AudioClip("None", std::vector<float>(441)));
}

class Registration {
 public:
  explicit Registration(AssetStore& assets) : _assets(assets) {}

  void AddEffects() {
    const auto library = _assets.Get<EffectsLibrary>();
    for (const ToyEffect& effect : DescribeToyEffects()) {
      const std::string address = "effect/" + effect.key;
      const auto made = Declare(address, BuildEffect(effect, _findSprite));
      library->effects.push_back(_assets.Declare<ToyEffectAsset>(effect.key, [&](ToyEffectAsset& asset) {
        asset.title = effect.title;
        asset.guid = ContentGuid(address);
        asset.effectTemplate = made;
        asset.lifetime = effect.Seconds();
      }));
      _auras[effect.key] = effect;
      _auras[effect.key].loops = true;
    }
  }

  void AddModels() {
    for (const ToyModel& model : DescribeToyModels()) {
      const std::string address = "model/" + model.key;
      const auto aura =
          model.aura.empty() ? Template::Builder() : BuildEffect(_auras.At(model.aura), _findSprite);
      AddItem(address, model.title, false, BuildModel(model, ContentGuid(address), aura, _findSprite));
    }
  }

  void AddCharacters() {
    using Gait = ToyCharacter::Gait;
    Engine::OrderedMap<Gait, std::shared_ptr<ToyMoves>> moves;
    for (const auto& [gait, title] : {std::pair(Gait::Walker, "Walker"),
                                      {Gait::Hopper, "Hopper"},
                                      {Gait::Floater, "Floater"},
                                      {Gait::Flapper, "Flapper"}})
      moves[gait] = _assets.Declare<ToyMoves>(title, [&](ToyMoves& own) { own.Fill(gait); });
    for (const ToyCharacter& character : DescribeToyCharacters())
      AddItem("character/" + character.key, character.title, true,
              BuildCharacter(character, moves.At(character.gait)));
    // Of looks that have none: nobody sees them, only what they hold.
    ToyCharacter unseen = DescribeToyCharacters().front();
    for (ToyJoint& joint : unseen.joints) joint.shapes.clear();
    unseen.height = 0;
    Declare("skin/arms", BuildCharacter(unseen, moves.At(unseen.gait)));
  }

 private:
  std::shared_ptr<Template> Declare(const std::string& address, Template::Builder builder) {
    return _assets.Declare<Template>(address, [&](Template& made) { made.builder = std::move(builder); });
  }

  void AddItem(const std::string& address, const std::string& title, bool isCharacter,
               Template::Builder builder) {
    const auto skin = Declare(address, std::move(builder));
    _assets.Declare<ToyItem>(address, [&](ToyItem& item) {
      item.guid = ContentGuid(address);
      item.title = title;
      item.isCharacter = isCharacter;
      item.skin = skin;
    });
  }

  AssetStore& _assets;
  FindSprite _findSprite = [&assets = _assets](std::string_view picture) {
    const auto own = assets.Find<Sprite>("particle/" + std::string(picture));
    return own ? own : assets.Get<Sprite>("icon/" + std::string(picture));
  };
  Engine::OrderedMap<std::string, ToyEffect> _auras;
};

}  // namespace

ThumbnailData ToyItem::Icon() const {
  // Characters look forward, all else to the player.
  if (!_photo) _photo = Photograph(*skin, isCharacter ? 190 : 0, 0);
  return ThumbnailData(_photo);
}

ThumbnailData ToyEffectAsset::Icon() const {
  if (!_photo) _photo = Photograph(*effectTemplate, 0, 0.15f + lifetime * 0.1f);
  return ThumbnailData(_photo);
}

std::string ContentGuid(std::string_view address) { return RuntimeBase::DeriveGuid(Owner, address); }

void RegisterContent(Engine::App& app) {
  AddIcons(app.assets);
  AddColors(app.assets);
  AddSounds(app.assets);
  Registration registration(app.assets);
  registration.AddEffects();
  registration.AddModels();
  registration.AddCharacters();
  RegisterWorldLooks(app.assets);
  DeclareSkinTemplates(app.assets);
}

}  // namespace Kelbo
