// status_lines.h
// The short lines about what goes on around the character: a tower to hold, a boss that comes back, somebody who shoots
// at him, crosses with their time.
#pragma once
#include <string>
#include <vector>

class Value;
class canvas;

// Whoever comes along to a place far below him fights there with its strength: at which level, and what his health is
// worth while he fights. Nothing for all others.
std::string levelled_strength(const Value& profile);
std::vector<std::string> status_lines(const Value& profile, const canvas& scene, bool repairing);
