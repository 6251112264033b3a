/*
 * Derives harmonics from a few settings, a random seed and an optional sample. A moved row, a new
 * seed, a dragged position mark and a loaded file take the same path: the input is written to the
 * generator, then Regenerate recomputes the harmonics, posts what changed through the link,
 * refreshes the window and notifies. Actualise copies the results out under the generator's lock,
 * and the graphs draw from those copies rather than from the generator. Opening the window may
 * load the sample again, but does not regenerate, so the harmonics stay as they were.
 */
#include "graphs/signal/NySignalGeneratorEditorHarmonicsGenerator.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "controls/values/NyKnob.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/signal/SignalSnapshot.h"
#include "graphs/signal/SignalWindowParts.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "modulation/ModulationEditors.h"
#include "modulation/NySignalGenerator.h"

namespace {

constexpr char WindowHelp[] =
    "<name>Harmonics generator</name> is a powerful tool, that can generate various harmonics-based timbres "
    "and even analyze a sample file and extract harmonics from it.";
constexpr char GeneratorHelp[] =
    "<name>Generator panel</name> contains parameters of the harmonics generator. By touching any of the "
    "parameters, the harmonics are changed, however only <reference>Random seed</reference> button changes "
    "the structure completely. Other parameters can be used to tweak the results.";
constexpr char HarmonicityHelp[] =
    "<name>Harmonicity</name> controls the ratio between natural harmonics and those, which sound "
    "disharmonically (despite the title \"harmonics\"). Assuming 1st harmonic is the fundamental, 2nd "
    "harmonic is 1 octave above, 4th is 2 octaves above, both can be considered very natural. 3rd harmonic "
    "is a 1 octave and 5th above the fundamental, and is still pretty harmonic, but less than octaves. 5th "
    "harmonic is 2 octaves and major 3rd above the fundamental. Such a tone may sound very disharmonic in "
    "minor scales for example. Higher harmonics are often very disharmonic and create a typical ringing "
    "timbres. <p>When harmonicity parameter is set to 100%, only octaves are allowed. By lowering the value "
    "more and more disharmonic harmonics are created and with 0% all frequencies are allowed. For values "
    "below 0% disharmonics are preferred, hence you can expect more ringing timbres.";
constexpr char SlopeHelp[] =
    "<name>Slope</name> defines the amount of higher harmonics compared to lower ones. When 0%, the higher "
    "harmonics have the same levels as lower ones. Typically you use values below 0%, which attenuates the "
    "higher harmonics making the resulting sound darker. Similarly values above 0% make the sound brighter.";
constexpr char FullnessHelp[] =
    "<name>Fullness</name> controls the number of generated harmonics. With values around 0% the resulting "
    "timbers will contain only a few harmonics making the sound clear. Higher values increase number of "
    "harmonics making the timbre rich.";
constexpr char FundamentalMinimumHelp[] =
    "<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st harmonic). Most "
    "sounds have the fundamental very strong as it carries the pitch.";
constexpr char NewSeedHelp[] = "<name>Random seed button</name> generates a new series of harmonics. "
                               "Pressing this button will create a whole new timbre.";
constexpr char PostProcessorHelp[] =
    "<name>Post-processor panel</name> contains parameters of the harmonics post-processor. The generator "
    "and sample analyzer first create a series of harmonics, the timbre. These harmonics are mixed depending "
    "on the <reference>Sample ratio</reference> parameter. After that the post-processor is engaged, which "
    "can further transform the harmonics in several ways.";
constexpr char SharpenHelp[] =
    "<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase the level "
    "of silent harmonics, while values above 0% decrease it.";
constexpr char NoiseHelp[] = "<name>Noise</name> defines amount of noise added to the timbre. Noise can make "
                             "the results dirty providing much richer timbres.";
constexpr char CleanHelp[] = "<name>Clean</name> controls the threshold of a gate. It basically attenuates "
                             "or removes harmonics below this level making the output cleaner.";
constexpr char CompressHelp[] = "<name>Compress</name> smallers dynamic range of the harmonics by increasing "
                                "levels of the silent ones, but keeping levels of the loud ones.";
constexpr char HarmonizeHelp[] =
    "<name>Harmonize</name> creates additional higher harmonics from existing ones. This is especially "
    "useful to transform rich dirty disharmonic timbres into similarly rich but more harmonic timbres.";
constexpr char SampleAnalyzerHelp[] =
    "<name>Sample analyzer panel</name> contains paramters of the sample analyzer. If there is no sample "
    "loaded, the sample analyzer is turned off. Note that the samples are not stored with the plugin "
    "settings, only path to the target sample file is stored, so it can be used only on the same computer. "
    "However generated harmonics are not destroyed until you modify the settings somehow.";
constexpr char SampleRatioHelp[] =
    "<name>Sample ratio</name> controls the ratio between the harmonics generator and the sample analyzer. "
    "When this is 0% the sample analyzer is disabled. When this is 100% the harmonics generator is disabled.";
constexpr char FileHelp[] = "<name>Load file button</name> lets you select a sample file to analyzer.";
constexpr char SampleHelp[] =
    "<name>Sample graph</name> shows the analyzed sample and contains a position mark which shows the "
    "position in the sample which is analyzed and the harmonics are extracted from. You can drag this "
    "vertical line to specify this position.";
constexpr char PeriodHelp[] =
    "<name>Period graph</name> shows the image of one period of the analyzed signal.";

// The skin shows no name on a knob, so it gets a label. Two stand in a row.
NyControlValue& AddNamedKnob(
    NyControl& panel, const NyContentHandle& label, const NyString& id, NyControlValue::Held value)
{
    // The first knob of a panel creates the grid and the later ones share it. Four columns hold
    // two pairs of label and knob, so Harmonicity and Slope fill the first row, Fullness and
    // Fundamental minimum the second. A panel that already has another layout gets no grid, hence
    // the rows are added before anything else.
    if (panel.GetLayouts().IsEmpty())
        panel.AddLayout<NyLayoutGrid>(4);
    auto& knob = panel.Add<NyKnob>(id, std::move(value));
    AddLabeledControl(panel, label, knob);
    knob.placing.ratio.x = 0;
    return knob;
}

} // namespace

