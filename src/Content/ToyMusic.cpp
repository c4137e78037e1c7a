/*
 * Composes five looping songs from short texts and renders them to samples. Each song function
 * sets up a Band with a length and tempo, chooses a range of bars and lays tunes, chords and beats
 * over it; these all end in Play, which mixes tones into one buffer, and Record turns that into a
 * clip. A range set with Bars holds for the calls after it until the next Bars, so their order
 * matters. Places in tunes and patterns count from the start of the loop, not of the range.
 */
#include <array>
#include <map>

#include "Content/ToySounds.h"
#include "Engine/Audio/SoundMaker.h"
#include "Engine/Core/Errors.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {
namespace {

using Engine::Note;
using Engine::Wave;

constexpr int Rate = 22050;
// A step is an eighth note, so that a bar has four beats.
constexpr int StepsInBar = 8;

// Semitones above the deepest C; "F#5", octave 5 if none is given.
int PitchOf(std::string_view text) {
  constexpr int Places[] = {9, 11, 0, 2, 4, 5, 7};  // A to G
  if (text.empty() || text[0] < 'A' || text[0] > 'G')
    throw Engine::ArgumentError("No note: " + std::string(text));
  int pitch = Places[text[0] - 'A'];
  text.remove_prefix(1);
  if (text.starts_with('#')) ++pitch, text.remove_prefix(1);
  // Octaves begin at C, so B4 lies just below C5. "F#5" gives 5 + 1 + 60 = 66 and "B4" gives 11 +
  // 48 = 59. Only one digit is read.
  return pitch + 12 * (text.empty() ? 5 : text[0] - '0');
}
// Pitch 57, the A of octave 4, has 440 Hz, and 12 more double it: 69 has 880.
float FrequencyOf(int pitch) { return 440 * std::exp2(float(pitch - 57) / 12); }

std::vector<std::string> Words(std::string_view text) {
  std::vector<std::string> words;
  // Several spaces in a row give no empty word, so tunes can set their bars apart with wider gaps.
  // After the last space, find returns npos, which min turns into the end of the text.
  for (size_t start = 0; start < text.size();) {
    const size_t end = std::min(text.find(' ', start), text.size());
    if (end > start) words.emplace_back(text.substr(start, end - start));
    start = end + 1;
  }
  return words;
}

// What a note of an instrument consists of.
using Instrument = std::vector<Note> (*)(float pitch, float seconds);

// Rings for its own time however long the note is written, so Play needs only one tone for each
// pitch.
std::vector<Note> Marimba(float pitch, float) {
  return {{.frequency = pitch, .seconds = .55f, .volume = .5f},
          {.frequency = pitch * 4, .seconds = .12f, .volume = .08f}};
}
std::vector<Note> Glocken(float pitch, float) {
  // The overtone is no whole multiple of the pitch, which makes it ring like struck metal.
  return {{.frequency = pitch, .seconds = 1.4f, .volume = .4f},
          {.frequency = pitch * 2.76f, .seconds = .4f, .volume = .05f}};
}
std::vector<Note> Flute(float pitch, float seconds) {
  // Sounds slightly longer than its steps, so that it overlaps the next note instead of leaving a
  // gap.
  return {
      {.wave = Wave::Triangle,
       .frequency = pitch,
       .seconds = seconds + .05f,
       .volume = .32f,
       .attack = .03f,
       .sustain = .45f},
      {.frequency = pitch * 2, .seconds = seconds + .05f, .volume = .05f, .attack = .04f, .sustain = .4f}};
}
std::vector<Note> Guitar(float pitch, float) {
  return {{.wave = Wave::Triangle, .frequency = pitch, .seconds = .5f, .volume = .3f},
          {.frequency = pitch * 2, .seconds = .25f, .volume = .1f}};
}
std::vector<Note> Bass(float pitch, float seconds) {
  return {{.frequency = pitch, .seconds = seconds + .12f, .volume = .55f, .attack = .01f, .sustain = .2f},
          {.wave = Wave::Triangle,
           .frequency = pitch * 2,
           .seconds = seconds + .12f,
           .volume = .3f,
           .attack = .01f,
           .sustain = .1f}};
}
std::vector<Note> Choir(float pitch, float seconds) {
  // The second voice is 0.6 percent higher, so the two beat against each other, about 2.6 times a
  // second at 440 Hz. The slow attack and the extra half second let one chord melt into the next.
  return {{.frequency = pitch, .seconds = seconds + .5f, .volume = .13f, .attack = .4f, .sustain = .5f},
          {.frequency = pitch * 1.006f,
           .seconds = seconds + .5f,
           .volume = .12f,
           .attack = .45f,
           .sustain = .5f}};
}
// Drums ignore pitch and length, so whatever Beat passes for them, one tone serves every stroke.
std::vector<Note> Drum(float, float) {
  return {{.frequency = 130, .endFrequency = 45, .seconds = .16f, .volume = .7f},
          // The knock is what a phone lets hear of it.
          {.wave = Wave::Triangle, .frequency = 700, .endFrequency = 300, .seconds = .03f, .volume = .25f}};
}
std::vector<Note> Clap(float, float) { return {{.wave = Wave::Noise, .seconds = .09f, .volume = .32f}}; }
std::vector<Note> Shaker(float, float) {
  return {{.wave = Wave::Noise, .seconds = .035f, .volume = .055f, .attack = .012f}};
}

// Puts notes side by side into a loop; what rings beyond its end is heard at its
// start. Equal notes are made only once.
class Band {
 public:
  // A step is half a beat, hence 30 instead of 60: at 116 beats per minute it lasts about 0.259 s,
  // and 32 bars are 256 steps or some 66 s. Until Bars is called, the range is the whole loop.
  Band(int bars, float beatsPerMinute)
      : _step(30 / beatsPerMinute),
        _steps(bars * StepsInBar),
        _end(_steps),
        _samples(size_t(_step * float(_steps) * Rate)) {}

