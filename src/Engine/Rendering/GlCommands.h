#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <tuple>
#include <type_traits>
#include <vector>

namespace Engine {

// Calls OpenGL, or writes the calls down: those of a picture tell whether it would be the
// same as the last one, whatever went into it.
//
// Each call has to name what it reads. Pixels and geometry are sent at once, by version; so
// whoever binds them passes their stamp, too.
class GlCommands {
 public:
  // gl(glEnable, GL_BLEND)
  template <class... P, class... A>
  void operator()(void (*function)(P...), A... arguments) {
    if (!_isWriting) return function(P(arguments)...);
    [[maybe_unused]] uint64_t* words =
        Append(&Call<P...>, reinterpret_cast<Function>(function), (0 + ... + WordsOf<P>));
    (Put(words, P(arguments)), ...);
  }
  // Fills the buffer.
  void Send(uint32_t target, uint32_t buffer, const void* data, size_t size);

  bool IsWriting() const { return _isWriting; }
  // Draws, unless `draw` makes just the calls of the last time; true if it did. What they
  // draw must depend on nothing that they left behind.
  bool Repeat(const std::function<void()>& draw, bool always);

 private:
  using Function = void (*)();
  using Caller = void (*)(Function function, const uint64_t* words);

  template <class T>
  static constexpr size_t WordsOf = (sizeof(T) + 7) / 8;

  template <class T>
  static void Put(uint64_t*& words, const T& value) {
    static_assert(std::is_trivially_copyable_v<T>);
    std::memcpy(words, &value, sizeof value);
    words += WordsOf<T>;
  }
  template <class T>
  static T Take(const uint64_t*& words) {
    T value;
    std::memcpy(static_cast<void*>(&value), words, sizeof value);
    words += WordsOf<T>;
    return value;
  }
  template <class... P>
  static void Call(Function function, [[maybe_unused]] const uint64_t* words) {
    // Braces keep the order.
    std::apply(reinterpret_cast<void (*)(P...)>(function), std::tuple<P...>{Take<P>(words)...});
  }

  // Room for the arguments, filled with 0 so that gaps between them compare equal.
  uint64_t* Append(Caller caller, Function function, size_t count);
  void Run() const;

  bool _isWriting = false;
  std::vector<uint64_t> _calls, _last;
};

}  // namespace Engine