// Describes one setting for AddRow, which translates the label and the help but uses the id as it
// is. The texts are string constants, as FromConstant expects. A row that leaves out the range
// gets the defaults of SignalSettingRange.
struct NySignalGeneratorEditorHarmonicsGenerator::Row {
    const char* label;
    const char* id;
    const char* help;
    SignalSettingRange range = {};
};

NySignalGeneratorEditorHarmonicsGenerator::NySignalGeneratorEditorHarmonicsGenerator(NyControl* ownerWindow,
    NySignalGenerator& edited, NySignalGeneratorEditorLink& generatorEditor, NyValueControlKind kindOfRows)
    : NyWindow(ownerWindow, "NySignalGeneratorHarmonicsGenerator", Translate("Harmonics generator"),
        NyCaptionType::Normal)
    , generator(edited)
    , link(generatorEditor)
    , rowKind(kindOfRows)
{
    // The values live in the generator, so the window does not save the state of its controls as a
    // second copy.
    saving.saveSubControlState = false;
    SetHelp(Translate(WindowHelp));
    NyDialogButtonBar::CreateClose(*this);
    auto& top = AddLayout<NyLayoutTop>();
    top.Add(AddGeneratorPanel());
    top.Add(AddPostProcessorPanel());
    SetClientControl(&AddSampleAnalyzerPanel());

    // The sample has to be back in the generator before Actualise copies it, or its graph would
    // start out empty. Actualise also writes to the log, so both follow the creation of the
    // panels.
    ReloadSample();
    Actualise();
}

NyControl& NySignalGeneratorEditorHarmonicsGenerator::AddGeneratorPanel()
{
    NySignalHarmonics& harmonics = generator.harmonics;
    NyPanel& panel = AddCaptionedPanel(*this, "Generator", "Generator", GeneratorHelp);
    AddRow(panel, {"Harmonicity", "Harmonicity", HarmonicityHelp, {-1, 0.5}}, harmonics.harmonicity);
    AddRow(panel, {"Slope", "Slope", SlopeHelp, {-1, -0.5}}, harmonics.slope);
    AddRow(panel, {"Fullness", "Fullness", FullnessHelp, {0, 0.5}}, harmonics.fullness);
    AddRow(panel, {"Fundamental minimum", "FundamentalMinimum", FundamentalMinimumHelp, {0, 0.75}},
        harmonics.fundamentalMinimum);

    auto& newSeed = panel.Add<NyButton>("NewSeed", NyContentHandle::FromString(Translate("Random seed")));
    newSeed.SetHelp(Translate(NewSeedHelp));
    newSeed.ClickEvent.Connect(this, &NySignalGeneratorEditorHarmonicsGenerator::OnNewSeed);
    panel.AddLayout<NyLayoutTop>().Add(newSeed);
    return panel;
}

