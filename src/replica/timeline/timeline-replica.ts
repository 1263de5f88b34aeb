/*
 * Carries one host's agent timelines between the device's storage and the session store. Preparing
 * an agent reads its stored record into the session, unless the session has a record by then; an
 * update goes the other way and commits what the session holds. Loads of the same agent are joined
 * through a shared map. The session is looked up afresh at each use, because it can change while a
 * read is awaited.
 */
import { joinRun } from "@/base/join-run";
import type { ReplicaCache } from "@/replica/cache/replica-cache";
import { isEchoOf, type MessageSubmission } from "@/session/message-submissions";
import { sessionStore } from "@/session/session-store";
import type { TimelineReplica } from "@/session/timeline/create-viewed-timeline-owner";

interface TimelineReplicaOptions {
  serverId: string;
  storage: Pick<ReplicaCache, "readTimeline" | "commitTimeline">;
  /** Brings the agent itself, and its workspace, into the session. */
  prepareAgent: (agentId: string) => Promise<unknown>;
}

export function createTimelineReplica(options: TimelineReplicaOptions): TimelineReplica {
  return new TimelineReplicaOwner(options);
}

class TimelineReplicaOwner implements TimelineReplica {
  readonly #options: TimelineReplicaOptions;
  readonly #preparations = new Map<string, Promise<void>>();

  constructor(options: TimelineReplicaOptions) {
    this.#options = options;
  }

  prepare(agentId: string): Promise<void> {
    return joinRun(this.#preparations, agentId, () => this.#load(agentId));
  }

  timelineUpdated(agentId: string): void {
    const { serverId, storage } = this.#options;
    const session = sessionStore.getState().sessions.get(serverId);
    const record = session?.agentTimelineRecords.get(agentId);
    // Without a record there is nothing to commit, and what is stored stays as it was.
    if (!record) return;
    const hasOlder = session?.agentTimelineHasOlder.get(agentId) === true;
    storage.commitTimeline(serverId, agentId, { agentId, record, hasOlder });
  }

  /**
   * Shows the device's copy, unless the session holds something of this timeline already: the copy is never newer than
   * that.
   */
  async #load(agentId: string): Promise<void> {
    const { serverId, storage, prepareAgent } = this.#options;
    if (this.#isHeld(agentId)) return;
    // The two run side by side, but the record is shown only once both are done. If either
    // rejects, the load ends before it changes the timeline.
    const [stored] = await Promise.all([storage.readTimeline(serverId, agentId), prepareAgent(agentId)]);
    // Asked a second time because a record may have arrived during the awaits, and the stored copy
    // would replace it.
    if (!stored || this.#isHeld(agentId)) return;
    const { sessions, changeAgentTimeline } = sessionStore.getState();
    // Read after the awaits, so that a message submitted meanwhile is counted. A submission whose
    // echo is among the stored entries is left out, or it would stand there twice.
    const submissions = sessions.get(serverId)?.messageSubmissions.get(agentId) ?? [];
    const isShown = ({ clientMessageId }: MessageSubmission) =>
      stored.record.entries.some(({ item }) => isEchoOf(item, clientMessageId));
    changeAgentTimeline(serverId, agentId, {
      record: stored.record,
      submissions: submissions.filter((submission) => !isShown(submission)),
      older: stored.hasOlder ? "available" : "none",
    });
    // What is written last is kept longest. The host, if it is there, will soon have it written anyway.
    storage.commitTimeline(serverId, agentId, stored);
  }

  /**
   * A record without entries counts as held too, and keeps the stored copy out.
   */
  #isHeld(agentId: string): boolean {
    const session = sessionStore.getState().sessions.get(this.#options.serverId);
    return session?.agentTimelineRecords.has(agentId) === true;
  }
}
