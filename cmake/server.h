// Precompiled for the server.
#pragma once
#include "message/ladder.pb.h"
#include "message/login.pb.h"
#include "rules.h"
#include "save/save.pb.h"
#include <deque>
#include <random>
