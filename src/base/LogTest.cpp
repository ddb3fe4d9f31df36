#include "base/Log.h"

#include <fcntl.h>
#include <unistd.h>

#include <gtest/gtest.h>

TEST(Log, DoesNoHarmWhenItsLinesCannotBeWritten) {
    const int output = dup(STDERR_FILENO), fullDisk = open("/dev/full", O_WRONLY | O_CLOEXEC);
    dup2(fullDisk, STDERR_FILENO);
    EXPECT_NO_THROW(Log::Info("a line"));
    dup2(output, STDERR_FILENO);
    close(output);
    close(fullDisk);
}
