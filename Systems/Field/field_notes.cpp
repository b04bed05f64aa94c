#include "Systems/Field/field_notes.h"

#include <algorithm>
#include <utility>

#include "Systems/UI/soft_controls.h"

field_notes::field_notes(soft_label& told, soft_label& lasting, std::function<bool()> is_covered)
    : _told(told), _lasting(lasting), _is_covered(std::move(is_covered)) {}

void field_notes::answer(const std::string& text, double seconds) {
    _told.set_text(text);
    _seconds = text.empty() ? 0 : seconds;
    _answers = true;
    _blames_line = false;
    _show();
}

void field_notes::refuse(const request_failure& refusal) {
    // The fight has begun, and its screen is about to open.
    if (refusal.code == "duel_active")
        return;
    answer(refusal.message, REFUSAL);
    _blames_line = refusal.kind == request_failure::Kind::lost;
}

void field_notes::remind(const std::string& text, double seconds) {
    if (is_answering())
        return;
    answer(text, seconds);
    _answers = false;
}

void field_notes::tell(std::string news, double seconds, bool is_local) {
    _news = std::move(news);
    _news_seconds = seconds;
    _news_is_local = is_local;
}

void field_notes::take_back(std::string_view text) {
    if (_told.text() == text)
        answer({}, 0);
}

void field_notes::leave_place() {
    answer({}, 0);
    if (_news_is_local)
        _news.clear();
}

void field_notes::forgive_line() {
    if (std::exchange(_blames_line, false))
        _seconds = std::min(_seconds, 1.0);
}

bool field_notes::is_answering(std::string_view but_for) const {
    return _answers && _seconds > 0 && _told.text() != but_for;
}

bool field_notes::is_free(std::string_view but_for) const {
    return _lasting.text().empty() && (_seconds <= 0 || _told.text() == but_for);
}

void field_notes::update(double seconds, const std::string& lasting) {
    _seconds = std::max(0.0, _seconds - seconds);
    if (_seconds <= 0 && !_news.empty())
        remind(std::exchange(_news, {}), _news_seconds);
    _lasting.set_text(lasting);
    _show();
}

// What he has just been told stands in front of what lasts.
void field_notes::_show() {
    const bool is_told = _seconds > 0 && !_is_covered();
    _told.set_visible(is_told);
    _lasting.set_visible(!is_told && !_lasting.text().empty());
}
