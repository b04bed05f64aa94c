#include "Systems/Field/status_lines.h"

#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/server_time.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Field/canvas.h"

namespace {

constexpr double HURT_SECONDS = 4;

std::string tower(const Value& radio, const Value& profile, bool repairing) {
    if (profile["radio"]["repaired"].contains(radio["tower_id"]))
        return "ВЫШКА ВОССТАНОВЛЕНА";
    if (radio["remaining"].whole() > 0)
        return worded("ОХРАНА ВЫШКИ · %d", radio["remaining"].whole());
    if (!radio["cleared"].boolean())
        return {};
    return repairing ? "УДЕРЖИВАЙТЕ КНОПКУ РЕМОНТА" : "ПОДОЙДИТЕ К РЕМОНТНОМУ УЗЛУ";
}

std::string reinforcement(const Value& coming, double now) {
    if (coming["phase"].view() != "preparing")
        return {};
    const std::string name = coming["name"].text("Атлант");
    const int64_t seconds = countdown_seconds(coming["ready_at"].real() - now);
    if (name == "Атлант")
        return worded("АТЛАНТ ГОТОВИТСЯ · %d с · добейте К.Р.А.Б.!", seconds);
    return worded("%s ПРОБУЖДАЕТСЯ · %d с", text::upper(name), seconds);
}

}

std::string levelled_strength(const Value& profile) {
    const Value &sync = profile["pve_status"], &health = profile["combat_sync"];
    const int64_t real = sync["real_level"].whole(), effective = sync["effective_level"].whole();
    // In a duel nobody's is.
    if (real <= effective || !profile["duel_id"].is_null())
        return {};
    const std::string line = worded("СИНХРОНИЗАЦИЯ СИЛЫ · ур. %d → %d\n", real, effective);
    if (profile["adventure"]["encounter"]["phase"].view() == "field" && !health.empty())
        return line + worded("Здоровье %d / %d · укрытия останавливают пули", health["health"].whole(),
                             health["max_health"].whole());
    return line + sync["rewards"].text();
}

std::vector<std::string> status_lines(const Value& profile, const canvas& scene, bool repairing) {
    const double now = scene.world_time;
    const Value& field = profile["travel"]["cordon"];
    const double speed = inventory_capacity::speed(profile, now);
    std::vector<std::string> lines = {
        speed < 1 ? worded("ПЕРЕГРУЗ · скорость −%d%%", std::lround(100 * (1 - speed))) : "",
        // In an anomaly the detector tells it.
        survival_model::suffers_from_radiation(profile) && !anomaly_model::inside(profile)
            ? worded("РАДИАЦИЯ %d · здоровье убывает", profile["radiation"].whole())
            : "",
        tower(field["radio"], profile, repairing), reinforcement(scene.encounter["field"]["reinforcement"], now)};
    const auto clock = [&](const char* pattern, const Value& until) {
        if (const double left = until.real() - now; left > 0)
            lines.push_back(pattern + countdown_clock(left));
    };
    clock("Возрождение босса · ", field["boss_timer"]["respawn_at"]);
    clock("Тело исчезнет · ", field["boss_timer"]["corpse_until"]);
    const Value& hurt = profile["pvp"]["hurt"];
    // In a duel everybody knows who shoots.
    if (!hurt.empty() && profile["duel_id"].is_null() && now - hurt["at"].real() < HURT_SECONDS)
        lines.push_back(worded("PVP · ПО ВАМ СТРЕЛЯЕТ %s", text::upper(hurt["name"].text())));
    for (const Value& cross : pvp_model::crosses(profile, now, scene.map_id, scene.room).items())
        lines.push_back(worded("КРЕСТ %s · %d с", text::upper(cross["name"].text()),
                               countdown_seconds(cross["until"].real() - now)));
    std::erase(lines, "");
    return lines;
}
