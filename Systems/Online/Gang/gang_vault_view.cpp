#include "Systems/Online/Gang/gang_vault_view.h"

#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Scene/tree.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double TAB = 50, WIDTH = 620;

const Value& rules() {
    return gang_model::rules()["vault"];
}

}

gang_vault_view::gang_vault_view() : bank_view("") {
    set_name("GangVault");
}

void gang_vault_view::assemble() {
    join_group(gang_service::WINDOWS);
    _service = tree().first<gang_service>(gang_service::GROUP);
    if (_service)
        _gang = _service->snapshot()["gang"];
    bank_view::assemble();
    if (!_service)
        return;
    _service->updated.connect(this, [this](const Value&) { _follow(); });
    _service->done.connect(this, [this](const std::string&) { _end(nullptr); });
    _service->failed.connect(this, [this](const request_failure& failure) { _end(&failure); });
    action_requested.connect(this, [this](const std::string& action, Value payload) {
        if (action == put_action())
            payload.set("cell", _cell);
        set_busy(true);
        _service->act(action, payload);
    });
}

void gang_vault_view::enter() {
    if (!_service)
        return;
    _service->vault_open = true;
    _service->refresh();
}

void gang_vault_view::leave() {
    if (_service)
        _service->vault_open = false;
}

void gang_vault_view::add_more() {
    const bool small = safe_layout::phone();
    const auto button = [&](const char* caption, const char* short_caption, bool out) {
        auto* made =
            heading->insert(heading->children().size() - 1, make<soft_button>(small ? short_caption : caption));
        made->set_name(out ? "VaultMoneyOut" : "VaultMoneyIn");
        made->set_least(0, closing->least().y);
        made->pressed.connect(this, [this, out] { _ask_for_money(out); });
    };
    button("ВНЕСТИ ДЕНЬГИ", "ВНЕСТИ", false);
    button("ВЗЯТЬ ДЕНЬГИ", "ВЗЯТЬ", true);
    _tabs = body->add<ShownList>();
    _tabs->set_name("VaultCells");
    _tabs->set_even(true);
    _tabs->set_gaps(8, 8);
}

// What it shows ------------------------------------------------------------------------------------------------------

Value gang_vault_view::state() const {
    Value items = Value::list();
    for (const Value& row : _gang["vault"].items())
        if (row["cell"].whole() == _cell)
            items.add(row["item"]);
    return Value::record({{"items", items}});
}

int64_t gang_vault_view::cells() const {
    return _gang.is_record() ? rules()["cell_slots"].whole() : 0;
}

std::string gang_vault_view::pane_title() const {
    return _gang["cells"][_cell - 1].text("ЯЧЕЙКА");
}

std::string gang_vault_view::store_hint() const {
    if (!_gang.is_record())
        return "Вы не в банде.";
    if (_gang["rank"].view() == "boss")
        return "Босс берёт без предела.";
    const Value &most = _gang["limits"][_gang["rank"].view()], &taken = _gang["used_today"];
    return worded("Ваш предел на сегодня: %s из %s, вещей %d из %d. В рюкзаке %s.",
                  gang_model::money(taken["money"].whole()), gang_model::money(most["money"].whole()),
                  taken["items"].whole(), most["items"].whole(), gang_model::money(profile["rubles"].whole()));
}

int64_t gang_vault_view::_left_today() const {
    const std::string_view rank = _gang["rank"].view();
    return rank == "boss" ? purse() : _gang["limits"][rank]["money"].whole() - _gang["used_today"]["money"].whole();
}

bool gang_vault_view::_may(std::string_view permission) const {
    const std::string_view rank = _gang["rank"].view();
    return rank == "boss" || _gang["rights"][rank].contains(permission);
}

void gang_vault_view::show() {
    _cell = std::clamp<int64_t>(_cell, 1, std::max<int64_t>(1, std::ssize(_gang["cells"])));
    _show_tabs();
    bank_view::show();
}

