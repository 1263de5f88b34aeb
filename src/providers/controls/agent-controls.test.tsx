/*
 * Runs the controls of an existing agent and of a new one in a fake app, with the real session
 * store and a fake host client. Tests change the agent through putAgent, as if the host had
 * reported it, and act through clicks, keys and layout events. They then look at what is on
 * screen, what the client was asked and what was remembered. The stores outlive a single test, so
 * the setup before each one puts preferences, session and agent back.
 */
import { QueryClient } from "@tanstack/react-query";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { Profiler, type ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import { providersSnapshotQueryRoot } from "@/replica/server-data/query-keys";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { useCommandCenterRegistry } from "@/ui/commands/command-center-provider";
import { ComposerKeyboardScopeProvider } from "@/ui/keyboard/composer-keyboard-scope";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { FakeApp } from "../../../tests/fakes/app";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import { getFormPreferencesStore } from "../form/form-preferences-store";
import { buildSelectableProviderSelectorProviders } from "../models/provider-rows";
import { AgentControls } from "./agent-controls";
import { DraftAgentControls } from "./draft-agent-controls";

const option = (id: string) => ({ id, label: id });
/**
 * The order matters: "big" is the agent's model and comes first, so one step down in the list
 * leads to "small".
 */
const models = ["big", "small"].map((id) => ({
  provider: "claude",
  id,
  label: id,
  thinkingOptions: ["low", "high"].map(option),
}));
/**
 * Hoisted because vi.mock is moved above the imports, and its factory refers to this client.
 */
const client = vi.hoisted(() => ({
  getProvidersSnapshot: vi.fn<() => Promise<ProvidersSnapshotPayload>>(),
  getDaemonConfig: async () => ({ config: {} }),
  setAgentModel: vi.fn<DaemonClient["setAgentModel"]>(),
  setAgentThinkingOption: vi.fn<DaemonClient["setAgentThinkingOption"]>(),
  setAgentMode: vi.fn<DaemonClient["setAgentMode"]>(),
}));
vi.mock("@/session/host-features", () => ({ useHostFeature: () => true, useHostLacksFeature: () => false }));
// The same client on each call, so that a new identity can't be the cause of a render.
vi.mock("@/host-runtime/use-host-runtime", () => ({
  useHostRuntimeClient: () => client,
  useHostRuntimeIsConnected: () => true,
}));

/**
 * Called by the Profiler for each commit within the controls.
 */
const rendered = vi.fn<() => void>();
/**
 * Called when the command center's registry tells its subscribers of a change.
 */
const published = vi.fn<() => void>();
/**
 * Lets promises and timers run out for 30 milliseconds of real time, inside act so that React
 * applies what they cause.
 */
const rest = () => act(() => new Promise((resolve) => void setTimeout(resolve, 30)));

/**
 * Gives the controls what surrounds them in the app: a listener on the command center, and a
 * button in place of the shortcut that changes the mode.
 */
function Palette({ children }: { children: ReactNode }) {
  const keys = useKeyboardActionDispatcher();
  useCommandCenterRegistry().subscribe(published);
  // Sent through the dispatcher, so it arrives only if the controls have registered for the
  // action.
  const changeMode = () => keys.dispatch({ id: "message-input.mode-cycle", scope: "message-input" });
  return (
    <>
      {children}
      <button onClick={changeMode}>Shift+Tab</button>
    </>
  );
}

/**
 * Replaces the whole map with a newly made agent. Even equal values come in new objects, which is
 * what the test of needless renders relies on.
 */
const putAgent = (fields = {}) =>
  sessionStore.getState().setAgents("s", () => {
    const availableModes = ["ask", "plan"].map(option);
    // The fields come last and so override the defaults.
    const agent = createAgentSnapshot({ availableModes, currentModeId: "ask", model: "big", ...fields });
    return new Map([["a", normalizeAgentSnapshot(agent, "s")]]);
  });

/**
 * Hands back the query client, so that a test can put a later snapshot into its cache.
 */
async function open(controls = <AgentControls serverId="s" agentId="a" />) {
  const queryClient = new QueryClient();
  render(
    <FakeApp queryClient={queryClient}>
      <Palette>
        <ComposerKeyboardScopeProvider isActiveComposer>
          <Profiler id="controls" onRender={rendered}>
            {controls}
          </Profiler>
        </ComposerKeyboardScopeProvider>
      </Palette>
    </FakeApp>,
  );
  // The model's name is awaited first, then whatever else is still on its way, so that later
  // counts start from rest.
  await screen.findByText("big");
  await rest();
  return queryClient;
}

/**
 * Undefined if the control is not there at all, an empty string if it shows just its icon.
 */
const read = (testId: string) => screen.queryByTestId(testId)?.textContent;
/**
 * The model kept in the preferences for the provider, apart from what the agent runs on.
 */
const remembered = () => getFormPreferencesStore().getState().preferences.providerPreferences?.["claude"]?.model;

/**
 * Goes the way of a user: opens the selector, clicks the row and waits for the host's answer to be
 * dealt with.
 */
async function chooseModel(name: string) {
  fireEvent.click(screen.getByTestId("combined-model-selector"));
  fireEvent.click(screen.getByTestId(`model-row-claude-${name}`));
  await rest();
}

beforeEach(async () => {
  // The test's DOM has no layout and would report a width of 0.
  vi.spyOn(document.documentElement, "clientWidth", "get").mockReturnValue(1280);
  vi.spyOn(console, "warn").mockReturnValue();
  // Set before each test, because some replace the answer for good and not just once.
  client.getProvidersSnapshot.mockResolvedValue({
    requestId: "r",
    entries: [{ provider: "claude", status: "ready", enabled: true, models, modes: [] }],
    generatedAt: "2026-01-01T00:00:00Z",
  });
  await getFormPreferencesStore()
    .getState()
    .updatePreferences(() => ({}));
  // The session has to exist before an agent can be put into it.
  sessionStore.getState().initializeSession("s", client as unknown as DaemonClient);
  putAgent();
});

test("what an agent says draws none of its controls, nor does what has not changed", async () => {
  await open();
  // What the first drawing and registration caused does not count.
  rendered.mockClear();
  published.mockClear();
  const { changeAgentTimeline } = sessionStore.getState();
  act(() => {
    // A message that grows by one character a thousand times, as it does while an agent is
    // writing.
    for (let length = 1; length <= 1000; length += 1) {
      const record = createTimelineRecord([{ type: "assistant_message", messageId: "m", text: "x".repeat(length) }]);
      changeAgentTimeline("s", "a", { record, submissions: [], synchronized: true });
    }
  });
  // A title is no part of what the controls select from an agent, though the agent's object is a
  // new one.
  act(() => putAgent({ title: "New" }));
  expect([rendered.mock.calls.length, published.mock.calls.length]).toEqual([0, 0]);
});

test("a model is remembered once the host has taken it, and nothing is shown before", async () => {
  await open();
  // Refused once: the error has to be shown, and the preference must stay unset.
  client.setAgentModel.mockRejectedValueOnce(new Error("Not today"));
  await chooseModel("small");
  expect([remembered(), screen.getByText("Not today").textContent]).toEqual([undefined, "Not today"]);
  client.setAgentModel.mockResolvedValueOnce(undefined);
  await chooseModel("small");
  expect([remembered(), client.setAgentModel.mock.lastCall]).toEqual(["small", ["a", "small"]]);
  // The host has accepted, but no new agent record has come, so the control still shows the old
  // model.
  expect(screen.getByTestId("combined-model-selector").textContent).toBe("big");
});

test("a host that finds nothing new does not move the row that Enter chooses", async () => {
  const queryClient = await open();
  // Drops calls and answers left over from earlier tests, so the last call can only be from this
  // one.
  client.setAgentModel.mockReset().mockResolvedValue(undefined);
  fireEvent.click(screen.getByTestId("combined-model-selector"));
  fireEvent.keyDown(screen.getByRole("dialog"), { key: "ArrowDown" });
  // Equal in content but made of new objects, like a repeated answer from the host.
  const again = structuredClone(await client.getProvidersSnapshot());
  queryClient.setQueriesData({ queryKey: providersSnapshotQueryRoot("s") }, again);
  await rest();
  // Had the new snapshot put the highlight back to the first row, Enter would choose "big".
  fireEvent.keyDown(screen.getByRole("dialog"), { key: "Enter" });
  await rest();
  expect(client.setAgentModel.mock.lastCall).toEqual(["a", "small"]);
});

test("an agent on a model that is offered no more, or not listed at all, is shown with that", async () => {
  const { entries, ...snapshot } = await client.getProvidersSnapshot();
  // Still listed, with a name and a thinking option of its own, but not selectable.
  const old = { ...models[0]!, id: "old-8", label: "Old 8", isSelectable: false, thinkingOptions: [option("deepest")] };
  client.getProvidersSnapshot.mockResolvedValue({
    ...snapshot,
    entries: [{ ...entries[0]!, models: [...models, old] }],
  });
  await open();
  // The first id is in the snapshot, so its label and thinking option are found. The second is
  // not: the bare id is shown, and without known options there is no thinking control.
  const controls = ["old-8", "secret-9"].map((model) => {
    // Set in both places, as the controls read the configured model and the one reported at
    // runtime.
    act(() => putAgent({ model, runtimeInfo: { provider: "claude", sessionId: "s", model } }));
    return [read("combined-model-selector"), read("agent-thinking-selector")];
  });
  expect(controls).toEqual([
    ["Old 8", "Deepest"],
    ["secret-9", undefined],
  ]);
});

test("in a narrow pane the keyboard changes the mode too, and a toast says to what", async () => {
  client.setAgentMode.mockResolvedValueOnce(null);
  await open(<AgentControls serverId="s" agentId="a" isCompactLayout />);
  fireEvent.click(screen.getByText("Shift+Tab"));
  // The host has been asked, but the toast waits until the agent's record names the new mode.
  expect([client.setAgentMode.mock.lastCall, screen.queryByText("Mode: Plan")]).toEqual([["a", "plan"], null]);
  act(() => putAgent({ currentModeId: "plan" }));
  screen.getByText("Mode: Plan");
});

test("controls that were out of sight come back as they were", async () => {
  await open();
  // The element whose width decides how much the controls show is the one around them.
  const container = screen.getByTestId("agent-thinking-selector").parentElement!;
  // Nothing is measured in the test's DOM, so the layout handler that React Native for web keeps
  // on the element is called directly.
  const measure = (width: number) =>
    act(() => void Reflect.get(container, "__reactLayoutHandler")({ nativeEvent: { layout: { width } } }));
  // A pane out of sight measures 0. That must not count as narrow, or the labels would be gone
  // when it returns.
  measure(0);
  expect(read("agent-thinking-selector")).toBe("Low");
  // A real width of 200 is too little for the labels, which shows that the handler is at work.
  measure(200);
  expect(read("agent-thinking-selector")).toBe("");
});

// In the second case the entry has no models at all, so the name can't come from the list.
test.each([
  ["was switched off", { status: "ready" as const, enabled: false, models }],
  ["has failed", { status: "error" as const, enabled: true, error: "Gone" }],
])("an agent whose provider %s is shown with its model all the same", async (_, entry) => {
  const snapshot = await client.getProvidersSnapshot();
  client.getProvidersSnapshot.mockResolvedValue({ ...snapshot, entries: [{ provider: "claude", ...entry }] });
  await open();
  expect(screen.getByTestId("combined-model-selector").textContent).toBe("big");
});

test("until the host has told an agent's modes those of its provider stand there, and can't be chosen", async () => {
  const modes = [option("ask")];
  const { entries, ...snapshot } = await client.getProvidersSnapshot();
  // The provider offers "ask" while the agent has no modes of its own yet.
  client.getProvidersSnapshot.mockResolvedValue({ ...snapshot, entries: [{ ...entries[0]!, modes }] });
  act(() => putAgent({ availableModes: [] }));
  await open();
  expect(screen.getByTestId("mode-control").getAttribute("aria-disabled")).toBe("true");
  // The agent's own modes have arrived, and the control can be used.
  act(() => putAgent());
  expect(screen.getByTestId("mode-control").getAttribute("aria-disabled")).not.toBe("true");
});

test("a new agent's controls show what it gets when nobody chooses", async () => {
  const choose = vi.fn<(id?: string) => void>();
  const providers = buildSelectableProviderSelectorProviders((await client.getProvidersSnapshot()).entries);
  // The default is the second option, so that "High" can't come from simply taking the first.
  const withDefault = models.map((model) => ({ ...model, defaultThinkingOptionId: "high" }));
  await open(
    <DraftAgentControls
      providerDefinitions={[]}
      selectedProvider="claude"
      modeOptions={[option("ask")]}
      selectedMode=""
      onSelectMode={choose}
      models={withDefault}
      selectedModel=""
      onSelectModel={choose}
      modelSelectorProviders={providers}
      isAllModelsLoading={false}
      onSelectProviderAndModel={choose}
      thinkingOptions={withDefault[0]!.thinkingOptions}
      selectedThinkingOptionId=""
      onSelectThinkingOption={choose}
      onApplyAgentProfile={vi.fn<() => void>()}
      features={[]}
      onSetFeature={choose}
      onModelSelectorOpen={vi.fn<() => void>()}
      onRetryModelProvider={choose}
      isRetryingModelProvider={false}
      modelSelectorServerId="s"
    />,
  );
  // Nobody has chosen, so the first model, that model's default thinking option and the first mode
  // are expected.
  const shown = ["combined-model-selector", "agent-thinking-selector", "mode-control"].map(
    (id) => screen.getByTestId(id).textContent,
  );
  expect(shown).toEqual(["big", "High", "Ask"]);
});
