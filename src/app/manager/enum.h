#pragma once

// Constants that the whole game shares, by topic.
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/guide.h"
#include "app/manager/constants/guild.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
