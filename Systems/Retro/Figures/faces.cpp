#include "Systems/Retro/Figures/faces.h"

#include <algorithm>

#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/text.h"

namespace {

constexpr uint32_t MEN = 6, WOMEN = 5;

// Women's names end with "а" or "я". So do these.
constexpr std::string_view MENS[] = {"алёша",  "боря",  "братья", "валера", "ваня", "вася", "витя", "володя",
                                     "гена",   "гоша",  "гриша",  "данила", "дима", "дядя", "жора", "илья",
                                     "кеша",   "коля",  "костя",  "кузьма", "лёва", "лёня", "лёха", "лёша",
                                     "миша",   "митя",  "никита", "паша",   "петя", "саша", "сева", "сеня",
                                     "серёжа", "слава", "стёпа",  "толя",   "федя", "фома", "юра",  "яша"};

bool is_woman(std::string_view name) {
    const std::string all = text::lower(name);
    const std::string_view first = std::string_view(all).substr(0, all.find_first_of(" _-0123456789"));
    return first == "мадам" || ((first.ends_with("а") || first.ends_with("я")) && !std::ranges::count(MENS, first));
}

}

Picture faces::of(std::string_view name) {
    const bool woman = is_woman(name);
    const uint32_t number = text_hash(name) % (woman ? WOMEN : MEN);
    return Picture::load(
        format("Data/Art/Retro/figures/faces/%s_%d.png", std::string(woman ? "woman" : "man"), number));
}
