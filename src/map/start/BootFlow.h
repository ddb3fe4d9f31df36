#pragma once

#include "map/FlowFactory.h"

// The first flow of the game, which also leads back to its title. Players who haven't won the first level are told the
// story first.
class BootFlow final : public Flow {
public:
    explicit BootFlow(StartServices services) : services(std::move(services)) {}
    Routine Logic() override;

private:
    StartServices services;
};
