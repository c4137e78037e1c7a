#pragma once

#include <string>

namespace Services {

// What the services keep is open to nobody but its owner. Only in a folder that is made for a
// group (chmod g+ws) others may use this new file or folder, too: players with logins of their own
// can meet there.
void LetGroupIn(const std::string& path);

}  // namespace Services
