#pragma once

#include <stdexcept>
#include <string>

namespace Engine {

// The one family of failures. Callers catch by kind; the engine logs what
// escapes from a callback and goes on.
class Error : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// A reference was used after its object was gone, or was never set.
class MissingObjectError : public Error {
 public:
  using Error::Error;
};

class MissingKeyError : public Error {
 public:
  using Error::Error;
};

class IndexError : public Error {
 public:
  using Error::Error;
};

class CastError : public Error {
 public:
  using Error::Error;
};

class ArgumentError : public Error {
 public:
  using Error::Error;
};

// Text or stored data that does not have the form it should have.
class FormatError : public Error {
 public:
  using Error::Error;
};

// A file that cannot be read or written.
class FileError : public Error {
 public:
  using Error::Error;
};

// Work that was given up because somebody asked for it.
class CancelledError : public Error {
 public:
  CancelledError() : Error("Cancelled.") {}
};

}  // namespace Engine
