/*
 * Tests the layout store in two ways. One test plays random steps, checks the rules of a layout
 * after each of them and then opens a second store on the same storage. The others play short
 * fixed scenes and compare the layout, written as one line of text, with what is expected. Nearly
 * all of them work on the workspace "s:w" and start from the default layout, a main pane with the
 * explorer hidden beside it.
 */
import { expect, test } from "vitest";
import { createDice } from "../../../tests/fakes/dice.ts";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import type { WorkspaceTabTarget } from "../workspace-tabs/workspace-tab-target.ts";
import type { WorkspaceTab } from "../workspace-tabs/workspace-tab.ts";
import { createWorkspaceLayoutStore, type WorkspaceLayoutStore } from "./layout-store.ts";
import { collectAllPanes, getTreeDepth, listPanes, type WorkspaceLayout, type WorkspaceLayoutNode } from "./layout.ts";

const agent = (agentId: string): WorkspaceTabTarget => ({ kind: "agent", agentId });
/**
 * Without a line the property is left out altogether.
 */
const file = (path: string, lineStart?: number): WorkspaceTabTarget => ({
  kind: "file",
  path,
  ...(lineStart && { lineStart }),
});
/**
 * Spread into calls that simply bring a tab forward, each with its own target.
 */
const ambient = { workspaceKey: "s:w", intent: "reveal" } as const;

/** "main: [a] b | explorer: files [changes_tree] (hidden)", the focused pane with a star. */
function show({ root, focusedPaneId }: WorkspaceLayout): string {
  // Hidden panes are listed too, so a scene also notices a tab that ended up in one.
  const panes = listPanes(root).map(({ id, tabs, focusedTabId, hidden }) => {
    const names = tabs.map(({ tabId, target }) => {
      const name = "agentId" in target ? target.agentId : "path" in target ? target.path : target.kind;
      return tabId === focusedTabId ? `[${name}]` : name;
    });
    return `${id}${id === focusedPaneId ? "*" : ""}: ${names.join(" ")}${hidden ? " (hidden)" : ""}`;
  });
  return panes.join(" | ");
}

/**
 * One counter serves nodes and tokens alike, so no two ids are the same within a run, and the same
 * steps give the same ids again.
 */
function createIds() {
  let count = 0;
  return { createNodeId: (kind: string) => `${kind}${++count}`, createFocusRestorationToken: () => `token${++count}` };
}

/** What must be true of every layout, whatever was done. */
function findFault(
  { root, focusedPaneId, parentTabIdByTabId = {} }: WorkspaceLayout,
  explorer: string,
): string | undefined {
  // Ids and tabs are checked in all panes, hidden ones included, but the focus and the place to
  // work only in `visible`.
  const panes = listPanes(root);
  const tabIds = panes.flatMap((pane) => pane.tabIds);
  const visible = collectAllPanes(root);
  // Goes down the tree. A group needs at least two children, and one positive size for each. The
  // sizes must add up to 1, with a small tolerance because sums of fractions are rounded.
  const checkNode = (node: WorkspaceLayoutNode): boolean =>
    node.kind === "pane" ||
    (node.group.children.length > 1 &&
      node.group.sizes.length === node.group.children.length &&
      node.group.sizes.every((size) => size > 0) &&
      Math.abs(node.group.sizes.reduce((sum, size) => sum + size, 0) - 1) < 1e-9 &&
      node.group.children.every(checkNode));
  // A set drops what is repeated: the ids a, b, a give a set of 2 for a list of 3.
  if (new Set(panes.map(({ id }) => id)).size < panes.length) return "two panes with one id";
  if (new Set(tabIds).size < tabIds.length) return "a tab stands twice";
  if (panes.some((pane) => !pane.focusedTabId || !pane.tabIds.includes(pane.focusedTabId)))
    return "a pane shows no tab";
  if (!checkNode(root)) return "a group is broken";
  if (getTreeDepth(root) > 5) return "too deep";
  // The explorer alone isn't enough: some other visible pane has to remain, whatever was closed or
  // moved.
  if (!visible.some(({ id }) => id !== explorer)) return "nowhere to work";
  if (focusedPaneId === explorer) return "the explorer has the focus";
  // Null is allowed, since the focus may lie outside of the panes.
  if (focusedPaneId !== null && !visible.some(({ id }) => id === focusedPaneId)) return "what has the focus is hidden";
  // `flat` turns the pairs of child and parent into one list of ids, so a link fails when either
  // end is closed.
  if (
    Object.entries(parentTabIdByTabId)
      .flat()
      .some((id) => !tabIds.includes(id))
  )
    return "a link to a closed tab";
  return undefined;
}

