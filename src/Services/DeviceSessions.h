#pragma once

#include <string>

namespace Services {

// Where a program remembers who is signed in. The first one that runs on a device has the
// device's own file. Each further one has another, so that it is the same player again after
// a restart, whoever signs in beside it; only a guest goes along with that one.
class DeviceSessions {
 public:
  DeviceSessions(const std::string& folder, const std::string& device);
  ~DeviceSessions();
  DeviceSessions(const DeviceSessions&) = delete;

  std::string device;  // file of the first program
  std::string own;

 private:
  int _lock = -1;  // held as long as the program runs
};

}  // namespace Services
