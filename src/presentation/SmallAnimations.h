// Components that keep an object of a template moving. Each takes the place, scale or colour that it finds as its rest.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Color.h"
#include "base/Curve.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Spline2.h"

class UIAtlas;
class UISprite;

class BounceAnimation : public Component {
public:
    static void Describe(Description<BounceAnimation>& type);

protected:
    void Started() override;
    void Update() override;

private:
    bool phasePerPos = false, randomPhase = false, inheritLocalPos = true, endless = true;
    float delay = 0, bouncesLeft = 2, frequency = 1, bias = 1;
    vec3 axis{0, 1, 0}, orgPos{0};
};

// Moves the object like something that floats on water.
class WaterBobbing : public Component {
public:
    static void Describe(Description<WaterBobbing>& type);

protected:
    void Started() override;
    void LateUpdate() override;

private:
    float speed = 0, mag = 0, rotSpeed = 0, rotMag = 0, phase = 0, height = 0;
    quat orgRot{1, 0, 0, 0};
};

// Moves the object out of the way while the game holds the input off for longer than a moment, since a button that
// can't react shouldn't invite a tap. When the object appears, it comes in once the input is on.
class StepAsideWhileHeld : public Component {
public:
    static void Describe(Description<StepAsideWhileHeld>& type);

protected:
    void Started() override;
    void Update() override;

private:
    vec3 way{0};  // from its place
    Curve curve;  // of its leaving, from 0 to 1; backwards it returns
    float patience = 0.25f, heldFor = 0, time = 0;
};

class ScalePulsator : public Component {
public:
    static void Describe(Description<ScalePulsator>& type);
    bool pulsate = true;
    float speed = 10;

protected:
    void Started() override;
    void Update() override;

private:
    float power = 1;
    double elapsed = 0;
    bool randomPhase = false;
    vec3 scaleInfluence{0.2f, 0.2f, 0}, originalScale{1};
};

// Lets the widget on the same object change between two colours. It begins with the colour that the widget has.
class ColorPulsator : public Component {
public:
    static void Describe(Description<ColorPulsator>& type);
    Color colorA = Color::white, colorB{1, 1, 1, 0};

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    float speed = 1, bias = 1, phase = 0;
    double elapsed = 0;
    Color startColor;
};

class RotationAnimation : public Component {
public:
    static void Describe(Description<RotationAnimation>& type);

protected:
    void Update() override;

private:
    float xDegreesPerSecond = 0, yDegreesPerSecond = 0, zDegreesPerSecond = 30;
    bool localSpace = false;
};

// Turns like the hand of a clock.
class StepRotator : public Component {
public:
    static void Describe(Description<StepRotator>& type);

protected:
    void Update() override;

private:
    float speed = 180;
    double zrotate = 0;
    int steps = 12;
};

// Follows a smooth way through other objects, at the pace of a curve.
class MovementAnimation : public Component {
public:
    static void Describe(Description<MovementAnimation>& type);

protected:
    void Enabled() override;
    void Update() override;

private:
    Curve curve;
    float speed = 1, offset = 0, yMovementOffset = 0;
    double progress = 0;
    std::vector<Handle<SceneObject>> nodes;
    std::unique_ptr<Spline2> spline;
};

// Stars that circle around the element of the object.
class DizzyStars : public Component {
public:
    static void Describe(Description<DizzyStars>& type);
    void Initialize();

protected:
    void Update() override;

private:
    float speed = 1, spriteSize = 50;
    int numStars = 5;
    std::string spriteName;
    std::shared_ptr<UIAtlas> atlas;
    std::vector<Handle<UISprite>> sprites;
};