/**
 * The list is short, so 40 steps often meet a tab that is open already. The last two name the same
 * file, once without and once with a line.
 */
const targets: WorkspaceTabTarget[] = [
  ...["a", "b", "c"].map(agent),
  { kind: "terminal", terminalId: "t" },
  { kind: "draft", draftId: "d" },
  { kind: "files" },
  { kind: "changes_tree" },
  { kind: "commit_diff", sha: "1" },
  file("x"),
  file("x", 7),
];

/**
 * Draws a pane, a tab, a target and the rest before it picks the step, so what goes together is
 * often odd, such as a tab that isn't in the pane. The actions have to cope with that. The text
 * that it returns tells what was played.
 */
function playStep(store: WorkspaceLayoutStore, dice: ReturnType<typeof createDice>): string {
  const key = "s:w";
  const state = store.getState();
  const layout = state.getWorkspaceLayout(key);
  const paneId = dice.pick(listPanes(layout.root)).id;
  const other = dice.pick(listPanes(layout.root)).id;
  const tabId = dice.pick(state.getWorkspaceTabs(key)).tabId;
  const target = dice.pick(targets);
  const position = dice.pick(["left", "right", "top", "bottom"] as const);
  const mode = dice.pick(["pane", "prefer"] as const);
  // Functions, so that only the chosen one runs.
  const steps = {
    open: () =>
      state.openTab({
        workspaceKey: key,
        target,
        intent: dice.pick(["background", "reveal"] as const),
        placement: { mode, paneId },
        parentTabId: tabId,
      }),
    openNew: () =>
      state.openTab({
        workspaceKey: key,
        target: { kind: "new_tab" },
        intent: "new",
        insertionPosition: { afterTabId: tabId },
      }),
    replace: () => state.replaceTab(key, tabId, target),
    // The draft may not be open at this point, and the agent may have a tab already.
    convert: () => state.convertDraftToAgent(key, "d", "a"),
    focusTab: () => state.focusTab(key, tabId),
    focusPane: () => state.focusPane(key, paneId),
    select: () => state.selectTabInPane(key, paneId, tabId),
    closeTab: () => state.closeTab(key, tabId),
    closePane: () => state.closePane(key, paneId),
    split: () => state.splitPane(key, { tabId, targetPaneId: paneId, position }),
    splitEmpty: () => state.splitPaneEmpty(key, { targetPaneId: paneId, position }),
    move: () => state.moveTabToPane(key, tabId, other),
    side: () => state.ensureSidePane(key, { focus: dice.pick([true, false]) }),
    explorer: () => state.showExplorerSidebar(key),
    noExplorer: () => state.hideExplorerSidebar(key),
    reorder: () => state.reorderTabsInPane(key, paneId, [tabId]),
    // The token is used at once, so this step goes out of the panes and comes back.
    away: () => state.restorePaneFocus(key, state.unfocusPane(key)!),
    // Agent "c" isn't among the active ones, though other steps may have opened it. Agent "b" and
    // the terminal "t" may lack a tab here.
    reconcile: () =>
      state.reconcileTabs(key, {
        agentsHydrated: true,
        terminalsHydrated: true,
        activeAgentIds: ["a", "b"],
        autoOpenAgentIds: ["b"],
        standaloneTerminalIds: ["t"],
      }),
  };
  const name = dice.pick(Object.keys(steps) as (keyof typeof steps)[]);
  steps[name]();
  return `${name} ${JSON.stringify({ paneId, other, tabId, target, position, mode })}`;
}

/** Where these tabs stand. */
const placesOf = (layout: WorkspaceLayout, ids: readonly string[]) =>
  listPanes(layout.root).flatMap(({ id, tabs, hidden }) =>
    tabs.flatMap((tab) => (ids.includes(tab.tabId) ? [{ tab, pane: id, hidden }] : [])),
  );
