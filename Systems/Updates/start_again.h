// start_again.h
// Ends the game and starts it anew, with what has been installed.
#pragma once

void start_again();
