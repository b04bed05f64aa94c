#include "Systems/Online/Phone/mail_letter.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/pixel_art.h"

namespace {

struct Parcel {
    std::string_view subject;
    const char* caption;
};
constexpr Parcel PARCELS[] = {{"Покупка на рынке", "Покупка: "},
                              {"Покупка на аукционе", "Покупка: "},
                              {"Возврат с рынка", "Возврат: "},
                              {"Возврат с аукциона", "Возврат: "},
                              {"Лот снят с продажи", "Возврат: "}};
constexpr std::string_view SALES[] = {"Продажа на рынке", "Продажа на аукционе"};
constexpr std::string_view BLACK_MARKET = "Чёрный рынок";
// Between the name of what was sold and all else.
constexpr std::string_view TIMES = " × ";

using Names = std::unordered_map<std::string, Value>;

const Names& kinds_by_name() {
    static game_data::Prepared<Names> names([] {
        Names all;
        for (const Value& kind : item_catalog::all_items().items())
            all.insert_or_assign(kind["name"].text(), kind);
        return all;
    });
    return names.get();
}

}

std::string mail_letter::name_of(const Value& thing) {
    return item_catalog::definition_of(thing)["name"].text("Предмет");
}

std::string mail_letter::caption(const Value& letter) {
    const std::string subject = letter["subject"].text();
    if (letter["item"].is_record()) {
        const auto* parcel = std::ranges::find(PARCELS, subject, &Parcel::subject);
        return parcel == std::end(PARCELS) ? subject : parcel->caption + name_of(letter["item"]);
    }
    const Value kind = sold(letter);
    return kind.is_null() ? subject : "Продано: " + kind["name"].text();
}

std::string mail_letter::sender(const Value& letter) {
    if (letter["subject"].view().starts_with(BLACK_MARKET))
        return std::string(BLACK_MARKET);
    return letter["sender"].text("Рынок Сектора");
}

bool mail_letter::tells_of_sale(const Value& letter) {
    return !letter["item"].is_record() && std::ranges::count(SALES, letter["subject"].view());
}

Value mail_letter::sold(const Value& letter) {
    if (!tells_of_sale(letter))
        return {};
    const std::string_view body = letter["body"].view();
    const auto kind = kinds_by_name().find(std::string(body.substr(0, body.find(TIMES))));
    return kind == kinds_by_name().end() ? Value() : kind->second;
}

Value mail_letter::things(const Value& letter) {
    const Value& parcel = letter["item"];
    if (parcel.has("bundle"))
        return parcel["bundle"];
    return parcel.has("definition_id") ? Value::list({parcel}) : Value::list();
}

Held<Control> mail_letter::picture(const Value& letter, Size size) {
    const Value things = mail_letter::things(letter);
    if (!things.empty())
        return concept_layout::icon(things[0], size);
    // Of what is gone one sees only what it was.
    if (const Value kind = sold(letter); !kind.is_null()) {
        auto art = even_art(item_icon::texture_for(kind));
        art->set_least(size);
        FieldTheme::item_well(*art);
        return art;
    }
    return FieldTheme::texture("mail", size);
}