// One for each cell, and one for the next that can be bought.
void gang_vault_view::_show_tabs() {
    const Value& prices = rules()["cell_prices"];
    const int64_t open = std::ssize(_gang["cells"]), next = open + 1, price = prices[open].whole();
    Value tabs = Value::list();
    for (int64_t cell = 1; cell <= open; cell++)
        tabs.add(cell);
    if (open > 0 && open < std::ssize(prices))
        tabs.add(0);
    _tabs->set_columns(std::max(1, static_cast<int>(tabs.size())));
    _tabs->show(
        tabs, [](const Value& cell) { return std::to_string(cell.whole()); },
        [this](const Value& cell) {
            auto tab = make<soft_button>();
            tab->set_name(cell.whole() == 0 ? "VaultCellBuy" : worded("VaultCell_%d", cell.whole()));
            tab->override("most_width", 0.0);
            tab->override("font_size", 22.0);
            tab->set_wrapped(true);
            tab->set_stretch(1);
            tab->set_least(0, TAB);
            tab->pressed.connect(this, [this, cell] { _press_tab(cell.whole()); });
            return tab;
        },
        [&](soft_button& tab, const Value& cell) {
            FieldTheme::selection(tab, cell.whole() == _cell);
            if (cell.whole() > 0)
                return tab.set_text(_gang["cells"][cell.whole() - 1].text());
            const bool allowed = next <= _gang["cells_allowed"].whole();
            tab.set_text(allowed ? worded("ОТКРЫТЬ ЯЧЕЙКУ %d · %s", next, gang_model::money(price))
                                 : worded("ЯЧЕЙКА %d · НУЖЕН УРОВЕНЬ БАНДЫ", next));
            tab.set_enabled(allowed && _may("upgrade") && purse() >= price && !busy());
        });
}

// What the server says -----------------------------------------------------------------------------------------------

void gang_vault_view::_follow() {
    const Value& gang = _service->snapshot()["gang"];
    // Some answers tell of the gang without its vault.
    Value newer = gang;
    if (gang.is_record() && !gang.has("vault"))
        newer.set("vault", _gang["vault"]);
    if (newer == _gang)
        return;
    _gang = newer;
    show();
}

void gang_vault_view::_end(const request_failure* refusal) {
    // What was lost is sent again until it is answered.
    if (refusal && refusal->kind == request_failure::Kind::lost)
        return say(refusal->message);
    set_busy(false);
    request_ended("", refusal);
}

// What the player does -----------------------------------------------------------------------------------------------

void gang_vault_view::_press_tab(int64_t cell) {
    if (cell == 0) {
        const int64_t open = std::ssize(_gang["cells"]);
        return _ask_for_cell(open + 1, rules()["cell_prices"][open].whole());
    }
    if (cell == _cell && _may("cells"))
        return _ask_for_name();
    _cell = cell;
    show();
}

void gang_vault_view::_ask_for_money(bool out) {
    if (!_gang.is_record())
        return;
    const int64_t most = out ? std::min(purse(), _left_today()) : profile["rubles"].whole();
    if (most <= 0)
        return say(!out ? "В кармане пусто." : purse() > 0 ? "На сегодня ваш предел исчерпан." : "Брать нечего.");
    auto field = make<amount_field>("Сумма, до " + gang_model::money(most));
    field->set_name("VaultAmount");
    offer(out ? "ВЗЯТЬ" : "ВНЕСТИ", out ? "gang_money_out" : "gang_money_in", Value::record(),
          [typed = field.get()](Value& payload) {
              payload.set("amount", typed->amount());
              return typed->amount() > 0;
          })
        .add(std::move(field));
    _ask_in_field(out ? "ВЗЯТЬ ИЗ ОБЩАГА" : "ВНЕСТИ В ОБЩАГ");
}

void gang_vault_view::_ask_for_cell(int64_t cell, int64_t price) {
    Column& words = offer("ОТКРЫТЬ", "gang_cell_buy", Value::record());
    concept_layout::text(words,
                         worded("Ещё %d мест для всей банды. %s спишутся из общага.", rules()["cell_slots"].whole(),
                                gang_model::money(price)),
                         20);
    question->popup(worded("ОТКРЫТЬ ЯЧЕЙКУ %d", cell), 320, WIDTH);
}

void gang_vault_view::_ask_for_name() {
    auto field = make<soft_line_edit>();
    field->set_name("VaultCellName");
    field->set_most(social_limits::CELL_NAME);
    field->set_text(pane_title());
    offer("СОХРАНИТЬ", "gang_cell_name", Value::record({{"cell", _cell}}), [typed = field.get()](Value& payload) {
        payload.set("name", text::trim(typed->text()));
        return true;
    }).add(std::move(field));
    _ask_in_field("НАЗВАНИЕ ЯЧЕЙКИ");
}

// One types at once, and Enter answers.
void gang_vault_view::_ask_in_field(const char* title) {
    auto& field = dynamic_cast<soft_line_edit&>(*question->body->children()[0]);
    field.submitted.connect(this, [this] { question->ok->click(); });
    question->popup(title, 300, WIDTH);
    field.take_focus();
}
