// cost_line.h
// What a work takes: of each material what there is and what is needed, green where that is enough, else red.
//
//     _cost = card->add<cost_line>(cost_line::HOUSE);
//     _cost->show(profile, row["cost"], row["rubles"].whole());
//     offer(*build, _cost->enough());
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/flow.h"
#include "Systems/UI/ui_theme.h"

class cost_line : public Flow {
public:
    // How a kind of page writes it.
    struct Form {
        std::string (*write)(const std::string& name, int64_t have, int64_t need);
        Colour enough;
        Colour missing;
        // The side of each material's picture; 0 for none.
        double picture = 0;
        int points = 16;
        // What lies in the dresser counts, too.
        bool with_dresser = false;
        // One text in one colour, instead of a part for each material.
        bool together = false;
    };
    static const Form WORKSHOP;
    static const Form RECIPE;
    static const Form BENCH;
    static const Form HOUSE;

    explicit cost_line(const Form& form);

    // The cost is a record of amounts by item id. Money is told where it costs any.
    void show(const Value& profile, const Value& cost, int64_t rubles = 0);
    bool enough() const { return _enough; }

private:
    void _make_parts(bool money);
    void _tell(size_t part, const std::string& text, bool enough);

    const Form& _form;
    Value _cost;
    std::vector<soft_label*> _texts;
    bool _enough = true;
};
