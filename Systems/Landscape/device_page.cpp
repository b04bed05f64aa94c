#include "Systems/Landscape/device_page.h"

#include "Platform/Interface/surface.h"
#include "Platform/Scene/timer.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double READING_TIME = 6;
constexpr Colour REFUSED = rgb(0xe0a39c);
constexpr Colour STRIP = rgb(0x3a2320);

// Goes at the next press, wherever that is.
class refusal_strip : public Panel, public HearsFirst {
public:
    explicit refusal_strip(const std::string& message) {
        set_name("Refusal");
        set_pointer(Pointer::ignores);
        // As high as its text, from the place's lower edge up.
        set_fill(Fill::whole, Fill::end);
        set_style(FieldTheme::box(STRIP, rgb(0x7c4a40), 4, 10));
        auto* text = add(FieldTheme::label(message, 20, REFUSED));
        text->set_wrapped(true);
        text->set_align(Align::center);
    }

protected:
    void assemble() override {
        join_group(HEARS_FIRST);
        after(READING_TIME, [this] { free_later(); });
    }
    bool hear_first(const Event& event) override {
        if (event.kind == Event::Kind::press || event.kind == Event::Kind::key_down)
            free_later();
        return false;
    }
};

}

device_page::device_page() {
    set_stretch(1, 1);
}

void device_page::update_profile(const Value& newer) {
    _before = std::exchange(profile, newer);
}

bool device_page::changed(const char* section) const {
    return !same(_before[section], profile[section]);
}

void device_page::set_busy(bool busy) {
    _busy = busy;
    std::erase_if(_offers, [](const Offer& one) { return !one.button; });
    for (const Offer& one : _offers)
        one.button->set_enabled(one.possible && !busy);
}

void device_page::offer(Control& button, bool possible) {
    std::erase_if(_offers, [&button](const Offer& one) { return !one.button || one.button.get() == &button; });
    _offers.push_back({&button, possible});
    button.set_enabled(possible && !_busy);
}

void device_page::request_ended(const std::string&, int, const request_failure* refusal) {
    if (refusal)
        show_error(refusal->message);
}

void device_page::show_error(const std::string& message) {
    if (_refusal)
        _refusal->free_later();
    if (message.empty())
        return;
    Control* strip = add<refusal_strip>(message);
    _refusal = strip;
    // The phone's keyboard covers half of the page: above the field there is room.
    const Control* field = safe_layout::under_keyboard() > 0 ? WindowSurface::current()->focused() : nullptr;
    const bool types = field && field->takes_text() && field->within(this);
    if (!types && (!status || !status->visible_in_tree() || status->inside().empty())) {
        // Titles stand there; what he wants to press again stands below.
        strip->set_fill(Fill::whole, Fill::start);
        return strip->anchor({{0, 0, 1, 0}, {8, 8, -8, 8}});
    }
    const Rect whole = window_area();
    Rect place = types ? field->window_area() : status->window_area();
    if (types)
        place.height = 0;
    const double unit = whole.width / std::max(1.0, size().x);
    strip->set_least(0, place.height / unit);
    strip->put({(place.x - whole.x) / unit, (place.y - whole.y) / unit, place.width / unit, place.height / unit});
}
