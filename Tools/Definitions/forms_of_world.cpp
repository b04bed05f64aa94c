#include "Tools/Definitions/forms_of_files.h"

namespace {

// The wilderness of one sector.
constexpr const char* CELLS = R"(
    grid                        whole 1..
    rows                        list 1..
    cooldown                    number >0
    xp                          whole 0..
    search_seconds              number >0
    types *
        id                      text
        name                    text
        loot *
            id                  item
            chance              number 0..1
            count ?             whole 1..20
)";

constexpr forms::Form FORMS[] = {
    // The world and the field.
    {"world.json", R"(
        fog_grid_size               whole 1..
        reveal_radius               number >0
        fog_opacity                 number 0..1
        entry_level_gap             whole 1..
        movement
            walk_seconds_per_km     number >0
            run_seconds_per_km      number >0
            stamina_per_km          number >0
            regeneration_per_second  number >0
            max_route_points        whole 1..
            terrain_speed_multipliers *  number >0
        booster duration            whole 1..
        day_cycle
            cycle_seconds           number >0
            day_seconds             number 1200..
            transition_seconds      number >0
            sunrise_hour            number 0..24
            sunset_hour             number 0..24
            day_reveal_multiplier   number >0
            night_reveal_multiplier  number >0
        maps *
            name                    text ..40
            width_km                number >0
            level ?                 whole 1..100
            texture ?               picture
            regions *
                id                  text
                name                text ..40
                center              point
                radius              number >0
                sector ?            sector
                location_id ?       map
                enemy_id ?          enemy
                merchant_id ?       merchant
                additional_merchants ? *  merchant
                object_texture ?    picture
                search_loot ? *
                    id              item
                    chance          number 0..1
                resident ?
                    npc_id          npc
                    name            text ..40
                    role            text ..60
                    portrait        picture or empty
                    text            text ..300
                    teaches ? *     profession
            sectors ? *
                name                text
                origin              list 2..2
                fog_index           whole 0..
                texture             picture
                night_texture       picture
                terrain             text
    )"},
    {"terrain_geometry.json", R"(
        sectors {sector}
            reference_size          number >0
            road_half_width         number >0
            roads *                 points
            forests ? *             points
    )"},
    {"local_scenes.json", R"(
        meters_per_pixel            number >0
        movement
            speed                   number >0
            radius                  number >0
            interaction_radius      number 60..90
            running_multiplier      number 1..
            indoor_running_multiplier  number 1..
            indoor_scale *          number 0.1..1
            full_scale_enemies *    enemy
            run_stamina_per_second  number 0..
        enemy_sprites {enemy}       record
        templates *
            look ?                  text
            sign ?                  text ..20
            curtains ?              text
            shade ?                 text
            behind ?                text
            goods ?                 text
            set_out ? *             text
            hung ? *                text
        maps {map}
            name                    text ..40
            size                    point
            rooms *
                name                text ..60
                environment         text
                surface             surface
                size                point
                bounds              rect
                spawn               point
                solids *            rect
                retro_sections ? *  section
                blocked_polygons ? *  points
                fences ? *          points
                retro_build ? *
                    id              text
                    kind            text
                    rect            rect
                props ? *
                    rect            rect
                    kind            text
                patrols ? *
                    enemy           enemy
                    home            point
                    site            text
                camps ? *
                    fire            point
                    chatter *       chatter
                    seats *
                        at          point
                        base        seat
                        outfit ?    outfit
                        enemy ?     enemy
                objects *
                    id              text
                    kind            object_kind
                    name            text ..50
                    point           point
                    npc ?           npc
                    forage ?        forage
                    loot_categories ? *  loot
                    code_lock ?     lock
                    tower_id ?      tower
        arenas *
            name                    text ..60
            bounds                  rect
            spawn                   point
            solids *                rect
            anomaly ? kind          anomaly
    )"},
    {"anomalies.json", R"(
        cycle_seconds               whole 1..
        slots_per_kind              whole 1..
        active_seconds              number >0
        warning_seconds             number 180..180
        entry_radius                number >0
        entry_radius_3d             number 0.12..0.2
        kinds {anomaly}
            name                    text ..30
            short                   text ..12
        radiation
            damage_from             number 25..99
            decay_seconds           number >0
            rate_min                number 0..
            rate_max                number 0..
            rate_power              number >0
        psyche decay_seconds        number >0
        hunt
            shards                  whole 1..
            least_way               number 0..
            reveal_radius           number >0
            press_window            number >0
            dose *                  number 0..
            psyche *                number 0..
            steps *                 whole 1..9
            width *                 number 0.05..0.6
            speed *                 number >0
            seconds *               number >0
            xp *                    whole 0..
        sites {sector} {anomaly} *  list 3..3
    )"},
    {"realtime_weapons.json", R"(
        families *
            interval                number >0
            capacity                whole 0..
            reload                  number 0..
            range                   number >0
            spread                  number 0..
            damage_scale            number >0
        overrides {item}
            family ?                weapon_family
        melee_timing
            base                    number >0
            per_kg                  number 0..
            shortest                number >0
            longest                 number >0
            damage_interval         number >0
        throwing
            minimum_range           number >0
            maximum_range           number >0
            flight_min              number >0
            flight_max              number >0
            sweep_step              number >0
            bounce                  number 0..1
            max_active              whole 1..
        grenades {item}             record
        presentation
            families melee          record
            energy_colors {item}    colour
            first_person_melee
                kinds * style       swing
                items {item}        text
                classes *           swing
    )"},
    {"transport.json", R"(
        liters_per_km               number 0..
        tank_liters                 number 0..
        initial_liters              number 0..
        speed_multiplier            number >0
        acceleration                number >0
        braking                     number >0
        drag                        number >0
        reverse_ratio               number 0..1
        max_steer_deg               number >0
        turn_radius_m               number >0
        vehicles *
            height                  number >0
            fpv                     text
            speed_multiplier ?      number >0
            turn_radius_m ?         number >0
            max_steer_deg ?         number >0
    )"},
    {"adventure.json", R"(
        progression
            base                    number >0
            linear                  number 0..
            quadratic               number 0..
            extra_from_level ?      whole 1..
            extra_quadratic ?       number 0..
            region_cap              whole 1..
            max_level               whole 100..100
            kill_xp
                threat_reference    number >0
                minimum_weight      number >0
                maximum_weight      number >0
                level_fraction      number >0
                kills_per_level     list 1..
        quest
            name                    text
            map_id                  map
            region_id               text
            merchant_id             text
            item_id                 item
            dialogue *              text ..1200
            completion              text ..1200
        doctor_quest
            name                    text
            map_id                  map
            region_id               text
            level                   whole 2..2
            requirements {item}     whole 1..
            reward_item             item
            reward_count            whole 1..
            reward_xp               whole 1..
            dialogue *              text ..1200
            completion              text ..1200
        enemy                       record
        enemies *
            id                      enemy
            name                    text ..40
            level                   whole 1..100
            health                  whole 1..
            damage                  number >0
            xp                      whole 1..
            resistances
                physical            number
                energy              number
                chemical            number
                radiation           number
            targets ?               list 1..16
            targets ? *
                id                  text
                health              whole 1..
    )"},
    {"ecology.json", R"(
        biomes * {enemy}            number >0
        enemies {enemy}
            name                    text ..40
            xp                      number >0
            xp_growth ?             number 0..
            loot *
                id                  item
                chance              number 0..1
                count ?             whole 1..20
    )"},

    // How people and creatures look, move and talk.
    {"character_rig.json", R"(
        player_scale                number >0
        pose
            projection              number >0
            vertical_projection     number >0
            pixels_per_world_unit   number >0
            weapons
                long                record
                pistol              record
                melee               record
                grenade             record
        weapon_styles {item}        text
    )"},
    {"creature_rigs.json", R"(
        entities {enemy}
            kind                    rig
            height                  number >0
            sheet ?                 enemy
            leg_pairs ?             whole 1..
    )"},
    {"wanderers.json", R"(
        people *
            id                      text
            name                    text ..24
            level                   whole 1..100
            outfit                  outfit
            map                     field_map
            habit                   habit
            at ?                    point
            aim ?                   number
            weapon ?                item
            vehicle ?               item
    )"},
    {"enemy_behaviors.json", R"(
        enemies {enemy}             archetype
        archetypes * kind           attack
        bosses {enemy} range        number >0
    )"},
    {"fp_weapons.json", R"(
        classes *                   text
        item_class {item}           weapon_class
        ak_items *                  item
    )"},
    {"scopes.json", R"(
        iron_fov                    number >0
        reticles * zoom             number 1.1..
        items {item}                reticle
    )"},
    {"ambient_life.json", R"(
        outfits * {equipment_slot}  item
        quality bubbles             list 3..3
        props pixels_per_world      number >0
        timing
            slot_seconds            number >0
            line_seconds            number >0
            gap_seconds             number >0
            hear_radius             number >0
        chatter * * lines *
            text                    text ..80
    )"},
    {"equipment_visuals.json", R"(
        items                       record
    )"},
    {"retro_ui.json", R"(
        loot_hold texture           picture
    )"},
    {"retro_props.json", R"(
        * *
            texture                 picture
            height                  number >0
            shape                   text
    )"},
    {"skies.json", R"(
        palettes *
            sky                     text or empty
            ambient                 list 3..3
            ambient_energy          number >0
            fog                     list 3..3
            fog_density             number >0
            sun                     list 3..3
            sun_energy              number >0
            sprite                  list 3..3
            night_blue ?            number >0
        day *
            ambient                 number >0
            sun                     number >0
            fog                     number >0
            density                 number >0
            sprite                  number >0
        coloured *
            ambient                 list 3..3
            ambient_energy          number >0
            sun                     list 3..3
            sun_energy              number >0
            fog                     list 3..3
            density                 number >0
            sprite                  number >0
            tint                    list 3..3
            glow ?                  number 0..1
            glow_colour ?           list 3..3
            stars ?                 number 0..1
            moon ?                  number 0..1
    )"},
    {"retro_decor.json", R"(
        * *
            kind                    text
            size                    point
    )"},

    {"terrain.json", CELLS},
    {"terrain_aurora.json", CELLS},
    {"terrain_soyuz.json", CELLS},
    {"terrain_tverdyn.json", CELLS},
};

}

std::span<const forms::Form> forms::of_world() {
    return FORMS;
}
