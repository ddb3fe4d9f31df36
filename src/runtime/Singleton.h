#pragma once

#include <memory>

#include "base/Errors.h"
#include "base/TypeName.h"

// An object that the game makes when it sets itself up, and may make anew; everybody finds it by its class.
template <class T>
class Singleton {
public:
    static const std::shared_ptr<T>& Instance() { return instance; }  // null before it is made
    static const std::shared_ptr<T>& CreateInstance() { return instance = std::make_shared<T>(); }

private:
    static inline std::shared_ptr<T> instance;
};

// The base of a service that must not be made a second time while it lives.
template <class T>
class SingleInstance {
public:
    SingleInstance(const SingleInstance&) = delete;
    SingleInstance& operator=(const SingleInstance&) = delete;

protected:
    SingleInstance() {
        if (instance) Fail("SingleInstance already initialized: type={}", TypeName<T>());
        instance = static_cast<T*>(this);
    }
    ~SingleInstance() { instance = nullptr; }

    static T* Current() { return instance; }  // null when there is none

private:
    static inline T* instance = nullptr;
};
