/*
 * Gives this device a token, kept in a file and as a document under "devices", and hands on the
 * messages stored beneath that document. GetToken makes the token when there is none and starts
 * listening; Subscribe goes through it first, so the device document is there before its topics
 * change. Messages that the listener reports pass IsForPlayer, then Receive deletes them in a
 * transaction and raises `received` for those that were still there.
 */
#include "Services/LocalPushTopics.h"

#include <algorithm>

#include "Services/Accounts.h"
#include "Services/LocalDocumentStore.h"
#include "Services/SecretFile.h"

namespace Services {

namespace {
const Caller server{"", true};
}

LocalPushTopics::LocalPushTopics(LocalDocumentStore& documents, Accounts& accounts, std::string tokenFile)
    : _documents(documents), _accounts(accounts), _tokenFile(std::move(tokenFile)) {
  // Something may have waited for whoever comes.
  accounts.Subscribe(*this, [this] {
    if (HasToken()) Listen(ReadSecret(_tokenFile));
  });
}

bool LocalPushTopics::HasToken() const { return !ReadSecret(_tokenFile).empty(); }

Task<std::string> LocalPushTopics::GetToken() {
  auto getting = _documents.Serve([file = _tokenFile](DocumentDatabase& database, const Caller&) {
    std::string token = ReadSecret(file);
    if (token.empty()) {
      token = NewSecret();
      WriteSecret(file, token);
    }
    // Merging an empty map makes sure of the device document without touching the topics that it
    // already has.
    database.Apply({{WriteBatch::Kind::Merge, {"devices", token}, Value::Map()}}, server);
    return token;
  });
  std::string token = co_await getting;
  if (!_listener) Listen(token);
  co_return token;
}

Task<> LocalPushTopics::Subscribe(std::string topic) {
  auto getting = GetToken();
  std::string token = co_await getting;
  auto subscribing = _documents.Serve([token, topic](DocumentDatabase& database, const Caller&) {
    StorePath device{"devices", token};
    auto subscribe = [&](DocumentTransaction& transaction) {
      const DocumentSnapshot before = transaction.Get(device);
      const Value* topics = before.Find("topics");
      // The merge below writes the whole list, so it starts from the stored one. A topic that is
      // already in it is not added again.
      Value::List list = topics ? topics->AsList() : Value::List();
      if (std::find(list.begin(), list.end(), Value(topic)) == list.end()) list.push_back(topic);
      transaction.Merge(device, Value::Map{{"topics", list}});
      return true;
    };
    return database.Transact(subscribe, server);
  });
  co_await subscribing;
}

void LocalPushTopics::Listen(const std::string& token) {
  _listener = _documents.ListenAsServer(Query({"devices", token, "messages"}),
                                        [this](const DocumentStore::Documents& messages) {
                                          for (const auto& message : messages)
                                            if (IsForPlayer(message)) Receive(message).Detach();
                                        });
}

// Some are for everybody.
bool LocalPushTopics::IsForPlayer(const DocumentSnapshot& message) const {
  // A message for another player, or for one player while nobody is signed in, is not deleted and
  // stays for a later Listen.
  const Value* player = message.Find("userId");
  return !player || (_accounts.Current() && *player == Value(_accounts.Current()->id));
}

Task<> LocalPushTopics::Receive(DocumentSnapshot message) {
  // Of several programs on one device, the one that takes it away shows it.
  auto taking = _documents.Serve([path = message.Path()](DocumentDatabase& database, const Caller&) {
    auto take = [&](DocumentTransaction& transaction) {
      // Looked up before the delete and in the same transaction: if two programs take one message,
      // the first gets true and the second false.
      bool isThere = transaction.Get(path).Exists();
      transaction.Delete(path);
      return isThere;
    };
    return database.Transact(take, server);
  });
  bool isOurs = co_await taking;
  if (isOurs) received.Raise(message.Data());
}

}  // namespace Services
