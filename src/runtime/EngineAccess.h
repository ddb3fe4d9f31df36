// Parts of the engine and the device that modules take through an interface, so that tests can put others in their
// place.
#pragma once

#include <filesystem>
#include <memory>

#include "engine/app/Screen.h"

class Texture;

enum class InternetReachability { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork };

class IEngineApplication {
public:
    virtual ~IEngineApplication() = default;
    virtual void Quit() = 0;
    virtual InternetReachability GetInternetReachability() const = 0;
};
class EngineApplication final : public IEngineApplication {
public:
    void Quit() override;
    // Whether the device has a network with an address; not whether a server answers.
    InternetReachability GetInternetReachability() const override;
};

class IInternetConnectionStatus {
public:
    virtual ~IInternetConnectionStatus() = default;
    virtual bool IsConnected() const = 0;
};
class InternetConnectionStatus final : public IInternetConnectionStatus {
public:
    bool IsConnected() const override;
};

class IScreenOrientationGetter {
public:
    virtual ~IScreenOrientationGetter() = default;
    virtual ScreenOrientation GetOrientation() const = 0;
    // The orientation that the screen doesn't have now: portrait for a wide screen, landscape for a high one.
    ScreenOrientation GetOppositeOrientation() const;
};
class ScreenOrientationGetter final : public IScreenOrientationGetter {
public:
    ScreenOrientation GetOrientation() const override { return Screen::Orientation(); }
};

class ITextureLoader {
public:
    virtual ~ITextureLoader() = default;
    // The picture of a PNG or JPEG file. A white dot when it can't be read, which is logged.
    virtual std::shared_ptr<Texture> LoadTexture(const std::filesystem::path& file) = 0;
};
class TextureLoader final : public ITextureLoader {
public:
    std::shared_ptr<Texture> LoadTexture(const std::filesystem::path& file) override;
};
