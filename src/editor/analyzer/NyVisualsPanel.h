#pragma once

#include "analysis/QuellmereAudioEffectPlugin.h"
#include "editor/analyzer/FollowTracks.h"
#include "gui/NyPanel.h"

class NyButton;
class NyEdit;
class NyScroller;

// The name and the looks of this instance, and a row for every track. NotifyEvent tells that the user has
// shown or hidden one; all other changes go to every editor through the list of the tracks.
class NyVisualsPanel final : public NyPanel {
public:
    NyVisualsPanel(NyControl* parent, const NyString& id, QuellmereAudioEffectPlugin& shownEffect);
    ~NyVisualsPanel() override;

    // Follows the tracks and their looks.
    void RebuildRows(std::span<const NyTrackPointer> tracks);
    void Refresh();

private:
    class TrackRow;

    void BuildForm();
    void BuildTrackList();
    void ShowOwnLooks();

    QuellmereAudioEffectPlugin& effect;
    NyTrackLooks shownLooks; // the controls of the form edit these
    bool isShownDisabled = false;

    NyEdit* nameEdit = nullptr;
    NyButton* disableButton = nullptr;
    NyScroller* trackList = nullptr;
    NyLayout* rowLayout = nullptr;
    std::vector<std::unique_ptr<TrackRow>> rows;
};
