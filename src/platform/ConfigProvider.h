#pragma once

#include <string_view>

// Names the section of a record in the configuration (see Configuration.h).
struct ConfigProvider {
    std::string_view name;
};