const read = ({ getState }: WorkspaceLayoutStore) => getState().getWorkspaceLayout("s:w");
/**
 * Empty tabs and the diffs of commits are left out of the comparison after a restart.
 */
const isLasting = ({ target }: WorkspaceTab) => target.kind !== "new_tab" && target.kind !== "commit_diff";

test("whatever is done to panes and tabs, everything has its place, and finds it again after a restart", async () => {
  // 150 runs of 40 steps. The seed decides what is drawn, so a run that fails can be played again.
  for (let seed = 1; seed <= 150; seed += 1) {
    const dice = createDice(seed);
    const storage = createMemoryStore();
    const ids = createIds();
    const store = createWorkspaceLayoutStore(ids, storage);
    // The first step waits until the store has read its storage.
    await store.kept!.ready;
    const steps: string[] = [];
    // A function, because the id may change during a run and must be read anew for each check.
    const explorer = () => store.getState().explorerSidebarPaneIdByWorkspace["s:w"] ?? "explorer";
    for (let step = 0; step < 40; step += 1) {
      steps.push(playStep(store, dice));
      const fault = findFault(read(store), explorer());
      // The message is put together only when there is a fault. It then stands in place of
      // undefined, so the failed expectation prints the seed, the steps and the layout.
      expect(fault && `Seed ${seed}: ${fault}\n${steps.join("\n")}\n${show(read(store))}`).toBeUndefined();
    }
    // What is still waiting to be written has to be in the storage before the second store reads
    // it.
    await store.kept!.flush();
    const restarted = createWorkspaceLayoutStore(ids, storage);
    await restarted.kept!.ready;
    const tabIds = store
      .getState()
      .getWorkspaceTabs("s:w")
      .filter(isLasting)
      .map(({ tabId }) => tabId);
    // Compares the whole tabs with their panes, their order and whether the pane is hidden.
    expect(
      placesOf(read(restarted), tabIds),
      `Seed ${seed}:\n${steps.join("\n")}\n${show(read(store))}\n${show(read(restarted))}`,
    ).toEqual(placesOf(read(store), tabIds));
    // The restored layout has to keep the rules as well, even where a pane held only tabs that
    // aren't compared above.
    expect(
      findFault(read(restarted), restarted.getState().explorerSidebarPaneIdByWorkspace["s:w"] ?? ""),
    ).toBeUndefined();
  }
});

/**
 * `state` is taken at the start. Its actions go on working, but its data stays as it was, so a
 * test that wants current data asks `store.getState()` or one of the reading actions.
 */
function openStore() {
  const store = createWorkspaceLayoutStore(createIds());
  const shown = () => show(store.getState().getWorkspaceLayout("s:w"));
  return { store, shown, state: store.getState() };
}
/**
 * The untouched explorer, as it ends most lines that are expected below.
 */
const explorerRest = "explorer: files [changes_tree] (hidden)";

test("a tab opens once, shows the newest line, and gives the focus back to where it came from", () => {
  const { shown, state } = openStore();
  state.openTab({ ...ambient, target: agent("a") });
  expect(shown()).toBe(`main*: [a] | ${explorerRest}`);
  const tabId = state.openTab({ ...ambient, target: file("x"), parentTabId: "agent_a" });
  state.openTab({ ...ambient, target: file("y") });
  // The same path with another line gives back the id of the open tab. Its target takes the new
  // line, and its link to the agent stays.
  expect(state.openTab({ ...ambient, target: file("x", 3) })).toBe(tabId);
  expect(state.getWorkspaceTabs("s:w").find((tab) => tab.tabId === tabId)?.target).toEqual(file("x", 3));
  // By position "y" would be as near, but "x" was opened from the agent, so the agent gets the
  // focus.
  state.closeTab("s:w", tabId!);
  expect(shown()).toBe(`main*: [a] y | ${explorerRest}`);
});

