/*
 * Unfolds the groups of a table into a flat list of recipes, in the order of the table. Whoever
 * reads the list gets rows that already hold what their group has in common.
 */
#include "Tools/Art/recipes.h"

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Art/materials.h"

std::vector<Recipe> recipes_in(const std::string& table) {
    const Value groups = Materials().json(table);
    std::vector<Recipe> all;
    for (const Value& group : groups.items()) {
        const std::string brush = group["brush"].text(), to = group["to"].text();
        if (brush.empty() || to.empty() || !group["rows"].is_record())
            throw Fault(worded("%s: a group needs \"brush\", \"to\" and \"rows\"", table));
        for (const Entry& row : group["rows"].entries()) {
            Value whole = row.value;
            if (group.has("all")) {
                whole = group["all"];
                whole.merge(row.value);
            }
            // Without "takes" a row gives one recipe; with 0 it gives none. A row "lamp" that
            // takes 2 gives "lamp_0" and "lamp_1".
            if (!whole.has("takes"))
                all.push_back({text::replace(to, "%s", row.name()), brush, whole});
            for (int64_t take = 0; take < whole["takes"].whole(); take++) {
                Value one = whole;
                one.set("take", take);
                all.push_back({text::replace(to, "%s", worded("%s_%d", row.name(), take)), brush, one});
            }
        }
    }
    return all;
}
