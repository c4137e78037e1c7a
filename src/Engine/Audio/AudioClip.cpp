#include "Engine/Audio/AudioClip.h"

#include <cstring>

#include "Engine/Core/Errors.h"
#include "Engine/Math/Functions.h"

namespace Engine {
namespace {

enum WavFormat { WholeNumbers = 1, Floats = 3, Extensible = 0xfffe };

struct WavHeader {
  int format = 0, channels = 0, bits = 0;
  uint32_t rate = 0;
};

template <class T>
T Read(std::span<const uint8_t> bytes, size_t at) {
  if (at + sizeof(T) > bytes.size()) throw FormatError("The WAV file is cut off.");
  T value;
  std::memcpy(&value, &bytes[at], sizeof value);
  return value;
}

WavHeader ReadHeader(std::span<const uint8_t> chunk) {
  WavHeader header{Read<uint16_t>(chunk, 0), Read<uint16_t>(chunk, 2), Read<uint16_t>(chunk, 14),
                   Read<uint32_t>(chunk, 4)};
  if (header.format == Extensible) header.format = Read<uint16_t>(chunk, 24);
  const bool known =
      header.format == Floats
          ? header.bits == 32
          : header.format == WholeNumbers && (header.bits == 8 || header.bits == 16 || header.bits == 24);
  if (!known || header.channels < 1 || header.channels > 2 || header.rate < 1000 || header.rate > 200000)
    throw FormatError("The WAV file has an unknown format.");
  return header;
}

float ReadSample(const uint8_t* at, const WavHeader& header) {
  if (header.format == Floats) {
    float value;
    std::memcpy(&value, at, sizeof value);
    return std::isfinite(value) ? Clamp(value, -1, 1) : 0;
  }
  if (header.bits == 8) return float(at[0] - 128) / 128;
  if (header.bits == 16) return float(int16_t(at[0] | at[1] << 8)) / 32768;
  return float(int32_t(uint32_t(at[0]) << 8 | uint32_t(at[1]) << 16 | uint32_t(at[2]) << 24)) / 2147483648.0f;
}

std::vector<float> ReadSamples(std::span<const uint8_t> chunk, const WavHeader& header) {
  const size_t size = size_t(header.bits) / 8;
  const size_t count = chunk.size() / size / size_t(header.channels) * size_t(header.channels);
  std::vector<float> samples(count);
  for (size_t i = 0; i < count; ++i) samples[i] = ReadSample(&chunk[i * size], header);
  return samples;
}

template <class T>
void Append(std::vector<uint8_t>& bytes, T value) {
  const auto* raw = reinterpret_cast<const uint8_t*>(&value);
  bytes.insert(bytes.end(), raw, raw + sizeof value);
}
void Append(std::vector<uint8_t>& bytes, const char* tag) { bytes.insert(bytes.end(), tag, tag + 4); }

bool HasTag(std::span<const uint8_t> bytes, size_t at, const char* tag) {
  return at + 4 <= bytes.size() && std::memcmp(&bytes[at], tag, 4) == 0;
}

}  // namespace

AudioClip::AudioClip(std::string clipName, std::vector<float> clipSamples, int clipRate, int clipChannels)
    : samples(std::move(clipSamples)), rate(clipRate), channels(clipChannels) {
  if (rate < 1 || channels < 1 || channels > 2)
    throw ArgumentError("A sound has one or two channels and a rate.");
  name = std::move(clipName);
}

std::shared_ptr<AudioClip> AudioClip::FromWav(std::string name, std::span<const uint8_t> file) {
  if (!HasTag(file, 0, "RIFF") || !HasTag(file, 8, "WAVE")) throw FormatError("This is no WAV file.");
  WavHeader header;
  for (size_t at = 12; at + 8 <= file.size();) {
    const size_t size = Read<uint32_t>(file, at + 4);
    // Writers that were interrupted leave a wrong size behind.
    const auto chunk = file.subspan(at + 8, std::min(size, file.size() - at - 8));
    if (HasTag(file, at, "fmt ")) header = ReadHeader(chunk);
    if (HasTag(file, at, "data")) {
      if (!header.channels) throw FormatError("The WAV file does not say what it holds.");
      return std::make_shared<AudioClip>(std::move(name), ReadSamples(chunk, header), int(header.rate),
                                         header.channels);
    }
    at += 8 + size + size % 2;
  }
  throw FormatError("The WAV file holds no sound.");
}

std::vector<uint8_t> AudioClip::ToWav() const {
  const auto size = uint32_t(samples.size() * 2);
  std::vector<uint8_t> file;
  Append(file, "RIFF");
  Append(file, uint32_t(36 + size));
  Append(file, "WAVE");
  Append(file, "fmt ");
  Append(file, uint32_t(16));
  Append(file, uint16_t(WholeNumbers));
  Append(file, uint16_t(channels));
  Append(file, uint32_t(rate));
  Append(file, uint32_t(rate * channels * 2));
  Append(file, uint16_t(channels * 2));
  Append(file, uint16_t(16));
  Append(file, "data");
  Append(file, size);
  for (float sample : samples) Append(file, int16_t(RoundToInt(Clamp(sample, -1, 1) * 32767)));
  return file;
}

}  // namespace Engine
