// request_failure.h
// Why a request came to nothing, for the page that asked and for the player.
#pragma once
#include <string>

struct request_failure {
    // What the player reads.
    std::string message;
    // The server's error code; where it gave none, "not_sent" for what never left and "transport" for a lost answer.
    std::string code;
    // The number that came with the request; 0 when nobody asked.
    int request = 0;
    // Whether sending the same again may help.
    bool retryable = false;
};
