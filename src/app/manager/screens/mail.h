/*
 * Declares the mail screen, registered as "MailViewNew" and opened without arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> MAIL_VIEW{"MailViewNew"};
