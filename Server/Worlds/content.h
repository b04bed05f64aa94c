// content.h
// Definitions that players get without a new client.
//
// Whoever runs the server puts changed definition files into `published/<version>/` of the data folder, and a line
// about them into `title.txt` there. From the next start on the server plays by the newest version and offers it to
// clients. A version counts when it is above the one in `Data/Definitions/content_version.json`.
//
// Players keep what they have got, and so does the server: whoever changes such a file, or wants the earlier ones back,
// gives them a higher number.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace content {

// What clients are offered; null when nothing is published. Packs the newest version if that hasn't been done.
Value publish(const std::string& data);
// Lays the published definitions over the packaged ones, for this program. Before any of them is read.
void adopt(const std::string& data);

// A text file of whoever runs the server, for players; empty without one. What was saved in another encoding comes with
// signs instead of letters: no client could read an answer that holds it.
std::string words(const std::string& file);
// Where a file lies that clients may fetch from here: packs of definitions below "/content/", and signed patches
// (`publish_patch`) below "/android/base36/". Empty for any other path.
std::string file(const game& all, std::string_view path);
// Whether the client must fetch the published pack before it can play here.
bool is_outdated(const game& all, const call& request);

}
