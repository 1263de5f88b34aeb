import { toErrorMessage } from "../../base/error-message.ts";
import { isSameList } from "../../base/is-same-list.ts";
import { Listeners } from "../../base/listeners.ts";
import { decideCatchUp, getNextRetryDelayMs, type CatchUpRun } from "./catch-up-decision.ts";
import { planTimelineCatchUpAfter, planTimelineResumeFetch, type TimelineFetchPlan } from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";
import type { ViewedTimelineStatus, ViewedTimelineSync } from "./viewed-timeline-owner.ts";

export interface TimelineObservation {
  /** The daemon has taken note, or could not. */
  ready: Promise<unknown>;
  release(): Promise<void>;
}

export interface ViewedTimelinePorts {
  /** Follows exactly these agents, live. */
  observe: (agentIds: string[]) => TimelineObservation;
  /** Gives the last entry that is held: fetching goes on after it. */
  readCursor: (agentId: string) => TimelineCatchUpCursor | undefined;
  /** Fetches a page and puts it into the timeline. */
  fetchPage: (agentId: string, plan: TimelineFetchPlan) => Promise<Pick<TimelinePage, "hasNewer" | "endCursor">>;
  /** Whether events have come that do not follow on from what is held. */
  isBehind: (agentId: string) => boolean;
  /** Fetches the newest page, which takes the place of what is held when there is a hole between them. */
  fetchLatestTail: (agentId: string) => Promise<unknown>;
  reportError: (error: unknown) => void;
  /** Paints the device's own copy. */
  prepare: (agentId: string) => Promise<unknown>;
  /** Whose directory entries are to be kept fresh. */
  replaceDemandedAgentIds: (agentIds: string[]) => void;
  onCatchUpEnded: (agentId: string) => void;
  /** Called first, as long as what is still to come can be taken in. */
  beforeDisposal: () => void;
}

const normalizeAgentIds = (agentIds: Iterable<string>) => [...new Set(agentIds)].filter(Boolean).toSorted();

export function createViewedTimelineSync(ports: ViewedTimelinePorts): ViewedTimelineSync {
  return new ViewedTimelines(ports);
}

/** What the screen says of an agent whose timeline is not up to date. */
type Mark = { status: "pending" | "retrying" } | { status: "error"; error: string };

/**
 * Follows the timelines that someone looks at, or did and still has open in a tab. One subscription covers them all;
 * once the daemon has confirmed it, each timeline is brought up to date, those on screen first. Work may be outdated
 * after every `await`, so it checks: a run must still be its agent's current one, and a subscription must be of the
 * current generation of the membership.
 */
class ViewedTimelines implements ViewedTimelineSync {
  readonly #ports: ViewedTimelinePorts;
  readonly #listeners = new Listeners();
  /** An agent without a mark is up to date, as long as it is followed. */
  readonly #marks = new Map<string, Mark>();

  readonly #visibleBySource = new Map<string, string[]>();
  /** Agents that were once visible, and are still open in a tab. */
  #opened: string[] = [];
  /** All that are followed. */
  #desired: string[] = [];

  #subscription: { observation: TimelineObservation; agentIds: string[] } | undefined;
  /** For whom the daemon has confirmed it. */
  #acknowledged: string[] = [];
  #membershipGeneration = 0;
  #hasMembershipFailed = false;
  #membershipRetry: ReturnType<typeof setTimeout> | undefined;
  #membershipRetryDelayMs: number | undefined;

  readonly #runs = new Map<string, CatchUpRun>();
  /** False while the device's own copy is being painted. */
  readonly #prepared = new Map<string, boolean>();

  #isActive = true;
  #isConnected = false;
  #isDisposed = false;

  constructor(ports: ViewedTimelinePorts) {
    this.#ports = ports;
  }

