/*
 * Holds the descriptors and timelines of provider subagents in one store, with maps that share the
 * same composite key. Lists and upserts go through `describe`, which also settles timelines whose
 * subagent changed status. Live items and fetched pages are first merged with the held timeline,
 * then written by `setTimeline`, which settles them against the current descriptor. State is
 * replaced by new maps and sets, not changed in place, so subscribers can compare by identity.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import type { ProviderSubagentDescriptor } from "../../protocol/timeline-messages.ts";
import { withHotEntry } from "../layered-map.ts";
import {
  addLiveItem,
  mergePage,
  settleTimeline,
  type ProviderSubagentPage,
  type ProviderSubagentTimeline,
  type ProviderSubagentUpdate,
} from "./subagent-timeline.ts";

type Descriptors = ReadonlyMap<string, ProviderSubagentDescriptor>;
type Timelines = ReadonlyMap<string, ProviderSubagentTimeline>;

/** The subagents that providers run inside of the agents of all hosts, by `providerSubagentKey`. */
export interface ProviderSubagentState {
  descriptors: Descriptors;
  timelines: Timelines;
  /** Dismissed from the list at their parent. */
  hiddenFromTrack: ReadonlySet<string>;
  /** Running ones stay in sight. */
  hideFromTrack: (serverId: string, parentAgentId: string, subagentIds: readonly string[]) => void;
  /** Takes the parent's complete list. */
  replaceList: (serverId: string, parentAgentId: string, subagents: readonly ProviderSubagentDescriptor[]) => void;
  /**
   * Puts a descriptor in, removes a subagent with its timeline, or adds a live item to a timeline.
   */
  applyUpdate: (serverId: string, update: ProviderSubagentUpdate) => void;
  replaceTimeline: (serverId: string, page: ProviderSubagentPage) => void;
}

export type ProviderSubagentStore = StoreApi<ProviderSubagentState>;

/** All subagents of a parent have this in front of their keys. */
export function parentPrefix(serverId: string, parentAgentId: string): string {
  // The closing separator matters: without it the prefix for parent "p" would also match the keys
  // of parent "p2".
  return `${serverId}\0${parentAgentId}\0`;
}

export function providerSubagentKey(serverId: string, parentAgentId: string, subagentId: string): string {
  return parentPrefix(serverId, parentAgentId) + subagentId;
}

export function providerSubagentLifecycleStatus(
  status: ProviderSubagentDescriptor["status"],
): "running" | "error" | "idle" {
  if (status === "failed") return "error";
  // Whatever neither failed nor runs counts as idle, "completed" for example.
  return status === "running" ? "running" : "idle";
}

/** Takes descriptors in. One that runs is in sight again, and what streams ends when its subagent does. */
function describe(
  { descriptors: known, timelines, hiddenFromTrack }: ProviderSubagentState,
  serverId: string,
  subagents: readonly ProviderSubagentDescriptor[],
  kept: Descriptors = known,
) {
  // `kept` is what the new descriptors are added to. `known` stays the full earlier state, which
  // the status comparison below needs.
  const descriptors = new Map(kept);
  const next = { descriptors, timelines: new Map(timelines), hiddenFromTrack: new Set(hiddenFromTrack) };
  for (const subagent of subagents) {
    const key = providerSubagentKey(serverId, subagent.parentAgentId, subagent.id);
    descriptors.set(key, subagent);
    if (subagent.status === "running") next.hiddenFromTrack.delete(key);
    const timeline = timelines.get(key);
    // Compared with `known` and not `kept`: `replaceList` has taken the parent's entries out of
    // `kept`, so there each status would look new. A subagent without an earlier descriptor does
    // count as changed, because its timeline may have come first.
    if (timeline && known.get(key)?.status !== subagent.status) {
      next.timelines.set(key, settleTimeline(timeline, subagent));
    }
  }
  return next;
}

export function createProviderSubagentStore(): ProviderSubagentStore {
  return createStore<ProviderSubagentState>()((set, get) => {
    // The descriptor is read inside of `set`, so an item that arrives after its subagent completed
    // is settled at once and does not stay in `head`. `withHotEntry` keeps the cost of a streamed
    // word from growing with the number of timelines.
    const setTimeline = (key: string, timeline: ProviderSubagentTimeline) =>
      set(({ timelines, descriptors }) => ({
        timelines: withHotEntry(timelines, key, settleTimeline(timeline, descriptors.get(key))),
      }));

    return {
      descriptors: new Map(),
      timelines: new Map(),
      hiddenFromTrack: new Set(),

      hideFromTrack: (serverId, parentAgentId, subagentIds) =>
        set(({ descriptors, hiddenFromTrack }) => {
          const keys = subagentIds.map((id) => providerSubagentKey(serverId, parentAgentId, id));
          // An id without a descriptor is hidden too, since its status is undefined. It comes into
          // sight once a running descriptor arrives for it.
          const hidden = keys.filter((key) => descriptors.get(key)?.status !== "running");
          return { hiddenFromTrack: new Set([...hiddenFromTrack, ...hidden]) };
        }),

      replaceList: (serverId, parentAgentId, subagents) =>
        set((state) => {
          const prefix = parentPrefix(serverId, parentAgentId);
          // Subagents of other parents and hosts are carried over; this parent's are dropped and
          // come back only if the list names them.
          const others = new Map([...state.descriptors].filter(([key]) => !key.startsWith(prefix)));
          const next = describe(state, serverId, subagents, others);
          for (const key of state.timelines.keys()) {
            // A timeline goes with its descriptor. The loop walks the old map while it deletes
            // from the copy.
            if (key.startsWith(prefix) && !next.descriptors.has(key)) next.timelines.delete(key);
          }
          return next;
        }),

      applyUpdate(serverId, update) {
        if (update.kind === "upsert") return set((state) => describe(state, serverId, [update.subagent]));
        const key = providerSubagentKey(serverId, update.parentAgentId, update.subagentId);
        if (update.kind === "remove") {
          return set((state) => {
            const [descriptors, timelines] = [new Map(state.descriptors), new Map(state.timelines)];
            descriptors.delete(key);
            timelines.delete(key);
            return { descriptors, timelines };
          });
        }
        // Three kinds exist, so what gets here is a timeline item.
        const known = get().timelines.get(key);
        const timeline = addLiveItem(known, update);
        // A repeated word, or one of another epoch, gives no new timeline. Skipping `set` then
        // spares subscribers a call.
        if (timeline && timeline !== known) setTimeline(key, timeline);
      },

      replaceTimeline(serverId, page) {
        const key = providerSubagentKey(serverId, page.parentAgentId, page.subagentId);
        const timeline = mergePage(get().timelines.get(key), page);
        // A page that can't be used gives no timeline, and what is held stays.
        if (timeline) setTimeline(key, timeline);
      },
    };
  });
}

/** Outlives screens and connections, but not the app. */
export const providerSubagentStore = createProviderSubagentStore();
