#include "Server/Frame/commands.h"
#include "Server/areas.h"
Commands place_commands() { return {}; }
Commands field_commands() { return {}; }
Commands item_commands() { return {}; }
Commands merchant_commands() { return {}; }
Commands meeting_commands() { return {}; }
