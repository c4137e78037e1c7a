/*
 * Makes the game's sounds and looping backgrounds out of notes. Short sounds come from a table of
 * recipes, whose notes are mixed, softened, trimmed and brought to a set loudness. Loops lay
 * single voices over swelling noise; their notes are written at double speed, and halving the
 * clip's rate brings them back to normal. Loudness is measured with filters that depend on the
 * rate, so it has to be set last, once samples and rate are final.
 */
#include "Content/ToySounds.h"

#include "Engine/Audio/SoundMaker.h"
#include "Engine/Math/Functions.h"
#include "Engine/Math/Random.h"

namespace Kelbo {
namespace {

using Engine::Note;
using Engine::SoundMaker;
using Engine::Wave;
using Notes = std::vector<Note>;

// The highest peak SetLoudness lets through, even if a sound then stays quieter than its recipe
// asks.
constexpr float Ceiling = 0.85f;

// Joins lists, not times: each note has its own start, so notes added together sound together
// unless their starts differ.
Notes operator+(Notes notes, const Notes& more) {
  notes.insert(notes.end(), more.begin(), more.end());
  return notes;
}

// Round and short, like struck wood.
Notes Wood(float pitch, float start, float seconds = .22f, float volume = .5f) {
  return {{.frequency = pitch, .start = start, .seconds = seconds, .volume = volume},
          {.frequency = pitch * 4, .start = start, .seconds = seconds * .3f, .volume = volume * .2f}};
}
// Bright and long.
Notes Bell(float pitch, float start, float seconds = .6f, float volume = .4f) {
  return {{.frequency = pitch, .start = start, .seconds = seconds, .volume = volume},
          {.frequency = pitch * 2, .start = start, .seconds = seconds * .6f, .volume = volume * .35f},
          {.frequency = pitch * 3.01f, .start = start, .seconds = seconds * .3f, .volume = volume * .15f}};
}
Notes Slide(Wave wave, float from, float to, float start, float seconds, float volume = .5f,
            float attack = .01f) {
  return {{wave, from, to, start, seconds, volume, attack}};
}
Notes Hiss(float start, float seconds, float volume = .5f, float attack = .005f) {
  return {{.wave = Wave::Noise, .start = start, .seconds = seconds, .volume = volume, .attack = attack}};
}
// Several times, each so much higher and later.
template <class Make>
Notes Repeat(int times, float step, float rise, Make make) {
  Notes notes;
  for (int i = 0; i < times; ++i) notes = notes + make(step * float(i), std::pow(rise, float(i)));
  return notes;
}

// All over the time, each of another height, always the same ones.
template <class Make>
Notes Scatter(int times, float seconds, Make make) {
  Engine::Random random(7);
  Notes notes;
  for (int i = 0; i < times; ++i)
    notes =
        notes + make(seconds * (float(i) + random.Range(0.0f, .9f)) / float(times), random.Range(.7f, 1.5f));
  return notes;
}

// Cook turns one of these into a clip. The loudness is in decibels, so nearer to 0 is louder, and
// an echo of 0 means none.
struct Recipe {
  const char* name;
  float loudness;  // as `LoudnessOf`
  float lowPass;   // softens the whole sound
  Notes notes;
  float echo = 0;  // seconds
};

// In hertz, tuned to A5 = 880. Doubling or halving a note moves it by an octave, which is how the
// table writes notes outside this range.
constexpr float C5 = 523.25f, D5 = 587.33f, E5 = 659.26f, F5 = 698.46f, G5 = 783.99f, A5 = 880, B5 = 987.77f,
                C6 = 1046.5f;

// Start times within a recipe count from the beginning of its sound. Loudness ranks the sounds by
// weight: steps, heard all the time, are at -31 and winning is at -17.
std::vector<Recipe> Recipes() {
  return {
      // Moving
      {"Step", -31, 2600, Hiss(0, .05f) + Slide(Wave::Triangle, 520, 330, 0, .07f, .4f)},
      {"Jump", -23, 2600, Slide(Wave::Triangle, 260, 620, 0, .2f)},
      {"Double jump", -22, 3000,
       Slide(Wave::Triangle, 340, 640, 0, .11f) + Slide(Wave::Triangle, 480, 920, .09f, .18f)},
      {"Land", -25, 2400,
       Slide(Wave::Triangle, 480, 180, 0, .16f, .6f) + Slide(Wave::Sine, 170, 70, 0, .16f, .3f) +
           Hiss(0, .07f, .4f)},
      {"Bounce", -22, 3000,
       Slide(Wave::Sine, 180, 560, 0, .13f) + Slide(Wave::Sine, 560, 330, .13f, .2f, .35f)},
      {"Dash", -22, 1800, Hiss(0, .3f, .7f, .08f) + Slide(Wave::Sine, 300, 700, 0, .22f, .2f)},
      {"Splash", -20, 2200,
       Hiss(0, .4f, .6f, .02f) + Repeat(4, .06f, 1.2f,
                                        [](float at, float up) {
                                          // The drops begin after the hiss, 0.08 seconds in. The
                                          // fourth is 1.2 * 1.2 * 1.2 = 1.728 times as high and
                                          // rises from 691 to 1382 Hz.
                                          return Slide(Wave::Sine, 400 * up, 800 * up, .08f + at, .07f, .25f);
                                        })},
      // Collecting
      {"Coin", -20, 7000, Bell(B5, 0, .12f, .4f) + Bell(E5 * 2, .07f, .45f, .4f)},
      {"Gem", -20, 7000, Bell(G5, 0, .3f, .35f) + Bell(B5, .06f, .3f, .35f) + Bell(D5 * 2, .12f, .6f, .35f),
       .11f},
      {"Pick up", -21, 5000, Wood(E5, 0, .15f) + Wood(A5, .06f, .25f)},
      {"Key", -20, 6000,
       Bell(A5, 0, .15f, .3f) + Bell(C6, .07f, .15f, .3f) + Bell(A5, .14f, .15f, .3f) +
           Bell(E5 * 2, .21f, .5f, .35f)},
      {"Power up", -19, 4200,
       Repeat(6, .055f, 1.1892f,
              [](float at, float up) { return Slide(Wave::Triangle, 330 * up, 350 * up, at, .14f, .45f); }),
       .1f},
      {"Heal", -19, 4500,
       Bell(C5, 0, .5f, .3f) + Bell(E5, .09f, .5f, .3f) + Bell(G5, .18f, .5f, .3f) + Bell(C6, .27f, .7f, .3f),
       .13f},
      {"Chest", -19, 3500,
       Slide(Wave::Saw, 90, 140, 0, .22f, .25f, .06f) + Wood(C5, .24f) + Wood(E5, .31f) + Wood(G5, .38f) +
           Bell(C6, .45f, .6f, .35f)},
      // Fighting
      {"Hit", -21, 2400, Slide(Wave::Square, 420, 160, 0, .11f, .35f) + Hiss(0, .09f, .6f)},
      {"Hurt", -21, 1800,
       Slide(Wave::Triangle, 520, 210, 0, .22f, .6f) + Slide(Wave::Square, 260, 105, 0, .18f, .12f)},
      {"Swoosh", -23, 1700, Hiss(0, .24f, .9f, .1f)},
      {"Sword", -21, 4200,
       Hiss(0, .18f, .5f, .07f) + Bell(1400, .07f, .3f, .16f) + Bell(1870, .07f, .22f, .08f)},
      {"Shoot", -23, 2800, Slide(Wave::Triangle, 900, 180, 0, .16f, .6f) + Hiss(0, .05f, .3f)},
      {"Laser", -22, 3000, Slide(Wave::Square, 1200, 240, 0, .2f, .3f)},
      {"Bow", -23, 2600, Slide(Wave::Triangle, 320, 210, 0, .09f, .6f) + Hiss(.05f, .2f, .35f, .06f)},
      {"Explosion", -18, 2200, Hiss(0, .8f, 1) + Slide(Wave::Sine, 130, 45, 0, .6f, .35f)},
      {"Break", -20, 2000,
       Repeat(4, .045f, .8f,
              [](float at, float up) { return Hiss(at, .08f, .5f) + Wood(330 * up, at, .09f, .4f); })},
      {"Shield", -21, 4000, Bell(620, 0, .35f, .4f) + Hiss(0, .04f, .4f)},
      // Buttons
      {"Click", -27, 3500, Wood(C6, 0, .05f, .5f)},
      {"Pop", -25, 4000, Slide(Wave::Sine, 320, 900, 0, .07f, .7f)},
      {"Tick", -28, 4000, Wood(A5, 0, .04f, .5f)},
      {"No", -22, 2600,
       Slide(Wave::Triangle, 466, 440, 0, .12f) + Slide(Wave::Triangle, 349, 330, .14f, .2f)},
      {"Yes", -22, 4000, Wood(G5, 0, .13f) + Wood(C6, .09f, .25f)},
      // Things
      {"Door", -23, 2600,
       Slide(Wave::Saw, 300, 480, 0, .28f, .3f, .08f) + Slide(Wave::Triangle, 420, 200, .3f, .15f, .8f) +
           Hiss(.3f, .06f, .4f)},
      {"Lever", -24, 2200, Wood(260, 0, .07f) + Hiss(0, .04f, .4f) + Wood(390, .1f, .1f)},
      {"Spring", -22, 3000,
       Repeat(5, .05f, 1.09f,
              [](float at, float up) { return Slide(Wave::Triangle, 260 * up, 420 * up, at, .075f, .5f); })},
      {"Portal", -20, 3000,
       Repeat(8, .07f, 1.1225f,
              [](float at, float up) { return Slide(Wave::Sine, 262 * up, 294 * up, at, .24f, .3f, .04f); }),
       .12f},
      {"Teleport", -20, 3600,
       Slide(Wave::Sine, 300, 1300, 0, .3f, .4f, .05f) + Slide(Wave::Sine, 1300, 500, .28f, .25f, .35f),
       .09f},
      {"Magic", -20, 5200,
       Repeat(7, .045f, 1.1225f, [](float at, float up) { return Bell(620 * up, at, .28f, .22f); }), .14f},
      {"Bubble", -24, 3000,
       Slide(Wave::Sine, 260, 620, 0, .08f, .6f) + Slide(Wave::Sine, 340, 820, .1f, .07f, .5f)},
      {"Bell", -20, 5200, Bell(E5, 0, 1.3f, .5f)},
      {"Fire", -20, 1500,
       Hiss(0, .5f, .7f, .12f) + Repeat(5, .08f, 1, [](float at, float) { return Hiss(at, .02f, .9f); })},
      // Creatures
      {"Slime", -22, 1800,
       Slide(Wave::Triangle, 220, 520, 0, .1f, .7f) + Slide(Wave::Triangle, 490, 210, .1f, .15f, .6f) +
           Hiss(0, .14f, .15f, .05f)},
      {"Ghost", -21, 1500,
       Slide(Wave::Sine, 330, 480, 0, .45f, .5f, .15f) + Slide(Wave::Sine, 480, 260, .45f, .6f, .5f, .02f),
       .17f},
      {"Robot", -21, 2400,
       Repeat(4, .08f, 1,
              [](float at, float) {
                // The delays are 0, 0.08, 0.16 and 0.24, so the first and last beeps start at 420
                // Hz and the two between at 560.
                return Slide(Wave::Square, at == 0 || at > .2f ? 420 : 560, 430, at, .07f, .3f);
              })},
      {"Roar", -19, 1100,
       Slide(Wave::Saw, 150, 62, 0, .9f, .6f, .08f) + Slide(Wave::Saw, 157, 66, 0, .9f, .5f, .08f) +
           Hiss(0, .8f, .4f, .1f)},
      // The game
      {"Win", -17, 4200,
       Wood(C5, 0, .2f) + Wood(E5, .12f, .2f) + Wood(G5, .24f, .2f) + Bell(C6, .36f, 1.1f, .4f) +
           Bell(G5, .36f, 1, .25f) + Bell(E5, .36f, 1, .25f),
       .15f},
      {"Lose", -18, 1700,
       Slide(Wave::Triangle, G5 / 2, G5 / 2, 0, .25f) + Slide(Wave::Triangle, F5 / 2, F5 / 2, .24f, .25f) +
           Slide(Wave::Triangle, D5 / 2, D5 / 2, .48f, .25f) + Slide(Wave::Triangle, C5 / 2, 235, .72f, .7f)},
      {"Checkpoint", -19, 4500, Bell(G5, 0, .25f, .35f) + Bell(D5 * 2, .11f, .7f, .35f), .14f},
      {"Level up", -18, 4500,
       Wood(G5, 0, .12f) + Wood(G5, .1f, .12f) + Wood(G5, .2f, .12f) + Bell(C6, .3f, .8f, .4f) +
           Bell(E5, .3f, .8f, .3f),
       .12f},
      {"Countdown", -23, 2500, Wood(E5, 0, .18f, .6f)},
      {"Go", -20, 3500, Wood(C6, 0, .4f, .6f) + Bell(E5, 0, .4f, .3f)},
  };
}

// What nobody hears at the end would only keep a voice busy.
void CutSilence(Engine::AudioClip& clip) {
  auto& samples = clip.samples;
  while (!samples.empty() && std::abs(samples.back()) < .001f) samples.pop_back();
}

// The order matters at the end: silence is cut first, and the loudness is set on the samples that
// remain.
std::shared_ptr<Engine::AudioClip> Cook(const Recipe& recipe) {
  SoundMaker maker;
  for (const Note& note : recipe.notes) maker.Add(note);
  // Two filters in a row fall off more steeply than one. The second sits half as high again, at
  // 3900 Hz for a recipe with 2600.
  maker.LowPass(recipe.lowPass).LowPass(recipe.lowPass * 1.5f);
  if (recipe.echo > 0) maker.Echo(recipe.echo, .28f);
  auto clip = maker.Make(recipe.name);
  CutSilence(*clip);
  SetLoudness(*clip, recipe.loudness);
  return clip;
}

// Of second order.
struct Filter {
  float b0, b1, b2, a1, a2;
  float first = 0, second = 0;

