#include "Systems/Online/Arena/landscape_arena.h"

#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/arena_tab.h"

namespace {

struct TabRow {
    const char* name;
    const char* caption;
    Held<arena_tab> (*make)(landscape_arena& screen);
};
constexpr TabRow TABS[] = {{"ArenaTab_fight", "ВЫХОД НА БОЙ", arena_tabs::fight},
                           {"ArenaTab_ranks", "ЗВАНИЯ", arena_tabs::ranks},
                           {"ArenaTab_shop", "ЛАВКА", arena_tabs::shop}};

}

void landscape_arena::assemble() {
    auto* column = add<Column>();
    column->set_gap(8);
    auto* row = column->add<Row>();
    row->set_gap(8);
    for (size_t i = 0; i < std::size(TABS); i++) {
        _tabs[i].button = concept_layout::button(*row, TABS[i].caption, [this, i] { open(i); });
        _tabs[i].button->set_name(TABS[i].name);
        _tabs[i].button->override("most_width", 0.0);
        _tabs[i].button->set_stretch(1);
    }
    _room = column->add<Margin>();
    _room->set_stretch(1, 1);
    _unknown = _room->add(FieldTheme::label("Арена откроется, когда сервер ответит.", 24, FieldTheme::MUTED));
    _unknown->set_align(Align::center);
    _unknown->set_wrapped(true);
    _said = concept_layout::text(*column, "", 22, FieldTheme::GOLD);
    _said->set_align(Align::center);
    say({});
    if (service) {
        service->changed.connect(this, &landscape_arena::_follow);
        service->response.connect(this, [this](const Value& answer) {
            if (answer["action"].view() == "arena_buy")
                say("Куплено: вещь в рюкзаке или на почте, если рюкзак полон.");
        });
        service->failed.connect(this, [this](const request_failure& failure) { say(failure.message); });
    }
    open(0);
}

void landscape_arena::open(size_t tab) {
    _shown = tab;
    say({});
    if (!_tabs[tab].page)
        _tabs[tab].page = _room->add(TABS[tab].make(*this));
    for (size_t i = 0; i < _tabs.size(); i++)
        FieldTheme::selection(*_tabs[i].button, i == tab);
    _tabs[tab].page->ask();
    _follow();
}

void landscape_arena::_follow() {
    if (service)
        _record = service->snapshot()["arena"];
    const Value& queue = _record["queue"];
    _time.hear((queue.empty() ? _record : queue)["server_time"]);
    _unknown->set_visible(_record.empty());
    for (size_t i = 0; i < _tabs.size(); i++)
        if (_tabs[i].page)
            _tabs[i].page->set_visible(i == _shown && !_record.empty());
    if (!_record.empty())
        _tabs[_shown].page->refresh();
}

void landscape_arena::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_room)
        _follow();
}

double landscape_arena::now() const {
    return _time.now();
}

bool landscape_arena::connected() const {
    return service && service->connected();
}

void landscape_arena::act(std::string_view action, std::string_view target) {
    say({});
    if (service)
        service->act(action, target);
}

void landscape_arena::say(std::string words) {
    concept_layout::say(*_said, std::move(words));
}
