// landscape_statistics.h
// The field journal: what the character has gone through so far, in numbers.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class landscape_statistics : public device_page {
public:
    landscape_statistics() { set_name("LandscapeStatistics"); }

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _refresh();

    // In the order of the table.
    std::vector<soft_label*> _values;
    // How many were open when they were written.
    size_t _regions = 0;
};
