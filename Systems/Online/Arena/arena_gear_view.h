// arena_gear_view.h
// The sets that the arena sells: all of them at the left, at the right the chosen one, worn and piece by piece.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class ShownList;
class Sparks;
class retro_portrait;

class arena_gear_view : public Row {
public:
    arena_gear_view();

    // What the player owns, his tokens, and the highest rating that he has reached.
    void show(const Value& profile, int64_t tokens, int64_t peak);
    // The piece's id, name and price.
    Signal<std::string, std::string, int64_t> buy_requested;

protected:
    void assemble() override;

private:
    bool _is_open(const Value& set) const;
    void _show_sets();
    void _show_chosen();
    void _show_worn(const Value& set);

    Value _profile;
    int64_t _tokens = 0;
    int64_t _peak = 0;
    std::string _chosen;
    std::string _worn;

    ShownList *_sets = nullptr, *_pieces = nullptr;
    Control* _well = nullptr;
    retro_portrait* _figure = nullptr;
    Weak<Sparks> _sparks;
    soft_label *_name = nullptr, *_needs = nullptr, *_worth = nullptr;
};
