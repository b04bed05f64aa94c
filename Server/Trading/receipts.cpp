#include "Server/Trading/receipts.h"

#include "Platform/Core/text.h"

Refusal receipts::once(turn& now, const char* section, const Value& untouched, Refusal outdated,
                       Refusal (*carry_out)(turn& now, Value& state, Value& receipt)) {
    constexpr size_t NONCE = 32;
    const std::string nonce = now.payload["nonce"].text();
    Value state = now.profile[section].is_record() ? now.profile[section] : untouched;
    if (!nonce.empty() && state["last"]["nonce"].view() == nonce)
        return nullptr;
    const int64_t revision = state["revision"].whole();
    if (!text::is_hex(nonce, NONCE) || !now.payload["revision"].is_whole(revision, revision))
        return outdated;
    Value receipt = Value::record({{"nonce", nonce}, {"revision", revision + 1}});
    if (const Refusal refusal = carry_out(now, state, receipt))
        return refusal;
    state.set("revision", revision + 1);
    state.set("last", receipt);
    now.profile.set(section, state);
    return nullptr;
}
