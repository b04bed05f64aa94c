// make_art <house> <made> [<folder of packages> …]
// Makes the game's pictures, fonts and sounds by the tables in `Tools/Art/Recipes`: those whose recipe, brushes or
// materials changed since they were made, with all cores. Files of which no recipe is left go away. What was made once
// is also kept on a shelf in the user's cache folder, where every checkout finds it.
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <regex>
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
// What nobody has asked for so long leaves the shelf.
constexpr std::chrono::hours SHELF_LIFE{24 * 30};

// Empty when there is no home to keep anything in.
fs::path shelf_folder() {
    // A variable that is set but empty counts as not set.
    const char* cache = std::getenv("XDG_CACHE_HOME");
    if (cache && *cache)
        return fs::path(cache) / "tverdyn-art";
    const char* home = std::getenv("HOME");
    return home && *home ? fs::path(home) / ".cache" / "tverdyn-art" : fs::path();
}

// A missing file and an empty one both give an empty string. Nothing is copied from an empty one,
// since inserting a buffer without characters counts as a failure of the stream.
std::string content(const fs::path& file) {
    std::ostringstream all;
    if (std::ifstream stream(file, std::ios::binary); stream && stream.peek() != EOF)
        all << stream.rdbuf();
    return std::move(all).str();
}

// Written beside its place and then renamed, so that a reader finds the old file or the new one,
// never half of one. Threads of one process don't meet here, as each recipe has its own path and
// its own digest.
void write(const fs::path& file, const std::string& bytes) {
    fs::create_directories(file.parent_path());
    // Another build may be at work on the same files.
    const fs::path beside = worded("%s.%d", file.string(), static_cast<int>(getpid()));
    std::ofstream(beside, std::ios::binary).write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    fs::rename(beside, file);
}

// Sorted because a folder is listed in no certain order, and `read_recipes` depends on the order
// of the tables.
std::vector<fs::path> files_in(const fs::path& folder, std::string_view ending) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().string().ends_with(ending))
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

// Takes the recipes through one run: `read_recipes`, `make_all`, `remember`, `write_dependencies`,
// in this order. `_memory` is what the last run left, `_remembered` what this one will leave; the
// difference between them tells which files go away. While the threads run, `_recipes` stays as it
// is, and what they change is atomic or under `_guard`.
class Workshop {
public:
    Workshop(fs::path house, fs::path made)
        : _tools(house / "Tools" / "Art"), _made(std::move(made)), _shelf(shelf_folder()) {
        _memory = json::read(content(_made / MEMORY)).value_or(Value::record());
        std::error_code unwritable;
        // `create_directories` also gives false for a folder that is already there, so only the
        // error tells that there can be no shelf. Work then goes on without one.
        if (!_shelf.empty() && !fs::create_directories(_shelf, unwritable) && unwritable)
            _shelf.clear();
    }

    void read_recipes() {
        // One recipe for each path, or two threads might write the same file. Where tables repeat
        // a path, the later one wins.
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
        // `hardware_concurrency` may give 0 when it doesn't know.
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
            hands.emplace_back([this] {
                // Each thread takes the next number that nobody has taken, so slow recipes don't
                // hold up the others.
                for (size_t next = _next++; next < _recipes.size(); next = _next++)
                    _make(_recipes[next]);
            });
        for (std::thread& hand : hands)
            hand.join();
        return _faults == 0;
    }

    // Needs all threads done, as it takes what is not in `_remembered` for something without a
    // recipe. A recipe that failed isn't there either: its old file goes too, and the next run
    // tries it again.
    void remember() {
        for (const Entry& entry : _memory.entries())
            if (!_remembered.has(entry.name()))
                fs::remove(_made / entry.name());
        write(_made / MEMORY, json::write_sorted(_remembered));
        if (_count > 0)
            std::printf("%d of %d pictures, fonts and sounds made\n", _count.load(), static_cast<int>(_recipes.size()));
        // The shelf is swept only after a run that made something anew. Errors are swallowed,
        // since another build may sweep the same files at the same time.
        if (_count > 0 && !_shelf.empty())
            for (const auto& entry : fs::directory_iterator(_shelf))
                if (std::error_code gone; entry.last_write_time(gone) < fs::file_time_type::clock::now() - SHELF_LIFE)
                    fs::remove(entry.path(), gone);
    }

    // For the build: everything that went into the files.
    void write_dependencies(const fs::path& file, const std::string& target) const {
        // A set, because many files share materials, and parts of one table all lead to the same
        // file.
        std::set<std::string> all;
        for (const Entry& entry : _remembered.entries())
            for (const Entry& material : entry.value["of"].entries())
                all.insert(Materials::place(std::string(material.name())));
        std::string line = target + ":";
        for (const std::string& name : all)
            line += " " + text::replace(name, " ", "\\ ");
        write(file, line + "\n");
    }

private:
    // Of all code that a brush is made of: its file, the folder of the same name, and whatever they include.
    const std::string& _code(const std::string& brush) {
        // Worked out once for each brush and then kept. Call it with `_guard` held.
        const auto [found, is_new] = _codes.try_emplace(brush);
        if (!is_new)
            return found->second;
        const fs::path source = _tools / "Brushes" / source_of(brush);
        std::map<fs::path, std::string> all;
        // The source's name without its ending is the folder that belongs to the brush.
        _collect_folder(fs::path(source).replace_extension(), all);
        _collect_source(source, all);
        std::string digests;
        // The map goes by path, so the digest doesn't depend on the order in which files were
        // found.
        for (const auto& [file, text] : all)
            digests += sha256(text);
        return found->second = sha256(digests);
    }

