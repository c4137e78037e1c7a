#pragma once

#include <optional>
#include <string>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Services/Worker.h"

namespace Kelbo {

// The player's save files. Changes of several files count as one: whenever the
// program ends, the next start finds all of them or none.
class SaveFiles {
 public:
  SaveFiles(Engine::Scheduler& scheduler, std::string folder);
  // Of the running app, in its data folder. Without one nothing is kept.
  static SaveFiles& Get();

  // Texts by file name; a file without a text is deleted.
  using Changes = Engine::OrderedMap<std::string, std::optional<std::string>>;
  // Carried out in the order of the calls, beside the main thread.
  Engine::Task<> Write(Changes changes);
  // When all that was asked for is done.
  Engine::Task<> Settled();

  // False while another running game has this folder. Ours until the program ends,
  // however it ends.
  bool Claim();
  // Ends what an earlier run could not end. Before the first read.
  void Recover();
  std::optional<std::string> Read(const std::string& name) const;
  // Keeps an unreadable file under another name.
  void SetAside(const std::string& name) const;

 private:
  struct Lock {
    int file = -1;
    ~Lock();
  };

  std::string _folder;
  Lock _lock;  // goes after the last write
  Services::Worker _worker;
};

}  // namespace Kelbo
