/*
 * Shortens links and opens them again through a document store, which is held by reference and
 * must outlive this object.
 */
#pragma once

#include "Services/ShareLinks.h"

namespace Services {

class LocalDocumentStore;

class LocalShareLinks : public ShareLinks, public Engine::Trackable {
 public:
  explicit LocalShareLinks(LocalDocumentStore& documents) : _documents(documents) {}
  Engine::Task<ShortLink> Shorten(ShareLinkDescription description) override;
  Engine::Task<> Open(std::string link) override;

 private:
  LocalDocumentStore& _documents;
};

}  // namespace Services
