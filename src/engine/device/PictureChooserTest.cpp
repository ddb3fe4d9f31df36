#include "engine/device/PictureChooser.h"

#include <dbus/dbus.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/Log.h"
#include "engine/scene/Scene.h"

namespace {

constexpr const char* portalName = "org.freedesktop.portal.Desktop";

// A session's bus of our own, with a portal that answers what it is told to.
struct PictureChooserTest : testing::Test {
    PictureChooserTest() {
        std::FILE* daemon = popen("exec dbus-daemon --session --fork --print-address=1 --print-pid=1", "r");
        char address[512]{};
        if (!std::fgets(address, sizeof address, daemon) || std::fscanf(daemon, "%d", &process) != 1)
            throw std::runtime_error("these tests need dbus-daemon");
        pclose(daemon);
        *std::strchr(address, '\n') = 0;
        dbus_shutdown();  // it remembers the bus that earlier tests have looked for
        setenv("DBUS_SESSION_BUS_ADDRESS", address, 1);
        portal = dbus_bus_get_private(DBUS_BUS_SESSION, nullptr);
        dbus_connection_set_exit_on_disconnect(portal, false);
    }
    ~PictureChooserTest() override {
        dbus_connection_close(portal);
        dbus_connection_unref(portal);
        kill(process, SIGTERM);
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
    }

    // The next question that reaches the portal.
    DBusMessage* Question() {
        for (;;) {
            Frame();
            DBusMessage* message = dbus_connection_pop_message(portal);
            if (message && dbus_message_is_method_call(message, "org.freedesktop.portal.FileChooser", "OpenFile"))
                return message;
            if (message) dbus_message_unref(message);
        }
    }
    // Answers with an object, and lets that object tell what was chosen. Some portals do the latter first.
    void Answer(DBusMessage* question, dbus_uint32_t response, const char* address) {
        std::string sender = dbus_message_get_sender(question) + 1;
        std::ranges::replace(sender, '.', '_');
        const std::string path = "/org/freedesktop/portal/desktop/request/" + sender + "/t";
        DBusMessage* signal = dbus_message_new_signal(path.c_str(), "org.freedesktop.portal.Request", "Response");
        DBusMessageIter values, results, entry, value, list;
        const char* key = "uris";
        dbus_message_iter_init_append(signal, &values);
        dbus_message_iter_append_basic(&values, DBUS_TYPE_UINT32, &response);
        dbus_message_iter_open_container(&values, DBUS_TYPE_ARRAY, "{sv}", &results);
        if (address) {
            dbus_message_iter_open_container(&results, DBUS_TYPE_DICT_ENTRY, nullptr, &entry);
            dbus_message_iter_append_basic(&entry, DBUS_TYPE_STRING, &key);
            dbus_message_iter_open_container(&entry, DBUS_TYPE_VARIANT, "as", &value);
            dbus_message_iter_open_container(&value, DBUS_TYPE_ARRAY, "s", &list);
            dbus_message_iter_append_basic(&list, DBUS_TYPE_STRING, &address);
            dbus_message_iter_close_container(&value, &list);
            dbus_message_iter_close_container(&entry, &value);
            dbus_message_iter_close_container(&results, &entry);
        }
        dbus_message_iter_close_container(&values, &results);
        Send(signal);

        DBusMessage* handle = dbus_message_new_method_return(question);
        const char* object = path.c_str();
        dbus_message_append_args(handle, DBUS_TYPE_OBJECT_PATH, &object, DBUS_TYPE_INVALID);
        Send(handle);
        dbus_message_unref(question);
    }
    void Send(DBusMessage* message) {
        dbus_connection_send(portal, message, nullptr);
        dbus_connection_flush(portal);
        dbus_message_unref(message);
    }
    void Frame() {
        dbus_connection_read_write(portal, 0);
        scene.Frame();
    }
    void Choose() {
        PictureChooser::Choose("A picture", [this](std::optional<std::filesystem::path> file) {
            answers.push_back(file ? file->string() : "nothing");
        });
    }
    std::vector<std::string> Answers(std::size_t count) {
        while (answers.size() < count) Frame();
        return std::exchange(answers, {});
    }

    Scene scene;
    DBusConnection* portal = nullptr;
    int process = 0;
    std::vector<std::string> answers;
};

}  // namespace

TEST_F(PictureChooserTest, TellsWhichFileThePlayerHasChosenInTheDialogOfHisDesktop) {
    using Texts = std::vector<std::string>;
    EXPECT_FALSE(PictureChooser::IsAvailable());
    Log::Capture log;
    Choose();  // there is no portal
    EXPECT_EQ(Answers(1), Texts{"nothing"});

    dbus_bus_request_name(portal, portalName, 0, nullptr);
    EXPECT_TRUE(PictureChooser::IsAvailable());
    const struct {
        dbus_uint32_t response;
        const char *address, *file;
    } cases[] = {
        {0, "file:///home/mia/K%C3%A4se+Katze%201.png", "/home/mia/Käse+Katze 1.png"},
        {0, "file://desk/100%.png", "/100%.png"},
        {0, "https://example.com/a.png", "nothing"},
        {0, "file:///a%00.png", "nothing"},
        {0, nullptr, "nothing"},
        {1, "file:///a.png", "nothing"},  // cancelled
    };
    for (const auto& [response, address, file] : cases) {
        Choose();
        DBusMessage* question = Question();
        Answer(question, response, address);
        EXPECT_EQ(Answers(1), Texts{file}) << address;
    }

    // Who asks again while the dialog is open gets its answer.
    Choose();
    DBusMessage* question = Question();
    Choose();
    EXPECT_EQ(Answers(1), Texts{"nothing"});
    Answer(question, 0, "file:///b.png");
    EXPECT_EQ(Answers(1), Texts{"/b.png"});

    // The portal ends while its dialog is open.
    Choose();
    question = Question();
    dbus_message_unref(question);
    dbus_bus_release_name(portal, portalName, nullptr);
    EXPECT_EQ(Answers(1), Texts{"nothing"});

    // The desktop's session ends.
    dbus_bus_request_name(portal, portalName, 0, nullptr);
    Choose();
    kill(process, SIGTERM);
    EXPECT_EQ(Answers(1), Texts{"nothing"});
}
