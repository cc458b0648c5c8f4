#pragma once
#include "app/manager/constants/activities.h"
#include <cstdint>

/// Names that server, model and screens of the operators' activities share.
namespace FestivalDefine {

// The id of an activity is its kind and number: "task_101".
inline constexpr const char* KEY_NAME_EXCHANGE = "activity";
inline constexpr const char* KEY_NAME_TASK = "task";
inline constexpr const char* KEY_NAME_DISCOUNT = "goods";

inline constexpr int TYPE_EXCHANGE = activity_type::AC_EXCHANGE;
inline constexpr int TYPE_TASK = activity_type::AC_TASK;
inline constexpr int TYPE_DISCOUNT = activity_type::AC_DISCOUNT;

/// The `client_mark` of activities with a page of their own. Every other value is a function, which has to be unlocked.
enum Mark : int64_t {
    MARK_TASK_CARDS = 1000001, // tasks on cards instead of in rows
    MARK_NOTICE = 88888888,    // only a text
    MARK_RETURN_EXCHANGE = 99999997,
    MARK_RETURN_LEVEL = 99999998,
    MARK_RETURN_VIP = 99999999,
};

/// The third `ActivityPlace`.
inline constexpr int ACTIVITY_POS_RETURNING = 3;

enum TaskShowType { TASK_SHOW_TYPE_NORAML, TASK_SHOW_TYPE_RECHARGE };

}
