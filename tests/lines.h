#pragma once

/// Waits until everything that connections within this process have sent has arrived. That may take a moment on a busy
/// machine, and without waiting a run wouldn't repeat exactly.
void waitForDelivery();
