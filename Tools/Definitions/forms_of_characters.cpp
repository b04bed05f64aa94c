#include "Tools/Definitions/forms_of_files.h"

namespace {

constexpr forms::Form FORMS[] = {
    {"content_version.json", R"(
        version                     whole 0..
        client                      whole 0..
    )"},

    // Things and characters.
    {"items.json", R"(
        inventory base_carry_g      whole 1..
        rarities *
            name                    text
            color                   text 7..7
        damage_types *
            name                    text
            icon                    picture
        weapon_wear ? {rarity}      number 0..
        wear_multiplier ?           number 0..
        items *
            id                      text ..64
            name                    text ..60
            category                item_category
            rarity                  rarity
            description             text ..220
            slots ? *               equipment_slot
            required_level ?        whole 1..100
            item_level ?            whole 0..
            stack_limit ?           whole 1..
            mass_g ?                whole 0..
            empty_mass_g ?          whole 0..
            serving_mass_g ?        whole 0..
            servings_max ?          whole 5..5
            water_capacity ?        whole 5..5
            returns_item ?          item
            starter_quantity ?      whole 1..
            bound ?                 flag
            protected ?             flag
            quest_item ?            flag
            season_reward_only ?    flag
            virtual ?               flag
            consumed_on_attack ?    flag
            camp_placeable ?        flag
            parked_vehicle ?        flag
            reveals_world ?         flag
            reveal_radius_multiplier ?  number 1..
            search_time_multiplier ?  number 0..1
            booster ?               flag
            rename_card ?           flag
            name_color_card ?       flag
            vehicle_paint ?         flag
            talent_reset ?          flag
            unlock_character ?      flag
            weapon_class ?          weapon_class
            carry_bonus_g ?         whole 1..
            fuel_liters ?           number >0
            value ?                 whole 1..
            wear_rate ?             number 0..
            starter_condition ?     number 1..100
            weapon_family ?         weapon_family
            ammo ?                  item
            equipment_set ?         text
            visual_alias ?          text
            damage ? *
                type                damage
                min                 whole 0..
                max                 whole 1..
            stats ? *
                stat                stat
                value               whole
            consumable ?
                effect ?            effect
                remove_effect ?     effect
                health ?            whole
                health_percent ?    whole
                stamina ?           whole
                hunger ?            whole
                thirst ?            whole
                psyche ?            whole
                radiation ?         whole
                toxicity ?          whole
            vehicle ?               vehicle
            vision ?
                kind                vision
                battery_seconds     number >0
                range_m             number >0
                cone_degrees        number >0
            detector ?
                style               text
                scan_seconds        number >0
                mode                detector_mode
                error               number 0..
            tool ?
                profession          profession
                kind                text
                tier                whole 1..4
            shard ? tier            whole 1..
            cell ?
                tier                whole 1..
                weapon
                    damage          whole 1..
                armor {stat}        number >0
            repair_kit ?
                max_level           whole 1..
                power               number >0
                profession_level    whole 1..
            pvp ?
                resilience          number 0..
                power               number 0..
            fishing_rod ?
                power               number 0..1
                rare                number 0..1
            fishing_groundbait ?    record
            fishing_bait ?
                bite                number >0
                rare                number 0..1
            shelter_piece ?         text
            bench_profession ?      profession
            painting ?              picture
            blueprint_recipe ?      recipe
    )"},
    {"character_stats.json", R"(
        stats *
            id                      text
            name                    text ..40
            short_name              text ..6
            description             text
            base                    whole 0..
            min                     whole 0..
            max ?                   whole 1..
            unit                    text or empty
        level_growth {stat}         number 0..
        minimum_alive_percent       number 0..100
        set_bonus
            full                    number 0..1
            tiers                   list 1..
            tiers *                 list 2..2
    )"},
    {"survival.json", R"(
        hunger_seconds_per_point    number >0
        thirst_seconds_per_point    number >0
        health_regeneration_seconds_per_point  number >0
        health_regeneration_percent  number 0..
        warning_threshold           number 0..100
        effects *
            name                    text ..40
            description             text
            icon                    picture
            duration                number >0
            speed_multiplier        number >0
            stamina_multiplier ?    number >0
            blocks_health_regeneration ?  flag
            radiation_resistance ?  number 0..
            psychological_resistance ?  number 0..
            group ?                 text
    )"},
    {"level_badges.json", R"(
        plates                      list 10..10
        plates *
            texture                 picture
            window                  rect
        digits                      list 10..10
        digits *
            texture                 picture
    )"},
    {"talents.json", R"(
        nodes *
            id                      text
            tree                    talent_tree
            name                    text ..40
            description             text
            key                     talent_bonus
            value                   number >0
            ranks                   whole 1..5
            rank_levels *           whole 1..100
            art_cell                whole 0..
            bonuses ? *             number >0
    )"},
    {"achievements.json", R"(
        atlas                       picture
        art_rows *                  whole 0..1536
        categories *
            id                      text
            name                    text ..20
        cards *
            id                      text
            category                achievement_category
            name                    text ..40
            description             text
            metric                  metric
            required                whole 1..
            tier                    whole 1..4
            art_cell                whole 0..
    )"},
    {"encyclopedia.json", R"(
        categories *                text
        article_aliases ? *         article
        entries *
            category                article_category
            kind                    article_kind
            name                    text ..60
            description             text
            history                 text
            art ?                   picture
            source ?                text
            code_lock ?             lock
            opens ? map ?           map
            opens ? quest ?         quest
            opens ? level ?         whole 1..100
    )"},
    {"pets.json", R"(
        provider                    npc
        extra_providers ? *         npc
        pets *
            id                      text
            quest_only ?            flag
            black_market ?          flag
            name                    text ..24
            description             text
            level                   whole 1..100
            rarity                  rarity
            find_chance             whole 0..100
            damage_min              whole 1..
            damage_max              whole 1..
            price                   whole 0..
            height                  number >0
            texture                 picture
    )"},

    // Story, work and home.
    {"campaign.json", R"(
        npcs *
            name                    text ..40
            of ?                    text ..40
            map                     map
            region                  text
            ambience ?              text
            greeting ?              text ..80
        locks ? *
            name                    text ..40
            length                  whole 4..8
            fragment_title          text
            fragments *
                quest               quest
                digits              text 2..2
                note                text
                sector_name         text
                source              text
                hint                text
        quests *
            id                      text
            name                    text ..40
            npc                     npc
            level                   whole 1..100
            previous *              quest
            letter ?
                subject             text ..60
                text                text ..400
            xp                      whole 0..
            rubles                  whole 0..
            rewards {item}          whole 1..
            reward_pet ?            pet
            reward_mail ? *
                subject             text ..60
                text                text ..400
                rubles ?            whole 0..
            endings ? *
                rubles ?            whole 0..
                rewards ? {item}    whole 1..
            icon ?                  text
            offer ?                 talk
            default_end ?           whole 1..
            step_total ?            whole 1..
            stages                  list 1..
            stages *
                npc                 npc
                text                text ..400
                items {item}        whole 1..
                visits              list
                boss                enemy or empty
                gives ? {item}      whole 1..
                radio_repairs ?     whole 1..4
                radio_towers ? *    tower
                find_at ? * {item}  whole 1..
                search_plan ? {site} {item}  whole 1..20
                talk ?              talk
                farewell ? *
                    who             speaker
                    until ? *       quest
                    text            text ..400
                step_no ?           whole 1..
                next ?              whole 1..
                end ?               flag
                ending ?            text
                kills ? *
                    site            site
                    enemy           enemy
                    count           whole 1..
    )"},
    {"radio.json", R"(
        quest_id                    quest
        fuse_id                     item
        supply_npcs ? *             npc
        repair_seconds              number >0
        lease_seconds               number 3..
        towers                      list 4..4
        towers *
            id                      region
            quest_id ?              quest
            sector                  sector
            location_id             field_map
            coverage                points
    )"},
    {"guides.json", R"(
        fares {map} {map}           whole 1..
    )"},
    {"crafting.json", R"(
        camp
            radius                  number >0
            idle_seconds            number >0
            ignite_seconds          number 3..3
            fuel_seconds            number 60..60
            cook_seconds            number 10..10
            boil_seconds            number 12..12
            stew_seconds            number 15..15
        recipes *
            id                      text
            item_id                 item
            ingredients {item}      whole 1..
            seconds                 whole 1..59
            required_level ?        whole 1..100
            first_craft_xp ?        whole 0..
            default                 flag
    )"},
    {"professions.json", R"(
        max_active                  whole 2..2
        talent_points_every         whole 1..
        crafted_sale                number 0..1
        xp
            base                    whole 1..
            per_level               whole 0..
            work base               whole 0..
            work per_level          whole 0..
            work shares             list 4..4
        failed xp                   number 0..1
        failed wear                 number 1..10
        ranks                       list 1..
        ranks *
            name                    text
            cap                     whole 1..100
            price                   whole 1..
            player_level            whole 1..100
        sockets {rarity}            whole 0..
        cell_levels *               whole 1..100
        professions {profession}
            name                    text ..24
            description             text
            teachers                list 1..
            teachers *              npc
            talents *
                id                  text
                key                 craft_bonus
                value               number >0
                ranks               whole 1..
                level               whole 1..100
                name                text ..40
                description         text
                icon ?              picture
        recipes *
            id                      text
            profession              profession
            level                   whole 1..100
            price                   whole 0..
            seconds                 whole 0..
            count ?                 whole 1..
            name ?                  text ..40
            default ?               flag
            bench ?                 bench_work
            product ?               item
            ingredients ? {item}    whole 1..
            variants ? *
                id                  text
                product             item
                ingredients {item}  whole 1..
        bench {profession}
            title                   text
            tools                   list 4..4
            tools *
                id                  text
                name                text ..30
            stage
                effect              bench_effect
                disc                list 3..3
                piece               list 3..3
                contact             point
            work
                bands *             whole 1..100
                base                number 0..1
                per_level           number 0..1
            cut ? *
                recipe              profession_recipe
                level               whole 1..100
                tools {bench_tool}  whole 1..
                chance              number 0..1
                dust                list 2..2
            max_facets ?            whole 1..
            facet ? *
                level               whole 1..100
                tools {bench_tool}  whole 1..
                materials {item}    whole 1..
                chance              number 0..1
                dust                whole 1..
            facet_dust ? *          number >0
            facet_power ? *         number >0
            level_bonus             number 0..1
            level_bonus_cap         number 0..1
            tier_bonus              number 0..1
            chance                  list 2..2
            upgrade ?
                name                text
                verb                text
                effect              text
                target              upgrade_target
                field               text
                max                 whole 1..10
                per_level           number >0
                steps *
                    level           whole 1..100
                    tools {bench_tool}  whole 1..
                    materials {item}  whole 1..
                    chance          number 0..1
        dismantle
            toolkit                 item
            hold_seconds            number >0
            free_profession         profession
            blocked_slots *         equipment_slot
            blocked_flags *         text
            rarity {rarity}         number 0..
            condition               list 2..2
            recipe_cap              number 0..1
            salvage {profession}    item
            categories *
                slots *             equipment_slot
                profession          profession
                parts {item}        list 2..2
    )"},
    {"repair.json", R"(
        value_base                  number 0..
        value_per_level             number 0..
        base_fraction               number >0
        minimum                     whole 1..
        rarity_multiplier {rarity}  number >0
        providers {npc}             repair_scope
    )"},
    {"shelter.json", R"(
        level                       whole 25..25
        unlock_quest                quest
        npc                         npc
        map                         field_map
        room                        text
        countdown_seconds           number >0
        origin_px                   point
        slots *
            id                      text
            name                    text ..40
            point                   point
            kind                    text
            wall ?                  side
            span ?                  list 2..2
            low ?                   number 0..
            high ?                  number 0..
            rect ?                  rect
            front ?                 side
            height ?                number >0
        levels *
            level                   whole 1..
            name                    text ..40
            description             text
            cost {item}             whole 1..
            rubles                  whole 0..
        pieces *
            id                      item
            slot                    shelter_slot
            tier                    whole 1..3
            cost {item}             whole 1..
            rubles                  whole 0..
        stash {item}                whole 1..
        benches {profession}
            item                    item
            material                item
            name                    text
        bench_levels *
            level                   whole 1..
            house                   whole 1..
            rubles                  whole 0..
            specific ?              whole 0..
            cost ? {item}           whole 1..
        bench_teacher_level         whole 1..
        repair
            window_seconds          number 3600..3600
            free_per_hour           whole 2..2
            premium_per_hour        whole 6..6
    )"},
    {"fishing.json", R"(
        cast_radius                 number >0
        capture
            idle_seconds            number >0
            press_window            number >0
        spots {field_map}
            name                    text ..40
            fish *                  item
            junk *                  item
        tiers {item}                whole 1..4
        groundbait_seconds          number >0
        bite
            wait_seconds            list 2..2
            window_seconds          number >0
        reel
            steps *                 whole 1..
            width *                 number >0
            speed *                 number >0
    )"},
    {"loot.json", R"(
        categories * *
            id                      item
            chance                  number 0..1
            count ?                 whole 1..20
    )"},
};

}

std::span<const forms::Form> forms::of_characters() {
    return FORMS;
}
