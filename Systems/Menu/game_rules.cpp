#include "Systems/Menu/game_rules.h"

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/admission_canvas.h"
#include "Systems/Menu/admission_style.h"
#include "Systems/Menu/entry_art.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/text_scale.h"

using namespace admission_style;

namespace {

constexpr double FADE = 0.18;
// The page is no wider, so that lines stay readable; lower than that it does without what only looks good.
constexpr double PAGE_WIDTH = 1000;
constexpr double LOW = 720;

constexpr const char* EXPLANATIONS[] = {
    "Для продолжения игры необходимо принять Пользовательское соглашение, Правила игрового сообщества и Политику "
    "конфиденциальности.",
    "Нажимая кнопку «ПРИНЯТЬ И ПРОДОЛЖИТЬ», вы подтверждаете, что ознакомились с указанными документами и согласны "
    "соблюдать их условия.",
    "Игрок, не принявший условия, не может получить доступ к онлайн-функциям игры.",
};

struct Document {
    const char* name;
    const char* on_two_lines;
    const char* icon;
    // Where it begins and ends in a text that holds all three.
    const char* begin;
    const char* end;
};
constexpr Document DOCUMENTS[] = {
    {"ПОЛЬЗОВАТЕЛЬСКОЕ СОГЛАШЕНИЕ", "ПОЛЬЗОВАТЕЛЬСКОЕ\nСОГЛАШЕНИЕ", "agreement", "", ""},
    {"ПРАВИЛА ИГРЫ", "ПРАВИЛА ИГРЫ", "rules", "\n\n5.", "\n\n6."},
    {"ПОЛИТИКА КОНФИДЕНЦИАЛЬНОСТИ", "ПОЛИТИКА\nКОНФИДЕНЦИАЛЬНОСТИ", "privacy", "\n\n9.", "\n\n10."},
};

// What lies behind the documents.
constexpr Colour PLATE = rgb(0x2d3430);
// How wide the name of the game is.
constexpr double WORDMARK = 360;
// For words on no plate.
constexpr double OVER_THE_SKY = 2.5;

soft_label* add_paragraph(Control& parent, std::string text, const Colour& colour = TEXT) {
    auto* label = parent.add(admission_style::label(std::move(text), BODY, colour));
    label->set_wrapped(true);
    return label;
}

}

game_rules::game_rules(Value document, bool read_only, int layer)
    : Popup(layer), _document(std::move(document)), _read_only(read_only) {
    set_name("GameRules");
}

std::string game_rules::section(const Value& document, size_t index) {
    constexpr size_t BLANK_LINE = 2;
    if (const Value& own = document["documents"][index]; own.is_record())
        return own["title"].text() + "\n\n" + own["text"].text();
    const std::string whole = document["text"].text();
    const Document& wanted = DOCUMENTS[index];
    const size_t start = whole.find(wanted.begin);
    if (*wanted.begin == '\0' || start == std::string::npos)
        return whole;
    const size_t end = whole.find(wanted.end, start + BLANK_LINE);
    return whole.substr(start + BLANK_LINE, end == std::string::npos ? end : end - start - BLANK_LINE);
}

// The page -----------------------------------------------------------------------------------------------------------

void game_rules::assemble() {
    background(*this);
    _room = add<admission_canvas>()->add<Margin>(Sides{16, 12, 16, 12});
    auto* page = _room->add<Column>();
    page->set_gap(10);
    page->set_wanted_width(PAGE_WIDTH);
    page->set_fill(Fill::center, Fill::whole);
    page->set_opacity(0);
    page->tween().to(page, Control::OPACITY, 1.0, FADE);

    _build_header(*page);
    auto* plate = page->add<Panel>();
    plate->set_style(metal("panel", false, {26, 22, 18, 22}));
    plate->set_stretch(0, 1);
    _build_overview(*plate);
    _build_reader(*plate);
    _build_answer(*page);

    if (_is_plain())
        _open_document(0);
    _room->resized.connect(this, &game_rules::_lay_out);
}

void game_rules::_build_header(Column& page) {
    auto* header = page.add<Column>();
    header->set_gap(6);
    _header = header;
    _wordmark = header->add<pixel_art>(Picture::load(entry_art::WORDMARK));
    _divider = header->add<Shade>(BRASS.with_alpha(0.5f), false);
    _divider->set_least(WORDMARK, 1);
    _divider->set_fill(Fill::center, Fill::whole);
    auto* protocol = header->add(label("П Р О Т О К О Л   Д О П У С К А", BODY, BRASS));
    protocol->set_align(Align::center);
    _subtitle = add_paragraph(*header, "Перед входом в сеть необходимо подтвердить условия использования.", TEXT);
    for (soft_label* text : {protocol, _subtitle})
        text->override("outline_size", OVER_THE_SKY);
    _subtitle->set_align(Align::center);
    auto* plaque = header->add<Panel>();
    plaque->set_style(metal("title", false, {24, 4, 24, 6}));
    _heading = plaque->add(label(_read_only ? "ДОКУМЕНТЫ ИГРЫ" : "ПОДТВЕРЖДЕНИЕ УСЛОВИЙ", 40));
    _heading->set_align(Align::center);
}

