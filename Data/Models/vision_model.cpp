/*
 * Finds the worn device of a kind and tells whether it is on. spec and active both build on the
 * pick made by equipped, while valid checks only the stored record.
 */
#include "Data/Models/vision_model.h"

#include "Data/Models/item_catalog.h"

namespace {

const Value& device_rules(const Value& item) {
    return item_catalog::definition_of(item)["vision"];
}

}

Value vision_model::equipped(const Value& profile, std::string_view kind) {
    for (const Entry& slot : profile["equipment"].entries()) {
        const Value& item = slot.value;
        if (item.is_record() && item["condition"].real(100) > 0 && device_rules(item)["kind"].view() == kind)
            return item;
    }
    return {};
}

Value vision_model::spec(const Value& profile, std::string_view kind) {
    const Value item = equipped(profile, kind);
    return device_rules(item);
}

bool vision_model::active(const Value& profile, std::string_view kind) {
    const Value item = equipped(profile, kind);
    // The record names a device by its id, so a newly worn one isn't on while the id of the old
    // one is still there. An empty charge also counts as off.
    return item.is_record() && profile["vision"][kind] == item["instance_id"] && item["charge_seconds"].real() > 0;
}

bool vision_model::valid(const Value& profile) {
    if (!profile.has("vision"))
        return true;
    const Value& devices = profile["vision"];
    if (!devices["nvg"].is_text() || !devices["flashlight"].is_text())
        return false;
    for (const char* key : {"at", "lease_until", "revision"})
        if (!devices[key].is_number() || devices[key].real() < 0)
            return false;
    return true;
}
