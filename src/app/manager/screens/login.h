#pragma once
#include "vz/Screens.h"

/// Says that a new day has begun on the server. Leads to the home screen.
inline constexpr vz::Screen<> NEW_DAY_DIALOG{"NewDayDialog"};

/// Asks for the account name when the SDK has no login of its own.
inline constexpr vz::Screen<> LOGIN_DIALOG{"LoginDialog"};

/// The operators' notices.
inline constexpr vz::Screen<> NOTICE_DIALOG{"NoticeDialog"};
inline constexpr vz::Screen<> SELECT_SERVER_DIALOG{"SelectServerDialog"};

/// Content, title and button.
inline constexpr vz::Screen<std::string, std::string, std::string> UPDATE_DIALOG{"UpdateDialog"};
inline constexpr vz::Screen<> LANG_SET_DIALOG{"LangSetDialog"};

/// Developers' switches and commands.
inline constexpr vz::Screen<> SETTING_DIALOG{"SettingDialog"};
inline constexpr vz::Screen<> DEV_TOOLS_DIALOG{"DevToolsDialog"};

/// Gift codes.
inline constexpr vz::Screen<> EXCHANGE_AWARD_CODE_DIALOG{"ExchangeAwradCodeDialog"};

/// The login scene's answer to `getTopViewName`.
inline constexpr const char* LOGIN_SCENE = "LoginScene";
