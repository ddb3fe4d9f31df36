#pragma once

#include <string_view>

// Whose secret signs a request.
enum class AuthenticationMode : int { None, DeviceRegistration, Device, User };

// Of whom a request speaks, and so when it may be sent.
enum class RequestSubject : int {
    // Of the game on this device, as contests and presents do. While another player's own game is on its way, that is
    // still the game of the one before him, so nothing is sent.
    Game,
    Player,  // only of who is signed in
    Anybody  // of no player: it stays valid if another one signs in meanwhile
};

// An endpoint of the backend. Each is declared beside the records of its parameters and its result, as
//
//   inline constexpr Endpoint<TeaGetParameters, TeaGetResult> CreateTeaGetRequest{"/game/v1/tea/get"};
//
// and a `RequestFactory` makes its requests.
template <class Parameters, class Result>
struct Endpoint {
    std::string_view path;
    AuthenticationMode signer = AuthenticationMode::Device;
    RequestSubject subject = RequestSubject::Game;
};

// For endpoints without parameters, or without a result.
struct NullParameters {
    static void Describe(auto&) {}
};
struct NullResult {
    static void Describe(auto&) {}
};
