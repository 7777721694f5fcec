#pragma once

namespace zeb::main {
class Command;
}

namespace zeb::trajectory {

/// Held by the one command that plays a result. Others are refused it, and do not wait.
class PlaybackTurn
{
public:
    explicit PlaybackTurn(zeb::main::Command& command);
    ~PlaybackTurn();
    PlaybackTurn(const PlaybackTurn&) = delete;
    PlaybackTurn& operator=(const PlaybackTurn&) = delete;

    /// False when another command has it.
    explicit operator bool() const { return m_IsHeld; }

private:
    const bool m_IsHeld;
};

/// Any thread. Steps are shown on the application thread, so after a call there none follows.
void stopPlayback();

} // namespace zeb::trajectory
