#pragma once

#include "inventory/PresentClaims.h"

// What the backend says to whoever asks for the prize of a contest. Each contest has a status type of its own, with the
// same members.
template <class Status>
ClaimAnswer::Kind ReadPrizeAnswer(const ICloudResponse& response, Status status) {
    if (!response.WasSuccessful()) return ClaimAnswer::OfFailure(response);
    switch (status) {
        case Status::Presented:
            return ClaimAnswer::Given;
        case Status::PreviouslyPresented:
            return ClaimAnswer::GivenBefore;
        case Status::NoValidEntry:
            return ClaimAnswer::Nothing;
        case Status::TournamentActive:
            return ClaimAnswer::Refused;
        default:
            return ClaimAnswer::Lost;  // the answer doesn't say
    }
}