test("what is opened from the explorer gives the focus back to the panes, and leaves the explorer as it is", () => {
  const { shown, state } = openStore();
  state.openTab({ ...ambient, target: agent("a") });
  state.openTab({ ...ambient, target: agent("b") });
  // Makes "a" the tab in use, so that the end can tell a return to it from a mere step to the
  // neighbour "b".
  state.focusTab("s:w", "agent_a");
  state.showExplorerSidebar("s:w");
  const tabId = state.openTab({ ...ambient, target: file("x"), parentTabId: "files" })!;
  // Opened again with itself as the parent, as by a link within the file. That must not spoil the
  // way back.
  state.openTab({ ...ambient, target: file("x", 3), parentTabId: tabId });
  state.hideExplorerSidebar("s:w");
  state.closeTab("s:w", tabId);
  expect(shown()).toBe(`main*: [a] b | ${explorerRest}`);
});

test("the explorer takes a view from the only pane without taking that, and none that it has itself", () => {
  const { shown, state } = openStore();
  const files = { workspaceKey: "s:w", target: { kind: "files" } } as const;
  const inExplorer = { ...files, intent: "reveal", placement: { mode: "pane", paneId: "explorer" } } as const;
  // The main pane now shows a files view of its own, beside the one that the explorer has from the
  // start.
  state.openTab({ ...files, intent: "new", placement: { mode: "pane", paneId: "main" } });
  state.showExplorerSidebar("s:w");
  state.openTab(inExplorer);
  expect(shown()).toBe("main*: [files] | explorer: [files] changes_tree");
  // This id is that of the explorer's view, so the one in the main pane remains. The next call
  // moves it over, and the main pane is left with an empty tab instead of vanishing.
  state.closeTab("s:w", "files");
  state.openTab(inExplorer);
  expect(shown()).toBe("main*: [new_tab] | explorer: changes_tree [files]");
});

test("a shell that ends in the hidden explorer leaves it hidden", () => {
  const { shown, state } = openStore();
  const snapshot = { agentsHydrated: true, terminalsHydrated: true, activeAgentIds: ["a"], autoOpenAgentIds: ["a"] };
  state.reconcileTabs("s:w", { ...snapshot, standaloneTerminalIds: ["t"] });
  state.showExplorerSidebar("s:w");
  state.moveTabToPane("s:w", "terminal_t", "explorer");
  state.hideExplorerSidebar("s:w");
  // The terminal is missing from this snapshot, so its tab is closed while the explorer is hidden.
  state.reconcileTabs("s:w", { ...snapshot, standaloneTerminalIds: [] });
  expect(shown()).toBe(`main*: [a] | ${explorerRest}`);
});

test("what ends or opens by itself takes no cursor out of a field outside of the panes", () => {
  const { shown, state } = openStore();
  const snapshot = { agentsHydrated: true, terminalsHydrated: true, activeAgentIds: ["a"], autoOpenAgentIds: ["a"] };
  state.reconcileTabs("s:w", { ...snapshot, standaloneTerminalIds: ["t"] });
  state.focusTab("s:w", "terminal_t");
  // From here no pane has the focus, which is why the first text has no star after "main".
  const token = state.unfocusPane("s:w")!;
  state.reconcileTabs("s:w", { ...snapshot, standaloneTerminalIds: [] });
  state.openTab({ workspaceKey: "s:w", target: { kind: "pull_request" }, intent: "background" });
  expect(shown()).toBe(`main: [a] pull_request | ${explorerRest}`);
  // The token still works, though the terminal that was in use when it was given is gone.
  state.restorePaneFocus("s:w", token);
  expect(shown()).toBe(`main*: [a] pull_request | ${explorerRest}`);
});

type Actions = ReturnType<typeof openStore>["state"];
/**
 * The agents given here are both active and opened by themselves. `more` is spread last, so it can
 * replace the terminals.
 */
const tell = (
  state: Actions,
  agentIds: string[],
  more: { standaloneTerminalIds?: string[]; isUntouched?: true } = {},
) =>
  state.reconcileTabs("s:w", {
    agentsHydrated: true,
    terminalsHydrated: true,
    activeAgentIds: agentIds,
    autoOpenAgentIds: agentIds,
    standaloneTerminalIds: [],
    ...more,
  });
/**
 * Leaving "a" out of the snapshot is how the store learns that it was archived.
 */
