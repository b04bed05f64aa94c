#include "Systems/Updates/start_again.h"

#include "Platform/Device/phone.h"
#include "Platform/Device/system_services.h"

void start_again() {
    if (Phone* device = phone(); device && device->restart_app())
        return;
    system_services::restart_on_exit();
    system_services::quit();
}
