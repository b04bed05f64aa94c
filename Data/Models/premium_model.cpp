#include "Data/Models/premium_model.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

double ends_at(const Value& profile) {
    return profile["premium_until"].real();
}

double clock_of(const Value& profile, double now) {
    return now < 0 ? profile["travel"]["updated_at"].real() : now;
}

}

const Value& premium_model::rules() {
    static const Value& market = game_data::parsed("black_market.json");
    return market["premium"];
}

bool premium_model::active(const Value& profile, double now) {
    return ends_at(profile) > clock_of(profile, now);
}

double premium_model::speed(const Value& profile, double now) {
    return active(profile, now) ? rules()["speed_multiplier"].real(1) : 1;
}

double premium_model::boundary(const Value& profile, double start, double end) {
    const double until = ends_at(profile);
    return start < until && until < end ? until : end;
}

std::string premium_model::description(int64_t days) {
    static constexpr std::string_view BENEFITS =
        "• Выносливость восстанавливается на 30% быстрее.\n"
        "• Износ экипировки на 15% медленнее.\n"
        "• Базовая переносимость — 100 кг, плюс сумка и таланты.\n"
        "• Голод и жажда на 30% медленнее.\n"
        "• В убежище шесть бесплатных ремонтов в час вместо двух.\n"
        "\n"
        "Золотой ник и окантовка на карте. Повторная покупка продлевает срок; преимущества не складываются.";
    if (days <= 0)
        return std::string(BENEFITS);
    return worded("%d реальных %s\n\n%s", days, days == 3 ? "дня" : "дней", BENEFITS);
}

std::string premium_model::remaining(const Value& profile, double now) {
    const int64_t seconds = std::max<int64_t>(0, cut(std::ceil(ends_at(profile) - clock_of(profile, now) - 1e-3)));
    if (seconds == 0)
        return "PREMIUM не активен";
    const int64_t days = seconds / 86400;
    const int64_t hours = seconds % 86400 / 3600;
    const int64_t minutes = seconds % 3600 / 60;
    if (days > 0)
        return worded("Осталось %d д. %02d ч. %02d мин.", days, hours, minutes);
    return worded("Осталось %02d ч. %02d мин. %02d с.", hours, minutes, seconds % 60);
}
