#pragma once
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "message/crossteam.pb.h"
#include "vz/ProgressBar.h"

namespace halvane {

using Member = msg::GeneralTeamMemberInfo;

/// The member's power as text: 328000 is "32萬".
std::string powerOf(const Member& member);
PlayerHeadIcon::Data headOf(const Member& member);
/// The id of the member's figure. If it is missing, the player sees a message, and a stand-in.
int64_t figureOf(const Member& member);

/// A member on the field, with name, power and remaining life above the head.
class Fighter : public Role
{
public:
    Fighter(const Member& member, bool isOurs);
    void build() override;
    /// Lowers the bar to this value.
    void showLife(float percent);
    float life() const { return life_->percent(); }
    /// Shows or hides name, power and life above the head.
    void showAboveHead(bool isShown) { aboveHead_->visible = isShown; }

private:
    Fighter(const Member& member, bool isOurs, int64_t image);

    Member member_;
    bool isOurs_;
    int64_t image_;
    vz::Node* aboveHead_ = nullptr;
    vz::ProgressBar* life_ = nullptr;
};

/// The icon of a member at the screen's edge: whether they are still standing, and how many they have beaten.
class HeadItem : public vz::Node
{
public:
    HeadItem(const Member& member, bool isOurs);
    void build() override;
    /// Highlights the member who is fighting.
    void showTurn(bool isOn);
    void showInfo();
    void showHp(int64_t hp);
    void showTribleKill();

private:
    Member member_;
    bool isOurs_;
    vz::Node *light_ = nullptr, *info_ = nullptr, *badge_ = nullptr;
    vz::Label* name_ = nullptr;
    PlayerHeadIcon* head_ = nullptr;
};

/// A member's card that slides in before a fight; both meet in the middle of the screen.
class FighterIntroCard : public vz::Node
{
public:
    explicit FighterIntroCard(bool isOurs);
    /// Slides in, stays a while and leaves. `isFirst`: with a banner, for the one who strikes first.
    void show(const Member& member, bool isFirst, float life);

    static constexpr float SLIDE = .2f, STAY = 1.5f;

private:
    bool isOurs_;
};

/// The amount of life lost, as a number that rises and removes itself.
class NumEffect : public vz::Node
{
public:
    explicit NumEffect(int64_t amount) : amount_(amount) {}
    void build() override;

private:
    int64_t amount_;
};

}
