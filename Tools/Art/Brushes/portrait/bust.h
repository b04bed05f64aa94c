// bust.h
// A person for a portrait: head, hair and clothes. Centimetres; the eyes lie at the origin and look toward the viewer.
//
//   skin, hair      materials
//   woman           true
//   age, fat, jaw, angry, smile, tired, hooked   0 to 1; fat and smile also below 0
//   nose, brow      how large (1)
//   cut             bald, crew, tousled, parted, long, bob, bun, braid
//   beard           stubble, moustache, walrus, goatee, full, long
//   hat             see Solids/hats.h
//   extras          [[glasses, goggles, eyepatch, gauze, loupe, headphones, earrings, cigarette, pencil,
//                   fur_collar or gas_mask, materials …], …]
//   coat            [kind, material, what shows beneath (also "striped"), buttons]
//   shows           a thing of Models/trades.json, in a hand;  hand  -1: at the picture's left
//   eyes            their colour;  look  where they look: -1 to 1
//   turn, nod, tilt of the head, in degrees
//   scar, gap, gold_tooth   true
//   fine            centimetres by which the skin is cut (0.24): more for small pictures
#pragma once
#include <functional>

#include "Platform/Core/value.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/solids.h"

// Residents and players are painted in the same light.
Light portrait_light();

class Bust {
public:
    Bust(Solids& solids, const Value& row, Materials& materials);
    void build();
    // Without clothes: for those whose clothes are drawn for themselves. `covered`: with hat, glasses and the like.
    void build_head();
    void build_covered_head();
    const Stand& head() const { return _head; }

private:
    float _number(std::string_view key, double otherwise = 0) const {
        return static_cast<float>(_row[key].real(otherwise));
    }
    bool _has(std::string_view extra) const;
    const Value& _extra(std::string_view name) const;

    // Head (head.cpp), eyes (eyes.cpp), and what is worn on either (extras.cpp)
    void _skull();
    Spot3 _pressed(Spot3 at) const;
    // Places across are shares of its half width.
    struct Mouth {
        float wide, full;
        // How much its corners go up, and how far its lips part.
        float rises, open;

        float line(float x) const;
        float above(float x) const;
        float below(float x) const;
        float high(Spot3 at) const;
    };
    Mouth _mouth() const;
    Colour _skin_colour() const;
    Stuff _skin() const;
    void _eyes();
    void _extras();
    void _mask();
    // What tells a trade, in a hand before the breast (held.cpp).
    void _held();

    // Hair (hair.cpp)
    // Where hair grows on a head so wide, whose forehead is so high.
    static bool _grows_hair(Spot3 at, float wide, float high);
    float _forehead() const { return 5.9f + 0.6f * _number("age") - (_woman ? 0.4f : 0); }
    void _hair();
    void _beard();
    void _brows();
    // Locks that grow where `grows` says so; `way` gives the direction from a place and how it faces there.
    struct Growth {
        int count;
        float length;
        float thick;
        std::function<bool(Spot3 root)> grows;
        std::function<Spot3(Spot3 at, Spot3 faces, float share)> way;
        // Long hair that leaves the face free.
        bool frames = false;
    };
    void _grow(const Growth& growth, const Colour& colour);

    // Clothes (coat.cpp)
    void _coat();
    void _fur_collar(std::string_view material);
    void _lay(std::vector<Point> outline, float thick, std::string_view material);
    float _breast(float x, float y) const;

    Solids& _solids;
    const Value& _row;
    Materials& _materials;
    Stand _head;
    // Of the head among all that was built: hair grows there.
    size_t _first_skin = 0, _last_skin = 0;
    bool _woman;
    float _wide;
    std::vector<Ring> _trunk;
};
