#include "Tools/Definitions/forms_of_files.h"

namespace {

constexpr forms::Form FORMS[] = {
    {"Data/Server/people.json", R"(
        directions {field_map} *    text
        people *
            id                      text
            name                    text ..24
            level                   whole 1..100
            pause                   number >0
            pvp ?                   flag
            wears {equipment_slot}  item
            holds ?                 item
            places                  list 1..
            places *
                map                 field_map
                room ?              text
                habit               habit
                at ?                point
                to ?                point
                aim ?               number
            meets                   text
            knows *
                words *             text
                says                text
            says {occasion} *       text
        occasions *
            is                      occasion
            words *                 text
        shouts
            hurt *                  text
            fell *                  text
            back *                  text
            robs *                  text
            won *                   text
            lost *                  text
        talks * *                   list 2..2
        talks * * 0                 bot
        talks * * 1                 text
    )"},
    {"Data/Server/gangs.json", R"(
        gangs *
            id                      text
            name                    text ..24
            color                   whole 0..
            emblem                  whole 0..
            xp                      whole 0..
            treasury                whole 0..
            warehouse               whole 1..
            motd                    text ..300
            cells ? *               text ..16
            stock {gang_resource}   whole 0..
            members                 list 1..
            members *
                person              bot
                rank                gang_rank
            territories *           gang_territory
            vault ? *
                cell                whole 1..
                item                item
                count               whole 1..
            brings ? *
                person              bot
                cell                whole 1..
                item                item
                count               whole 1..
            calls ?                 bot
            letter ?                text
            says ? {gang_occasion} *  list 2..2
            says ? * * 0            bot
            says ? * * 1            text
    )"},
    {"Data/Server/arena.json", R"(
        bosses *
            id                      enemy
            map                     field_map
            room                    text
            from                    whole 1..100
            to                      whole 1..100
            quest ?                 quest
        strangers *
            name                    text ..24
            way                     sparring_way
    )"},
    {"Data/Server/worlds.json", R"(
        worlds *
            id                      text
            name                    text ..40
            mode                    text
            region                  text
            language                text
            created                 text
            available               flag
            capacity                whole 1..
            status                  text
            illustration            text
            summary                 text
            description             text
    )"},
    {"Data/Server/rules.json", R"(
        version                     text
        title                       text
        text                        text
        documents *
            id                      text
            title                   text
            text                    text
    )"},
    {"Data/Server/promocodes.json", R"(
        codes *
            code                    text
            rubles                  whole 0..
            zps ?                   whole 1..
            items {item}            whole 1..
            reward_text             text
            until ?                 whole 1..
            limit ?                 whole 1..
            disabled ?              flag
    )"},
};

}

std::span<const forms::Form> forms::of_server() {
    return FORMS;
}