const archive = (state: Actions) => tell(state, ["b"]);
const archiveAll = (state: Actions) => tell(state, []);
const start = (state: Actions) => tell(state, ["c"]);
const close = (state: Actions) => state.closeTab("s:w", "agent_a");
const closeOther = (state: Actions) => state.closeTab("s:w", "agent_b");
const splitOff = (state: Actions) =>
  state.splitPane("s:w", { tabId: "agent_a", targetPaneId: "main", position: "right" });

/**
 * "t" is moved last and so stands in front. When it ends, "u" comes forward without anyone having
 * picked it.
 */
function endShellInExplorer(state: Actions): void {
  tell(state, ["a", "b"], { standaloneTerminalIds: ["t", "u"] });
  state.showExplorerSidebar("s:w");
  for (const shell of ["u", "t"]) state.moveTabToPane("s:w", `terminal_${shell}`, "explorer");
  tell(state, ["a", "b"], { standaloneTerminalIds: ["u"] });
}
/**
 * The focus goes back to the agent before the page is closed, so the page isn't the tab in use.
 * The third argument says that the closing didn't come from the person.
 */
function closePageBeside(state: Actions): void {
  const page = { ...ambient, target: file("x"), placement: { mode: "pane", paneId: "main" } } as const;
  const tabId = state.openTab(page)!;
  state.focusTab("s:w", "agent_a");
  state.closeTab("s:w", tabId, "others");
}
function fillEmptyTab(state: Actions): void {
  const empty = state.getWorkspaceTabs("s:w").find(({ target }) => target.kind === "new_tab")!;
  state.replaceTab("s:w", empty.tabId, { kind: "draft", draftId: "d" });
}
/**
 * The page has "agent_b" as its parent, so closing it leads the person back to that tab.
 */
function leaveAndComeBack(state: Actions): void {
  const tabId = state.openTab({ ...ambient, target: file("x"), parentTabId: "agent_b" })!;
  state.closeTab("s:w", tabId);
}

// Each row starts with agents "a" and "b" open and "a" in use. Its last column lists the tabs that
// came forward without the person's doing. Whatever the person does there afterwards, such as
// focusing the pane or the tab, empties the list.
test.each<[what: string, steps: ((state: Actions) => unknown)[], unchosen: string[]]>([
  ["an agent is archived elsewhere", [archive], ["agent_b"]],
  ["the only agent of a pane is archived elsewhere", [splitOff, archive], ["agent_b"]],
  ["all are archived, and another one is started", [archiveAll, start], ["agent_c"]],
  ["an agent closes the page in use", [(state) => state.closeTab("s:w", "agent_a", "others")], ["agent_b"]],
  ["an agent closes a page beside the tab in use", [splitOff, closePageBeside], []],
  ["a shell ends in the explorer", [endShellInExplorer], ["terminal_u"]],
  ["the person closes the tab in use", [close], []],
  ["an agent comes that the person waits for", [close, closeOther, start], []],
  ["the person comes back after an agent was archived", [(state) => tell(state, ["b"], { isUntouched: true })], []],
  ["the person then works in the pane", [archive, (state) => state.focusPane("s:w", "main")], []],
  ["the person then goes to the tab", [archive, (state) => state.focusTab("s:w", "agent_b")], []],
  ["the person then comes back to the tab", [archive, leaveAndComeBack], []],
  ["the person then fills the empty tab", [archiveAll, fillEmptyTab], []],
])("a tab that nobody chose waits for the keyboard: %s", (_what, steps, unchosen) => {
  const { store, state } = openStore();
  tell(state, ["a", "b"]);
  for (const step of steps) step(state);
  // Read from the store, as `state` still holds the data from before the steps.
  expect(store.getState().unchosenTabIdsByWorkspace["s:w"] ?? []).toEqual(unchosen);
});

test("nobody hears of what changes nothing", () => {
  const { store, state } = openStore();
  const reconcile = () =>
    state.reconcileTabs("s:w", {
      agentsHydrated: true,
      terminalsHydrated: true,
      activeAgentIds: ["a"],
      autoOpenAgentIds: ["a"],
      standaloneTerminalIds: [],
    });
  // The first call opens the agent's tab and so does change something. Listening starts after it.
  reconcile();
  let changes = 0;
  store.subscribe(() => (changes += 1));
  reconcile();
  state.focusTab("s:w", "agent_a");
  // The main pane is the only one to work in, so closing it has no effect. The calls around it ask
  // for what is so already or name a workspace that has no layout.
  state.closePane("s:w", "main");
  state.unhideAgent("s:w", "a");
  state.purgeWorkspace("s:other");
  expect(changes).toBe(0);
});

