/*
 * Shows the same agent controls three times: in a box whose maximum width the buttons change, with
 * the compact layout asked for, and disabled. The data is fixed and sits at module level, so the
 * three copies read the same entries, features and profile rows, while each copy keeps its own
 * choice and feature values in React state. A callback from the controls merges a patch into that
 * state, and the next render hands the result back down as the selected ids. The state is lost
 * when the page unmounts.
 */
import { useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentFeature } from "@/protocol/agent-records";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { ControlledAgentControls } from "@/providers/controls/controlled-agent-controls";
import { buildProviderDefinitions } from "@/providers/definitions/provider-definitions";
import { applyFeatureValues } from "@/providers/form/feature-values";
import { buildSelectableProviderSelectorProviders } from "@/providers/models/provider-rows";
import { Button } from "@/ui/controls/button";
import { Exhibit, Row } from "./_layout";

/**
 * Handed straight to map further down, which also passes an index and the array; just the first
 * argument is read. Id and label are equal, so a stored value such as "short" names its option
 * directly.
 */
const level = (id: string) => ({ id, label: id });
const mode = (id: string, label: string, icon: string) => ({ id, label, icon });
/**
 * The id is derived from the label: "Opus 5" becomes "opus-5", the form that Controls and
 * profileRows refer to. Renaming a model here therefore means changing those ids too. The first
 * name becomes the default and is the one with a description.
 */
const describeModels = (provider: string, names: readonly string[]) =>
  names.map((label, index) => ({
    provider,
    id: label.toLowerCase().replaceAll(" ", "-"),
    label,
    isDefault: index === 0,
    description: index === 0 ? "For most work" : undefined,
  }));

/**
 * The first entry has to keep its modes: Controls reads entries[0]!.modes!, and the assertions
 * would hide a reordering from the type checker. The others cover a list of 500 models, a provider
 * still loading and one that failed, the last two without models.
 */
const entries: ProviderSnapshotEntry[] = [
  {
    provider: "claude",
    status: "ready",
    enabled: true,
    label: "Claude",
    models: describeModels("claude", ["Sonnet 5", "Opus 5", "Haiku 5"]),
    modes: [
      mode("default", "Always ask", "Shield"),
      mode("plan", "Plan", "ShieldEllipsis"),
      mode("acceptEdits", "Accept file edits", "ShieldPlus"),
    ],
  },
  {
    provider: "many",
    status: "ready",
    enabled: true,
    label: "Model market",
    models: describeModels(
      "many",
      Array.from({ length: 500 }, (_, index) => `Model ${index + 1}`),
    ),
  },
  { provider: "slow", status: "loading", enabled: true, label: "Slow one" },
  {
    provider: "broken",
    status: "error",
    enabled: true,
    label: "Broken one",
    error: "The program could not be started.",
  },
];
const providers = buildSelectableProviderSelectorProviders(entries);
const features: AgentFeature[] = [
  { type: "toggle", id: "fast_mode", label: "Fast", icon: "zap", value: true },
  { type: "toggle", id: "auto_accept", label: "Accept all", icon: "shield-check", value: false },
  { type: "select", id: "style", label: "Style", value: "short", options: [level("short"), level("long")] },
];
/**
 * The name doubles as the id, so names must differ. The first row points at a model by its derived
 * id, "opus-5"; the second has an empty modelId and a summary that names no model.
 */
const profileRows = ["Reviewer", "Writer"].map((name, index) => ({
  id: name,
  provider: "claude",
  modelId: index === 0 ? "opus-5" : "",
  icon: index === 0 ? "eye" : "feather",
  color: index === 0 ? "sky" : "orange",
  name,
  summary: index === 0 ? "Claude · Opus 5 · Plan" : "Claude",
}));

export default function AgentControlsPage() {
  const [width, setWidth] = useState(700);
  return (
    <>
      <Exhibit title="Below a composer">
        <Row>
          {[700, 420, 320, 200].map((each) => (
            <Button key={each} size="xs" onPress={() => setWidth(each)}>
              {`${each} wide`}
            </Button>
          ))}
        </Row>
        <View style={[styles.composer, { maxWidth: width }]}>
          <Controls />
        </View>
      </Exhibit>
      <Exhibit title="In a narrow pane">
        <View style={styles.composer}>
          <Controls isCompactLayout />
        </View>
      </Exhibit>
      <Exhibit title="Without a host">
        <View style={styles.composer}>
          <Controls disabled />
        </View>
      </Exhibit>
    </>
  );
}

const openForm = () => {};

function Controls({ isCompactLayout, disabled = false }: { isCompactLayout?: boolean; disabled?: boolean }) {
  // Each starting id has to match an option: "opus-5" comes from describeModels, "high" from the
  // thinking list and "default" from the modes of the first entry.
  const [choice, setChoice] = useState({ provider: "claude", model: "opus-5", thinking: "high", mode: "default" });
  const [values, setValues] = useState({});
  // Spreads the choice of the current render, so one event should make one call. Two calls in a
  // row would both start from the same old choice, and the second would undo the first.
  const choose = (next: Partial<typeof choice>) => setChoice({ ...choice, ...next });
  return (
    <ControlledAgentControls
      model={{
        providers,
        selectedProvider: choice.provider,
        selectedModel: choice.model,
        // Provider and model travel in one patch for that reason. Called with "many" and
        // "model-7", it leaves thinking at "high" and mode at "default".
        onSelect: (provider, model) => choose({ provider, model }),
        isLoading: false,
        disabled,
        profiles: { rows: profileRows, applyProfile: openForm },
        onCreateProfile: openForm,
        onEditProfile: openForm,
        onEditProfiles: openForm,
        onRetryProvider: openForm,
      }}
      canSwitchProvider
      thinking={{
        options: ["low", "high", "xhigh"].map(level),
        selectedId: choice.thinking,
        onSelect: (thinking) => choose({ thinking }),
      }}
      mode={{
        provider: "claude",
        providerDefinitions: buildProviderDefinitions(entries),
        modeOptions: entries[0]!.modes!,
        selectedModeId: choice.mode,
        onSelectMode: (id) => choose({ mode: id }),
        disabled,
      }}
      features={{
        features: applyFeatureValues(features, values),
        // Collects just the features that were changed, keyed by id: turning off "fast_mode" first
        // gives { fast_mode: false }, and later changes are added beside it.
        onSetFeature: (id, value) => setValues({ ...values, [id]: value }),
      }}
      disabled={disabled}
      isCompactLayout={isCompactLayout}
    />
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  composer: {
    flexDirection: "row",
    padding: spacing[2],
    borderRadius: borderRadius["2xl"],
    backgroundColor: colors.surface1,
  },
}));
