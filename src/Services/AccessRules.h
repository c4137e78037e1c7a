#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Engine/Core/Value.h"
#include "Services/DocumentStore.h"
#include "Services/StorePath.h"

namespace Services {

// Who asks: the signed-in account, or the service itself.
struct Caller {
  std::string account;
  bool isServer = false;
};

struct StoredDocument {
  std::shared_ptr<const Value> data;  // null where there is none
  std::string creator;                // the account that wrote it first
  int64_t revision = 0;               // another one after every write
  int64_t id = 0;
  bool wasBanned = false;  // of one that is gone: it comes back as it went
};

struct CollectionRights;
// Whose documents belong to an account, each with the field that names it.
std::vector<std::pair<std::string, std::string>> OwnedCollections();

// What a batch makes of one document.
struct DocumentChange {
  StorePath path;
  StoredDocument before;
  std::shared_ptr<Value> after;
};

// Says who may read and write what; the one place that decides it.
class AccessRules {
 public:
  using Find = std::function<StoredDocument(const StorePath&)>;
  // `stored` finds what is there; `coming` also what the same batch is about to create.
  AccessRules(Caller caller, Find stored, Find coming);

  // Gives a document that is written as a whole back the fields that its writer
  // only carries along: what moderators decide, and what others count meanwhile.
  void KeepForeignFields(DocumentChange& change) const;
  // A date that is still to come would keep its document on top of every list.
  void LimitDate(DocumentChange& change) const;
  // Takes out what only the owner may see.
  void Hide(const StorePath& path, std::shared_ptr<const Value>& data) const;

  // These throw a ServiceError::Denied.
  void CheckWrite(const DocumentChange& change) const;
  void CheckRead(const StorePath& document) const;
  void CheckList(const Query& query) const;
  // The owner is the account that uploaded the file first, or empty.
  void CheckFile(const std::string& path, const std::string& owner) const;
  void CheckFileRead(const std::string& path) const;

  bool MayRead(const StorePath& document) const;
  // The draft that its author shares now under this code; empty where there is none.
  std::string FindShared(const std::string& code) const;

 private:
  bool IsAdmin() const;
  bool IsOwn(const StorePath& path, const StoredDocument& document) const;
  bool LeavesForeignFields(const CollectionRights& rights, const DocumentChange& change) const;
  bool MayWrite(const CollectionRights& rights, const DocumentChange& change) const;
  bool MayWriteOwn(const DocumentChange& change) const;
  bool IsThereToTalkAbout(const std::string& game) const;
  bool MayWriteGame(const DocumentChange& change) const;
  bool MayEditGame(const std::string& collection, const std::string& id) const;
  bool MayReadGame(const StorePath& part) const;
  bool MayReadKit(const StorePath& part) const;
  bool MayWriteInvite(const DocumentChange& change) const;
  bool HasTypedTheCode(const std::string& game) const;
  bool MayWriteFile(const std::string& path, const std::string& owner) const;
  bool MayPaintGame(const std::string& id, bool& isKnown) const;

  Caller _caller;
  Find _stored;
  Find _coming;
  mutable int _isAdmin = -1;  // asked for at most once
};

}  // namespace Services
