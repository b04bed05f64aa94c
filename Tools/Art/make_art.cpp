// make_art <house> <made> [<folder of packages> …]
// Makes the game's pictures, fonts and sounds by the tables in `Tools/Art/Recipes`: those whose recipe, brushes or
// materials changed since they were made, with all cores. Files of which no recipe is left go away.
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <thread>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/digest.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/recipes.h"

namespace fs = std::filesystem;

namespace {

// What is remembered of the last run: {path: {"made_by": digest, "of": {file: stamp}}}.
constexpr const char* MEMORY = "made.json";

std::string content(const fs::path& file) {
    std::ostringstream all;
    if (std::ifstream stream(file, std::ios::binary); stream && stream.peek() != EOF)
        all << stream.rdbuf();
    return std::move(all).str();
}

void write(const fs::path& file, const std::string& bytes) {
    fs::create_directories(file.parent_path());
    // Another build may be at work on the same files.
    const fs::path beside = format("%s.%d", file.string(), static_cast<int>(getpid()));
    std::ofstream(beside, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    fs::rename(beside, file);
}

std::vector<fs::path> files_in(const fs::path& folder, std::string_view ending) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().string().ends_with(ending))
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

class Workshop {
public:
    Workshop(fs::path house, fs::path made) : _tools(house / "Tools" / "Art"), _made(std::move(made)) {
        for (const char* ending : {".h", ".cpp"})
            for (const fs::path& file : files_in(_tools, ending))
                _shared += content(file);
        _shared = sha256(_shared);
        _memory = json::read(content(_made / MEMORY)).value_or(Value::record());
    }

    void read_recipes() {
        std::map<std::string, Recipe> by_path;
        for (const fs::path& table : files_in(_tools / "Recipes", ".json"))
            for (Recipe& recipe : recipes_in("Tools/Art/Recipes/" + table.filename().string()))
                by_path[recipe.path] = std::move(recipe);
        for (auto& [path, recipe] : by_path)
            _recipes.push_back(std::move(recipe));
    }

    // False when some of them could not be made; the others are.
    bool make_all() {
        std::vector<std::thread> hands;
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
            hands.emplace_back([this] {
                for (size_t next = _next++; next < _recipes.size(); next = _next++)
                    _make(_recipes[next]);
            });
        for (std::thread& hand : hands)
            hand.join();
        return _faults == 0;
    }

    void remember() {
        for (const Entry& entry : _memory.entries())
            if (!_remembered.has(entry.name()))
                fs::remove(_made / entry.name());
        write(_made / MEMORY, json::write_sorted(_remembered));
        if (_count > 0)
            std::printf("%d of %d pictures, fonts and sounds made\n", _count.load(), static_cast<int>(_recipes.size()));
    }

    // For the build: everything that went into the files.
    void write_dependencies(const fs::path& file, const std::string& target) const {
        std::set<std::string> all;
        for (const Entry& entry : _remembered.entries())
            for (const Entry& material : entry.value["of"].entries())
                all.insert(std::string(material.name()));
        std::string line = target + ":";
        for (const std::string& name : all)
            line += " " + text::replace(name, " ", "\\ ");
        write(file, line + "\n");
    }

private:
    // Of the code of a brush: its file, and the folder of the same name.
    const std::string& _code(const std::string& brush) {
        const auto [found, is_new] = _codes.try_emplace(brush);
        if (!is_new)
            return found->second;
        const fs::path source = _tools / "Brushes" / source_of(brush), folder = fs::path(source).replace_extension();
        std::string all = content(source);
        if (fs::is_directory(folder))
            for (const fs::path& file : files_in(folder, ""))
                all += content(file);
        return found->second = sha256(all);
    }

    // Rows may hold parts with brushes of their own.
    void _collect_code(const Value& row, std::string& all) {
        if (const std::string brush = row["brush"].text(); !brush.empty())
            all += _code(brush);
        for (const Entry& entry : row.entries())
            _collect_code(entry.value, all);
        for (const Value& item : row.items())
            _collect_code(item, all);
    }

    std::string _digest(const Recipe& recipe) {
        const std::lock_guard lock(_guard);
        std::string all = _shared + _code(recipe.brush) + json::write(recipe.row);
        _collect_code(recipe.row, all);
        return sha256(all).substr(0, 16);
    }

    bool _is_fresh(const Recipe& recipe, const std::string& digest) const {
        const Value& last = _memory[recipe.path];
        if (last["made_by"].view() != digest || !fs::exists(_made / recipe.path))
            return false;
        for (const Entry& material : last["of"].entries())
            if (Materials::stamp(std::string(material.name())) != material.value.view())
                return false;
        return true;
    }

    void _make(const Recipe& recipe) {
        const std::string digest = _digest(recipe);
        if (_is_fresh(recipe, digest))
            return _keep(recipe, _memory[recipe.path]);
        try {
            Materials materials;
            write(_made / recipe.path, make(recipe.brush, recipe.path, recipe.row, materials));
            Value of = Value::record();
            for (const std::string& file : materials.read())
                of.set(file, Materials::stamp(file));
            _count++;
            _keep(recipe, Value::record({{"made_by", digest}, {"of", of}}));
        } catch (const std::exception& fault) {
            _tell(recipe, fault.what());
        }
    }

    void _keep(const Recipe& recipe, const Value& made) {
        const std::lock_guard lock(_guard);
        _remembered.set(recipe.path, made);
    }

    void _tell(const Recipe& recipe, const std::string& fault) {
        std::fprintf(stderr, "%s: %s\n", recipe.path.c_str(), fault.c_str());
        _faults++;
    }

    fs::path _tools;
    fs::path _made;
    std::string _shared;
    std::map<std::string, std::string> _codes;
    Value _memory;
    Value _remembered = Value::record();
    std::vector<Recipe> _recipes;
    std::mutex _guard;
    std::atomic<size_t> _next = 0;
    std::atomic<int> _count = 0;
    std::atomic<int> _faults = 0;
};

}

int main(int count, char** arguments) {
    if (count < 3) {
        std::fprintf(stderr, "make_art <house> <made> [<folder of packages> …]\n");
        return 1;
    }
    const fs::path made = arguments[2];
    std::vector<std::string> folders = {arguments[1]};
    folders.insert(folders.end(), arguments + 3, arguments + count);
    Materials::set_folders(folders);
    try {
        Workshop workshop(arguments[1], made);
        workshop.read_recipes();
        const bool all = workshop.make_all();
        workshop.remember();
        workshop.write_dependencies(made / "made.d", (made / MEMORY).string());
        return all ? 0 : 1;
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
}
