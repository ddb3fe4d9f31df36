// Runs the tests of a room. Whatever logs an error has failed; a test that expects one reads it with Log::Capture.
#include <gmock/gmock.h>

#include "base/Log.h"

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    Log::SetListener([](Log::Level level, std::string_view text) {
        if (level == Log::Level::Error) ADD_FAILURE() << "logged as an error: " << text;
    });
    return RUN_ALL_TESTS();
}
