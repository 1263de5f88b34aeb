import { isSameList } from "@/base/is-same-list";
import type { AgentToolCallData, StreamItem, ToolCallItem } from "@/session/timeline/stream-item";
import type { ClientSettings } from "@/ui/settings/client-settings";
import { isToolCallRunning } from "./tool-call-status";
import { isRuvakToolName, normalizeToolName } from "./tool-name";

/**
 * A conversation shows its tool calls one by one ("detailed"), or each run of them as one row ("overview"). The settled
 * history is grouped once; what streams is grouped against it on every update and may continue the history's last run.
 * A group stands in the list as one item, its host, with the id of the run's first call: it stays as the run grows.
 */
export type ToolCallDetailLevel = ClientSettings["toolCallDetailLevel"];

export interface ToolCallRun {
  id: string;
  /** Never empty. */
  calls: ToolCallItem[];
  latest: ToolCallItem;
  /** Whether it can no longer grow. */
  isSealed: boolean;
}

export interface OverviewSummary {
  editedFileCount: number;
  commandCount: number;
  readFileCount: number;
  searchCount: number;
  otherToolCount: number;
  ruvakCallCount: number;
}

export interface OverviewToolCallGroup {
  mode: "overview";
  run: ToolCallRun;
  isLoading: boolean;
  summary: OverviewSummary;
}

type GroupBuilder<Group> = (run: ToolCallRun) => Group;
type Groups<Group> = ReadonlyMap<string, Group>;

export interface GroupedHistory<Group> {
  tail: StreamItem[];
  groupsByHostId: Groups<Group>;
  /** The calls of the run that the history ends with. */
  pendingCalls: ToolCallItem[];
}

export interface PreparedToolCallHistory {
  mode: "overview";
  grouped: GroupedHistory<OverviewToolCallGroup>;
}

export interface GroupedStream<Group> {
  tail: StreamItem[];
  head: StreamItem[];
  groupsByHostId: Groups<Group>;
  /** Groups in the history that what streams has changed. */
  historyGroupUpdatesByHostId: Groups<Group>;
}

const NO_GROUPS: Groups<never> = new Map<string, never>();

export function describeToolCall(item: ToolCallItem): AgentToolCallData {
  return item.payload.data;
}

/** Plans and spoken words have looks of their own, and end a run like anything else that is said. */
export function isGroupableToolCall(item: StreamItem): item is ToolCallItem {
  if (item.kind !== "tool_call") return false;
  const { detail, name } = describeToolCall(item);
  return detail.type !== "plan" && normalizeToolName(name) !== "speak";
}

/** Calls that only steer the plan mode: the plan's card says it all. */
function isHidden(item: StreamItem): boolean {
  if (item.kind !== "tool_call") return false;
  const { name, status } = describeToolCall(item);
  return name === "ExitPlanMode" || (name === "plan_approval" && status === "running");
}

const visibleItems = new WeakMap<StreamItem[], StreamItem[]>();

function withoutHidden(items: StreamItem[]): StreamItem[] {
  let visible = visibleItems.get(items);
  if (!visible) {
    visible = items.some(isHidden) ? items.filter((item) => !isHidden(item)) : items;
    visibleItems.set(items, visible);
  }
  return visible;
}

interface KnownRun {
  run: ToolCallRun;
  host: ToolCallItem;
}

/** By their latest call: a run that has not changed stays the same object, and its row is not drawn again. */
const knownRuns = new WeakMap<ToolCallItem, KnownRun>();

function toRun(calls: ToolCallItem[], isSealed: boolean): KnownRun {
  const [first] = calls;
  const latest = calls.at(-1);
  if (!first || !latest) throw new Error("Cannot group an empty tool call run");
  const known = knownRuns.get(latest);
  if (known?.run.isSealed === isSealed && isSameList(known.run.calls, calls)) return known;
  const host = first === latest ? latest : { ...latest, id: first.id };
  const next = {
    run: { id: first.id, calls, latest, isSealed },
    host: known?.host.id === first.id ? known.host : host,
  };
  knownRuns.set(latest, next);
  return next;
}

export function prepareGroupedHistory<Group>(
  tail: StreamItem[],
  buildGroup: GroupBuilder<Group>,
): GroupedHistory<Group> {
  const grouped: StreamItem[] = [];
  const groupsByHostId = new Map<string, Group>();
  let calls: ToolCallItem[] = [];
  const closeRun = () => {
    if (calls.length === 0) return;
    const { run, host } = toRun(calls, true);
    grouped.push(host);
    groupsByHostId.set(host.id, buildGroup(run));
  };
  for (const item of tail) {
    if (isGroupableToolCall(item)) {
      calls.push(item);
      continue;
    }
    closeRun();
    calls = [];
    grouped.push(item);
  }
  closeRun();
  return groupsByHostId.size === 0
    ? { tail, groupsByHostId: NO_GROUPS, pendingCalls: calls }
    : { tail: grouped, groupsByHostId, pendingCalls: calls };
}

