// content_update.h
// Fetches a newer pack of definitions from the game server, puts it in place and starts the game again. It shows itself
// while it downloads, and asks the player only after a failure.
#pragma once
#include <string>

#include "Platform/Network/http_request.h"
#include "Platform/Scene/task.h"
#include "Systems/Updates/update_window.h"

class content_update : public update_window {
public:
    // A required one can't be put off.
    content_update(std::string origin, bool required);

    // True once a pack is in place: then the program is about to end.
    Task<bool> run();

    // "1,5 МБ"
    static std::string size_text(int64_t bytes);

private:
    Task<Value> _fetch_channel();
    Task<bool> _download(Value channel);
    // Whether to try again.
    Task<bool> _ask();
    HttpRequest* _new_request(int64_t body_limit);

    const std::string _origin;
    const bool _required;
};
