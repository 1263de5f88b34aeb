import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { confirmDialog } from "@/device/confirm-dialog";
import { i18n } from "@/i18n/i18n";
import { setPanelInstanceAttributes } from "@/panels/panes/panel-instance-attributes";
import { PARENT_AGENT_ID_LABEL } from "@/protocol/agent-labels";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { getDraftStore } from "@/session/drafts/draft-store";
import { sessionStore } from "@/session/session-store";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createTabCloser } from "./close-tabs";

vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));
vi.mock("@/replica/directory/archive-agent", () => ({ archiveAgent: () => Promise.reject(new Error("It is away.")) }));

const doNothing = () => {};
const place = { serverId: "h", workspaceId: "w" };
/** A host that can be told, with what it answers. */
const asClient = (client: Partial<DaemonClient>) => ({ isConnected: true, ...client }) as unknown as DaemonClient;
const deps = {
  place,
  t: i18n.t,
  showError: doNothing,
  killTerminal: doNothing,
  forgetTerminals: doNothing,
  refetchTerminals: doNothing,
  onClosingChange: doNothing,
};

test("a first message that is half written is not thrown away unasked", async () => {
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const tabId = openTab({ workspaceKey: "h:w", target: { kind: "draft", draftId: "d" }, intent: "new" })!;
  const { editDraftText, getDraftInput } = getDraftStore().getState();
  editDraftText({ draftKey: "draft:h:d", text: "Mend the" });
  const { closeTab } = createTabCloser(deps);
  for (const isConfirmed of [false, true]) {
    vi.mocked(confirmDialog).mockResolvedValueOnce(isConfirmed);
    await closeTab(tabId);
    expect(getDraftInput("draft:h:d") === undefined).toBe(isConfirmed);
    expect(getWorkspaceTabs("h:w").some((tab) => tab.tabId === tabId)).toBe(!isConfirmed);
  }
  expect(confirmDialog).toHaveBeenCalledTimes(2);
});

test("while it is asked whether changes may be lost, nothing is saved, be it one tab or several", async () => {
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const open = (path: string) => openTab({ workspaceKey: "h:w", target: { kind: "file", path }, intent: "new" })!;
  const [tabId, other] = [open("a.ts"), open("b.ts")];
  const saves: string[] = [];
  const suspendPendingSave = () => {
    saves.push("held");
    return () => saves.push("goes on");
  };
  setPanelInstanceAttributes({ ...place, tabId }, { modified: true, suspendPendingSave });

  const closer = createTabCloser(deps);
  const closeOthers = () => closer.closeAround(other, getWorkspaceTabs("h:w"), "others");
  vi.mocked(confirmDialog).mockResolvedValue(false);
  await closer.closeTab(tabId);
  await closeOthers();
  expect(saves).toEqual(["held", "goes on", "held", "goes on"]);
  vi.mocked(confirmDialog).mockResolvedValue(true);
  await closeOthers();
  expect(saves.slice(4)).toEqual(["held"]);
  expect(getWorkspaceTabs("h:w").some((tab) => tab.tabId === tabId)).toBe(false);
});

test("an agent that could not be archived gets its tab back", async () => {
  vi.spyOn(console, "warn").mockImplementation(doNothing);
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const agent = normalizeAgentSnapshot(createAgentSnapshot({ id: "a", workspaceId: "w" }), "h");
  sessionStore.getState().initializeSession("h", asClient({}));
  sessionStore.getState().setAgents("h", new Map([["a", agent]]));
  const tabId = openTab({ workspaceKey: "h:w", target: { kind: "agent", agentId: "a" }, intent: "new" })!;
  const showError = vi.fn<(message: string) => void>();
  await createTabCloser({ ...deps, showError }).closeTab(tabId);
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  expect(getWorkspaceTabs("h:w").map(({ target }) => target)).toContainEqual({ kind: "agent", agentId: "a" });
});

