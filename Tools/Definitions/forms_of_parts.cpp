#include <algorithm>

#include "Tools/Definitions/forms.h"

namespace {

constexpr forms::Form PARTS[] = {
    // A place that one can stand in: a room, a yard, an arena, or a template of several. What each must have, itself or
    // from its template, the rules of rooms tell.
    {"room", R"(
        name ?                      text ..60
        template ?                  room_template
        environment ?               environment
        surface ?                   surface
        safe_zone ?                 flag
        underground ?               flag
        region ?                    text
        site ?                      text
        anomaly ? kind              anomaly

        size ?                      point
        bounds ?                    rect
        spawn ?                     point
        spawns ? *                  point
        solids ? *                  rect
        camp_solids ? *             rect
        blocked_polygons ? *        points
        fences ? *                  points
        modules ? *
            center                  point
        retro_core ?                flag
        retro_street ? *            points
        retro_curve ?               list 2..2
        retro_sections ? *          section
        retro_water ? *             whole 0..
        retro_ocean ? *             side
        retro_build ? *             piece
        retro_decor ? *
            rect                    rect
            kind                    furniture

        look ?                      room_look
        sign ?                      text ..20
        curtains ?                  curtains
        shade ?                     text 7..7
        behind ?                    furniture
        goods ?                     goods
        set_out ? *                 counter_things
        hung ? *                    wall_picture
        props ? *
            rect                    rect
            kind                    furniture

        patrols ? *
            enemy                   enemy
            home                    point
            rises ? {enemy}         point
            site                    text
            boss ?                  flag
            lair ?                  text
        camps ? *                   camp
        objects ? *
            id                      text
            kind                    object_kind
            name                    text ..50
            point                   point
            region ?                text
            to ?                    text
            arrival ?               point
            npc ?                   npc
            actor ?                 text
            actor_point ?           point
            sprite ?                text
            cover ?                 rect
            lair ?                  text
            forage ?                forage
            loot_categories ? *     loot
            code_lock ?             lock
            tower_id ?              tower
            float ?                 point
            slot ?                  shelter_slot
            price ?                 whole 0..
            text ?                  text ..300
    )"},
    // What is built on a yard or beside a road.
    {"piece", R"(
        id                          text
        kind                        piece_kind
        rect                        rect
        name ?                      text ..120
        sign ?                      text ..120
        solid ?                     flag
        point ?                     point
        door ?                      point
        doors ? *                   point
        door_id ?                   text
        to ?                        text
        floors ?                    whole 1..12
        style ?                     piece_style
        look ?                      piece_look
        model ?                     outpost
        next ?                      point
        pointer ?                   text
        facing ? *                  whole -1..1
        heading ?                   number
        natural ?                   flag
        trees ? *                   whole
        tree_count ?                whole 0..
        tree_height ?               number >0
        apple ?                     flag
    )"},
    // A fire with those who sit around it.
    {"camp", R"(
        id                          text
        own ?                       flag
        fire                        point
        light                       whole 1..
        logs *
            from                    point
            to                      point
        decor *
            item                    text
            at                      point
        chatter ? *                 chatter
        lair ?
            flag                    text
            site                    site
            beaten *                text
            freed *                 text
        seats *
            at                      point
            face ?                  point
            base                    seat
            hands ?                 hands
            outfit ?                outfit
            enemy ?                 enemy
    )"},
    // What people say, and what one can answer.
    {"talk", R"(
        lines *
            who                     speaker
            text                    text
        nodes ? * lines *
            who                     speaker
            text                    text
        options                     list 1..
        options *
            id                      text
            label                   text
            default ?               flag
            node ?                  text
            hide_unmet ?            flag
            requires ?              conditions
            reply ?                 text
            rep ? {npc}             whole
            effects ?               effects
            check ?
                if                  conditions
                then                outcome
                else                outcome
    )"},
    {"conditions", R"(
        rubles ?                    whole 1..
        items ? {item}              whole 1..
        level ?                     whole 1..100
        reputation ?
            npc                     npc
            level                   whole 0..
        flag ? *                    text
        not_flag ? *                text
        done ? *                    quest
    )"},
    {"outcome", R"(
        reply ?                     text
        rep ? {npc}                 whole
        effects ?                   effects
    )"},
    {"effects", R"(
        flags ? *                   text
        rubles ?                    whole
        stage ?                     whole 1..
        ending ?                    text
        refuse ?                    flag
    )"},
};

}

const forms::Form* forms::part(std::string_view name) {
    const auto* found = std::ranges::find(PARTS, name, &Form::file);
    return found == std::end(PARTS) ? nullptr : found;
}
