// user_files.h
// The player's own files: settings, sessions, downloads.
//
// Paths are relative to the player's folder; an absolute path stands for itself. The same holds for every function of
// this layer that takes the path of a file outside the package.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace user_files {

// Unless set, the folder that the system gives programs for their data. A test or `--user-data=DIR` sets another.
std::string folder();
void set_folder(const std::string& folder);
// Where a file lies, for libraries that want to open it themselves.
std::string place(std::string_view path);

std::optional<std::string> read(std::string_view path);
bool exists(std::string_view path);
// In bytes; -1 when there is no such file.
int64_t size(std::string_view path);
// What a folder holds, sorted; the names of folders end in "/".
std::vector<std::string> list(std::string_view folder);

// Written beside under the name with ".tmp", then moved over: the old content stays until the new one is whole.
// Makes the folders on the way. An old file that can't be read is put aside first.
bool write(std::string_view path, std::string_view content);
// Renames a file to the same name with ".bad-1", ".bad-2"...: for one that exists but makes no sense.
bool put_aside(std::string_view path);

// True when the folder is there afterwards.
bool make_folder(std::string_view path);
// Replaces a file that has the new name.
bool rename(std::string_view from, std::string_view to);
// Of a file or an empty folder. True when nothing of that name is left.
bool remove(std::string_view path);
bool remove_tree(std::string_view path);

// Bytes left where the folder lies; 0 when the system doesn't tell.
int64_t free_space(std::string_view folder = {});

}

// A file of the player's that is read and written piece by piece, as a download is.
class OpenFile {
public:
    enum class Start { keep, empty };

    OpenFile();
    OpenFile(OpenFile&& other) noexcept;
    OpenFile& operator=(OpenFile&& other) noexcept;
    ~OpenFile();

    // Makes the file when there is none.
    bool open(std::string_view path, Start start);
    bool is_open() const;
    int64_t size() const;
    bool seek(int64_t place);
    // At most `most` bytes; fewer at the end.
    std::string read(size_t most);
    bool write(std::string_view bytes);
    bool cut(int64_t size);
    // False when anything written did not reach the file.
    bool close();

private:
    struct State;
    std::unique_ptr<State> _state;
};
