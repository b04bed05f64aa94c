/*
 * Holds, as plain text, the shapes that a set of JSON data files must have, from the world map to
 * skies and creatures, and hands them out as one table. Each row pairs a file name with an
 * indented outline of keys, each with the kind and range of its value. No JSON is read or checked
 * here: the table is made of compile-time constants, and of_world gives callers a view of it.
 * Kinds such as item, enemy or map are mere words in the outlines, so a new one must also be known
 * to whatever reads the table. Four terrain files share one outline.
 */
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

// To the compiler an outline is just a string, so a misspelt kind or a slipped indent still
// builds. Depth carries the nesting: max_route_points belongs to movement because it stands four
// columns further in. At least two spaces part a key from its rule, even where the key overruns
// the column, as with night_reveal_multiplier, while the steps of a path such as booster duration
// have one between them. A range with equal ends pins the value: 180..180 admits only 180. In
// adventure.json targets stands twice, once with the list's length of 1 to 16, once with the
// fields of its rows.
constexpr forms::Form FORMS[] = {
    // The world and the field.
    {"world.json", R"(
        fog_grid_size               whole 1..1024
        reveal_radius               number >0
        fog_opacity                 number 0..1
        entry_level_gap             whole 1..
        debug_reveal_all ?          flag
        movement
            walk_seconds_per_km     number >0
            run_seconds_per_km      number >0
            stamina_per_km          number >0
            regeneration_per_second  number >0
            max_route_points        whole 1..
            terrain_speed_multipliers *  number >0
            regeneration_in_places ?  number 0..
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
            biome ?                 biome
            roaming_biome ?         biome
            peaceful ?              flag
            hospital_id ?           text
            ferry_only ?            flag
            gate_only ?             flag
            ambience ?              text
            retro_zone ?            flag
            zone_sector ?           sector
            level_min ?             whole 1..100
            level_max ?             whole 1..100
            world_center ?          list 2..2
            bounds ?                list 2..2
            bounds_min ?            list 2..2
            regions *
                id                  text
                name                text ..40
                center              point
                radius              number >0
                sector ?            sector
                location_id ?       map
                kind ?              text ..40
                level ?             whole 1..100
                polygon ? *         list 2..2
                retired ?           flag
                auto_encounter ?    flag
                radio_tower ?       flag
                well ?              flag
                water_item ?        item
                searchable ?        flag
                enemy_id ?          enemy
                merchant_id ?       merchant
                additional_merchants ? *  merchant
                object_texture ?    picture
                search_loot ? *
                    id              item
                    chance          number 0..1
                    count ?         whole 1..20
                resident ?
                    npc_id          npc
                    name            text ..40
                    role            text ..60
                    portrait        picture or empty
                    text            text ..300
                    teaches ? *     profession
                    bank ?          flag
                    casino ?        flag
                    kennel ?        flag
                    repair ?        flag
                    gang_registrar ?  flag
                    gang_vault ?    flag
                    hq_exit ?       flag
                    lands_out ?     flag
                    lands_back ?    flag
            sectors ? *
                id                  text
                season ?            season
                overview ?          picture
                south_edge ?        picture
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
        enemy_sprites {enemy}
            display_size            whole 1..
        templates *                 room
        maps {map}
            name                    text ..40
            size                    point
            spawn_biome ?           biome
            retro_zone ?            flag
            rooms *                 room
        arenas *                    room
    )"},
    {"pieces.json", R"(
        kinds *
            builder                 piece_builder
            made_of ?               hit_material or empty
            is ? *                  piece_trait
            minimap ?               list 1..2
            map ?                   list 3..3
    )"},
    {"anomalies.json", R"(
        cycle_seconds               whole 1..
        slots_per_kind              whole 1..
        shards {anomaly} *          text
        tiers *                     list 2..2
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
            loud ?                  whole 0..
        overrides {item}
            family ?                weapon_family
            interval ?              number >0
            capacity ?              whole 0..
            reload ?                number 0..
            range ?                 number >0
            spread ?                number 0..
            loud ?                  whole 0..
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
        grenades {item}
            fuse                    number >0
            radius                  number >0
            damage_scale            number >0
        presentation
            families {weapon_family}
                flash ?             number >0
            energy_colors {item}    colour
            first_person_melee
                kinds *
                    style           swing
                    sprites *       held_picture
                items {item}        blow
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
        sidecar_pull_deg ?          number
        vehicles *
            height                  number >0
            fpv                     text
            speed_multiplier ?      number >0
            turn_radius_m ?         number >0
            max_steer_deg ?         number >0
            acceleration ?          number >0
            sidecar_pull_deg ?      number
            tank_liters ?           number 0..
            initial_liters ?        number 0..
            liters_per_km ?         number 0..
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
                start_level ?       whole 1..
                full_level ?        whole 1..
                higher_per_level ?  number 0..
                higher_max_levels ?  whole 0..
                zero_difference ? *  list 2..2
                kills_per_level     list 1..
        quest
            name                    text
            map_id                  map
            region_id               text
            merchant_id             text
            item_id                 item
            dialogue *              text ..1200
            completion              text ..1200
            level ?                 whole 1..100
            reward_rubles ?         whole 0..
            reward_xp ?             whole 0..
            reward_item ?           item
            reward_count ?          whole 1..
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
        enemy
            id                      enemy
            name                    text ..40
            level                   whole 1..100
            health                  whole 1..
            damage                  number >0
            xp                      whole 1..
            resistances *           number
        enemies *
            id                      enemy
            name                    text ..40
            level                   whole 1..100
            health                  whole 1..
            damage                  number >0
            xp                      whole 1..
            flee_penalty ?          whole 0..100
            material ?              enemy_material
            world_boss ?            flag
            background ?            picture
            followed_by ?           enemy
            merge ?
                id                  text
                name                text ..40
                health              whole 1..
                damage_multiplier   number >0
            resistances
                physical            number
                energy              number
                chemical            number
                radiation           number
            targets ?               list 1..16
            targets ? *
                id                  text
                name ?              text ..40
                habit ?             archetype
                damage ?            number >0
                health              whole 1..
    )"},
    {"ecology.json", R"(
        biomes * {enemy}            number >0
        respawn_seconds ?           number >0
        enemies {enemy}
            name                    text ..40
            xp                      number >0
            xp_growth ?             number 0..
            advice                  text
            carcass ?               flag
            human ?                 flag
            fires ?                 item
            loot *
                id                  item
                chance              number 0..1
                count ?             whole 1..20
    )"},

    // How people and creatures look, move and talk.
    {"character_rig.json", R"(
        player_scale                number >0
        pose
            origin_y ?              number
            projection              number >0
            vertical_projection     number >0
            pixels_per_world_unit   number >0
            weapons *
                forward             number
                barrel              number
                side                number
                height              number
        weapon_styles {item}        text
    )"},
    {"creature_rigs.json", R"(
        entities {enemy}
            kind                    rig
            height                  number >0
            sheet ?                 enemy
            leg_pairs ?             whole 1..
            limbs ? *               text
            has_arms ?              flag
            boss ?                  flag
    )"},
    {"enemy_behaviors.json", R"(
        enemies {enemy}             archetype
        archetypes *
            kind                    attack
            way                     enemy_way
            motion ?                enemy_motion
            speed                   number 0..
            rush ?                  number >0
            sees                    list 2..2
            hears                   list 2..2
            keeps                   list 1..2
            reach                   number >0
            arc ?                   number >0
            contact                 number 0..
            windups *               number >0
            hits                    number >0
            again ?                 number >0
            pause                   list 1..2
            row ?                   whole 1..
            rest ?                  number >0
            calls ?                 number >0
            leads ?                 number >0
            flees ?                 number 0..1
            guarded ?               number 0..1
            weak_hits ?             number >0
            weak_from ?             number >0
            open ?                  number >0
        hit_radius {enemy}          number >0
        bosses {enemy}
            range                   number >0
    )"},
    {"fp_weapons.json", R"(
        classes *                   held_picture
        item_class {item}           weapon_class
        items {item}                held_picture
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
    {"retro_effects.json", R"(
        sheets *
            texture                 picture
            rows                    whole 1..
            columns                 whole 1..
            frames * *              rect
    )"},
    // The build makes it with the figures.
    {"retro_sprites.json", R"(
        sheets *                    any
    )"},
    // And this one with the clothes.
    {"wear_layers.json", R"(
        base                        text
        sources *
            texture                 picture
            walk                    list 3..3
            facing                  list 5..5
            feet                    list 3..3
            action                  any
            fall ?                  any
        items {item}
            layer                   text
            slot                    equipment_slot
            set_sheet ?             text or empty
        overlays *
            texture                 picture
            items * *               any
        gloves {item}               list 3..3
        skin                        list 3..3
        women *                     text
        portraits *
            texture                 picture
            rect                    list 4..4
        held
            texture                 picture
            classes * *             any
            rifle                   list 5..5
        feet_share                  number 0..1
    )"},
    {"retro_ui.json", R"(
        loot_hold texture           picture
    )"},
    {"retro_props.json", R"(
        * *
            texture                 picture
            height                  number >0
            shape                   growth
    )"},
    {"skies.json", R"(
        horizons {map}                  horizon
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
        walls *
            kind                    wall_picture
            size                    point
        floor *
            kind                    text
            size                    point
        rugs *
            kind                    wall_picture
            size                    point
        rooms *
            kind                    wall_picture
            size                    point
    )"},

    {"terrain.json", CELLS},
    {"terrain_aurora.json", CELLS},
    {"terrain_soyuz.json", CELLS},
    {"terrain_tverdyn.json", CELLS},
};

}

// The table has internal linkage, so other source files reach it through this function. The span
// owns nothing and copies no row: it points at constants that live as long as the program, so a
// caller may keep it for as long as it likes, and the const element type keeps it from changing a
// row. Rows come in the order in which they are written above. The four terrain rows at the end
// point at the same outline text, so a change to CELLS alters the rules for all of them at once.
std::span<const forms::Form> forms::of_world() {
    // The array converts to a span by itself, and the length comes from the array's type, which in
    // turn is counted from the rows in the braces. A new form therefore needs only its row, with
    // no number to keep in step. FORMS has to keep static storage: as an ordinary local of this
    // function it would be gone on return and the span would dangle.
    return FORMS;
}
