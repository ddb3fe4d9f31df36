#include "inventory/PresentClaims.h"

#include "base/Lists.h"
#include "inventory/IInventoryManager.h"
#include "runtime/VantrelPlayerPrefs.h"

ClaimAnswer::Kind ClaimAnswer::OfFailure(const ICloudResponse& response) {
    const int code = response.GetReturnCode();
    if (code == ReturnCode::NotFound) return Nothing;
    return ReturnCode::IsUncertain(code) ? Lost : Refused;
}

Routine PresentClaims::Claim(std::string id, Question ask, EnumeratorResult<ClaimOutcome> outcome) {
    outcome.value = ClaimOutcome::Open;
    if (player->IsBeingReplaced()) co_return;  // the inventory isn't that of who would get it
    const bool hasAskedBefore = Contains(Open(), id);
    const std::string asker = player->Mark();
    if (!hasAskedBefore) notes->All.push_back({asker, id});
    notes.Save();
    VantrelPlayerPrefs::Save();  // before anybody can hear of it
    if (!VantrelPlayerPrefs::CanSave()) {
        if (!hasAskedBefore) Forget(id);
        co_return;
    }

    const EnumeratorResult<ClaimAnswer> answer;
    co_yield ask(answer);
    const auto& [kind, items, cause] = answer.value;
    if (kind == ClaimAnswer::Lost || !player->Owns(asker)) co_return;  // the note stays until its player is back
    if (kind == ClaimAnswer::Refused) {
        if (!hasAskedBefore) Forget(id);
        co_return;
    }
    Forget(id);
    const bool isHis = kind == ClaimAnswer::Given || (kind == ClaimAnswer::GivenBefore && hasAskedBefore);
    if (isHis && inventory->AddPresent(PresentId(id), items, cause))
        outcome.value = ClaimOutcome::IsHis;
    else
        outcome.value = kind == ClaimAnswer::Nothing ? ClaimOutcome::Nothing : ClaimOutcome::IsTaken;
}

// The presents that are still asked for. Those that another device has given are forgotten as soon as this one hears of
// it: the inventory doesn't know for ever which presents it had.
std::vector<std::string> PresentClaims::Open() {
    if (std::erase_if(notes->All,
                      [&](const Note& note) { return IsOwn(note) && inventory->HadPresent(PresentId(note.Prize)); }))
        notes.Save();
    std::vector<std::string> open;
    for (const Note& note : notes->All)
        if (IsOwn(note)) open.push_back(note.Prize);
    return open;
}

bool PresentClaims::WasGiven(std::string_view id) const { return inventory->HadPresent(PresentId(id)); }

void PresentClaims::Forget(std::string_view id) {
    if (std::erase_if(notes->All, [&](const Note& note) { return IsOwn(note) && note.Prize == id; })) notes.Save();
}

void PresentClaims::ForgetForAll(std::string_view id) {
    if (std::erase_if(notes->All, [&](const Note& note) { return note.Prize == id; })) notes.Save();
}
