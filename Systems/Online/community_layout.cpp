#include "Systems/Online/community_layout.h"

#include <chrono>
#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/UI/chrome_palette.h"

using namespace std::chrono;

namespace {

constexpr double ICON = 36, BAR = 12;

sys_seconds local(double epoch) {
    return sys_seconds(seconds(static_cast<int64_t>(epoch)) + minutes(Clock::utc_offset()));
}

}

community_layout::Heading community_layout::heading(Control& parent, std::string caption, std::string_view icon,
                                                    int points) {
    auto* row = parent.add<Row>();
    if (!icon.empty())
        row->add(FieldTheme::texture(icon, {ICON, ICON}));
    auto* title = row->add(FieldTheme::label(std::move(caption), points));
    title->set_most_lines(1);
    title->set_stretch(1);
    return {row, title};
}

Picture community_layout::load(const std::string& path) {
    return Picture::exists(path) ? Picture::load(path) : Picture();
}

Progress* community_layout::progress(Control& parent, const Colour& fill) {
    auto* bar = parent.add<Progress>();
    bar->set_least(0, BAR);
    bar->set_stretch(1);
    bar->set_fill(Fill::whole, Fill::center);
    bar->override("background", FieldTheme::meter_track(rgb(0x161814)));
    bar->override("fill", FieldTheme::box(fill, rgb(0, 0), 0, 0));
    return bar;
}

void community_layout::tint(Control& text, const Colour& colour) {
    text.override("font_color", chrome_palette::color(colour));
}

void community_layout::show_presence(soft_label& text, bool online) {
    text.set_text(online ? "●  В сети" : "●  Не в сети");
    tint(text, online ? FieldTheme::GREEN : FieldTheme::MUTED);
}

std::string community_layout::date(double epoch, bool with_time) {
    if (epoch <= 0)
        return {};
    const year_month_day day(floor<days>(local(epoch)));
    const std::string written = worded("%02d.%02d.%04d", static_cast<unsigned>(day.day()),
                                       static_cast<unsigned>(day.month()), static_cast<int>(day.year()));
    return with_time ? written + "  " + clock(epoch) : written;
}

std::string community_layout::short_date(double epoch) {
    const year_month_day day(floor<days>(local(epoch)));
    return worded("%02d.%02d %s", static_cast<unsigned>(day.day()), static_cast<unsigned>(day.month()), clock(epoch));
}

std::string community_layout::clock(double epoch) {
    const hh_mm_ss time(local(epoch) - floor<days>(local(epoch)));
    return worded("%02d:%02d", time.hours().count(), time.minutes().count());
}