test("an archived agent was only read: its tab closes without a word to the host, alone or with others", async () => {
  vi.spyOn(console, "warn").mockImplementation(doNothing);
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const archived = createAgentSnapshot({ id: "old", workspaceId: "w", archivedAt: "2026-01-01T00:00:00Z" });
  sessionStore.getState().setAgentDetails("h", new Map([["old", normalizeAgentSnapshot(archived, "h")]]));
  const open = () => openTab({ workspaceKey: "h:w", target: { kind: "agent", agentId: "old" }, intent: "new" })!;
  const showError = vi.fn<(message: string) => void>();
  const closer = createTabCloser({ ...deps, showError });
  await closer.closeTab(open());
  const ids = [open(), openTab({ workspaceKey: "h:w", target: { kind: "working_diff" }, intent: "new" })!];
  const tabs = getWorkspaceTabs("h:w").filter(({ tabId }) => ids.includes(tabId));
  vi.mocked(confirmDialog).mockClear().mockResolvedValue(true);
  await closer.closeAround(ids[1]!, tabs, "others");
  expect(confirmDialog).toHaveBeenCalledWith(expect.objectContaining({ message: "This will close 1 tab(s)." }));
  expect(getWorkspaceTabs("h:w").map(({ target }) => target)).not.toContainEqual({ kind: "agent", agentId: "old" });
  expect(showError).not.toHaveBeenCalled();
});

test("of several that close together, an agent that its host did not archive gets its tab back", async () => {
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const agents = ["gone", "kept"].map((id) =>
    normalizeAgentSnapshot(createAgentSnapshot({ id, workspaceId: "w" }), "h"),
  );
  const answer = { agents: [{ agentId: "gone", archivedAt: "2026-01-01T00:00:00Z" }], terminals: [], requestId: "r" };
  sessionStore.getState().updateSessionClient("h", asClient({ closeItems: async () => answer }));
  sessionStore.getState().setAgents("h", new Map(agents.map((agent) => [agent.id, agent])));
  const open = (target: WorkspaceTabTarget) => openTab({ workspaceKey: "h:w", target, intent: "new" })!;
  for (const { id } of agents) open({ kind: "agent", agentId: id });
  const other = open({ kind: "files" });
  const showError = vi.fn<(message: string) => void>();
  vi.mocked(confirmDialog).mockResolvedValue(true);
  await createTabCloser({ ...deps, showError }).closeAround(other, getWorkspaceTabs("h:w"), "others");
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  const shown = getWorkspaceTabs("h:w").flatMap(({ target }) => (target.kind === "agent" ? target.agentId : []));
  expect(shown).toEqual(["kept"]);
});

test("while the host is away its agents and terminals keep their tabs, since they would go on without them", async () => {
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const away = { ...place, serverId: "away" };
  const child = createAgentSnapshot({ id: "child", labels: { [PARENT_AGENT_ID_LABEL]: "a" } });
  const agents = [createAgentSnapshot({ id: "a" }), child].map((agent) => normalizeAgentSnapshot(agent, "away"));
  const closeItems = vi.fn<DaemonClient["closeItems"]>();
  sessionStore.getState().initializeSession("away", asClient({ isConnected: false, closeItems }));
  sessionStore.getState().setAgents("away", new Map(agents.map((agent) => [agent.id, agent])));
  const open = (target: WorkspaceTabTarget) => openTab({ workspaceKey: "away:w", target, intent: "new" })!;
  const ofHost: WorkspaceTabTarget[] = [
    { kind: "agent", agentId: "a" },
    { kind: "agent", agentId: "child" },
    { kind: "terminal", terminalId: "t" },
  ];
  const tabIds = ofHost.map(open);
  open({ kind: "working_diff" });
  const other = open({ kind: "files" });
  const showError = vi.fn<(message: string) => void>();
  const closer = createTabCloser({ ...deps, place: away, showError });
  vi.mocked(confirmDialog).mockResolvedValue(true);
  await closer.closeAround(other, getWorkspaceTabs("away:w"), "others");
  expect(showError).toHaveBeenCalledOnce();
  for (const tabId of tabIds) await closer.closeTab(tabId);
  expect(showError).toHaveBeenCalledTimes(4);
  const targets = getWorkspaceTabs("away:w").map(({ target }) => target);
  expect(targets).toEqual(expect.arrayContaining(ofHost));
  expect(targets).not.toContainEqual({ kind: "working_diff" });
  expect(closeItems).not.toHaveBeenCalled();
});
