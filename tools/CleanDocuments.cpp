#include <cstdio>
#include <thread>

#include "Database/DocumentFieldCleaner.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Services/ServiceHost.h"

// For those who run the services: removes obsolete fields from all documents.
int main(int count, char** arguments) {
  if (count != 2 || !Engine::Files::Exists(std::string(arguments[1]) + "/documents.db")) {
    std::fputs("kelbo-clean-documents FOLDER\nThe folder is the one that holds \"documents.db\".\n", stderr);
    return 2;
  }
  try {
    Engine::App app;
    Engine::Log::Info(Engine::Format("Connecting to {0}", std::string(arguments[1])));
    Services::ServiceHost server(app.scheduler, {arguments[1], "maintenance", true});
    auto cleaning = Kelbo::DocumentFieldCleaner::Run(server.documents);
    while (!cleaning.IsDone()) {
      app.RunFrame();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    cleaning.Result();
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-clean-documents: %s\n", error.what());
    return 1;
  }
}
