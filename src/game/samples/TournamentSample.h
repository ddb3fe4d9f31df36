#pragma once

#include <memory>

class RequestFactory;
class Tournament;

// A backend that knows of one tournament, and else is out of reach.
std::shared_ptr<RequestFactory> MakeSampleBackend();
// The player has won four of its levels, and others are before and behind him.
void SeatInTournament(std::shared_ptr<Tournament> tournament);
