#pragma once

#include <string>
#include <vector>

#include "Services/DocumentStore.h"

namespace Kelbo {

// For those who run the services: removes fields that documents no longer have.
// Needs a store that is opened as the server; it has to stay until the work ends.
namespace DocumentFieldCleaner {

// Everything that is known to be obsolete.
Engine::Task<> Run(Services::DocumentStore& store);
// Fails if one of the documents cannot be changed.
Engine::Task<> DeleteFields(Services::DocumentStore& store, Services::Query collection,
                            std::vector<std::string> fields);

}  // namespace DocumentFieldCleaner
}  // namespace Kelbo
