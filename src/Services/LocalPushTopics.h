#pragma once

#include <memory>
#include <set>

#include "Services/DocumentStore.h"
#include "Services/PushTopics.h"

namespace Services {

class Accounts;
class LocalDocumentStore;

// Messages wait in the database until a program of the device fetches them, on which the player
// whom they are for is signed in.
class LocalPushTopics : public PushTopics, public Engine::Trackable {
 public:
  LocalPushTopics(LocalDocumentStore& documents, Accounts& accounts, std::string tokenFile);
  Task<std::string> GetToken() override;
  bool HasToken() const override;
  Task<> Subscribe(std::string topic) override;

 private:
  void Listen(const std::string& token);
  bool IsForPlayer(const DocumentSnapshot& message) const;
  Task<> Receive(DocumentSnapshot message);

  LocalDocumentStore& _documents;
  const Accounts& _accounts;
  std::string _tokenFile;
  std::shared_ptr<DocumentListener> _listener;
};

}  // namespace Services
