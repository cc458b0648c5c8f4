#pragma once
#include "vz/Sprite.h"

namespace battle {

class BattleField;

struct BackgroundOptions
{
    enum Kind { ONE_PICTURE = 0, MOVING_CARRIER = 2 }; // any other: layers that follow the camera
    int64_t kind = 1;
    int64_t id = 0;  // its folder
    int screens = 1; // width in screens: one for each wave
    float shift = 0; // by which the stage moves the pictures of its layers to the left
    int64_t carrier = 1;
    int64_t decoration = 0; // set of animations; 0: the one with the background's own number
    std::string name = {};  // name of a background or a picture, used instead of `id`
};

/// The background of a fight. It is in the layer that the camera moves.
class BattleBGBase : public vz::Node
{
public:
    explicit BattleBGBase(const BackgroundOptions& options) : options_(options) {}

    /// The part of the background that the camera may show.
    struct Range
    {
        float left = 0, bottom = 0, right = 0, top = 0;
    };
    virtual Range getRect() const;
    /// Called when the camera moves the layer with the fighters.
    virtual void onMoveSceneLayer(vz::Vec2, float /*seconds*/) {}
    /// After a lost fight.
    void grayAll() { gray = true; }

    static vz::Ptr<BattleBGBase> create(const BackgroundOptions& options, BattleField& field);

protected:
    std::string picture(std::string_view layer) const;
    void initDecorates();
    virtual vz::Node& getDecorateContainer(int64_t) { return *this; }

    BackgroundOptions options_;
};

/// A ground as wide as the whole fight, and two distant layers that move half and a quarter as far as the camera.
class BattleBGMultiLayer : public BattleBGBase
{
public:
    using BattleBGBase::BattleBGBase;
    void build() override;
    Range getRect() const override;
    void onMoveSceneLayer(vz::Vec2 to, float seconds) override;

private:
    vz::Node& getDecorateContainer(int64_t level) override;
    bool isCentered() const;
    void buildDistantLayer(int index, float groundWidth);
    float firstTileLeft(const std::string& path, float layerLeft, float usual) const;
    float tile(vz::Node& on, const std::string& path, float from, float to, int z) const;

    vz::Node* far_[2]{};
    vz::Node* ground_ = nullptr;
};

class BattleBGOneCenter : public BattleBGBase
{
public:
    using BattleBGBase::BattleBGBase;
    void build() override;
};

/// On a carrier that flies through the clouds, for escorts.
class MovingBattleBG : public BattleBGBase
{
public:
    MovingBattleBG(const BackgroundOptions& options, BattleField& field) : BattleBGBase(options), field_(field) {}
    void build() override;

private:
    void scroll(vz::Node& on, const std::string& path, float y, int z);

    BattleField& field_;
};

}
