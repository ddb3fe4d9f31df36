#include "engine/device/PictureChooser.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "base/Log.h"
#include "engine/device/PretendDesktop.h"
#include "engine/scene/Scene.h"

namespace {

constexpr const char* portalName = "org.freedesktop.portal.Desktop";

// A desktop whose portal answers what it is told to.
struct PictureChooserTest : testing::Test {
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
        desktop.Send(signal);

        DBusMessage* handle = dbus_message_new_method_return(question);
        const char* object = path.c_str();
        dbus_message_append_args(handle, DBUS_TYPE_OBJECT_PATH, &object, DBUS_TYPE_INVALID);
        desktop.Send(handle);
        dbus_message_unref(question);
    }
    void Frame() {
        dbus_connection_read_write(portal, 0);
        scene.Frame();
    }
    void Choose() {
        PictureChooser::Choose(
            "A picture",
            [this](std::optional<std::filesystem::path> file) { answers.push_back(file ? file->string() : "nothing"); },
            [this] { ++failures; });
    }
    std::vector<std::string> Answers(std::size_t count) {
        while (answers.size() < count) Frame();
        return std::exchange(answers, {});
    }

    PretendDesktop desktop;
    DBusConnection* const portal = desktop.bus;
    Scene scene;
    std::vector<std::string> answers;
    int failures = 0;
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
    desktop.End();
    EXPECT_EQ(Answers(1), Texts{"nothing"});
    EXPECT_EQ(failures, 3) << "without a portal, without its end, and without a session";
}