  float Next(float sample) {
    const float out = b0 * sample + first;
    // Uses the old `second`, so it has to come before the line that replaces it.
    first = b1 * sample - a1 * out + second;
    second = b2 * sample - a2 * out;
    return out;
  }
  // The tangent makes up for the way the digital filter bends frequencies, so the cut lands where
  // it is asked for. Dividing by `whole` scales the factor of the output itself to 1. The three b
  // values add up to 0, so a constant offset does not get through.
  static Filter HighPass(float frequency, float quality, float rate) {
    const float k = std::tan(Engine::Pi * frequency / rate), whole = 1 + k / quality + k * k;
    return {1 / whole, -2 / whole, 1 / whole, 2 * (k * k - 1) / whole, (1 - k / quality + k * k) / whole};
  }
  // The head makes high sounds 4 dB louder, as in ITU-R BS.1770.
  static Filter EarShelf(float rate) {
    // Low sounds pass unchanged, while the highest are multiplied by `high`: 1.585 is 4 dB.
    constexpr float quality = .7071752f, high = 1.5848647f, middle = 1.2587209f;
    const float k = std::tan(Engine::Pi * 1681.9745f / rate), whole = 1 + k / quality + k * k;
    return {(high + middle * k / quality + k * k) / whole, 2 * (k * k - high) / whole,
            (high - middle * k / quality + k * k) / whole, 2 * (k * k - 1) / whole,
            (1 - k / quality + k * k) / whole};
  }
};

// Wind and water: hisses that swell and fade, one after the other.
SoundMaker Swells(float seconds, int count, float lowPass, float volume) {
  SoundMaker maker;
  const float step = seconds / float(count);
  maker.Add(AtHalfRate(
      {.wave = Wave::Noise, .seconds = seconds, .volume = volume * .35f, .attack = .02f, .sustain = 1}));
  // Starts lie a little closer than a full step, and lengths and volumes alternate so that the
  // swells sound less even. For 10 seconds and 4 swells they start at 0, 2.375, 4.75 and 7.125,
  // and the last one ends at 9.625, still within the loop.
  for (int i = 0; i < count; ++i)
    maker.Add(AtHalfRate({.wave = Wave::Noise,
                          .start = step * float(i) * .95f,
                          .seconds = step * (i % 2 ? 1.0f : .85f),
                          .volume = volume * (i % 3 ? 1 : .7f),
                          .attack = step * .4f}));
  // The limit is doubled like the notes' frequencies, because halving the clip's rate will halve
  // it again.
  return maker.LowPass(lowPass * 2).LowPass(lowPass * 2);
}

// Adds the voices to `ground` itself, so each ground serves for one loop only.
std::shared_ptr<Engine::AudioClip> Loop(SoundMaker& ground, const char* name, const Notes& voices,
                                        float loudness = -30) {
  for (const Note& note : voices) ground.Add(AtHalfRate(note));
  auto clip = ground.CloseLoop(.5f).Make(name);
  // From here on the clip plays at its proper speed and pitch. This must come before SetLoudness,
  // whose filters and time steps are worked out from the rate.
  clip->rate /= 2;
  SetLoudness(*clip, loudness);
  return clip;
}

}  // namespace

// Twice as high and twice as fast: a note of 700 Hz at 3.9 seconds becomes one of 1400 Hz at 1.95.
// Played at half the rate it sounds as written, but takes only half the samples, which matters for
// long loops.
Note AtHalfRate(Note note) {
  for (float* frequency : {&note.frequency, &note.endFrequency}) *frequency *= 2;
  for (float* time : {&note.start, &note.seconds, &note.attack}) *time /= 2;
  return note;
}

// Gives the loudest 0.4 seconds in decibels, not the average, so a long quiet tail does not make a
// sound count as softer. Only the first channel is measured.
float LoudnessOf(const Engine::AudioClip& clip) {
  // The ear's curve, then what a phone's speaker leaves out: a steep cut at 300 Hz.
  const auto rate = float(clip.rate);
  Filter filters[] = {Filter::EarShelf(rate), Filter::HighPass(300, .5412f, rate),
                      Filter::HighPass(300, 1.3066f, rate)};
  // In tenths of a second; four of them are a moment.
  const size_t tenth = size_t(clip.rate / 10);
  // Three empty slots in front let the first moment start before the clip, so sounds shorter than
  // 0.4 seconds are measured too, with silence around them. One that lasts 0.1 seconds gets a
  // quarter of its power, about 6 dB less.
  std::vector<double> powers(clip.Length() / tenth + 4);
  for (size_t i = 0; i < clip.Length(); ++i) {
    float sample = clip.samples[i * size_t(clip.channels)];
    for (Filter& filter : filters) sample = filter.Next(sample);
    // Divided by the samples of four slots, so that adding up four of them gives the mean power of
    // that moment.
    powers[i / tenth + 3] += double(sample) * sample / double(tenth * 4);
  }
  // Keeps the logarithm finite: a silent clip comes out at about -100.7.
  double loudest = 1e-10;
  for (size_t i = 3; i < powers.size(); ++i)
    loudest = std::max(loudest, powers[i] + powers[i - 1] + powers[i - 2] + powers[i - 3]);
  return float(10 * std::log10(loudest) - .691);
}

void SetLoudness(Engine::AudioClip& clip, float loudness) {
  // The small start value avoids a division by zero for a silent or empty clip.
  float peak = 1e-6f;
  for (float sample : clip.samples) peak = std::max(peak, std::abs(sample));
  // The lower of two gains wins. From -26 to -20 takes a factor of about 2, but with a peak of 0.5
  // the ceiling only allows 0.85 / 0.5 = 1.7, so the clip ends up below the loudness asked for.
  const float gain = std::min(std::pow(10.0f, (loudness - LoudnessOf(clip)) / 20), Ceiling / peak);
  for (float& sample : clip.samples) sample *= gain;
}

// The clips come in the order of the table and carry its names.
ToySounds MakeToySounds() {
  ToySounds sounds;
  for (const Recipe& recipe : Recipes()) sounds.push_back(Cook(recipe));
  return sounds;
}

ToySounds MakeToyAmbience() {
  // Three short whistles, each 6% higher than the one before and rising by a quarter as it sounds.
  // At 1900 Hz the first climbs to 2375.
  const auto chirp = [](float at, float pitch) {
    return Repeat(3, .11f, 1.06f, [&](float later, float up) {
      return Slide(Wave::Sine, pitch * up, pitch * up * 1.25f, at + later, .08f, .05f, .02f);
    });
  };
  const auto cricket = [](float at) {
    return Repeat(4, .06f, 1, [&](float later, float) {
      return Slide(Wave::Sine, 2700, 2650, at + later, .04f, .02f, .01f);
    });
  };
  // The second, at a third of the volume and 0.3 seconds later, is the drop's echo.
  const auto drip = [](float at, float pitch) {
    return Slide(Wave::Sine, pitch, pitch * 1.6f, at, .09f, .18f) +
           Slide(Wave::Sine, pitch, pitch * 1.6f, at + .3f, .09f, .06f);
  };
  // Seconds, number of swells, low-pass in hertz and volume. The voices below all end before their
  // ground does, so a new or later voice may need a longer one.
  SoundMaker forest = Swells(10, 4, 500, .5f), sea = Swells(12, 3, 900, .8f), cave = Swells(11, 3, 400, .8f),
             rain = Swells(9, 6, 2200, .3f), wind = Swells(12, 5, 700, .9f), water = Swells(6, 7, 350, .2f);
  return {
      Loop(forest, "Forest",
           chirp(1.2f, 1900) + chirp(2.1f, 2300) + chirp(4.6f, 1700) + chirp(6.8f, 2100) + chirp(7.4f, 2500) +
               cricket(3.4f) + cricket(5.9f)),
      Loop(sea, "Sea", chirp(4, 900) + chirp(8.5f, 820)),
      Loop(cave, "Cave", drip(1.4f, 700) + drip(3.9f, 520) + drip(6.1f, 840) + drip(8.8f, 600)),
      Loop(rain, "Rain",
           Scatter(90, 8.5f,
                   [](float at, float pitch) {
                     // With pitches from 0.7 to 1.5 the drops start between 910 and 1950 Hz.
                     return Slide(Wave::Sine, 1300 * pitch, 1700 * pitch, at, .03f, .16f, .002f);
                   })),
      Loop(wind, "Snowstorm",
           Slide(Wave::Sine, 420, 640, .5f, 3, .05f, 1.5f) + Slide(Wave::Sine, 640, 380, 3.4f, 3, .05f, 1) +
               Slide(Wave::Sine, 400, 560, 6.5f, 4, .05f, 2)),
      Loop(water, "Bubbles", Scatter(26, 5.2f, [](float at, float pitch) {
             // Rises to more than twice its pitch within 0.09 seconds; that quick climb is what
             // makes it a bubble.
             return Slide(Wave::Sine, 300 * pitch, 660 * pitch, at, .09f, .3f);
           }))};
}

}  // namespace Kelbo
