#pragma once
#include "app/models/logic/Battle.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/battle/FrameEvents.h"
#include "vz/Sprite.h"
#include <map>

namespace battle {

class BattleRole;

/// The battlefield on the screen: places, fighters and the camera. The camera moves and scales the layer with the
/// fighters; a shake moves the layer around it.
class BattleField : public vz::Node
{
public:
    BattleField();
    void build() override;

    void showBackground(const BackgroundOptions& options);
    BattleBGBase* background() const { return bgPanel_; }

    vz::Node* layer() const { return sceneLayer_; }    // fighters and effects
    vz::Node* texts() const { return textContainer_; } // numbers and words above them
    vz::Sprite* mask() const { return mask_; }         // dims all units without a part in an ultimate

    // --- places. A fight can move on to the right, by half a screen a wave.
    int screenIndex = 0;
    static vz::Vec2 slotOf(int side, int place);
    enum Row { FRONT_ROW, BACK_ROW };
    static constexpr int MIDDLE_COLUMN = 1;
    /// Places are numbered from 1: three in the front row, then three in the back row.
    static constexpr int placeAt(int row, int column) { return row * 3 + column + 1; }
    vz::Vec2 getStartPosition(int side, int place) const;
    /// Shows a text near a point of the field, where it can be read: on the screen, not behind the controls, and not on
    /// another recent text. Its size on the screen doesn't depend on the camera. Other texts may cover it after
    /// `readSeconds`.
    void showText(const vz::Ptr<vz::Node>& text, vz::Size extent, vz::Vec2 at, double readSeconds = .6);
    vz::Vec2 getSideCenterPosition(int side) const;
    vz::Vec2 getCenterPosition() const { return getCenterPosition(screenIndex); }
    static vz::Vec2 getCenterPosition(int screen);
    /// Units that stand lower are drawn in front.
    static constexpr int getZOrderByY(float y) { return GROUND_Z - static_cast<int>(y); }

    static constexpr int GROUND_Z = 70000;
    static constexpr int TOP_Z = 85000; // for the caster and the targets of an ultimate

    bool playsStory = false;   // a story plays here: fighters don't show their buffs
    bool isFirstFight = false; // the very first fight: no health bars, and the player's heroes can't fall

    // --- roles
    using Roles = std::map<int, BattleRole*>; // by the unit's `rid`
    const Roles& getAllRoles() const { return roles_; }
    BattleRole* createRole(logic::Unit& unit);
    /// Adds a role that a story has created.
    void addRole(const vz::Ptr<BattleRole>& role);
    void removeRole(int rid);
    BattleRole* getRole(const logic::Unit* unit) const;
    BattleRole* getRoleBySideAndPlace(int side, int place) const;
    /// "npc11" to "npc26" mean places in a battle; anything else is a name from a story.
    BattleRole* getRoleByStoryId(const std::string& id) const;
    /// Keeps a role for the same fighter's unit in the next wave.
    void changeRoleId(int from, int to);

    // --- camera
    float baseZoom = 1;               // the usual zoom
    bool ignoresCameraLimits = false; // an ultimate shows a backdrop of its own
    vz::Vec2 focus() const { return focus_; }
    float focusScale() const { return focusScale_; }
    /// Points the camera at a point of the field. Unless it `ignoresLimits`, the background always fills the screen.
    void focusAt(vz::Vec2 at, float scale, float seconds = 0, std::function<void()> done = {},
                 bool ignoresLimits = false);
    /// The nearest point around which the background fills the screen.
    vz::Vec2 clampToView(vz::Vec2 at, float scale) const;
    /// Shows the whole screen again.
    void focusFightMode() { focusAt(getCenterPosition(), baseZoom, CAMERA_SECONDS); }
    static constexpr float CAMERA_SECONDS = .15f; // for most moves
    bool isCameraReset() const;

    // --- shakes: one is shown at a time. Styles 1 to 4; 0 frames: the style's usual duration.
    int shake(int style, int frames = 0);
    void stopShake(int id);
    void clearShake();

    /// Runs an event of a spell's row that belongs to a frame of the caster's action: camera or shake.
    void runFrameEvent(const FrameEvent& event, BattleRole& role);

private:
    struct Shake
    {
        int id;
        int style;
        int frames;
    };
    BattleRole* roleInEvent(const std::string& id, BattleRole& caster) const;
    BattleBGBase::Range backgroundRange() const;
    BattleBGBase::Range zoomedRange() const;
    bool isBehindControls(vz::Vec2 place, vz::Size extent) const;
    bool isFreeForText(vz::Vec2 place, vz::Size extent) const;
    vz::Vec2 placeForText(vz::Vec2 at, vz::Size extent) const;
    vz::Vec2 nearBackground(vz::Vec2 at) const;
    float fillScreen(float x) const;
    void moveCamera(vz::Vec2 to, float seconds, std::function<void()> done);
    void updateShakeShow();
    void shakeStep();

    vz::Node* container_ = nullptr;
    vz::Node* sceneLayer_ = nullptr;
    vz::Node* textContainer_ = nullptr;
    vz::Sprite* mask_ = nullptr;
    BattleBGBase* bgPanel_ = nullptr;
    Roles roles_;

    vz::Vec2 focus_;
    float focusScale_ = 1;
    vz::Vec2 cameraTarget_; // target of the camera's last move

    struct Text
    {
        vz::Ref<vz::Node> node;
        vz::Size size;
        vz::Vec2 at; // on the screen
    };
    std::vector<Text> recentTexts_; // in the order in which they appeared

    std::vector<Shake> shakes_;
    int lastShakeId_ = 1;
    int shownShakeId_ = 0;
};

}