NyControl& NySignalGeneratorEditorHarmonicsGenerator::AddPostProcessorPanel()
{
    NySignalHarmonics::PostProcess& post = generator.harmonics.postProcess;
    NyPanel& panel = AddCaptionedPanel(*this, "PostProcessor", "Post-processor", PostProcessorHelp);
    // Sharpen works in both directions, so its range reaches down to -1. The other four settings
    // keep the default range.
    AddRow(panel, {"Sharpen", "Sharpen", SharpenHelp, {-1, 0}}, post.sharpen);
    AddRow(panel, {"Noise", "Noise", NoiseHelp}, post.noise);
    AddRow(panel, {"Clean", "Clean", CleanHelp}, post.clean);
    AddRow(panel, {"Compress", "Compress", CompressHelp}, post.compress);
    AddRow(panel, {"Harmonize", "Harmonize", HarmonizeHelp}, post.harmonize);
    return panel;
}

NyControl& NySignalGeneratorEditorHarmonicsGenerator::AddSampleAnalyzerPanel()
{
    NyPanel& panel = AddCaptionedPanel(*this, "SampleAnalyzer", "Sample analyzer", SampleAnalyzerHelp);
    AddRow(panel, {"Sample ratio", "SampleRatio", SampleRatioHelp, {0, 1}}, generator.harmonics.sampleRatio);

    auto& file = panel.Add<NyButton>("File", NyContentHandle::FromString(Translate("Load file")));
    file.SetHelp(Translate(FileHelp));
    file.ClickEvent.Connect(this, &NySignalGeneratorEditorHarmonicsGenerator::OnAnalyseFile);
    panel.AddLayout<NyLayoutTop>().Add(file);

    // Holds the message of the last analysis, which Actualise fetches from the generator; the user
    // can't type into it.
    log = &panel.Add<NyMultiLineEdit>("Log");
    log->SetControlType(NyControlType::Panel);
    log->SetReadOnly(true);
    log->SetRequestedLines(2);
    log->placing.ratio.y = 0;
    panel.AddLayout<NyLayoutBottom>().Add(*log);

    // The mark moves the window's own copy of the position, not the generator's field, which may
    // only be touched under the lock. OnPositionMoved carries the new value over.
    positionMark.value = &samplePosition;
    positionMark.colorIndex = NyStdColor::Red;
    positionMark.ChangeEvent.Connect(this, &NySignalGeneratorEditorHarmonicsGenerator::OnPositionMoved);
    // AddImage puts its editor into the panel's last layout, so this one must be added right
    // before the two images to have them side by side.
    panel.AddLayout<NyLayoutHorizontal>();
    NyGraphEditor& whole = AddImage(panel, "Sample", "Sample", SampleHelp);
    whole.AddGraph(positionMark);
    whole.AddGraph(sampleImage);
    AddImage(panel, "SamplePeriod", "Period", PeriodHelp).AddGraph(periodImage);
    return panel;
}

void NySignalGeneratorEditorHarmonicsGenerator::AddRow(NyControl& panel, const Row& row, double& setting)
{
    const auto label = NyContentHandle::FromString(Translate(NyString::FromConstant(row.label)));
    const NyString id = NyString::FromConstant(row.id);
    NyControlValue::Held value = BindSetting(generator, setting, row.range);
    // Knobs need the grid and label of AddNamedKnob; other kinds get their label from the common
    // helper. What follows treats both alike.
    NyControlValue& control = rowKind == NyValueControlKind::Knob
        ? AddNamedKnob(panel, label, id, std::move(value))
        : *AddLabelledValueControl(panel, rowKind, label, id, std::move(value));
    control.SetHelp(Translate(NyString::FromConstant(row.help)));
    // A moved row regenerates the harmonics and is also relayed to the link as a change of the
    // harmonic settings. Seed, position and file have no such relay and go through Regenerate
    // alone.
    control.NotifyEvent.Connect(this, &NySignalGeneratorEditorHarmonicsGenerator::Regenerate);
    control.NotifyEvent.RelayTo(link.HarmonicsChangedEvent);
}

