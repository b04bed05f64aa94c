// What the game is built on and made from, for the credits: {"components": [{"name", "licence", "holders"}], "texts":
// {"<name> · <licence>": the whole notice}}. A row lists them, with the file or address that has the notice.
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Tools/Art/brush.h"

namespace {

std::string make_licences(const Value& row, Materials& materials) {
    Value components = Value::list(), texts = Value::record();
    for (const Value& one : row["components"].items()) {
        const std::string name = one["name"].text(), licence = one["licence"].text();
        components.add(Value::record({{"name", name}, {"licence", licence}, {"holders", one["holders"]}}));
        texts.set(worded("%s · %s", name, licence),
                  one.has("address") ? one["address"].text() : materials.text(one["text"].text()));
    }
    return json::write(Value::record({{"components", components}, {"texts", texts}}));
}

const Brush licences("licences", make_licences);

}
