#pragma once

#include "boot/DIContainer.h"
#include "boot/ManagerRepository.h"

class Application;

// Where a screen is looked at by itself: what it finds there of the game. The player owns a little of everything, and
// nothing is kept.
class Showroom {
public:
    explicit Showroom(Application& application);
    bool Show(const std::string& path);  // false when there is no such template

private:
    void BringWhatStandsIn();
    void OpenShop();
    template <class T>
    void Bring(std::shared_ptr<T> object) {
        container.ForAll().WhenInjecting<T>().UseObject(std::move(object));
    }
    template <class... Services>
    void Share() {
        (repository.Register(container.Resolve<Services>()), ...);
    }

    DIContainer container;
    ManagerRepository repository;
};
