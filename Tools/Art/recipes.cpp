#include "Tools/Art/recipes.h"

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Art/materials.h"

std::vector<Recipe> recipes_in(const std::string& table) {
    const Value& groups = Materials().json(table);
    std::vector<Recipe> all;
    for (const Value& group : groups.items()) {
        const std::string brush = group["brush"].text(), to = group["to"].text();
        if (brush.empty() || to.empty() || !group["rows"].is_record())
            throw Fault(format("%s: a group needs \"brush\", \"to\" and \"rows\"", table));
        for (const Entry& row : group["rows"].entries())
            all.push_back({text::replace(to, "%s", row.name()), brush, row.value});
    }
    return all;
}
