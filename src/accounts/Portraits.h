// The faces of players, as lists and maps show them.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "runtime/Fiber.h"
#include "runtime/SingletonAsset.h"
#include "ui/UIQuads.h"
#include "ui/UISprite.h"

// Fetches the pictures that players have in their social network, and keeps them for a week at most, or until another
// player signs in.
class IPortraitLoader {
public:
    virtual ~IPortraitLoader() = default;
    // Gets the picture, or what went wrong.
    using Callback = std::function<void(std::optional<std::string> error, std::shared_ptr<Texture> portrait)>;
    virtual Routine LoadPortrait(std::string facebookId, Callback callback) = 0;
};

// Faces and names for players whose own aren't known.
class PortraitsTextureDatabase final : public SingletonAsset<PortraitsTextureDatabase> {
public:
    static constexpr std::string_view resourcePath = "Portraits/PortraitsDatabase";
    static void Describe(Description<PortraitsTextureDatabase>& type);
    // Always the same one for the same seed; null when there are none.
    static std::shared_ptr<Texture> GetRandomPortrait(int seed);
    static std::string GetRandomName(int seed);

    std::vector<std::shared_ptr<Texture>> portraitTextures;
    std::shared_ptr<Texture> ownPortrait;  // of the player himself, as the map shows him
};

// The name of a player in a ranking: his first name, or, when it isn't known, a random one, which is always the same
// for the same id.
std::string NameInRanking(const std::string& displayName, std::string_view id, bool isOwn);

// A picture that is cut out in a circle.
class RoundPicture final : public UITextureQuad {
public:
    static void Describe(auto& type) { type.template Extends<UITextureQuad>(); }

protected:
    void OnFill(MeshData& data) override;
};

// The block Portrait: a face in its frame. It shows what it is given, or turns a little wheel while a picture comes.
class FacebookPortraitWithProgress final : public Component {
public:
    static void Describe(Description<FacebookPortraitWithProgress>& type);

    void SetTexture(std::shared_ptr<Texture> face) { portrait->SetTexture(std::move(face)); }
    // Loads the player's picture, and drops whatever picture is still being loaded. The old picture stays until the new
    // one is there. Without a loader or an id the old one stays for good.
    void Load(std::shared_ptr<IPortraitLoader> loader, std::string facebookId);
    void Reset();  // to the face of the template
    // Shows a random face until the player's own has been loaded. The random one is the same wherever he is shown.
    // `otherId` stands for players who aren't in the network.
    void ShowPlayer(std::string facebookId, std::string_view otherId = {});
    void ShowSelf();  // the player himself

    const std::string& Frame() const { return frame->SpriteName(); }
    void SetFrame(const std::string& spriteName) { frame->SetSpriteName(spriteName); }

protected:
    void Created() override { defaultTexture = portrait->MainTexture(); }
    void Enabled() override { progress->SetActive(false); }
    void Destroyed() override { fiber->Terminate(); }

private:
    Routine LoadAndShow(std::shared_ptr<IPortraitLoader> loader, std::string facebookId);

    Handle<RoundPicture> portrait;
    Handle<SceneObject> progress;
    Handle<UISprite> frame;
    std::shared_ptr<Texture> defaultTexture;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
