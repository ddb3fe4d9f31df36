#pragma once

#include "map/FlowFactory.h"

// The first flow of the game, and the way back to its title. Who has won nothing yet is told the story first.
class BootFlow final : public Flow {
public:
    explicit BootFlow(StartServices services) : services(std::move(services)) {}
    Routine Logic() override;

private:
    StartServices services;
};
