#pragma once
#include <google/protobuf/message.h>

// For which replies the player has to wait. Until they come, the game takes no taps: see
// `MyApp::takeNoTapsWhileWaiting`.

/// Requests that don't keep the player waiting: whatever he taps next, they cost nothing and take effect once.
bool letsPlayerGoOn(const google::protobuf::Message& request);
/// Questions for what the player is about to change or to buy. His taps would be for what isn't there yet.
bool loadsForChanges(const google::protobuf::Message& request);

/// Requests that may be sent again while an equal one is unanswered: chat lines, steps of which each tap counts, and
/// the confirmation of a training, which is only for those before it.
bool mayRepeat(const google::protobuf::Message& request);
/// Requests of which only the last one counts. An equal one is sent again once the player has changed his mind: he may
/// turn something on, off and on again.
bool replacesEarlier(const google::protobuf::Message& request);
