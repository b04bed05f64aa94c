// page_requests.h
// Every request that a page of the device has made and that isn't answered yet.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Systems/Landscape/device_page.h"

class page_requests {
public:
    enum class Kind { travel, trade, adventure, workshop, inventory, rename };

    // Numbers it and makes the page busy. Null when nobody asks but the play screen itself.
    int begin(device_page* page, std::string action, Kind kind);

    // The request of that number, which is over, if there is one. Its page is busy only for others from now on.
    struct Request {
        int number = 0;
        std::string action = {};
        Kind kind = Kind::travel;
        Weak<device_page> page = {};
        // Nobody had asked for it.
        bool of_host = false;
        double since = 0;
    };
    Request end(int number);

    // Whether something is under way that changes the world; the field's own steps don't count.
    bool world_busy() const;
    bool inventory_busy() const;

    // Those that nobody will answer any more: older than 20 s, while the session has nothing under way. To be asked in
    // each frame.
    std::vector<int> lost(bool session_idle) const;

private:
    int _last = 0;
    std::vector<Request> _open;
};
