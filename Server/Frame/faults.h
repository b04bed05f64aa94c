// faults.h
// A bad connection and a server in trouble, on demand: for tests, and for trying by hand how the client bears them.
//
// A list of rules, each a record; the first that fits a request holds for it:
//     {"on": "cordon_move", "do": "lose", "times": 1}
//     {"on": "/v1/social", "do": "delay", "seconds": 2}
//     {"on": "buy", "do": "refuse", "status": 503, "error": "maintenance", "message": "До утра.", "after": 3}
// `on` is an address, its beginning, or the name of an action; without it every request fits. `after` lets so many pass
// first, `times` is how often the rule holds. What it can `do`:
//     refuse  the request isn't carried out; `status`, `error`, `message`
//     drop    the request is lost: not carried out, the connection cut
//     lose    the answer is lost: carried out, then the connection is cut
//     silence the same, but the connection stays open without a word
//     delay   the answer comes so many `seconds` later
//     repeat  the request arrives twice, and both are answered
//     hide    the answer doesn't offer the realtime stream
#pragma once
#include "Server/Frame/call.h"

class faults {
public:
    // False for a list that makes no sense; then nothing changes.
    bool set(const Value& rules);
    // The rule for this request; null for none.
    Value next(const call& request);

private:
    Value _rules = Value::list();
};
