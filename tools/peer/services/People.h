// The people whom the peer plays. All its services know the same ones: who is somebody's friend in the social network
// has a place on his map and scores in his levels, too.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/Json.h"

struct Person {
    std::string_view id, firstName, lastName, gender;
    std::string_view face;     // a picture of the game; without one he shows none
    std::string_view circles;  // two people who have a circle in common are friends
    int levels = 0;            // the number of levels that he has won when the peer begins; 0: he doesn't play

    std::string Name() const { return std::string(firstName).append(lastName.empty() ? "" : " ").append(lastName); }
    bool IsFriendOf(const Person& other) const {
        return id != other.id && circles.find_first_of(other.circles) != std::string_view::npos;
    }
};

std::span<const Person> AllPeople();  // those who don't play yet first
const Person* FindPerson(std::string_view idOrName);

// The points for one, two and three stars of a level; none for what is no level.
std::vector<int> ReadStarThresholds(const std::string& asset);
// The sets are used in turn, again and again.
std::vector<std::vector<int>> ReadStarThresholdsOfSet(std::string_view map, std::size_t set);
// Returns the score of somebody who plays as well as he can (luck 1), or only just wins (luck 0).
int ScoreWithLuck(const std::vector<int>& thresholds, double luck);

// Returns the id under which the backend knows this person now, or under which he begins to play.
std::string UserIdOf(const Json& kept, const Person& person);
bool IsPlaying(const Json& kept, const Person& person);
// Gives the people who play from the beginning their users, settings and scores, unless they have them already.
void LetPeoplePlay(Json& kept);
