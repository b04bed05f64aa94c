// packaged.h
// The files that the game ships with, by paths such as "Data/Definitions/items.json". Read-only.
//
// Where they lie: from the program's own folder upwards, the first folder that holds `Data` is the root, and the first
// `assets/Data` met on that way lies beneath it. So a program in `build/` or `build/checked/tests/` reads the source
// tree over what the build made in its `assets/`, and a game packed for players reads the `Data` beside it. A file in
// the repository wins over a made one of the same path; archives laid over both win file by file, the latest first.
//
// Any thread may read; archives are laid over before the first worker starts.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace packaged {

// The whole file, or nothing. A path that leaves the root names no file.
std::optional<std::string> read(std::string_view path);
// The same for callers to whom a missing file is an empty one.
std::string text(std::string_view path);
bool exists(std::string_view path);
// What a folder holds, over all layers, sorted; the names of folders end in "/".
std::vector<std::string> list(std::string_view folder);

// A path with an id from the server or a content pack in it: ("Data/Art/Items/", id, ".png").
// Empty, and so no file, unless the id is plain (`text::is_plain_id`).
std::string path(std::string_view before, std::string_view id, std::string_view after);

// Lays a ZIP archive over all that is there. False, and nothing changed, when it can't be read.
bool lay_over(const std::string& archive);

// For tests and tools: other folders in place of those found, and no archives. `made` lies beneath `root`.
// An empty root brings back what was found.
void set_root(const std::string& root, const std::string& made = {});

}
