#pragma once

void RegisterTournamentTypes();
