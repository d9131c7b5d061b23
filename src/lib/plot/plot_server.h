// Where plots go when no printer stands here: to a plot server, a program that takes plots and knows the drivers of its
// plotters, or to a queue of the network.
#pragma once

#include <filesystem>
#include <string_view>

#include "lib/plot/environment.h"

namespace plot {

std::filesystem::path ServerFile();  // the finished plot that waits for the server

// To the server and the driver that the settings name. Says what keeps the plot from it.
void SendToServer(Environment& settings, std::string_view document);

// Windows.
void ChooseServer(Environment& settings);  // and its driver
void ChooseQueue(Environment& settings);

}  // namespace plot
