// call.h
// One request as the areas see it, and their answer.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Server/Frame/revisions.h"

struct call {
    std::string method;
    std::string path;
    // What stands after "?", as texts.
    Value query = Value::record();
    Value body = Value::record();

    // The caller's address.
    std::string from;

    // Of the login; 0 and empty for nobody. The token is kept only as its digest.
    int64_t account = 0;
    std::string token;
    // The world that it entered last.
    std::string world;

    // The profile or snapshot revision that the client holds; empty when it wants all.
    std::string revision;
    std::string social_revision;
    // The client's compatibility number and its newest content, or -1 when it didn't say.
    int64_t client = -1;
    int64_t content = -1;

    // For routes that ask for it: whether `password` is right, and the hash of a new one.
    bool password_is_right = false;
    std::string new_password;
};

struct answer {
    int status = 200;
    Value body = Value::record();
    // Comes into the body when the answer is written.
    std::optional<shown_record> news = {};
    bool offers_stream = true;
    // Nothing that was changed on the way to this answer stands.
    bool undone = false;
};

// Refusals have a code that the client has a text for. 401, 409 and 503 mean more than a refusal.
inline answer refusal(std::string_view code, int status = 400, std::string_view message = {}) {
    Value body = Value::record({{"error", code}});
    if (!message.empty())
        body.set("message", message);
    return {status, body};
}

// For what would leave a profile that the client can't use. A refusal like others: 500 would mean "try again".
inline answer unsound_profile() {
    answer given = refusal("invalid_profile");
    given.undone = true;
    return given;
}
