// client_update.h
// The server no longer talks to this client. Lies over everything until the game is closed.
#pragma once
#include <string>

#include "Platform/Interface/layer.h"

class client_update : public Layer {
public:
    // What the server says of it; empty for the usual words.
    explicit client_update(std::string message);

protected:
    void assemble() override;

private:
    const std::string _message;
};