  subscribe(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  getAgentTimelineStatus(agentId: string): ViewedTimelineStatus {
    return this.#desired.includes(agentId) ? (this.#marks.get(agentId)?.status ?? "ready") : "pending";
  }

  getAgentTimelineError(agentId: string): string | null {
    const mark = this.#marks.get(agentId);
    return mark?.status === "error" ? mark.error : null;
  }

  replaceVisibleAgentIds(sourceKey: string, agentIds: readonly string[]): void {
    const visible = normalizeAgentIds(agentIds);
    if (visible.length > 0) this.#visibleBySource.set(sourceKey, visible);
    else this.#visibleBySource.delete(sourceKey);
    this.#opened = normalizeAgentIds([...this.#opened, ...visible]);
    this.#publishMembership();
    this.#startAcknowledgedCatchUps();
  }

  replaceOpenTabAgentIds(agentIds: readonly string[]): void {
    const stillOpen = this.#opened.filter((agentId) => agentIds.includes(agentId));
    if (isSameList(stillOpen, this.#opened)) return;
    this.#opened = stillOpen;
    this.#publishMembership();
  }

  setActive(active: boolean): void {
    if (this.#isActive === active) return;
    this.#isActive = active;
    this.#publishMembership();
    if (!active) return this.#startAcknowledgedCatchUps();
    const visible = this.#visible();
    this.#mark(visible, { status: "pending" });
    for (const agentId of visible) this.#startCatchUp(agentId, { supersede: true });
    this.#listeners.call();
  }

  setConnected(connected: boolean): void {
    if (this.#isConnected === connected) return;
    this.#isConnected = connected;
    this.#membershipGeneration += 1;
    if (connected) return void this.#reconcileMembership();
    this.#dropSubscription();
    for (const agentId of this.#desired) this.#cancelCatchUp(agentId);
    this.#mark(this.#desired, { status: "pending" });
    this.#listeners.call();
  }

  recoverGap(agentId: string, cursor: TimelineCatchUpCursor | undefined): void {
    const run = this.#runs.get(agentId);
    // A failed run tries again by itself. With each word that streams in meanwhile would be too often.
    if (!this.#desired.includes(agentId) || run?.status === "error") return;
    // What has not begun yet will go on from what is held by then.
    this.#startCatchUp(agentId, run ? { request: planTimelineResumeFetch(cursor), supersede: true } : {});
  }

  retryVisibleAgentTimeline(agentId: string): void {
    if (!this.#desired.includes(agentId) || this.#marks.get(agentId)?.status === "retrying") return;
    const run = this.#runs.get(agentId);
    const hasRunFailed = run?.status === "error";
    if (!hasRunFailed && !(this.#hasMembershipFailed && this.#isConnected)) return;
    this.#mark([agentId], { status: "retrying" });
    this.#listeners.call();
    if (hasRunFailed) {
      clearTimeout(run.retry);
      this.#startCatchUp(agentId, { request: run.request, supersede: true });
    } else {
      this.#clearMembershipRetry();
      void this.#reconcileMembership();
    }
  }

  dispose(): void {
    this.#ports.beforeDisposal();
    this.#isDisposed = true;
    this.#membershipGeneration += 1;
    this.#dropSubscription();
    for (const agentId of this.#desired) this.#cancelCatchUp(agentId);
    this.#visibleBySource.clear();
    this.#opened = [];
    this.#desired = [];
    this.#ports.replaceDemandedAgentIds([]);
    this.#marks.clear();
    this.#listeners.call();
  }

  /** Calls no listener, so that several changes are reported at once. */
  #mark(agentIds: readonly string[], mark: Mark | undefined): void {
    for (const agentId of agentIds) {
      if (mark) this.#marks.set(agentId, mark);
      else this.#marks.delete(agentId);
    }
  }

  #visible(): string[] {
    return normalizeAgentIds([...this.#visibleBySource.values()].flat());
  }

  #publishMembership(): void {
    const desired = normalizeAgentIds([...this.#opened, ...this.#visible()]);
    if (this.#isDisposed || isSameList(desired, this.#desired)) return;
    const removed = this.#desired.filter((agentId) => !desired.includes(agentId));
    const added = desired.filter((agentId) => !this.#desired.includes(agentId));
    for (const agentId of removed) this.#cancelCatchUp(agentId);
    this.#mark(removed, undefined);
    this.#mark(added, { status: "pending" });
    clearTimeout(this.#membershipRetry);
    this.#desired = desired;
    this.#ports.replaceDemandedAgentIds(desired);
    this.#membershipGeneration += 1;
    for (const agentId of added) this.#prepare(agentId);
    for (const agentId of removed) this.#ports.onCatchUpEnded(agentId);
    this.#listeners.call();
    void this.#reconcileMembership();
  }

  /** Opens a subscription for the agents that are followed now, in place of the one before. */
  async #reconcileMembership(): Promise<void> {
    if (this.#isDisposed || !this.#isConnected) return;
    const generation = this.#membershipGeneration;
    const agentIds = this.#desired;
    const covered = this.#subscription?.agentIds ?? this.#acknowledged;
    if (!this.#hasMembershipFailed && isSameList(agentIds, covered)) return;
    this.#hasMembershipFailed = false;
    const isCurrent = () => !this.#isDisposed && this.#isConnected && this.#membershipGeneration === generation;
    try {
      const observation = this.#ports.observe(agentIds);
      const previous = this.#subscription;
      this.#subscription = { observation, agentIds };
      // The earlier subscription goes on until the daemon has answered, so that no event is missed.
      await observation.ready.finally(() => previous && this.#release(previous.observation));
      if (!isCurrent()) return;
      this.#clearMembershipRetry();
      this.#acknowledged = agentIds;
      this.#startAcknowledgedCatchUps();
    } catch (error) {
      if (!isCurrent()) return;
      this.#hasMembershipFailed = true;
      // Nothing comes live any more. Each begins anew once the daemon follows them again.
      this.#acknowledged = [];
      for (const agentId of agentIds) this.#cancelCatchUp(agentId);
      this.#fail(agentIds, error);
      clearTimeout(this.#membershipRetry);
      this.#membershipRetryDelayMs = getNextRetryDelayMs(this.#membershipRetryDelayMs);
      this.#membershipRetry = setTimeout(() => {
        if (isCurrent()) void this.#reconcileMembership();
      }, this.#membershipRetryDelayMs);
    }
  }

  #clearMembershipRetry(): void {
    clearTimeout(this.#membershipRetry);
    this.#membershipRetryDelayMs = undefined;
  }

  #dropSubscription(): void {
    this.#clearMembershipRetry();
    this.#hasMembershipFailed = false;
    if (this.#subscription) this.#release(this.#subscription.observation);
    this.#subscription = undefined;
    this.#acknowledged = [];
  }

  #release(observation: TimelineObservation): void {
    observation.release().catch((error: unknown) => this.#ports.reportError(error));
  }

  /** Timelines on screen come first. What is being fetched already, or will be tried again by itself, is left alone. */
  #startAcknowledgedCatchUps(): void {
    const visible = this.#visible().filter((agentId) => this.#acknowledged.includes(agentId));
    const others = this.#acknowledged.filter((agentId) => !visible.includes(agentId));
    for (const agentId of [...visible, ...others]) if (!this.#runs.has(agentId)) this.#startCatchUp(agentId, {});
  }

  #prepare(agentId: string): void {
    if (this.#prepared.has(agentId)) return;
    this.#prepared.set(agentId, false);
    void this.#ports
      .prepare(agentId)
      .catch((error: unknown) => this.#ports.reportError(error))
      .then(() => {
        this.#prepared.set(agentId, true);
        this.#startCatchUp(agentId, {});
      });
  }

  #canCatchUp(agentId: string): boolean {
    const isFollowed = this.#desired.includes(agentId) && this.#acknowledged.includes(agentId);
    return !this.#isDisposed && this.#isConnected && isFollowed && this.#prepared.get(agentId) === true;
  }

  /** While someone looks, a timeline that only lies in a tab waits for those on screen. */
  #mustWaitForVisible(agentId: string): boolean {
    if (!this.#isActive || this.#runs.has(agentId)) return false;
    const visible = this.#visible();
    if (visible.includes(agentId)) return false;
    return visible.some((other) => (this.#runs.get(other)?.status ?? "running") === "running");
  }

  #startCatchUp(
    agentId: string,
    { request, supersede = false }: { request?: TimelineFetchPlan | undefined; supersede?: boolean },
  ): void {
    if (!this.#canCatchUp(agentId) || this.#mustWaitForVisible(agentId)) return;
    const plan = request ?? planTimelineResumeFetch(this.#ports.readCursor(agentId));
    const current = this.#runs.get(agentId);
    const decision = decideCatchUp(current, plan, supersede);
    if (current && decision === "go on") current.isToGoOn = true;
    if (decision !== "replace") return;

    clearTimeout(current?.retry);
    // What is tried again by itself waits longer each time; whatever else starts a run begins anew.
    const retryDelayMs = !supersede && current?.status === "error" ? current.retryDelayMs : undefined;
    const jumpsToTail = !request && plan.direction === "after";
    const run: CatchUpRun = { status: "running", request: plan, jumpsToTail, retryDelayMs };
    this.#runs.set(agentId, run);
    void this.#run(agentId, run);
  }

  #cancelCatchUp(agentId: string): void {
    clearTimeout(this.#runs.get(agentId)?.retry);
    this.#runs.delete(agentId);
  }

  /** Fetches pages until nothing newer is left. After a long absence, that is the newest page alone. */
  async #run(agentId: string, run: CatchUpRun): Promise<void> {
    const isOwn = () => this.#runs.get(agentId) === run;
    const owns = () => this.#canCatchUp(agentId) && isOwn();
    let plan = run.request;
    try {
      while (owns()) {
        const page = await this.#ports.fetchPage(agentId, plan);
        if (!owns()) break;
        if (page.hasNewer && !page.endCursor)
          throw new Error(`Timeline page for ${agentId} hasNewer without an end cursor`);
        if (page.hasNewer && page.endCursor && !run.jumpsToTail) {
          plan = planTimelineCatchUpAfter(page.endCursor);
          continue;
        }
        if (page.hasNewer) {
          run.isToGoOn = false;
          await this.#ports.fetchLatestTail(agentId);
        }
        if (owns() && (run.isToGoOn || this.#ports.isBehind(agentId))) {
          run.isToGoOn = false;
          run.request = plan = planTimelineResumeFetch(this.#ports.readCursor(agentId));
          continue;
        }
        if (owns()) this.#complete(agentId, run);
        break;
      }
    } catch (error) {
      if (isOwn()) this.#scheduleRetry(agentId, run, plan, error);
    }
    this.#startAcknowledgedCatchUps();
  }

  #complete(agentId: string, run: CatchUpRun): void {
    run.status = "complete";
    this.#mark([agentId], undefined);
    this.#ports.onCatchUpEnded(agentId);
    this.#listeners.call();
  }

  #scheduleRetry(agentId: string, run: CatchUpRun, request: TimelineFetchPlan, error: unknown): void {
    const retryDelayMs = getNextRetryDelayMs(run.retryDelayMs);
    // The next attempt begins with what is held by then, and not with the page that failed.
    const retry = setTimeout(() => this.#startCatchUp(agentId, {}), retryDelayMs);
    Object.assign(run, { status: "error", request, retryDelayMs, retry } satisfies Partial<CatchUpRun>);
    this.#fail([agentId], error);
  }

  #fail(agentIds: readonly string[], error: unknown): void {
    this.#mark(agentIds, { status: "error", error: toErrorMessage(error) });
    this.#listeners.call();
    this.#ports.reportError(error);
  }
}
