// Layer patterns: named sets of layers, for new drawings and for those at hand. They stand in one file, of which the
// user gets an own copy before it is changed.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "lib/widgets/layer_list.h"

inline constexpr std::size_t kMostLayerPatterns = 300;
inline constexpr std::size_t kLongestPatternName = 20;  // bytes

using LayerPattern = std::vector<LayerGroup>;

std::vector<std::string> ListLayerPatterns();
LayerPattern ReadLayerPattern(std::string_view name);

// The drawing itself gets these layers; it keeps others that it has. False after a message.
bool LoadLayerPattern(std::string_view name, PX_DB& drawing);

const char* RefusedPatternName(const std::string& name);  // why it cannot be stored; null when it can
bool SaveLayerPattern(const std::string& name, const LayerPattern& layers);  // over one with this name
bool DeleteLayerPattern(std::string_view name);

bool ExportLayerPatterns(const std::filesystem::path& file);
bool ImportLayerPatterns(const std::filesystem::path& file);  // in place of all; false when it holds none
