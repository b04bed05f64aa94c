#include "Systems/Online/Gang/gang_registrar_view.h"

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Platform/Scene/tree.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr int NUMBER = 22;
constexpr Size WINDOW{960, 760};
constexpr double SWATCH = 50, EMBLEM = 88, EMBLEM_ON_PHONE = 58, SIGN = 96;
constexpr int EMBLEM_COLUMNS = 8;
constexpr const char* NAMELESS = "Название банды";

const Value& rules() {
    return gang_model::rules();
}

// On a phone the button that founds the gang needs that room.
void add_caption(Control& parent, const char* words) {
    if (!safe_layout::phone())
        parent.add(FieldTheme::label(words, 20, FieldTheme::GOLD));
}

}

gang_registrar_view::gang_registrar_view(std::string npc)
    : page_window(NUMBER, WINDOW, "РЕГИСТРАЦИЯ БАНДЫ"), _npc(std::move(npc)) {
    set_name("GangRegistrar");
}

void gang_registrar_view::assemble() {
    join_group(gang_service::WINDOWS);
    const Value& founding = rules()["register"];
    const std::string price = gang_model::money(founding["price"].whole());
    const gang_layout::Listing all = gang_layout::listing(*body);
    // What it will look like, beside its name.
    auto* shown = all.head->add<Row>();
    shown->set_gap(16);
    _sign = gang_layout::picture(*shown, "", SIGN);
    auto* words = shown->add<Column>();
    words->set_gap(6);
    words->set_stretch(1);
    _preview = concept_layout::text(*words, "", 30);
    _preview->set_name("GangPreview");
    _name = words->add<soft_line_edit>(NAMELESS);
    _name->set_name("GangNameInput");
    _name->set_most(static_cast<int>(founding["name_max"].whole()));
    _name->changed.connect(this, [this](const std::string&) { _choose(); });
    _add_colours(*all.list);
    _add_emblems(*all.list);
    _go = concept_layout::button(*all.foot, "ОСНОВАТЬ · " + price, [this] { _found(); });
    _go->set_name("GangRegister");
    FieldTheme::primary(*_go);
    _listen();
    _show();
}

void gang_registrar_view::_add_colours(Control& parent) {
    add_caption(parent, "ЦВЕТ ЗНАМЕНИ");
    auto* swatches = parent.add<Grid>(static_cast<int>(rules()["colors"].size()));
    swatches->set_even(true);
    swatches->set_gaps(8, 8);
    for (int64_t colour = 0; colour < std::ssize(rules()["colors"]); colour++) {
        auto* swatch = swatches->add<soft_button>();
        swatch->set_name(worded("GangColor_%d", colour));
        swatch->set_least(0, SWATCH);
        swatch->override("most_width", 0.0);
        swatch->set_stretch(1);
        auto* cloth = swatch->add<Shade>(gang_model::color(colour), false);
        cloth->set_pointer(Pointer::ignores);
        swatch->pressed.connect(this, [this, colour] {
            _colour = colour;
            _choose();
        });
        _colours.push_back(swatch);
    }
}

void gang_registrar_view::_add_emblems(Control& parent) {
    add_caption(parent, "ЭМБЛЕМА");
    auto* emblems = parent.add<Grid>(EMBLEM_COLUMNS);
    emblems->set_even(true);
    emblems->set_gaps(8, 8);
    for (int64_t emblem = 0; emblem < rules()["emblems"].whole(); emblem++) {
        auto* button = emblems->add<soft_button>();
        button->set_name(worded("GangEmblem_%d", emblem));
        button->set_least(0, safe_layout::phone() ? EMBLEM_ON_PHONE : EMBLEM);
        button->override("most_width", 0.0);
        button->set_stretch(1);
        gang_layout::picture(*button, worded(gang_model::EMBLEMS, emblem), 0)->set_fill(Fill::whole, Fill::whole);
        button->pressed.connect(this, [this, emblem] {
            _emblem = emblem;
            _choose();
        });
        _emblems.push_back(button);
    }
}

void gang_registrar_view::_listen() {
    _service = tree().first<gang_service>(gang_service::GROUP);
    if (!_service)
        return;
    _service->updated.connect(this, [this](const Value& snapshot) {
        if (snapshot["gang"].is_record())
            dismiss();
    });
    _service->failed.connect(this, [this](const request_failure& failure) {
        // What was lost is sent again until it is answered.
        if (failure.kind != request_failure::Kind::lost)
            set_busy(false);
        _show();
        request_ended("gang_register", &failure);
    });
}

void gang_registrar_view::update_profile(const Value& newer) {
    page_window::update_profile(newer);
    if (_go)
        _show();
}

std::string gang_registrar_view::_typed() const {
    return std::string(text::trim(_name->text()));
}

// What was refused is told until the player does something else.
void gang_registrar_view::_choose() {
    _said.clear();
    _show();
}

void gang_registrar_view::_show() {
    const Value& founding = rules()["register"];
    for (size_t i = 0; i < _colours.size(); i++)
        FieldTheme::selection(*_colours[i], static_cast<int64_t>(i) == _colour);
    for (size_t i = 0; i < _emblems.size(); i++)
        FieldTheme::selection(*_emblems[i], static_cast<int64_t>(i) == _emblem);
    gang_layout::show_emblem(*_sign, _emblem, _colour);
    const std::string name = _typed();
    _preview->set_text(name.empty() ? NAMELESS : name);
    community_layout::tint(*_preview, gang_layout::ink(_colour));

    const bool grown = profile["level"].whole(1) >= founding["level"].whole();
    const std::string gang = gang_model::membership(profile)["name"].text();
    std::string said = worded("Нужен %d уровень и %s. Вы станете Боссом банды.", founding["level"].whole(),
                              gang_model::money(founding["price"].whole()));
    if (!grown)
        said = worded("Основать банду можно с %d уровня.", founding["level"].whole());
    else if (!gang.empty())
        said = worded("Вы уже в банде «%s».", gang);
    if (said != _said)
        say(said, grown && gang.empty() ? FieldTheme::MUTED : FieldTheme::GOLD);
    _said = std::move(said);
    _go->set_enabled(!busy() && grown && gang.empty() &&
                     static_cast<int64_t>(text::length(name)) >= founding["name_min"].whole() &&
                     profile["rubles"].whole() >= founding["price"].whole());
}

void gang_registrar_view::_found() {
    if (!_service)
        return;
    set_busy(true);
    _choose();
    _service->act("gang_register",
                  Value::record({{"npc", _npc}, {"name", _typed()}, {"color", _colour}, {"emblem", _emblem}}));
}
