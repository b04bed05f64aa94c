// archive.h
// ZIP archives. Sizes that an archive tells are never believed.
#pragma once
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Archive {
public:
    // Nothing when the file is no ZIP archive. Paths as in `user_files`.
    static std::optional<Archive> open(std::string_view path);

    Archive(Archive&&) noexcept;
    Archive& operator=(Archive&&) noexcept;
    ~Archive();

    // As they stand in the archive, folders (which end in "/") included.
    const std::vector<std::string>& names() const;
    bool has(std::string_view name) const;
    // An entry by its exact name, unpacked. Nothing when it is missing, damaged or larger than `most` bytes.
    std::optional<std::string> read(std::string_view name, size_t most) const;

private:
    struct State;
    explicit Archive(std::unique_ptr<State> state);
    std::unique_ptr<State> _state;
};

// Packs files, each a name and its content, into a new archive.
bool write_archive(std::string_view path, const std::vector<std::pair<std::string, std::string>>& files);
