// content.h
// Definitions that players get without a new client.
//
// Whoever runs the server puts changed definition files into `published/<version>/` of the data folder, and a line
// about them into `title.txt` there. From the next start on the server plays by the newest version and offers it to
// clients. A version counts when it is above the one in `Data/Definitions/content_version.json`, and holds all files
// that differ from those there: what only an earlier one had is gone.
//
// The same holds when a file there has changed, or a version is taken away: clients only ever take a higher number, so
// what they are offered then gets the next one. What is offered lies in `content/`, and that folder stays.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace content {

// What clients are offered; null when nothing was ever published. Packs the newest version if that hasn't been done.
Value publish(const std::string& data);
// Lays the published definitions over the packaged ones, for this program. Before any of them is read.
void adopt(const std::string& data);

// A line that whoever runs the server has written for players; empty without one. No client could read an answer with
// another encoding in it, nor see much beside a whole page.
std::string words(const std::string& file);
// Where a file lies that clients may fetch from here: packs of definitions below "/content/", and signed patches
// (`publish_patch`) below "/android/base36/". Empty for any other path.
std::string file(const game& all, std::string_view path);
// Whether the client must fetch the published pack before it can play here.
bool is_outdated(const game& all, const call& request);

}
