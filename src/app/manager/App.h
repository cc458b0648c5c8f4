#pragma once
#include "app/manager/TimeUtils.h"
#include "vz/Events.h"
#include <memory>
#include <string>
#include <vector>

class ActivityModel;
class ArenaModel;
class AttrStyleType1;
class BagModel;
class BaseScene;
class BotModel;
class CarnivalModel;
class ChatModel;
class ConfigUtils;
class Configs;
class DialogQueue;
class DragonSoulModel;
class FriendsModel;
class GuideModel;
class GuildModel;
class HelperModel;
class InfiniteModel;
class LevelModel;
class MarqueeModel;
class MeleeModel;
class MineModel;
class NoticeModel;
class ParadiseModel;
class RechargeModel;
class RoleBase;
class RoleModel;
class Sockets;
class SpiritModel;
class TempleModel;
class Toasts;
class TopFightModel;
class UserModel;
class VantorPlaySdk;
class VantorSdk;
class WaitLoading;
class WishModel;

/// What the whole client shares: `app.events`, `app.scene`, the long-lived models. Most members are only declared here:
/// include the header of the one that you use.
struct App
{
    vz::Events events;
    TimeUtils timeUtils;
    std::unique_ptr<Sockets> sockets;
    Configs* configs;         // the files of the data tables
    ConfigUtils* configUtils; // their rows, settings and texts

    BaseScene* scene = nullptr; // the current scene
    std::unique_ptr<DialogQueue> dialogs;
    std::unique_ptr<Toasts> toasts;
    std::unique_ptr<WaitLoading> waitLoading;
    std::shared_ptr<AttrStyleType1> attrStyleType1; // messages about gained attributes
    std::shared_ptr<VantorSdk> vantorsdk;
    std::unique_ptr<VantorPlaySdk> vantorplaysdk;

    // Created when the player signs in.
    std::shared_ptr<UserModel> userModel;

    // Recreated when the server's day changes; each takes over the state of the one before it.
    std::shared_ptr<ActivityModel> activityModel;
    std::shared_ptr<RoleModel> roleModel;
    RoleBase& role() const; // the part of `roleModel` that most features need, with a lighter header
    std::shared_ptr<MarqueeModel> marqueeModel;
    std::shared_ptr<::GuildModel> GuildModel;

    // Made once, then kept.
    std::shared_ptr<GuideModel> guideModel;
    std::shared_ptr<LevelModel> levelModel;
    std::shared_ptr<NoticeModel> noticeModel;
    std::shared_ptr<WishModel> wishModel;
    std::shared_ptr<::CarnivalModel> CarnivalModel;
    std::shared_ptr<FriendsModel> friendsModel;
    std::shared_ptr<HelperModel> helperModel;
    std::shared_ptr<BotModel> botModel;
    std::shared_ptr<ChatModel> chatModel;

    // Created by the first screen that needs it, and gone with that screen.
    std::shared_ptr<ArenaModel> arenaModel;
    std::shared_ptr<MeleeModel> meleeModel;
    std::shared_ptr<TopFightModel> topFightModel;
    std::shared_ptr<ParadiseModel> paradiseModel;
    std::shared_ptr<TempleModel> templeModel;
    std::shared_ptr<InfiniteModel> infiniteModel;
    std::shared_ptr<MineModel> mineModel;
    std::shared_ptr<DragonSoulModel> dragonSoulModel;
    std::shared_ptr<SpiritModel> spiritModel;
    std::shared_ptr<RechargeModel> rechargeModel;
    std::shared_ptr<::BagModel> BagModel;

    std::string lang = "tw";     // the edition: who runs the game, whatever language the player reads
    std::string prefLang = "tw"; // the player's language
    std::vector<std::string> langs{"cn", "tw"};
    std::string _version = "1.0.0"; // of the client
    bool PACK_TISHEN_MODE = false;  // the build for an app store's review

    /// Only servers of these operators are offered; `sortOff` is added to their numbers to sort them. Without any entry
    /// all servers are offered.
    struct ServerPage
    {
        int64_t opid;
        int64_t sortOff;
    };
    std::vector<ServerPage> adjustConfig;

    bool isDevelopment = false;     // offers the developers' tools
    double frameInterval = 1 / 30.; // seconds

    bool isWaitKeyBack = false;       // the back key does nothing
    bool isBackgroundTimeOut = false; // the app was in the background for more than half an hour
    bool isZeroUpdate = false;        // the server's day has changed
    bool isFristFighting = false;     // the new player's first fight is running

    /// Restarts the client at the end of this step, with the login screen.
    std::function<void()> restart = [] {};
    std::function<void()> quit = [] {};

    App();
    ~App();
    App& operator=(App&&);
};

extern App app;