void game_rules::_build_overview(Control& parent) {
    Scroll* list = concept_layout::hinted_scroll(parent, PLATE);
    _overview = list->above<Margin>();
    auto* column = list->add<Column>();
    column->set_gap(10);
    _explanations = column->add<Column>();
    for (const char* text : EXPLANATIONS)
        add_paragraph(*_explanations, text);
    for (size_t i = 0; i < std::size(DOCUMENTS); i++) {
        auto* button = _documents[i] = column->add(admission_style::button(DOCUMENTS[i].name));
        button->set_name(worded("Document%d", i));
        decorate_button(*button, "document");
        button->set_align(Align::left);
        button->set_icon(icon(DOCUMENTS[i].icon));
        button->override("icon_gap", 16.0);
        auto* arrow = button->add(label("›", 30, BRASS));
        arrow->anchor({{1, 0, 1, 1}, {-44, 0, -18, 0}});
        arrow->set_align(Align::right);
        button->pressed.connect(this, [this, i] { _open_document(i); });
    }
}

void game_rules::_build_reader(Control& parent) {
    _reader = parent.add<Column>();
    _reader->set_visible(false);
    if (!_is_plain()) {
        auto* back = _reader->add(admission_style::button("‹  К ДОКУМЕНТАМ"));
        back->set_fill(Fill::start, Fill::whole);
        back->pressed.connect(this, &game_rules::_close_document);
    }
    _reader_scroll = _reader->add<Scroll>();
    _reader_scroll->set_stretch(0, 1);
    _reader_text = add_paragraph(*_reader_scroll, "");
    _reader_text->set_align(Align::left, Fill::start);
}

void game_rules::_build_answer(Column& page) {
    // Words need a ground, or where it would take the documents' room, an outline.
    const bool phone = safe_layout::phone();
    Control* ground = &page;
    if (!phone) {
        auto* plate = page.add<Panel>();
        plate->set_style(metal("panel", false, {14, 8, 14, 8}));
        ground = plate;
    }
    auto* band = ground->add<Column>();
    band->set_gap(6);
    _agreement = band->add<CheckBox>();
    _agreement->set_name("RulesAgreement");
    _agreement->override("font", body_font);
    _agreement->override("font_size", static_cast<double>(BODY));
    _agreement->override("outline_size", phone ? OVER_THE_SKY : 0);
    _agreement->set_wrapped(true);
    _agreement->set_least(0, phone ? 66 : 36);
    _agreement->set_visible(!_read_only);
    _agreement->toggled.connect(this, &game_rules::_check);

    auto* buttons = band->add<Row>();
    _accept_button = buttons->add(admission_style::button("ПРИНЯТЬ И ПРОДОЛЖИТЬ", true));
    _accept_button->set_name("AcceptRules");
    _accept_button->set_stretch(2.4);
    _accept_button->set_visible(!_read_only);
    _accept_button->set_enabled(false);
    _accept_button->pressed.connect(this, &game_rules::_accept);
    auto* leave = buttons->add(admission_style::button(_read_only ? "НАЗАД" : "ВЫЙТИ"));
    if (_read_only) {
        leave->set_least(360, leave->least().y);
        buttons->set_align(Fill::center);
    } else {
        leave->set_stretch(1);
    }
    leave->pressed.connect(this, [this] { declined.emit(); });

    const std::string version = _document["version"].text("—");
    _note = add_paragraph(
        *band, worded("Версия документов: %s     |     Принятие сохраняется в учётной записи игрока.", version), TEXT);
    _note->override("outline_size", phone ? OVER_THE_SKY : 0);
    _note->set_align(Align::center);
    // News and regions have none.
    _note->set_visible(!version.empty());
}

void game_rules::_lay_out() {
    const double height = _room->size().y;
    const bool narrow = _room->size().x < admission_canvas::NARROW, low = height < LOW && !narrow;
    // Large letters need what the pictures would take.
    const bool tight = height < LOW * text_scale::factor() && !narrow;
    constexpr Size SMALL{0, 54}, LARGE{0, 108};
    _header->set_visible(!_reader->visible());
    _wordmark->set_least(tight || narrow ? SMALL : LARGE);
    _divider->set_visible(!low);
    _subtitle->set_visible(!low && !narrow);
    _heading->override("font_size", narrow || low ? 30.0 : 40.0);
    _explanations->set_visible(!low);
    for (size_t i = 0; i < std::size(DOCUMENTS); i++) {
        _documents[i]->set_text(narrow ? DOCUMENTS[i].on_two_lines : DOCUMENTS[i].name);
        _documents[i]->set_least(0, tight ? 60 : 74);
    }
    _agreement->set_text(narrow ? "Я прочитал документы и принимаю условия."
                                : "Я ознакомился с документами и принимаю условия.");
    _accept_button->override("font_size", narrow ? 20.0 : 26.0);
    _accept_button->set_least(0, safe_layout::phone() ? 62 : low ? 48 : 60);
}

// What the player does -----------------------------------------------------------------------------------------------

void game_rules::_open_document(size_t index) {
    _reader_text->set_text(section(_document, index));
    _overview->set_visible(false);
    _reader->set_visible(true);
    _reader_scroll->set_offset({});
    _lay_out();
}

void game_rules::_close_document() {
    _reader->set_visible(false);
    _overview->set_visible(true);
    _lay_out();
}

void game_rules::_check() {
    _accept_button->set_enabled(_agreement->on() && !_sent);
}

void game_rules::_accept() {
    if (_sent || !_agreement->on())
        return;
    _sent = true;
    _agreement->set_enabled(false);
    _check();
    accepted.emit();
}

void game_rules::retry(std::string message) {
    _sent = false;
    _agreement->set_enabled(true);
    _check();
    _note->override("font_color", BRASS);
    _note->set_text(std::move(message));
    _note->set_visible(true);
}

bool game_rules::_is_plain() const {
    return !_document.has("documents") && _read_only;
}

void game_rules::close() {
    if (_reader->visible() && !_is_plain())
        _close_document();
    else if (_read_only)
        declined.emit();
}
