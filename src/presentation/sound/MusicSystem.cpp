#include "boot/BuilderOf.h"
#include "presentation/IMapMusicOwner.h"
#include "presentation/MusicSystemBuilder.h"
#include "presentation/SoundDatabase.h"

namespace {

Routine FollowScreen(std::shared_ptr<IAudioManager> audio, std::shared_ptr<ChangeInfo> change) {
    const auto owner = std::dynamic_pointer_cast<IMapMusicOwner>(change->nextOwner);
    if (!owner) co_return;
    audio->SetMusic(&owner->MapMusic(), true);
    co_yield NextFrame{};
}

}  // namespace

MusicSystem MusicSystemBuilder::Build() {
    auto& [fullScreenManager, audioManager] = needed;
    fullScreenManager->postChange.Register(
        [audio = audioManager](std::shared_ptr<ChangeInfo> change) { return FollowScreen(audio, change); });
    return {};
}
template BuilderInfo BuilderOf<MusicSystemBuilder>();