  // What follows sounds only in these bars, the last one not included.
  Band& Bars(int firstBar, int endBar) {
    _first = firstBar * StepsInBar;
    _end = endBar * StepsInBar;
    return *this;
  }

  void Play(Instrument instrument, int step, int pitch, int length, float volume = 1) {
    const auto notes = instrument(FrequencyOf(pitch), _step * float(length));
    // The first note's seconds stand for the length in the key, so instruments that ignore the
    // length share a tone. An instrument whose other notes alone depended on it would get the
    // wrong one back. The volume is not in the key, as it is applied while mixing.
    auto& tone = _tones[{instrument, pitch, notes[0].seconds}];
    if (tone.empty()) tone = Make(notes);
    // Worked out from the step each time instead of added up, so rounding errors do not grow along
    // the loop.
    size_t at = size_t(_step * float(step) * Rate) % _samples.size();
    // Mixes up to the end of the loop, then goes on at sample 0. A tone longer than the whole loop
    // goes round more than once.
    for (size_t done = 0; done < tone.size(); at = 0) {
      const size_t count = std::min(tone.size() - done, _samples.size() - at);
      for (size_t i = 0; i < count; ++i) _samples[at + i] += tone[done + i] * volume;
      done += count;
    }
  }

  // A word for each step: a note, "-" holds it, "." is silent. Repeats to the end.
  void Tune(Instrument instrument, std::string_view tune, int octaves = 0, float volume = 1) {
    PlayTune(instrument, Words(tune), octaves, volume, false);
  }
  // The same with notes that lead from one to the next.
  void Variation(Instrument instrument, std::string_view tune, int octaves = 0, float volume = 1) {
    PlayTune(instrument, Words(tune), octaves, volume, true);
  }

  // A chord for each bar, "Am"; the pattern says for each step which of its notes
  // sound: 0 is the lowest, 3 an octave above it, "." is silent. Each chord lies as near
  // as possible to the one before; only a bass keeps to the root.
  void Chords(Instrument instrument, std::string_view chords, std::string_view pattern, int octave,
              int length = 1, float volume = 1) {
    const auto bars = Words(chords), steps = Words(pattern);
    Chord chord{};
    for (int step = _first; step < _end; ++step) {
      if (step == _first || step % StepsInBar == 0) {
        // Chosen by the bar's number in the loop: of 8 chords, bar 12 takes the fifth, even if the
        // range starts there.
        const Chord next = ChordOf(bars[size_t(step / StepsInBar) % bars.size()], octave);
        // The first chord of a range has none before it to lie near to. In a turned chord, 0 would
        // no longer be the root, which is why the bass takes it unturned.
        chord = step == _first || instrument == Bass ? next : Nearest(next, chord, 12 * octave);
      }
      // A word may strike several notes at once, as "12" does. Digits go on above the chord: 3 is
      // chord[0] + 12 and 4 is chord[1] + 12.
      for (char note : steps[size_t(step) % steps.size()])
        if (note != '.')
          Play(instrument, step, chord[size_t(note - '0') % 3] + 12 * ((note - '0') / 3), length, volume);
    }
  }

