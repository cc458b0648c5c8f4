#pragma once

/// Before the game ends. The publisher's program asks in its own way where there is one.
void askToQuit();
/// The question is open. To ask again takes it back.
bool isAskingToQuit();
