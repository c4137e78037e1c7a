#pragma once

#include <memory>
#include <set>

#include "Services/DocumentStore.h"
#include "Services/PushTopics.h"

namespace Services {

class LocalDocumentStore;

// Messages wait in the database until a program of the device fetches them.
class LocalPushTopics : public PushTopics, public Engine::Trackable {
 public:
  LocalPushTopics(LocalDocumentStore& documents, std::string tokenFile);
  Task<std::string> GetToken() override;
  Task<> Subscribe(std::string topic) override;

 private:
  void Listen(const std::string& token);
  Task<> Receive(DocumentSnapshot message);

  LocalDocumentStore& _documents;
  std::string _tokenFile;
  std::shared_ptr<DocumentListener> _listener;
};

}  // namespace Services