  void Beat(Instrument drum, std::string_view pattern, float volume = 1) {
    // Each character is a step here, so unlike the other patterns this one has no spaces.
    for (int step = _first; step < _end; ++step)
      if (pattern[size_t(step) % pattern.size()] == 'x') Play(drum, step, 0, 1, volume);
  }

  std::shared_ptr<Engine::AudioClip> Record(const char* name) {
    std::vector<float> room = _samples;
    // An echo three steps later, at 116 beats per minute about 0.78 s. It reads _samples and not
    // room, or it would echo itself, and it wraps around, so the end of the loop echoes into its
    // start.
    const size_t delay = size_t(_step * 3 * Rate);
    for (size_t i = 0; i < room.size(); ++i)
      room[i] += _samples[(i + room.size() - delay) % room.size()] * .18f;
    auto clip = std::make_shared<Engine::AudioClip>(name, std::move(room), Rate);
    SetLoudness(*clip, -20);
    return clip;
  }

 private:
  using Chord = std::array<int, 3>;  // pitches, upwards

  static Chord ChordOf(std::string root, int octave) {
    const bool isMinor = root.ends_with('m');
    if (isMinor) root.pop_back();
    // PitchOf adds octave 5 to a bare root, which is taken off again here. "Em" in octave 4 gives
    // 4 + 60 - 12 = 52, so 52, 55 and 59.
    const int pitch = PitchOf(root) + 12 * (octave - 5);
    return {pitch, pitch + (isMinor ? 3 : 4), pitch + 7};
  }

  // Its turns begin within half an octave of `middle`, so that chords never wander off.
  static Chord Nearest(Chord chord, const Chord& before, int middle) {
    // How far the three voices move altogether, each one to its counterpart.
    const auto way = [&](const Chord& to) {
      return std::abs(to[0] - before[0]) + std::abs(to[1] - before[1]) + std::abs(to[2] - before[2]);
    };
    while (chord[0] >= middle - 5) chord = {chord[2] - 12, chord[0], chord[1]};
    // The chord now starts below middle - 5, and three turns upwards try every lowest note from
    // there to middle + 6. From C (48, 52, 55) to G, the turns 43 47 50, 47 50 55 and 50 55 59
    // cost 15, 3 and 9, so the second wins.
    Chord best{};
    for (int turn = 0; turn < 3; ++turn) {
      chord = {chord[1], chord[2], chord[0] + 12};
      if (turn == 0 || way(chord) < way(best)) best = chord;
    }
    return best;
  }

  void PlayTune(Instrument instrument, const std::vector<std::string>& words, int octaves, float volume,
                bool isVariation) {
    const auto isNote = [](const std::string& word) { return word != "-" && word != "."; };
    for (int step = _first; step < _end; ++step) {
      // By the step in the loop, so a range should start at a multiple of the tune's length to
      // begin with its first word.
      const size_t at = size_t(step) % words.size();
      if (!isNote(words[at])) continue;
      int length = 1;
      while (at + size_t(length) < words.size() && words[at + size_t(length)] == "-") ++length;
      const int pitch = PitchOf(words[at]);
      // After the last word comes the first again, as the tune repeats.
      const std::string& next = words[(at + size_t(length)) % words.size()];
      const int between =
          isVariation && length > 1 && isNote(next) ? Between(words, pitch, PitchOf(next)) : 0;
      // The leading note takes the last step that was held, and --length shortens the main note
      // before it is played below. "E - G -" thus becomes E, F, G with one step each for E and F.
      if (between) Play(instrument, step + --length, between + 12 * octaves, 1, volume * .8f);
      Play(instrument, step, pitch + 12 * octaves, length, volume);
    }
  }

