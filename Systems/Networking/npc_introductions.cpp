#include "Systems/Networking/npc_introductions.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/reputation_model.h"
#include "Platform/Core/json.h"
#include "Systems/Networking/auth_service.h"

namespace {

constexpr int MOST_REPEATS = 2;

Value report(std::string_view npc) {
    return Value::record({{"action", "npc_meet"}, {"payload", Value::record({{"npc_id", npc}})}});
}

}

void npc_introductions::assemble() {
    _request = add<HttpRequest>();
    _request->done.connect(this, [this](const HttpAnswer& answer) { _take(server_reply::read(answer)); });
}

void npc_introductions::meet(std::string_view npc) {
    const bool is_known = npc == _current || std::ranges::find(_pending, npc) != _pending.end() ||
                          reputation_model::met(auth->profile(), npc);
    if (is_known || !campaign_model::data()["npcs"].has(npc))
        return;
    _pending.emplace_back(npc);
    pump();
}

void npc_introductions::pump() {
    if (!_current.empty() || _pending.empty() || auth->suspended() || auth->profile().empty() || auth->token().empty())
        return;
    const std::string npc = _pending.front();
    _pending.pop_front();
    if (reputation_model::met(auth->profile(), npc))
        return;
    _request->time_limit = auth->request_timeout();
    const auto started = _request->start(auth->base_url() + "/v1/adventure/action",
                                         {bearer_header(auth->token()), "Content-Type: application/json"}, "POST",
                                         json::write(report(npc)));
    if (started == HttpRequest::Started::yes)
        _current = npc;
}

void npc_introductions::_take(const server_reply& reply) {
    const std::string npc = std::exchange(_current, {});
    if (reply.unanswered() && _repeats[npc] < MOST_REPEATS) {
        _repeats[npc]++;
        _pending.push_back(npc);
    } else if (reply.arrived() && reply.status == 200 && !auth->busy() && !auth->suspended()) {
        auth->refresh_world();
    }
}

void npc_introductions::suspend() {
    _request->cancel();
    if (!_current.empty())
        _pending.push_front(std::exchange(_current, {}));
}

void npc_introductions::stop() {
    suspend();
    _pending.clear();
    _repeats.clear();
}
