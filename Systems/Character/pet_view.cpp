#include "Systems/Character/pet_view.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr int NUMBER = 24;

// What the button of a companion says, and whether it can be pressed.
struct Answer {
    std::string caption;
    bool possible = false;
};

Answer answer_of(const Value& profile, const Value& pet) {
    const std::string id = pet["id"].text();
    const Value pets = pet_model::state(profile);
    if (profile["level"].whole(1) < pet["level"].whole())
        return {worded("ТРЕБУЕТСЯ УРОВЕНЬ %d", pet["level"].whole())};
    if (pets["active"].view() == id)
        return {"РЯДОМ С ВАМИ"};
    if (pets["owned"].contains(id))
        return {"ВЫБРАТЬ", true};
    if (pet["quest_only"].boolean())
        return {"НАГРАДА ПИТОМНИКА"};
    if (pet["black_market"].boolean())
        return {"ЧЁРНЫЙ РЫНОК"};
    const int64_t price = pet_model::purchase_price(profile, id);
    return {worded("КУПИТЬ · %d ₽", price), profile["rubles"].whole() >= price};
}

class pet_card : public Panel {
public:
    explicit pet_card(const Value& pet) : _pet(pet) {
        const Value rarity = item_catalog::rarity(pet["rarity"].view());
        const Colour colour = Colour::from_hex(rarity["color"].text(), FieldTheme::TEXT);
        set_style(FieldTheme::box(FieldTheme::PANEL, colour, 4, 12));
        auto* row = add<Row>();
        auto* picture = row->add(even_art(Picture::load(pet["texture"].text())));
        picture->set_least(110, 148);
        auto* texts = row->add<Column>();
        texts->set_gap(4);
        texts->set_stretch(1);
        concept_layout::text(*texts, pet["name"].text(), 24, colour);
        concept_layout::text(*texts, worded("Ур. %d · %s", pet["level"].whole(), rarity["name"].text()), 18,
                             FieldTheme::MUTED);
        concept_layout::text(*texts,
                             worded("Урон %d–%d после вашего удара\nНаходка питомца: шанс %d%%",
                                    pet["damage_min"].whole(), pet["damage_max"].whole(), pet["find_chance"].whole()),
                             18);
        button = concept_layout::button(*texts, "", [] {});
        button->set_name("Pet_" + pet["id"].text());
        button->override("most_width", 0.0);
        button->set_wrapped(true);
        // It tells why it can't be pressed.
        button->override("font_disabled_color", FieldTheme::MUTED);
    }

    void show(const Value& profile, bool busy) {
        const Answer answer = answer_of(profile, _pet);
        button->set_text(answer.caption);
        button->set_enabled(answer.possible && !busy);
        FieldTheme::selection(*button, pet_model::state(profile)["active"] == _pet["id"]);
    }

    soft_button* button;

private:
    const Value _pet;
};

}

pet_view::pet_view(const std::string& npc, const Value& its) : page_window(NUMBER, {800, 670}, "ПИТОМНИК"), _npc(npc) {
    profile = its;
    concept_layout::text(*body, "Один спутник рядом. Питомцы не занимают ячейки рюкзака.", 20, FieldTheme::MUTED);
    _pets = concept_layout::hinted_scroll(*body)->add<ShownList>();
    _pets->set_gaps(0, 8);
    _rest = concept_layout::button(*body, "ОСТАВИТЬ ПИТОМЦА ОТДЫХАТЬ", [this] { _choose(""); });
    _question = add<detail_dialog>();
    _question->ok->set_text("КУПИТЬ");
    _question->confirmed.connect(this, [this] {
        if (busy())
            return;
        say("Зовём спутника…");
        action_requested.emit("pet_buy", _offer);
    });
    say("Первого спутника можно получить в питомнике Зувадове по поручению Фугаса с 25 уровня.");
    _show();
}

void pet_view::_show() {
    _pets->show(
        pet_model::rules()["pets"], [](const Value& pet) { return pet["id"].text(); },
        [this](const Value& pet) {
            auto card = make<pet_card>(pet);
            card->button->pressed.connect(this, [this, id = pet["id"].text()] { _choose(id); });
            return card;
        },
        [this](pet_card& card, const Value&) { card.show(profile, busy()); });
    const Value pets = pet_model::state(profile);
    const bool alone = pets["active"].view().empty();
    _rest->set_visible(!pets["owned"].empty());
    _rest->set_enabled(!alone && !busy());
    FieldTheme::selection(*_rest, alone);
}

void pet_view::_choose(const std::string& pet) {
    const Value pets = pet_model::state(profile);
    if (busy())
        return;
    if (!pet.empty() && !pets["owned"].contains(pet))
        return _confirm_purchase(pet);
    say("Зовём спутника…");
    action_requested.emit("pet_select", Value::record({{"pet_id", pet}, {"revision", pets["revision"]}}));
}

void pet_view::_confirm_purchase(const std::string& id) {
    const Value& pet = pet_model::definition(id);
    if (!pet_model::kennel_available(profile, _npc))
        return;
    _offer = Value::record({{"pet_id", id}, {"revision", pet_model::state(profile)["revision"]}, {"npc_id", _npc}});
    _question->body->clear();
    concept_layout::text(
        *_question->body,
        worded(
            "%s\nУровень %d · %d–%d урона\nШанс находки %d%%\nЦена: %d ₽ · У вас: %d ₽",
            pet["name"].text(), pet["level"].whole(), pet["damage_min"].whole(), pet["damage_max"].whole(),
            pet["find_chance"].whole(), pet_model::purchase_price(profile, id), profile["rubles"].whole()),
        22);
    _question->popup("ПРИОБРЕСТИ ПИТОМЦА", 370, 540);
}

void pet_view::update_profile(const Value& newer) {
    page_window::update_profile(newer);
    // Whoever goes away, or is attacked, has other things to do.
    if (!pet_model::available(profile) || !pet_model::kennel_available(profile, _npc))
        return dismiss();
    _show();
}

void pet_view::set_busy(bool busy) {
    page_window::set_busy(busy);
    _show();
}

void pet_view::request_ended(const std::string& action, const request_failure* refusal) {
    page_window::request_ended(action, refusal);
    if (!refusal)
        say("Спутник выбран.");
}
