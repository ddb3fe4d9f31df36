#pragma once

#include <vector>

#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/screen/powers/PowerSlot.h"
#include "ui/Instantiator.h"

// The jar as it is drawn.
struct CookieJar final : Component {
    static void Describe(Description<CookieJar>& type);

    Handle<UIElement> cookieArea;
    Handle<SceneObject> lid, lidTarget;  // and where it goes
    Curve scaleCurve, lidCurve;          // how the jar appears, and then loses its lid
};

// A jar of cookies opens over the level, and they fly to the cats one after another. This one gives a random cat half
// of what fills it, the next one half of that, and so on.
class CookieJarBoosterLogic : public BoosterLogic {
public:
    using Powers = std::vector<GamePowers::Power*>;

    static void Describe(Description<CookieJarBoosterLogic>& type);

    // How many cookies each cat gets.
    virtual std::vector<int> CookiesToGive(const Powers& powers) const;

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    virtual Powers PowersToFeed(LevelSession& session) const;

private:
    struct Cookie {
        Handle<SceneObject> t;
        GamePowers::Power* power;
    };
    void CreateCookie(GamePowers::Power& power);
    void LayOutCookies();
    void RemoveCookies();

    CookieJar& Jar() const { return *jar->GetInstance<CookieJar>(); }

    Handle<Instantiator> jar;
    float giveCookiesDuration = 2;
    std::vector<Cookie> cookies;
};

// Fills every cat.
class CookieJarFillUpBoosterLogic : public CookieJarBoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<CookieJarBoosterLogic>(); }
    std::vector<int> CookiesToGive(const Powers& powers) const override;
};

// Fills the one cat whose refill was bought, or given in a lesson, and lets it loose.
class TutorialFreeInstaFillBoosterLogic final : public CookieJarFillUpBoosterLogic {
public:
    static void Describe(auto& type) { type.template Extends<CookieJarFillUpBoosterLogic>(); }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;
    Powers PowersToFeed(LevelSession& session) const override;
};
