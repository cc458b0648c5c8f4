// Precompiled for the tests of the whole game.
#pragma once
#include "server.h"
#include "views.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>
