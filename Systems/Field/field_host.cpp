#include "Systems/Field/field_host.h"

#include "Systems/Networking/auth_service.h"

namespace {

class session_host : public field_host {
public:
    bool waits() const override { return auth_service::field_waiting(); }
    bool is_slow() const override { return auth_service::field_wait_ms() >= auth_service::FIELD_DEADLINE * 1000; }
    bool fetch_profile() override {
        auth_service* session = auth_service::live_session();
        if (session && !session->busy())
            session->refresh_world();
        return session != nullptr;
    }
};

}

field_host& field_host::of_session() {
    static session_host session;
    return session;
}
