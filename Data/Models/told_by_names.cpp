#include "Data/Models/told_by_names.h"

#include <algorithm>
#include <vector>

#include "Platform/Core/text.h"

namespace {

using Words = std::vector<std::string_view>;

template <class Many>
bool holds_any(std::string_view name, const Many& words) {
    return std::ranges::any_of(words, [&](std::string_view word) { return text::holds(name, word); });
}

const Words HOUSES = {"дом", "изба", "избу", "хата", "домик", "коттедж", "дача", "хутор", "усадьб"};
// The first word found decides, in this order.
const std::pair<std::string_view, Words> NAMES[] = {
    {"church", {"церк", "храм", "часовн", "собор"}},
    {"shop",
     {"магазин", "универсам", "универмаг", "ларёк", "ларек", "лавка", "продукт", "рынок", "кафе", "столов", "аптек"}},
    {"barn",
     {"склад", "коровник", "ферм", "амбар", "ангар", "сарай", "конюш", "зернохран", "мастерск", "депо", "котельн",
      "насосн"}},
    {"house", HOUSES},
    {"public", {"школ",   "контор", "больниц", "клиник",    "медпункт",    "фельдшер", "милиц",
                "полиц",  "почт",   "клуб",    "сельсовет", "администрац", "библиот",  "вокзал",
                "станци", "детск",  "общежит", "гостиниц",  "штаб",        "казарм",   "лаборатор"}}};

const std::pair<Words, std::string_view> STYLES[] = {
    {{"лавк"}, "shop"},
    {{"clinic", "ward", "medpost", "lab", "больниц", "мед"}, "clinic"},
    {{"barracks", "dorm", "казарм"}, "barracks"},
    {{"workshop", "garage", "hangar", "smithy", "sawmill", "мастерск"}, "workshop"},
    {{"shop", "gastronom", "selpo", "магазин"}, "shop"},
    {{"office", "archive", "classroom", "bank", "post", "контор"}, "office"},
};

// Parts of Russian words that tell of ruins.
constexpr std::string_view RUIN_WORDS[] = {"разруш", "заброш",  "сгорев", "сгорел",  "брошен", "выжж",
                                           "развал", "обгорел", "остов",  "покосив", "раздавл"};
constexpr std::string_view RURAL[] = {"village", "forest", "swamp", "road", "field"};

}

std::string told_by_names::building(std::string_view title, int floors, bool rural) {
    const std::string name = text::lower(title);
    const bool country = rural && floors < 2;
    for (const auto& [kind, words] : NAMES)
        if (holds_any(name, words)) {
            if (kind == "shop" || kind == "public")
                return (country ? "village_" : "") + std::string(kind);
            return kind == "house" && !country ? "townhouse" : std::string(kind);
        }
    return country ? "house" : "townhouse";
}

bool told_by_names::is_house(std::string_view title) {
    return holds_any(text::lower(title), HOUSES);
}

bool told_by_names::in_ruins(std::string_view name) {
    return holds_any(text::lower(name), RUIN_WORDS);
}

std::string told_by_names::room_style(const Value& room) {
    const std::string names = text::lower(room["template"].text() + " " + room["name"].text());
    for (const auto& [words, style] : STYLES)
        if (holds_any(names, words))
            return std::string(style);
    const std::string_view around = room["environment"].view();
    return around == "storage" || around == "industrial" ? "workshop" : "home";
}

bool told_by_names::rural(std::string_view environment) {
    return std::ranges::find(RURAL, environment) != std::end(RURAL);
}
