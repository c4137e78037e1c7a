/*
 * Writes OpenGL calls into an array of 64-bit words, or makes them at once, and replays the array
 * if it differs from the one replayed last. An entry is a caller, a function, a word count and the
 * arguments, so Run can step over entries of different lengths.
 */
#include "Engine/Rendering/GlCommands.h"

#include <GLES3/gl3.h>

namespace Engine {
namespace {

void Fill(uint32_t target, uint32_t buffer, const void* data, size_t size) {
  glBindBuffer(target, buffer);
  glBufferData(target, GLsizeiptr(size), data, GL_STREAM_DRAW);
}

}  // namespace

uint64_t* GlCommands::Append(Caller caller, Function function, size_t count) {
  const size_t start = _calls.size();
  _calls.resize(start + 3 + count);
  uint64_t* words = &_calls[start];
  Put(words, caller);
  Put(words, function);
  Put(words, count);
  return words;
}

void GlCommands::Run() const {
  for (const uint64_t *words = _calls.data(), *end = words + _calls.size(); words < end;) {
    const auto caller = Take<Caller>(words);
    const auto function = Take<Function>(words);
    const auto count = Take<size_t>(words);
    caller(function, words);
    words += count;
  }
}

void GlCommands::Send(uint32_t target, uint32_t buffer, const void* data, size_t size) {
  if (!_isWriting) return Fill(target, buffer, data, size);
  const Caller fill = [](Function, const uint64_t* words) {
    const auto place = Take<uint64_t>(words);
    const auto bytes = Take<size_t>(words);
    Fill(uint32_t(place >> 32), uint32_t(place), words, bytes);
  };
  // One word for target and buffer, one for the size, then the bytes in whole words: 10 bytes take
  // 2 + 2 = 4.
  uint64_t* words = Append(fill, nullptr, 2 + (size + 7) / 8);
  Put(words, uint64_t(target) << 32 | buffer);
  Put(words, size);
  if (size > 0) std::memcpy(words, data, size);
}

bool GlCommands::Repeat(const std::function<void()>& draw, bool always) {
  _calls.clear();
  _isWriting = true;
  try {
    draw();
  } catch (...) {
    // Else later calls would still be written down instead of made.
    _isWriting = false;
    throw;
  }
  _isWriting = false;
  if (!always && _calls == _last) return false;
  Run();
  _last.swap(_calls);
  return true;
}

}  // namespace Engine
