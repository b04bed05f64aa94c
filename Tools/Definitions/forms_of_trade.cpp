#include "Tools/Definitions/forms_of_files.h"

namespace {

constexpr forms::Form FORMS[] = {
    // Money and company.
    {"merchants.json", R"(
        schema_version              whole 1..1
        buyback
            value_ratio             number 0..1
            level_price             number 0..
            worn_floor              number 0..1
            rarity {rarity}         number >0
        merchants *
            id                      npc
            location_id             map
            trade_role              trade_role
            portrait_path           picture or empty
            portrait_focus_y ?      number 0..1
            name                    text ..40
            offers *
                can_buy             flag
                can_sell            flag
                buy_price           whole 0..
                sell_price          whole 0..
                definition_id       item
                cooldown_seconds ?  whole 1..86400
                pack ?              whole 1..
    )"},
    {"reputation.json", R"(
        quest_points                whole 200..200
        talk_scale ?                number 0..
        rubles_per_trade_point ?    whole 1..
        levels                      list 10..10
        levels *
            points                  whole 0..
            name                    text ..30
            buy_discount            whole 0..15
            sell_share              number >0
            sell_bonus ?            number 0..
    )"},
    {"bank.json", R"(
        providers *                 npc
        tiers                       list 4..4
        tiers *
            level                   whole 1..
            slots                   whole 1..
            price                   whole 1..
            title                   text
    )"},
    {"black_market.json", R"(
        premium
            speed_multiplier        number >0
            needs_multiplier        number >0
            regeneration_multiplier  number >0
            base_carry_g            whole 1..
            wear_multiplier         number >0
        palettes
            nick *
                id                  text
                name                text
                color               colour
            paint *
                id                  text
                name                text
                color               colour
        offers *
            id                      text
            name                    text ..50
            description ?           text
            premium ?               flag
            price                   whole 1..
            shelf                   shelf
            tier                    whole 0..3
            art                     text
            level ?                 whole 1..100
            pet ?                   pet
            gang_look ?             hall_look
            days ?                  whole 1..
            rubles ?                whole 1..
            items ? *               list 2..2
            items ? * 0             item
            items ? * 1             whole 1..
    )"},
    {"battle_pass.json", R"(
        id                          text
        name                        text ..40
        levels                      whole 50..50
        xp_per_level                whole 100..100
        price_zps                   whole 1000..1000
        starts_at                   number 0..
        duration_days               whole 1..
        tasks *
            id                      text
            name                    text ..40
            description             text
            target                  number >0
            unit                    text
            metric                  metric
        rewards                     list 100..100
        rewards *
            track                   pass_track
            level                   whole 1..50
            name                    text ..40
            items *                 list 2..2
            items * 0               item
            items * 1               whole 1..
            rubles                  whole 0..
            rarity                  rarity
    )"},
    {"casino.json", R"(
        level                       whole 25..25
        provider                    npc
        bets *                      whole 1..
        legacy_bets ? *             whole 1..
        cooldown                    whole 1..
    )"},
    {"gangs.json", R"(
        register
            level                   whole 100..100
            price                   whole 1..
            name_min                whole 3..3
            name_max                whole 24..24
        ranks                       list 4..6
        ranks *
            id                      text
            name                    text ..20
            limits ?
                money               whole 0..
                items               whole 0..
            rights ? *              gang_permission
        permissions                 list 10..10
        permissions *
            id                      text
            name                    text ..40
        tax
            max_amount              whole 1..
            periods *               whole 0..
        hq
            map                     field_map
            lands                   field_map
            lands_level             whole 1..
            npcs {npc}              whole 0..
            green_zones *
                point               point
                radius              number >0
        capture
            quiet_hours_msk         list 2..2
            radius                  number >0
            hold_seconds            number >0
            attack_seconds          number >0
            shield_seconds          number >0
            guards_seconds          number >0
            fortify cost {gang_resource}  whole 1..
            fortify seconds         number >0
        territories                 list 1..
        territories *
            id                      text
            name                    text ..40
            kind                    territory_kind
            point                   point
            income *                whole 1..
        hall_looks *
            id                      text or empty
            name                    text ..24
            about                   text
            sound                   text
            ambient                 list 3..3
            ambient_energy          number >0
            lamps *                 list 3..3
            lamp_energy             number >0
            glow ?                  list 3..3
            windows ?
                low                 number >0
                high                number >0
                wide                number >0
            daylight ?              list 3..3
            sun ?                   list 3..3
            tubes ? *
                kind                tube
                y                   number 0..
                colour              list 3..3
                radius ?            number >0
                spill ?             number >0
                halo ?              number >0
            decor *
                slot                text
                n                   whole 1..
                tall                number >0
                y ?                 number 0..
                lit ?               flag
                from ?              text
        hall_look_pause             whole 43200..43200
        warehouse *
            price                   whole 0..
            capacity                whole 1..
        levels *
            xp                      whole 0..
            warehouse               whole 1..
            members                 whole 1..
            territories             whole 1..
            cells                   whole 1..
            perk                    text
        resources *
            id                      text
            name                    text ..20
            unit                    text
            sale                    whole 1..
            goods *
                item                item
                count               whole 1..
                cost                whole 1..
        colors                      list 8..
        colors *                    colour
        emblems                     whole 1..
        vault
            cell_prices             list 1..
            cell_slots              whole 50..50
        tasks_a_day                 whole 1..
        tasks *
            id                      text
            name                    text
            text                    text
            metric                  metric
            target                  whole 1..
            xp                      whole 0..
            money                   whole 0..
    )"},
    {"arena.json", R"(
        min_level                   whole 10..10
        ranked_level                whole 100..100
        tokens
            duel_win                whole 0..
            ranked_win              whole 0..
            first_win_bonus         whole 0..
            weekend                 whole 2..
            weekend_premium         whole 3..
        rating start                whole 0..
        ranks                       list 20..20
        ranks *
            id                      whole 1..
            name                    text ..24
            from                    whole 0..
        gear *
            id                      text
            name                    text ..24
            level                   whole 10..100
            rank                    whole 0..20
            accent                  colour
            fx                      gear_glow
            pieces                  list 8..8
            pieces * 0              item
            pieces * 1              whole 1..
        shop *
            id                      text
            name                    text ..40
            price                   whole 1..
            items                   list 1..
            items * 0               item
            items * 1               whole 1..
    )"},

    // Texts.
    {"loading_tips.json", R"(
        tips                        list 20..
        tips *                      text ..90
        duel                        list 5..
        duel *                      text ..90
    )"},
    {"rumors.json", R"(
        general                     list 6..
        general *                   text
        npcs {npc} *                text
        locations {map}             text ..110
    )"},
    {"loading_rooms.json", R"(
        *                           loading_room
    )"},
    {"changelog.json", R"(
        releases                    list 1..
        releases *
            version                 text
            title                   text
            changes *               text
    )"},
    {"personal_consent.json", R"(
        version                     any
        title                       text
        text                        text
    )"},
    {"social_links.json", R"(
        links *
            id                      text
            name                    text
            icon                    picture
            url                     text
    )"},
    {"credits.json", R"(
        title                       text
        sections *
            title                   text
            lines *                 text
    )"},
};

}

std::span<const forms::Form> forms::of_trade() {
    return FORMS;
}