export function groupLiveToolCalls<Group>(
  history: GroupedHistory<Group>,
  head: StreamItem[],
  isTurnActive: boolean,
  buildGroup: GroupBuilder<Group>,
): GroupedStream<Group> {
  const liveHead: StreamItem[] = [];
  const liveGroups = new Map<string, Group>();
  let calls = history.pendingCalls;
  let isOfHistory = calls.length > 0;
  const closeRun = (isSealed: boolean) => {
    if (calls.length === 0) return;
    const hasGrown = !isOfHistory || calls !== history.pendingCalls;
    if (hasGrown || !isSealed) {
      const { run, host } = toRun(calls, isSealed);
      if (!isOfHistory) liveHead.push(host);
      liveGroups.set(run.id, buildGroup(run));
    }
    calls = [];
    isOfHistory = false;
  };
  for (const item of head) {
    if (isGroupableToolCall(item)) {
      // The history's own list stays as it is.
      if (calls === history.pendingCalls) calls = [...calls];
      calls.push(item);
    } else {
      closeRun(true);
      liveHead.push(item);
    }
  }
  closeRun(!isTurnActive && !calls.some(isCallRunning));

  const { tail, groupsByHostId } = history;
  if (liveGroups.size === 0) return { tail, head, groupsByHostId, historyGroupUpdatesByHostId: NO_GROUPS };
  if (groupsByHostId.size === 0)
    return { tail, head: liveHead, groupsByHostId: liveGroups, historyGroupUpdatesByHostId: NO_GROUPS };
  const updates = [...liveGroups].filter(([id]) => groupsByHostId.has(id));
  return {
    tail,
    head: liveHead,
    groupsByHostId: new Map([...groupsByHostId, ...liveGroups]),
    historyGroupUpdatesByHostId: updates.length > 0 ? new Map(updates) : NO_GROUPS,
  };
}

function isCallRunning(item: ToolCallItem): boolean {
  return isToolCallRunning(describeToolCall(item).status);
}

const knownGroups = new WeakMap<ToolCallRun, OverviewToolCallGroup>();

export function buildOverviewGroup(run: ToolCallRun): OverviewToolCallGroup {
  let group = knownGroups.get(run);
  if (!group) {
    group = { mode: "overview", run, isLoading: run.calls.some(isCallRunning), summary: summarize(run.calls) };
    knownGroups.set(run, group);
  }
  return group;
}

function summarize(calls: ToolCallItem[]): OverviewSummary {
  const edited = new Set<string>();
  const read = new Set<string>();
  const summary = { commandCount: 0, searchCount: 0, otherToolCount: 0, ruvakCallCount: 0 };
  for (const call of calls) {
    const { name, detail } = describeToolCall(call);
    const toolName = normalizeToolName(name);
    if (isRuvakToolName(name) || toolName.startsWith("ruvak_")) summary.ruvakCallCount++;
    else if (detail.type === "edit" || detail.type === "write") edited.add(detail.filePath);
    else if (detail.type === "shell") summary.commandCount++;
    else if (detail.type === "read") read.add(detail.filePath);
    else if (detail.type === "search" || /(^|[_.:/])(web_search|llm_context)$/.test(toolName)) summary.searchCount++;
    else summary.otherToolCount++;
  }
  return { ...summary, editedFileCount: edited.size, readFileCount: read.size };
}

/**
 * To be called when the history or the level has changed. The result is passed to every projection until the next
 * change.
 */
export function prepareToolCallHistory(level: ToolCallDetailLevel, tail: StreamItem[]): PreparedToolCallHistory | null {
  return level === "detailed"
    ? null
    : { mode: level, grouped: prepareGroupedHistory(withoutHidden(tail), buildOverviewGroup) };
}

interface Projection {
  level: ToolCallDetailLevel;
  tail: StreamItem[];
  head: StreamItem[];
  preparedHistory: PreparedToolCallHistory | null;
  isTurnActive: boolean;
}

/** The lists to draw. An item whose id has a group is drawn as that group. */
export function projectToolCallDetailLevel({
  level,
  tail,
  head,
  preparedHistory,
  isTurnActive,
}: Projection): GroupedStream<OverviewToolCallGroup> {
  if (level === "detailed")
    return {
      tail: withoutHidden(tail),
      head: withoutHidden(head),
      groupsByHostId: NO_GROUPS,
      historyGroupUpdatesByHostId: NO_GROUPS,
    };
  if (preparedHistory?.mode !== level) throw new Error(`Missing prepared ${level} tool call history`);
  return groupLiveToolCalls(preparedHistory.grouped, withoutHidden(head), isTurnActive, buildOverviewGroup);
}