/**
 * Only ids and targets: tab ids and the focused tab are missing, and reading has to fill them in.
 */
const pane = (id: string, ...tabs: WorkspaceTabTarget[]) => ({
  kind: "pane",
  pane: { id, tabs: tabs.map((target) => ({ target })) },
});
/**
 * Holds one size for two children, so a group whose sizes don't fit is read too.
 */
const group = (...children: unknown[]) => ({
  kind: "group",
  group: { id: "g", direction: "horizontal", children, sizes: [0.5] },
});
const explorerPane = (...more: WorkspaceTabTarget[]) =>
  pane("explorer", { kind: "files" }, { kind: "changes_tree" }, ...more);

// The columns are the name, further fields of the stored state, the expected text and the root of
// the stored tree. In all rows the explorer had the focus, which then passes to the pane that took
// its agent.
test.each([
  [
    "the explorer's other tabs get a pane of their own",
    {},
    "pane2*: [a] | explorer: files [changes_tree] (hidden)",
    explorerPane(agent("a")),
  ],
  [
    "they join the side pane",
    { sidePaneIdByWorkspace: { "s:w": "side" } },
    "side*: [b] a | explorer: files [changes_tree] (hidden)",
    group(pane("side", agent("b")), explorerPane(agent("a"))),
  ],
  [
    "a side pane that was the explorer is none",
    { sidePaneIdByWorkspace: { "s:w": "explorer" } },
    "main: [b] | pane2*: [a] | explorer: files [changes_tree] (hidden)",
    group(pane("main", agent("b")), explorerPane(agent("a"))),
  ],
])("in a layout of the first version %s", async (_name, more, expected, root) => {
  const layout = { root, focusedPaneId: "explorer" };
  // "s:bad" holds a number instead of a layout, and must not keep "s:w" from being read.
  const record = { state: { layoutByWorkspace: { "s:w": layout, "s:bad": 1 }, ...more }, version: 1 };
  const storage = createMemoryStore({ "workspace-layout-state": JSON.stringify(record) });
  // Counting from 1 makes the first new pane "pane2", the name in the expected texts.
  let count = 1;
  const store = createWorkspaceLayoutStore({ ...createIds(), createNodeId: (kind) => `${kind}${++count}` }, storage);
  await store.kept!.ready;
  expect(show(store.getState().getWorkspaceLayout("s:w"))).toBe(expected);
});

test("shares that were dragged stay with their neighbours, and come to no others", () => {
  const store = createWorkspaceLayoutStore(createIds());
  const { openTab, splitPaneEmpty, resizeSplit, closePane, getWorkspaceLayout } = store.getState();
  openTab({ ...ambient, target: agent("a") });
  const first = getWorkspaceLayout("s:w").focusedPaneId!;
  // The two panes are now neighbours, and the shares 0.3 and 0.7 are meant for them.
  const second = splitPaneEmpty("s:w", { targetPaneId: first, position: "right" })!;
  const { root } = getWorkspaceLayout("s:w");
  const groupId = root.kind === "group" ? root.group.id : "";
  const readShares = () => store.getState().splitSizesByWorkspace["s:w"]?.[groupId];
  resizeSplit("s:w", groupId, [0.3, 0.7]);

  // The right side now holds `second` and `below`. Closing `second` leaves `below` there, one of
  // the panes that were on that side, so the neighbours count as the same.
  const below = splitPaneEmpty("s:w", { targetPaneId: second, position: "bottom" })!;
  closePane("s:w", second);
  expect(readShares()).toEqual([0.3, 0.7]);
  // Now `first` has no neighbour left and the shares are dropped. The split after it brings a new
  // pane, which must not inherit 0.7.
  closePane("s:w", below);
  splitPaneEmpty("s:w", { targetPaneId: first, position: "right" });
  expect(readShares()).toBeUndefined();
});
