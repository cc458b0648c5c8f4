#pragma once
#include "app/manager/events/role.h"
#include "app/models/heroes/gains.h"
#include "app/views/common/kit.h"

class HeroModel;

/// What a notice shows under its heading beside the attributes.
struct AttrTextLine
{
    std::string showStr;
    bool isRichText = false;
    int64_t awakenLevel = 0; // stands beside it
};

struct AttrNotice
{
    std::string title; // the heading of the growth step unless given
    std::string value;
    std::vector<AttrLine> list;
    std::vector<AttrTextLine> content;
};

/// Tells what a growth step brought, for a second, in the middle of the screen or over what has grown. A new notice
/// cuts the running one short and comes after it; HERO_SHOW_ADD_ABILITY follows each.
class AttrStyleType1 : public vz::Owner
{
public:
    /// `over` is a node of the screen that wants its other parts free.
    explicit AttrStyleType1(vz::Node* over = nullptr);

    /// Names the next notice after the step and the hero it was for.
    void setType(int kind, int64_t position = 0);
    void setHeroInfo(const HeroModel* hero = nullptr);

    void show(const AttrNotice& notice);
    /// Collects notices, until `start` shows their sum.
    void pause() { isPaused_ = true; }
    void start();
    /// Drops notices until the next growth step or `start`.
    void close() { isStopped_ = true; }

private:
    vz::Vec2 middle() const;
    void present(const AttrNotice& notice);
    void cutShort();
    void gone();

    vz::Ref<vz::Node> over_;
    std::vector<AttrNotice> waiting_; // the newest is shown first
    bool isPaused_ = false;
    bool isStopped_ = false;
    int kind_ = 0;
    int64_t position_ = 0;
    std::string heading_;
    std::vector<vz::Ref<vz::Node>> lines_; // on the screen now
    size_t left_ = 0;
};
