// How modules keep their data in step with the backend. Each registers an entry; a run starts all of them at once. What
// they bring back is kept until the next map or level loads, so that nothing changes in the middle of a screen:
//
//   class NewsSynchronizer final : public CloudSynchronizable<NewsDTO> {
//       AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
//       Routine Synchronize(EnumeratorResult<std::optional<NewsDTO>> result) override;  // asks the backend
//       void OnNewData(const NewsDTO& news) override;                                   // takes it over
//   };
#pragma once

#include <any>
#include <memory>
#include <optional>

#include "base/Event.h"
#include "cloud/client/Endpoint.h"
#include "runtime/Routine.h"

enum class SynchronizationFrequency : int { NewSession, Resume };  // Resume: in every run

class ICloudSynchronizable : public std::enable_shared_from_this<ICloudSynchronizable> {
public:
    virtual ~ICloudSynchronizable() = default;
    // Without these credentials it is left out of a run.
    virtual AuthenticationMode GetAuthenticationMode() const = 0;
    virtual SynchronizationFrequency GetSynchronizationFrequency() const {
        return SynchronizationFrequency::NewSession;
    }

    // As the synchronizer sees it; see CloudSynchronizable.
    virtual Routine RunSynchronization(EnumeratorResult<std::any> result) = 0;
    virtual void Deliver(const std::any& data) = 0;
};

template <class T>
class CloudSynchronizable : public ICloudSynchronizable {
public:
    virtual Routine Synchronize(EnumeratorResult<std::optional<T>> result) = 0;  // left empty: there is nothing new
    virtual void OnNewData(const T& data) = 0;

    Routine RunSynchronization(EnumeratorResult<std::any> result) final {
        EnumeratorResult<std::optional<T>> typed;
        co_yield Synchronize(typed);
        if (typed.value) result.value = std::move(*typed.value);
    }
    void Deliver(const std::any& data) final { OnNewData(std::any_cast<const T&>(data)); }
};

// For an entry that uses its data at once.
template <>
class CloudSynchronizable<void> : public ICloudSynchronizable {
public:
    virtual Routine Synchronize() = 0;

    Routine RunSynchronization(EnumeratorResult<std::any>) final { return Synchronize(); }
    void Deliver(const std::any&) final {}
};

class ICloudSynchronizer {
public:
    virtual ~ICloudSynchronizer() = default;
    // Entries with a higher priority are started first, equal ones in order of registration. The synchronizer owns the
    // entries, so they must not hold it.
    virtual void RegisterCloudSynchronizable(std::shared_ptr<ICloudSynchronizable> synchronizable,
                                             int priority = 0) = 0;
    // The result is false when another run was under way. The synchronizer doesn't run again for that caller. Modules
    // call ICloudSynchronizationHandler instead.
    virtual Routine Synchronize(EnumeratorResult<bool> result, bool isNewSession) = 0;
};

class ISynchronizationEvents {
public:
    virtual ~ISynchronizationEvents() = default;
    Event<> synchronizationStarted, synchronizationCompleted;
    Event<> missingAnswersCame;  // a run has brought all that earlier ones lacked
};

class ICloudSynchronizableDataDistributor {
public:
    virtual ~ICloudSynchronizableDataDistributor() = default;
    // Hands over what has come since the last time: whenever the main map or a level loads.
    virtual void Deliver() = 0;
};
