// record_keys.h
// Records are read by words, and a wrong one is silent: it gives the default. So the code itself is searched for keys
// that it reads and that nobody writes: no other line of code, no definition, no table of a tool.
#pragma once
#include <string>
#include <vector>

namespace record_keys {

// "key: file", for each that is read by the client, the server or the rules of the checkout in that folder.
std::vector<std::string> never_written(const std::string& checkout);

}
