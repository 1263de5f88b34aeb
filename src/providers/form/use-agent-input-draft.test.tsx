/*
 * Runs `useAgentInputDraft` against a fake host, with the real preferences store and a real query
 * client. The host's answers come from `entries` and from the `features` map, which a test may
 * change before the next request. Each test mounts the hook, waits until the form and its switches
 * have settled, acts through the returned controls, and then looks at the form, the stored
 * preferences or the number of renders. The store outlives a test, so the preferences are set
 * again before each one.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { keyValueStore } from "@/device/key-value-store";
import type { AgentFeature } from "@/protocol/agent-records";
import type { DraftCommandConfig, ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { providersSnapshotQueryKey } from "@/replica/server-data/query-keys";
import { getFormPreferencesStore } from "./form-preferences-store";
import { useAgentInputDraft } from "./use-agent-input-draft";

/**
 * Mock factories are lifted above the imports, so what they share with the tests has to be lifted
 * as well.
 */
const { features, asked } = vi.hoisted(() => ({
  features: new Map<string, AgentFeature[]>(),
  asked: [] as DraftCommandConfig[],
}));

/**
 * The default model is second on purpose: choosing the default and choosing the first give
 * different results. `fields` is spread last, so an explicit undefined removes a list.
 */
const entry = (provider: string, fields: Partial<ProviderSnapshotEntry> = {}): ProviderSnapshotEntry => ({
  provider,
  status: "ready",
  enabled: true,
  models: ["big", "small"].map((id) => ({ provider, id, label: id, isDefault: id === "small" })),
  modes: [{ id: "ask", label: "Ask" }],
  defaultModeId: "ask",
  ...fields,
});
/**
 * Two providers are loading, but only "looked at again" still has models, so it can be chosen and
 * "slow" can't.
 */
const entries = [
  entry("a"),
  entry("b"),
  entry("slow", { status: "loading", models: undefined, modes: undefined }),
  entry("looked at again", { status: "loading" }),
];

vi.mock("@/session/host-features", () => ({ useHostFeature: () => true, useHostLacksFeature: () => false }));
vi.mock("@/host-runtime/use-host-runtime", async () => {
  const client = {
    // `entries` is not lifted like `features`. It is read only when the snapshot is asked for, and
    // by then the module has run.
    getProvidersSnapshot: async (): Promise<ProvidersSnapshotPayload> => ({
      requestId: "r",
      entries,
      generatedAt: "2026-01-01T00:00:00Z",
    }),
    async listProviderFeatures(config: DraftCommandConfig) {
      asked.push(config);
      return { provider: config.provider, features: features.get(config.provider), fetchedAt: "" };
    },
  };
  // The same client is put into session "s", so code that takes its client from the session meets
  // the fake host too. The cast is needed because only two methods exist.
  const { sessionStore } = await import("@/session/session-store");
  sessionStore.getState().initializeSession("s", client as unknown as DaemonClient);
  return { useHostRuntimeClient: () => client, useHostRuntimeIsConnected: () => true };
});

const toggle = (id: string): AgentFeature => ({ type: "toggle", id, label: id, value: false });
/**
 * No provider here lists the mode "gone", so a form that shows "ask" after applying this has
 * replaced it.
 */
const profile = (provider: string, featureValues = {}) => ({
  provider,
  modelId: "big",
  modeId: "gone",
  thinkingOptionId: "",
  featureValues,
});

beforeEach(async () => {
  asked.length = 0;
  features.clear();
  for (const { provider } of entries) features.set(provider, [toggle("fast"), toggle("auto_accept")]);
  // The function ignores the current record, so choices remembered by an earlier test are dropped.
  await getFormPreferencesStore()
    .getState()
    .updatePreferences(() => ({ provider: "a" }));
});

async function mount(initialFeatureValues = {}) {
  const queryClient = new QueryClient();
  const renders = vi.fn<() => void>();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  );
  const hook = renderHook(
    () => {
      renders();
      // Made afresh each time, as screens do.
      const composer = {
        initialServerId: "s",
        initialValues: {},
        initialFeatureValues,
        isVisible: true,
        lockedWorkingDir: " /w ",
      };
      return useAgentInputDraft({ draftKey: "k", composer });
    },
    { wrapper },
  );
  // Reads the result at the time of the call. A state kept in a variable would be that of an older
  // render.
  const state = () => hook.result.current.composerState;
  // The two switches arrive only after the snapshot has come and a provider is filled in, so tests
  // start from a settled form.
  await waitFor(() => expect(state().agentControls.features).toHaveLength(2));
  return { queryClient, renders, state, draft: () => hook.result.current };
}

test("a choice is in the form at once, and on the device with one writing", async () => {
  const write = vi.spyOn(keyValueStore, "setItem");
  const { state } = await mount();
  expect(state()).toMatchObject({
    selectedProvider: "a",
    selectedModel: "",
    effectiveModelId: "small",
    selectedMode: "ask",
  });
  // The directory was given as " /w " and is asked for trimmed; the empty model has become the
  // default one.
  expect(state().commandDraftConfig).toEqual({ provider: "a", cwd: "/w", modeId: "ask", model: "small" });
  // Leaves out whatever was written while mounting, so that the count below is of choices only.
  write.mockClear();
  await act(async () => state().agentControls.onSelectProviderAndModel("slow", "x"));
  // A refused provider returns before the dispatch and before the write, so neither the form nor
  // the device has changed.
  expect([state().selectedProvider, write.mock.calls.length]).toEqual(["a", 0]);
  await act(async () => state().agentControls.onSelectProviderAndModel("b", "big"));
  expect(state()).toMatchObject({ selectedProvider: "b", selectedModel: "big" });
  await vi.waitFor(() => expect(write).toHaveBeenCalledOnce());
  // Only the model was chosen, so no mode is stored for "b", although the form shows one.
  expect(getFormPreferencesStore().getState().preferences).toEqual({
    provider: "b",
    providerPreferences: { b: { model: "big" } },
  });
});