  // The note of the tune's own scale that leads over a third; 0: they are no third apart.
  static int Between(const std::vector<std::string>& words, int from, int to) {
    // A minor third is 3 semitones and a major one 4, upwards or downwards.
    if (std::abs(to - from) < 3 || std::abs(to - from) > 4) return 0;
    // A minor third has two pitches inside, and the tune decides which fits: from A (69) to C6
    // (72), 70 is A#, but if only B occurs in the tune, it is 71. A major third has one middle,
    // tried twice. Octaves do not matter, hence the % 12.
    for (int pitch : {(from + to) / 2, (from + to + 1) / 2})
      for (const std::string& word : words)
        if (word != "-" && word != "." && PitchOf(word) % 12 == pitch % 12) return pitch;
    return 0;
  }

  static std::vector<float> Make(const std::vector<Note>& notes) {
    Engine::SoundMaker maker;
    // All notes of the instrument go into one maker, so the stored tone is their finished mix.
    for (const Note& note : notes) maker.Add(AtHalfRate(note));
    return maker.LowPass(10000).Make("")->samples;
  }

  float _step;  // seconds
  // Must stay behind _step and before _end and _samples: members are initialized in this order,
  // and those two are computed from it.
  int _steps;
  int _first = 0, _end;
  std::vector<float> _samples;
  std::map<std::tuple<Instrument, int, float>, std::vector<float>> _tones;
};

// Chords and melody both last 16 bars and are heard twice, first plainly on the marimba, then
// varied on the flute.
std::shared_ptr<Engine::AudioClip> SunnyMeadow() {
  constexpr auto Song = "C G Am F C G F G F G Em Am F G C C";
  constexpr auto Melody =
      "E - G - C6 - G -   D - G - B - G -   C - E - A - G E   F - - - A G F - "
      "E - G - C6 - G -   D - G - B - D6 -  C6 - A - F - A -  G - - - . . . . "
      "A - A G F - C -    B - B A G - D -   G - G F E - B4 -  C - E - A - - - "
      "A - C6 - A - F -   G - B - D6 - B -  C6 - - G E - G -  C6 - - - . . . .";
  Band band(32, 116);
  band.Bars(0, 16).Tune(Marimba, Melody);
  band.Bars(16, 32).Variation(Flute, Melody, 0, .8f);
  band.Bars(0, 32).Chords(Guitar, Song, ". . 12 . . 1 23 .", 4, 1, .55f);
  band.Chords(Bass, Song, "0 . . . 2 . . .", 3, 2, .8f);
  band.Beat(Shaker, "xxxxxxxx");
  // Drum and clap rest in bars 16 to 19, where the second round begins, and return at bar 20.
  for (const auto& [first, end] : {std::pair(0, 16), {20, 32}}) {
    band.Bars(first, end).Beat(Drum, "x...x...", .5f);
    band.Beat(Clap, "..x...x.", .7f);
  }
  return band.Record("Sunny meadow");
}

std::shared_ptr<Engine::AudioClip> BigAdventure() {
  constexpr auto Song = "Em C G D Em C D D C D G Em C D Em Em";
  constexpr auto Melody =
      "E - B - G - E -    E - G - C6 - B -  B - G - D - G -   A - - - F# - D - "
      "E - B - G - B -    C6 - B - G - E -  F# - A - D6 - A - F# - - - . . . . "
      "G - G - E - G -    A - A - F# - A -  B - D6 - B - G -  E - - - G - B - "
      "C6 - B - G - E -   D6 - C6 - A - F# - E - - - G - - -  E - - - . . . .";
  Band band(32, 126);
  band.Bars(0, 16).Tune(Flute, Melody, 0, 1.25f);
  band.Bars(16, 32).Variation(Glocken, Melody, 0, .9f);
  band.Bars(0, 32).Chords(Marimba, Song, "0 2 3 2 1 2 3 2", 4, 1, .28f);
  band.Chords(Bass, Song, "0 . 0 . 2 . 0 .", 3, 1, .8f);
  band.Beat(Shaker, "xxxxxxxx");
  for (const auto& [first, end] : {std::pair(0, 16), {20, 32}}) {
    band.Bars(first, end).Beat(Drum, "x..xx...", .6f);
    band.Beat(Clap, "..x...x.", .8f);
  }
  return band.Record("Big adventure");
}

std::shared_ptr<Engine::AudioClip> MoonlitCave() {
  constexpr auto Song = "Am F Dm E Am F E Am";
  constexpr auto Melody =
      "A - - - E - - -    C6 - - - A - - -  F - - - A - - -   G# - - - - - . . "
      "A - - B C6 - - -   A - - G F - - -   E - - - G# - - -  A - - - - - . .";
  Band band(24, 84);
  band.Bars(0, 8).Tune(Glocken, Melody, 0, 1.2f);
  band.Bars(8, 16).Variation(Flute, Melody, 0, 1.1f);
  band.Bars(16, 24).Variation(Glocken, Melody, 0, 1.2f);
  // The chord is struck once a bar and held for all 8 steps, and the choir's own extra time
  // carries it into the next bar.
  band.Bars(0, 24).Chords(Choir, Song, "012 . . . . . . .", 4, 8, .4f);
  band.Chords(Bass, Song, "0 . . . . . . .", 3, 6, .7f);
  for (const auto& [first, end] : {std::pair(0, 8), {12, 24}})
    band.Bars(first, end).Chords(Guitar, Song, "0 . 2 . 3 . 2 .", 4, 1, .25f);
  return band.Record("Moonlit cave");
}

std::shared_ptr<Engine::AudioClip> BossFight() {
  constexpr auto Song = "Am Am F G Am Am Dm E";
  constexpr auto Melody =
      "A . A C6 . A E .   A . A C6 . D6 C6 .  F . F A . C6 A .  G . G B . D6 B . "
      "E6 . D6 C6 . A C6 . A - E - A - - -    D . F A . D6 A .  G# - - - E - G# B "
      ". . . . . . . .    E . A . C6 . A .    . . . . . . . .   D . G . B . G . "
      "C6 - - B A - - -   E - - - A - - -     F - - A D6 - - -  B - - - G# - E -";
  Band band(40, 148);
  band.Bars(0, 16).Tune(Flute, Melody, 0, 1.3f);
  band.Bars(16, 32).Variation(Marimba, Melody, 0, 1.1f);
  // The tune has 16 bars, so these last 8 bring only its first half before the loop starts over.
  // The 8 chords fit in five times.
  band.Bars(32, 40).Variation(Flute, Melody, 0, 1.3f);
  band.Bars(0, 40).Chords(Bass, Song, "0 0 3 0 0 3 0 2", 3, 1, .8f);
  band.Chords(Marimba, Song, "0 2 3 4 3 2 3 2", 4, 1, .23f);
  band.Beat(Shaker, "xxxxxxxx", 1.2f);
  for (const auto& [first, end] : {std::pair(0, 16), {20, 40}}) {
    band.Bars(first, end).Beat(Drum, "x.x.x.xx", .6f);
    band.Beat(Clap, "..x...x.", .9f);
  }
  return band.Record("Boss fight");
}

std::shared_ptr<Engine::AudioClip> AtHome() {
  constexpr auto Song = "C Am F G C Am Dm G";
  constexpr auto Melody =
      "E - - G C6 - - -   A - - G E - - -   F - - A C6 - A -  G - - - . . . . "
      "E - - G C6 - D6 -  C6 - - A E - - -  F - A - D - F -   G - - - - - . .";
  Band band(24, 96);
  band.Bars(0, 8).Tune(Marimba, Melody, 0, .8f);
  band.Bars(8, 16).Variation(Flute, Melody, 0, .6f);
  band.Bars(16, 24).Variation(Glocken, Melody, 0, .7f);
  band.Bars(0, 24).Chords(Guitar, Song, "0 . 2 . 3 . 2 .", 4, 1, .5f);
  band.Chords(Bass, Song, "0 . . . . . 2 .", 3, 3, .6f);
  // The only percussion in this song, silent in bars 8 to 11.
  for (const auto& [first, end] : {std::pair(0, 8), {12, 24}})
    band.Bars(first, end).Beat(Shaker, "x.x.x.xx", .7f);
  return band.Record("At home");
}

}  // namespace

// Every call renders all songs anew, as nothing is kept between calls.
ToySounds MakeToyMusic() { return {AtHome(), SunnyMeadow(), BigAdventure(), MoonlitCave(), BossFight()}; }

}  // namespace Kelbo
