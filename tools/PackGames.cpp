#include <cstdio>
#include <thread>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Main/StartRuntime.h"
#include "Runtime/GameDataDownloader.h"
#include "Services/ServiceHost.h"

// Puts published games into the library that comes with the app.
int main(int count, char** arguments) {
  if (count < 3 || !Engine::Files::Exists(std::string(arguments[1]) + "/documents.db")) {
    std::fputs("kelbo-pack-games FOLDER GAME...\nThe folder is the one that holds \"documents.db\".\n",
               stderr);
    return 2;
  }
  try {
    Engine::App app;
    Kelbo::StartRuntime(app);
    Services::ServiceHost::AddTo(app, {arguments[1], "maintenance", true});
    for (int i = 2; i < count; ++i) {
      const auto download = Kelbo::GameDataDownloader::Download(arguments[i]);
      while (!download.IsDone()) {
        app.RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
      app.assets.Get<Kelbo::GameLibrary>()->Write(download.Result());
    }
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-pack-games: %s\n", error.what());
    return 1;
  }
}