    // The entry is made before the file is read, which ends the recursion where headers include
    // each other. A file that doesn't exist, such as the source of a header that has none, stays
    // in as empty text and changes the digest once it appears.
    void _collect_source(const fs::path& file, std::map<fs::path, std::string>& all) {
        const auto [found, is_new] = all.try_emplace(file);
        if (!is_new)
            return;
        found->second = content(file);
        // Only includes from `Tools/Art/` are followed, so a change in `Platform/` alone doesn't
        // make anything anew. "Tools/Art/model.h" brings in `model.h` and `model.cpp`, and through
        // that `noise.h`.
        static const std::regex included("#include \"Tools/Art/([^\"]+)\"");
        // The reference outlasts the recursion below because a map doesn't move its entries when
        // others are added.
        const std::string& text = found->second;
        for (std::sregex_iterator each(text.begin(), text.end(), included), end; each != end; ++each) {
            const fs::path header = _tools / (*each)[1].str();
            _collect_source(header, all);
            // A header stands for its source; in a folder of its own for all that lies there.
            if (header.parent_path() == _tools)
                _collect_source(fs::path(header).replace_extension(".cpp"), all);
            else
                _collect_folder(header.parent_path(), all);
        }
    }

    // Does nothing where there is no such folder, as for a brush that is a single file. Folders
    // within it are not entered.
    void _collect_folder(const fs::path& folder, std::map<fs::path, std::string>& all) {
        if (fs::is_directory(folder))
            for (const char* ending : {".h", ".cpp"})
                for (const fs::path& file : files_in(folder, ending))
                    _collect_source(file, all);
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

    // Covers the recipe and the code but not the content of the materials, which is known only
    // after the brush has read them; `_same_materials` looks at that. The path counts because its
    // ending decides how a picture is written.
    std::string _digest(const Recipe& recipe) {
        const std::lock_guard lock(_guard);
        std::string all = recipe.path + _code(recipe.brush) + json::write(recipe.row);
        _collect_code(recipe.row, all);
        return sha256(all).substr(0, 16);
    }

    // Whether all that something was made of is still the same.
    static bool _same_materials(const Value& of) {
        // True for something that read no materials at all.
        const auto entries = of.entries();
        return std::all_of(entries.begin(), entries.end(), [](const Entry& material) {
            return Materials::stamp(std::string(material.name())) == material.value.view();
        });
    }

    // Tries the cheapest way first: leave the file that is there, copy it from the shelf, or run
    // the brush. Each way ends in `_keep`, or the file would be taken for one without a recipe and
    // removed.
    void _make(const Recipe& recipe) {
        const std::string digest = _digest(recipe);
        const Value& last = _memory[recipe.path];
        if (last["made_by"].view() == digest && fs::exists(_made / recipe.path) && _same_materials(last["of"]))
            return _keep(recipe, last);
        try {
            const Value of = _take_from_shelf(recipe, digest) ? _on_shelf(digest) : _make_anew(recipe, digest);
            _keep(recipe, Value::record({{"made_by", digest}, {"of", of}}));
        } catch (const std::exception& fault) {
            _tell(recipe, fault.what());
        }
    }

    // Gives what went into it.
    Value _make_anew(const Recipe& recipe, const std::string& digest) {
        // Fresh for each recipe, so that `read` lists what this file alone was made of.
        Materials materials;
        const std::string made = make(recipe.brush, recipe.path, recipe.row, materials);
        write(_made / recipe.path, made);
        Value of = Value::record();
        for (const std::string& file : materials.read())
            of.set(file, Materials::stamp(file));
        _count++;
        if (!_shelf.empty()) {
            // The record goes last because `_take_from_shelf` asks for it first: an entry broken
            // off in between isn't taken.
            write(_shelf / digest, made);
            write(_shelf / (digest + ".json"), json::write(of));
        }
        return of;
    }

    Value _on_shelf(const std::string& digest) const {
        return json::read(content(_shelf / (digest + ".json"))).value_or(Value());
    }

    bool _take_from_shelf(const Recipe& recipe, const std::string& digest) {
        if (_shelf.empty())
            return false;
        const Value of = _on_shelf(digest);
        // The same recipe may have been made elsewhere from other materials. That counts as not
        // found, and `_make_anew` then replaces the entry.
        if (!of.is_record() || !_same_materials(of))
            return false;
        write(_made / recipe.path, content(_shelf / digest));
        // Being used makes both files young again, so `SHELF_LIFE` counts from the last use.
        for (const std::string& file : {digest, digest + ".json"})
            fs::last_write_time(_shelf / file, fs::file_time_type::clock::now());
        return true;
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
    fs::path _shelf;
    std::map<std::string, std::string> _codes;
    Value _memory;
    Value _remembered = Value::record();
    std::vector<Recipe> _recipes;
    // For `_codes` and `_remembered`.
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
    // The house is searched first, then the packages in the order given. This must be set before
    // the workshop reads any material.
    std::vector<std::string> folders = {arguments[1]};
    folders.insert(folders.end(), arguments + 3, arguments + count);
    Materials::set_folders(folders);
    try {
        Workshop workshop(arguments[1], made);
        workshop.read_recipes();
        const bool all = workshop.make_all();
        // Done even when some recipes failed, so that the next run makes only those again.
        workshop.remember();
        workshop.write_dependencies(made / "made.d", (made / MEMORY).string());
        return all ? 0 : 1;
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
}