test("a full device keeps nobody from making an agent", async () => {
  const { state } = await mount();
  // Made to fail only after mounting, so the one warning comes from persisting.
  const write = vi.spyOn(keyValueStore, "setItem").mockRejectedValue(new Error("full"));
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  // A rejected promise would fail the test here: the write's error must end as a warning.
  await act(() => state().persistFormPreferences());
  write.mockRestore();
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test("switches belong to one provider, and come with a profile or not at all", async () => {
  const { state } = await mount({ fast: true });
  expect(state().featureValues).toEqual({ fast: true });
  // "slow" can't be used now, so the profile is refused as a whole and the old switches stay.
  act(() => state().agentControls.onApplyAgentProfile(profile("slow", { auto_accept: true })));
  expect([state().selectedProvider, state().featureValues]).toEqual(["a", { fast: true }]);

  act(() => state().agentControls.onApplyAgentProfile(profile("b", { auto_accept: true })));
  expect(state()).toMatchObject({ selectedProvider: "b", selectedModel: "big", selectedMode: "ask" });
  expect(state().featureValues).toEqual({ auto_accept: true });
  // The host reports both switches as off; the profile's value is laid over the second one only.
  await waitFor(() => expect(state().agentControls.features.map(({ value }) => value)).toEqual([false, true]));

  act(() => state().agentControls.onSelectProviderAndModel("a", "big"));
  // Choosing a provider by hand drops the switches altogether: undefined, and not an empty record.
  expect(state().featureValues).toBeUndefined();
  // Still loading, but its models are on offer, so the choice must take effect.
  act(() => state().agentControls.onSelectProviderAndModel("looked at again", "big"));
  expect(state()).toMatchObject({ selectedProvider: "looked at again", selectedModel: "big" });
});

test("a profile's switches wait for what its model offers; the mode of a provider that is away is not forgotten", async () => {
  const { updatePreferences } = getFormPreferencesStore().getState();
  // Starts on "slow", which lists no modes. Leaving it must not be taken as proof that its mode
  // "plan" no longer exists.
  await updatePreferences({ provider: "slow", providerPreferences: { slow: { mode: "plan" }, b: { mode: "gone" } } });
  const { state } = await mount();
  act(() => state().agentControls.onApplyAgentProfile(profile("b")));
  await waitFor(() => expect(state().agentControls.features).toHaveLength(2));
  features.set("b", [toggle("ultra")]);
  // The other model makes this a new request, which gets the changed list. Until it is answered,
  // the old list of the same provider is shown.
  act(() => state().agentControls.onApplyAgentProfile({ ...profile("b", { ultra: true }), modelId: "small" }));
  // The list shown at this moment may still lack "ultra"; the profile's value must not be dropped
  // for that.
  expect(state().featureValues).toEqual({ ultra: true });
  await waitFor(() => expect(state().agentControls.features).toMatchObject([{ id: "ultra", value: true }]));
  const { providerPreferences } = getFormPreferencesStore().getState().preferences;
  // "plan" has survived, and for "b" the mode that the form settled on has replaced "gone".
  expect([providerPreferences?.["slow"]?.mode, providerPreferences?.["b"]?.mode]).toEqual(["plan", "ask"]);
});

test("a provider that the host was still looking at has its default mode in the end, and not its first", async () => {
  await getFormPreferencesStore()
    .getState()
    .updatePreferences(() => ({ provider: "slow" }));
  const { state, queryClient } = await mount();
  // "plan" comes first while the entry's default is "ask", so falling back to the first mode would
  // show.
  const modes = ["plan", "ask"].map((id) => ({ id, label: id }));
  act(
    () =>
      void queryClient.setQueryData<ProvidersSnapshotPayload>(
        providersSnapshotQueryKey("s", "/w"),
        (known) => known && { ...known, entries: [entry("slow", { modes })] },
      ),
  );
  await waitFor(() => expect(state()).toMatchObject({ selectedMode: "ask", isModelLoading: false }));
  // Once the person has chosen, their mode wins over the default.
  act(() => state().agentControls.onSelectMode("plan"));
  expect(state().selectedMode).toBe("plan");
});

test("typing draws nothing, nor does a snapshot that changes nothing", async () => {
  const { queryClient, renders, draft } = await mount();
  // Lets late renders from mounting finish before the count starts again.
  await act(() => new Promise((resolve) => void setTimeout(resolve, 50)));
  renders.mockClear();
  for (let length = 1; length <= 100; length += 1) draft().editText("x".repeat(length));
  const key = providersSnapshotQueryKey("s", "/w");
  await act(async () => {
    // Only the time differs; the entries are the same, so nothing that the form reads has changed.
    queryClient.setQueryData<ProvidersSnapshotPayload>(key, (known) => known && { ...known, generatedAt: "later" });
    await new Promise((resolve) => void setTimeout(resolve, 50));
  });
  expect(renders).not.toHaveBeenCalled();
});
