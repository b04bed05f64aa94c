#include "Tools/Definitions/definition_check.h"

#include <set>

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"
#include "Tools/Definitions/forms_of_files.h"
#include "Tools/Definitions/special_rules.h"

namespace {

// What only the server reads. Forms name these files by their whole path.
const std::string SERVER = "Data/Server/";

void collect_pictures(const Value& value, std::set<std::string>& pictures) {
    if (value.view().starts_with("Data/Art/"))
        pictures.insert(value.text());
    for (const Value& item : value.items())
        collect_pictures(item, pictures);
    for (const Entry& entry : value.entries())
        collect_pictures(entry.value, pictures);
}

}

Faults definition_check::written_twice(const std::string& file, std::string_view json) {
    Faults found;
    constexpr std::string_view BLANKS = " \t\r\n";
    std::vector<std::set<std::string_view>> records;
    int64_t line = 1;
    for (size_t at = 0; at < json.size(); at++) {
        const char sign = json[at];
        line += sign == '\n';
        if (sign == '{' || sign == '[')
            records.emplace_back();
        if (sign == '}' || sign == ']')
            records.pop_back();
        if (sign != '"')
            continue;
        const size_t begin = ++at;
        while (json[at] != '"')
            at += json[at] == '\\' ? 2 : 1;
        const std::string_view word = json.substr(begin, at - begin);
        const size_t next = json.find_first_not_of(BLANKS, at + 1);
        if (next < json.size() && json[next] == ':' && !records.back().insert(word).second)
            found.push_back({file, std::string(word),
                             worded("is written twice, again in line %d; only the last one would count", line)});
    }
    return found;
}

Faults definition_check::form_faults() {
    Faults found;
    std::vector<std::string> formless = packaged::list(game_data::DEFINITIONS);
    for (const std::string& file : packaged::list(SERVER))
        formless.push_back(SERVER + file);
    for (const std::string& file : formless) {
        const std::string json =
            packaged::text((file.starts_with(SERVER) ? "" : std::string(game_data::DEFINITIONS)) + file);
        if (file.ends_with(".json") && json::read(json))
            for (const Fault& fault : written_twice(file, json))
                found.push_back(fault);
    }
    for (const auto group : {forms::of_characters(), forms::of_trade(), forms::of_world(), forms::of_server()})
        for (const forms::Form& form : group) {
            forms::check(form, found);
            std::erase(formless, form.file);
        }
    for (const std::string& file : formless)
        if (file.ends_with(".json"))
            found.push_back(
                {file, "", "has no form: write one into Tools/Definitions/forms_of_world.cpp or beside it"});
    return found;
}

Faults definition_check::faults() {
    Faults found = form_faults();
    // The rules between files rely on sound rows.
    if (!found.empty())
        return found;
    for (const auto rule : {special_rules::ids, special_rules::story, special_rules::world, special_rules::rooms,
                            special_rules::money, special_rules::work, special_rules::goods, special_rules::supply})
        rule(found);
    return found;
}

std::vector<std::string> definition_check::missing_pictures() {
    std::set<std::string> pictures;
    for (const std::string& file : packaged::list(game_data::DEFINITIONS))
        if (file.ends_with(".json"))
            collect_pictures(game_data::parsed(file), pictures);
    for (const Value& item : game_data::parsed("items.json")["items"].items())
        pictures.insert(packaged::path("Data/Art/Retro/icons/", item["id"].text(), ".png"));
    for (const Value& look : game_data::parsed("gangs.json")["hall_looks"].items())
        for (const Value& piece : look["decor"].items())
            pictures.insert(worded("Data/Art/Retro/decor/gang_look_%s_%d.png", look["id"].text(), piece["n"].whole()));
    std::erase_if(pictures, [](const std::string& path) { return packaged::exists(path); });
    return {pictures.begin(), pictures.end()};
}
