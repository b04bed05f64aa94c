#include "Systems/Menu/credits_dialog.h"

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Systems/Landscape/concept_layout.h"

namespace {

constexpr Size WANTED{720, 760};

std::string parts_of(const Value& components) {
    std::string all;
    for (const Value& part : components.items()) {
        std::string holders;
        for (const Value& holder : part["holders"].items())
            holders += (holders.empty() ? "" : "; ") + holder.text();
        all +=
            worded("%s%s — %s\n© %s", all.empty() ? "" : "\n\n", part["name"].text(), part["licence"].text(), holders);
    }
    return all;
}

}

credits_dialog::credits_dialog() {
    set_name("CreditsDialog");
    ok->set_visible(false);
    cancel->set_text("Закрыть");
    const Value& credits = game_data::parsed("credits.json");
    for (const Value& section : credits["sections"].items()) {
        _heading(text::upper(section["title"].text()));
        for (const Value& line : section["lines"].items())
            _line(line.text());
    }
    const Value built_on = json::read(packaged::text("Data/Licences/components.json")).value_or(Value());
    _heading("СОСТАВНЫЕ ЧАСТИ");
    _folded(worded("Компоненты (%d)", built_on["components"].size()),
            [parts = built_on["components"]] { return parts_of(parts); });
    if (!built_on["texts"].empty())
        _heading("ТЕКСТЫ ЛИЦЕНЗИЙ");
    for (const Entry& licence : built_on["texts"].entries())
        _folded(std::string(licence.name()), [text = licence.value.text()] { return text; });
    popup(credits["title"].text("Создатели"), WANTED.y, WANTED.x);
}

void credits_dialog::_heading(const std::string& text) {
    body->add(FieldTheme::spacer(6));
    concept_layout::text(*body, text, 24, FieldTheme::GOLD);
}

void credits_dialog::_line(const std::string& text) {
    concept_layout::text(*body, text, 16, FieldTheme::MUTED);
}

void credits_dialog::_folded(const std::string& title, std::function<std::string()> text) {
    auto* head = body->add<soft_button>(title + "  ›");
    head->set_name("License_" + title);
    head->set_least(0, 48);
    head->set_align(Align::left);
    auto* shown = concept_layout::text(*body, "", 14, FieldTheme::MUTED);
    shown->set_visible(false);
    head->pressed.connect(this, [head, shown, title, text = std::move(text)] {
        if (shown->text().empty())
            shown->set_text(text());
        shown->set_visible(!shown->visible());
        head->set_text(title + (shown->visible() ? "  ⌄" : "  ›"));
    });
}