NyGraphEditor& NySignalGeneratorEditorHarmonicsGenerator::AddImage(
    NyControl& panel, const NyString& id, const NyString& caption, const NyString& help)
{
    auto& editor = panel.Add<NyGraphEditor>(id);
    editor.SetCaption(Translate(caption), NyCaptionType::Small);
    editor.SetHelp(Translate(help));
    editor.geometry.minClientSize = {250, 150};
    editor.options.bottomLabels = false;
    // Both images show waveforms, which swing around zero, so the axis is symmetric.
    editor.leftAxis.range = {-1, 1};
    editor.leftAxis.renderer = &levelAxis;
    panel.GetLayouts().Last()->Add(editor);
    return editor;
}

void NySignalGeneratorEditorHarmonicsGenerator::Actualise()
{
    // One lock covers the four copies, so the message, sample, period and position shown together
    // belong to the same state of the generator.
    NyLockGuard guard(generator.Lock());
    const NySignalHarmonics& harmonics = generator.harmonics;
    const NyString message = harmonics.analysisMessage;
    // Keeps the sample shown so far alive until the function ends. The image thus never points at
    // freed audio before it is switched, and a new sample can't turn up at the old address and
    // pass for the same one.
    const auto shownBefore = std::exchange(sample, harmonics.sample);
    period = harmonics.extractedPeriod;
    samplePosition = harmonics.samplePosition;
    guard.Unlock();

    log->SetText(message);
    // The sample is immutable and shared, so the same pointer means the same audio and the image
    // can stay. The period is copied into the same member each time, so its address says nothing
    // and its image is always set anew.
    if (sample != shownBefore)
        sampleImage.SetAudio(sample.get());
    periodImage.SetAudio(&period);
    Invalidate();
}

// Settings keep only the path of the sample.
void NySignalGeneratorEditorHarmonicsGenerator::ReloadSample()
{
    NyLockGuard guard(generator.Lock());
    const NyString path = generator.harmonics.sampleFilePath;
    // A sample already in the generator is not read again, and without a path there is nothing to
    // read. Returning here releases the lock through the guard.
    if (generator.harmonics.sample || path.IsEmpty())
        return;
    // Reading a file can take long, so the lock is not held during it; SetSample takes it again
    // for the exchange.
    guard.Unlock();
    try {
        NyAudioSample loaded;
        loaded.LoadFile(path);
        SetSample(std::move(loaded), path);
    } catch (const NyException&) {
        // The settings may come from another machine. Their harmonics stay as they are.
    }
}

void NySignalGeneratorEditorHarmonicsGenerator::SetSample(NyAudioSample&& loaded, const NyString& path)
{
    // The new sample is built before the lock is taken. After the swap this pointer holds the old
    // one, and as the guard is declared later it is destroyed first, so the old audio, if this was
    // its last owner, is freed with the lock already released.
    auto shared = std::make_shared<const NyAudioSample>(std::move(loaded));
    const NyLockGuard guard(generator.Lock());
    generator.harmonics.sample.swap(shared);
    generator.harmonics.sampleFilePath = path;
}

void NySignalGeneratorEditorHarmonicsGenerator::Regenerate()
{
    // The snapshot must be taken before the harmonics are generated, as PostChanges compares it
    // with the generator to find what to report. NotifyEvent goes last, when the window already
    // shows the result.
    const SignalSnapshot before(generator);
    generator.GenerateHarmonics();
    before.PostChanges(generator, link, this);
    Actualise();
    PostNotify();
}

void NySignalGeneratorEditorHarmonicsGenerator::OnNewSeed()
{
    // The seed is set under the lock, as the generator may be in use elsewhere. The rows keep
    // their values, so only the random part of the result is renewed.
    NyValueBinding<std::uint64_t>(&generator.harmonics.seed, &generator.Lock()).Set(NyRandom64.Next());
    Regenerate();
}

void NySignalGeneratorEditorHarmonicsGenerator::OnPositionMoved()
{
    // Has to precede Regenerate, whose Actualise reads the position back from the generator. If
    // the mark went from 0.2 to 0.6 and this were left out, it would jump back to 0.2.
    NyValueBinding<double>(&generator.harmonics.samplePosition, &generator.Lock()).Set(samplePosition);
    Regenerate();
}

void NySignalGeneratorEditorHarmonicsGenerator::OnAnalyseFile()
{
    LoadChosenAudioFile(
        *this, Translate("Analyse audio file"), [this](NyAudioSample&& loaded, const NyString& path) {
            // Unlike ReloadSample, a file chosen by the user is followed by Regenerate, so the
            // harmonics change at once. The sample must be in place first, since generating reads
            // it from the generator.
            SetSample(std::move(loaded), path);
            Regenerate();
        });
}
