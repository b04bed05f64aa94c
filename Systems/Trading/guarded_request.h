// guarded_request.h
// A purchase or a bet whose answer may be lost. It is kept until a receipt tells what came of it; asked again, it is
// the very same request, so the server never charges twice.
#pragma once
#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

struct guarded_request {
    // Null when nothing is under way.
    Value pending;
    // Sent, and not answered yet.
    bool waiting = false;

    // What is to be sent: the pending request, or a new one with these fields. `state` holds the latest receipt.
    Value send(const Value& fields, const Value& state) {
        constexpr size_t NONCE = 16;
        if (pending.is_null()) {
            pending = fields;
            pending.set("revision", state["revision"]);
            pending.set("nonce", random_hex(NONCE));
        }
        waiting = true;
        return pending;
    }
    bool answered(const Value& state) const { return !pending.is_null() && state["last"]["nonce"] == pending["nonce"]; }
    // Another request reached the server first.
    bool outdated(const Value& state) const {
        return !pending.is_null() && state["revision"].whole() > pending["revision"].whole();
    }
    void settle() { *this = {}; }
};
