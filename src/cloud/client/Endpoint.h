#pragma once

#include <string_view>

// Whose secret signs a request.
enum class AuthenticationMode : int { None, DeviceRegistration, Device, User };

// What can be asked of the backend. Each stands beside the records that it is asked and answers with, as
//
//   inline constexpr Endpoint<TeaGetParameters, TeaGetResult> CreateTeaGetRequest{"/game/v1/tea/get"};
//
// and a `RequestFactory` makes its requests.
template <class Parameters, class Result>
struct Endpoint {
    std::string_view path;
    AuthenticationMode signer = AuthenticationMode::Device;
    // Its requests are as good for whoever signs in meanwhile. Others belong to the player who is signed in when they
    // are made.
    bool isForAnybody = false;
};

// For endpoints that want to know, or tell, nothing of their own.
struct NullParameters {
    static void Describe(auto&) {}
};
struct NullResult {
    static void Describe(auto&) {}
};
