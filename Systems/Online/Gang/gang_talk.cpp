// What has happened in the gang, and what its people say to one another.
#include <algorithm>
#include <chrono>

#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/text_table.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/Online/draft_field.h"
#include "Systems/Online/idle_view.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/safe_layout.h"

using namespace std::chrono;

namespace {

// Whoever reads so near the end is taken along.
constexpr double NEAR_END = 24;
// All clocks of gangs show Moscow's time.
constexpr hours MOSCOW{3};

std::string moscow_time(const Value& epoch) {
    // Beyond that nobody counts years.
    constexpr int64_t YEAR_9999 = 253402300799;
    const sys_seconds moment = sys_seconds(seconds(std::clamp<int64_t>(epoch.whole(), 0, YEAR_9999))) + MOSCOW;
    const year_month_day day(floor<days>(moment));
    const hh_mm_ss time(moment - floor<days>(moment));
    return worded("%02d.%02d %02d:%02d", static_cast<unsigned>(day.month()), static_cast<unsigned>(day.day()),
                  time.hours().count(), time.minutes().count());
}

// Lines of two columns, of which a part of the gang's record is the source.
class lines_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        const Value& lines = screen.gang()[_section];
        if (lines == _lines)
            return;
        const bool follows = _scroll->most_offset().y - _scroll->offset().y <= NEAR_END;
        _lines = lines;
        std::vector<TextTable::Row> rows;
        for (const Value& line : lines.items())
            rows.push_back(row_of(line));
        _nothing->set_visible(rows.empty());
        _listed->set_visible(!rows.empty());
        _table->set_rows(std::move(rows));
        if (follows && _newest_below)
            _scroll->to_end();
    }

protected:
    virtual TextTable::Row row_of(const Value& line) const = 0;
    Column* add_lines(const char* name, const char* section, const char* nothing, bool newest_below) {
        _section = section;
        _newest_below = newest_below;
        Column* column = concept_layout::panel(*this);
        _nothing = column->add<idle_view>("Data/Art/Retro/ui/gang/hall.png", nothing, 0.5);
        auto* listed = column->add<Column>();
        listed->set_stretch(1, 1);
        _listed = listed;
        _scroll = concept_layout::hinted_scroll(*listed);
        _scroll->set_name(name);
        _table = _scroll->add<TextTable>();
        // As in the chat of all: above a phone's keyboard one sees only what stands beside the field.
        if (newest_below && safe_layout::phone())
            _table->set_fill(Fill::whole, Fill::end);
        return column;
    }

private:
    const char* _section = nullptr;
    Control *_nothing = nullptr, *_listed = nullptr;
    bool _newest_below = false;
    Value _lines = false;
    Scroll* _scroll = nullptr;
    TextTable* _table = nullptr;
};

class log_page : public lines_page {
public:
    using lines_page::lines_page;

protected:
    TextTable::Row row_of(const Value& line) const override {
        return {{moscow_time(line["at"]), chrome_palette::color(FieldTheme::MUTED)},
                {line["text"].text(), chrome_palette::color(FieldTheme::TEXT)}};
    }
    void assemble() override { add_lines("GangLog", "log", "Пока пусто.", false); }
};

class chat_page : public lines_page {
public:
    using lines_page::lines_page;

    // What was refused stays, to be mended or sent again.
    void hear(const std::string& action) override {
        if (action == "gang_chat")
            _draft->delivered(_sent);
    }

protected:
    TextTable::Row row_of(const Value& line) const override {
        return {{line["name"].text() + ":", chrome_palette::color(FieldTheme::GOLD)},
                {line["text"].text(), chrome_palette::color(FieldTheme::TEXT)}};
    }
    void assemble() override {
        auto* row = add_lines("GangChat", "chat", "Напишите первым.", true)->add<Row>();
        row->set_gap(8);
        _draft = row->add<draft_field>("Сообщение своим", social_limits::GANG_LINE);
        _draft->set_name("GangChatInput");
        _draft->sent.connect(this, [this](const std::string& text) {
            _sent = text;
            screen.act("gang_chat", Value::record({{"text", text::trim(text)}}));
        });
        row->add(_draft->button("ОТПРАВИТЬ"))->set_name("GangChatSend");
    }

private:
    draft_field* _draft = nullptr;
    std::string _sent;
};

}

Held<gang_page> gang_pages::log(landscape_gang& screen) {
    return make<log_page>(screen);
}

Held<gang_page> gang_pages::chat(landscape_gang& screen) {
    return make<chat_page>(screen);
}
