#pragma once

#include <string_view>

// Whose secret signs a request.
enum class AuthenticationMode : int { None, DeviceRegistration, Device, User };

// An endpoint of the backend. Each is declared beside the records of its parameters and its result, as
//
//   inline constexpr Endpoint<TeaGetParameters, TeaGetResult> CreateTeaGetRequest{"/game/v1/tea/get"};
//
// and a `RequestFactory` makes its requests.
template <class Parameters, class Result>
struct Endpoint {
    std::string_view path;
    AuthenticationMode signer = AuthenticationMode::Device;
    // True when a request stays valid if another player signs in meanwhile. Other requests belong to the player who was
    // signed in when they were made.
    bool isForAnybody = false;
};

// For endpoints without parameters, or without a result.
struct NullParameters {
    static void Describe(auto&) {}
};
struct NullResult {
    static void Describe(auto&) {}
};
