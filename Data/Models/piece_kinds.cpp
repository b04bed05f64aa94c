#include "Data/Models/piece_kinds.h"

#include <map>

#include "Data/Models/game_data.h"

namespace {

using Kinds = std::map<std::string, piece_kind, std::less<>>;

constexpr std::pair<std::string_view, bool piece_kind::*> TRAITS[] = {
    {"walled", &piece_kind::walled},           {"roofed", &piece_kind::roofed},
    {"closes_edge", &piece_kind::closes_edge}, {"fenced_in", &piece_kind::fenced_in},
    {"planted", &piece_kind::planted},         {"burns", &piece_kind::burns},
    {"holds_water", &piece_kind::holds_water}, {"vehicle", &piece_kind::vehicle}};

Kinds read() {
    Kinds kinds;
    for (const auto& [name, row] : game_data::parsed("pieces.json")["kinds"].entries()) {
        piece_kind& kind = kinds[name.text()];
        kind.builder = row["builder"].text(kind.builder);
        kind.made_of = row["made_of"].text(kind.made_of);
        for (const auto& [word, trait] : TRAITS)
            kind.*trait = row["is"].contains(word);
        kind.minimap = row["minimap"][0].text();
        kind.roof = Colour::from_hex(row["minimap"][1].text());
    }
    return kinds;
}

}

const piece_kind& piece_kinds::of(std::string_view kind) {
    static game_data::Prepared<Kinds> prepared(read);
    static const piece_kind unknown;
    const auto found = prepared.get().find(kind);
    return found == prepared.get().end() ? unknown : found->second;
}

std::string_view piece_kinds::made_of(const Value& piece) {
    const std::string_view kind = piece["kind"].view();
    const bool concrete = (kind == "fence" || kind == "plot") && piece["style"].view() == "concrete";
    return concrete ? "concrete" : std::string_view(of(kind).made_of);
}
