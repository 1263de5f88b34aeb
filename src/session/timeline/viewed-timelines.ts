import { toErrorMessage } from "../../base/error-message.ts";
import { isSameList } from "../../base/is-same-list.ts";
import { decideCatchUp, getNextRetryDelayMs, type CatchUpRun } from "./catch-up-decision.ts";
import { CatchUpStatuses } from "./catch-up-statuses.ts";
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
  /** After which to go on. */
  readCursor: (agentId: string) => TimelineCatchUpCursor | undefined;
  /** Fetches a page and puts it into the timeline. */
  fetchPage: (agentId: string, plan: TimelineFetchPlan) => Promise<Pick<TimelinePage, "hasNewer" | "endCursor">>;
  /** Whether events have come that do not follow on from what is held. */
  isBehind: (agentId: string) => boolean;
  /** Fetches the newest page, which takes the place of what is held when there is a hole between them. */
  fetchLatestTail: (agentId: string) => Promise<unknown>;
  reportError: (error: unknown) => void;
  /** Gives what cancels it. */
  schedule: (callback: () => void, delayMs: number) => () => void;
  /** Paints the device's own copy. */
  prepare: (agentId: string) => Promise<unknown>;
  /** Whose directory entries are to be kept fresh. */
  replaceDemandedAgentIds: (agentIds: string[]) => void;
  onCatchUpEnded: (agentId: string) => void;
}

const normalizeAgentIds = (agentIds: Iterable<string>) => [...new Set(agentIds)].filter(Boolean).toSorted();

export function createViewedTimelineSync(ports: ViewedTimelinePorts): ViewedTimelineSync {
  return new ViewedTimelines(ports);
}

/**
 * Follows the timelines that someone looks at, or did and still has open in a tab. One subscription covers them all;
 * once the daemon has confirmed it, each timeline is brought up to date, those on screen first. After every wait the
 * work asks whether it still counts: an agent's run by its generation, the subscription by that of the membership.
 */
class ViewedTimelines implements ViewedTimelineSync {
  readonly #ports: ViewedTimelinePorts;
  readonly #statuses = new CatchUpStatuses();

  readonly #visibleBySource = new Map<string, string[]>();
  /** Once visible, and still open in a tab. */
  #opened: string[] = [];
  /** All that are followed. */
  #desired: string[] = [];

  #subscription: { observation: TimelineObservation; agentIds: string[] } | undefined;
  /** For whom the daemon has confirmed it. */
  #acknowledged: string[] = [];
  #membershipGeneration = 0;
  #hasMembershipFailed = false;
  #cancelMembershipRetry: (() => void) | undefined;
  #membershipRetryDelayMs: number | undefined;

  readonly #runs = new Map<string, CatchUpRun>();
  readonly #generations = new Map<string, number>();
  /** Wanted, but not yet possible. */
  readonly #parked = new Map<string, TimelineFetchPlan>();
  readonly #preparing = new Set<string>();
  readonly #prepared = new Set<string>();

  #isActive = true;
  #isConnected = false;
  #isDisposed = false;

  constructor(ports: ViewedTimelinePorts) {
    this.#ports = ports;
  }

  subscribe(listener: () => void): () => void {
    return this.#statuses.subscribe(listener);
  }

  getAgentTimelineStatus(agentId: string): ViewedTimelineStatus {
    return this.#desired.includes(agentId) ? this.#statuses.get(agentId) : "pending";
  }

  getAgentTimelineError(agentId: string): string | null {
    return this.#statuses.getError(agentId);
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
    this.#statuses.set(visible, { status: "pending" });
    for (const agentId of visible) this.#startCatchUp(agentId, { supersede: true });
    this.#statuses.notify();
  }

  setConnected(connected: boolean): void {
    if (this.#isConnected === connected) return;
    this.#isConnected = connected;
    this.#membershipGeneration += 1;
    if (connected) return void this.#reconcileMembership();
    this.#dropSubscription();
    for (const agentId of this.#desired) this.#cancelCatchUp(agentId);
    this.#statuses.set(this.#desired, { status: "pending" });
    this.#statuses.notify();
  }

  recoverGap(agentId: string, cursor: TimelineCatchUpCursor | undefined): void {
    if (!this.#desired.includes(agentId)) return;
    this.#startCatchUp(agentId, { request: planTimelineResumeFetch(cursor), supersede: true });
  }

  retryVisibleAgentTimeline(agentId: string): void {
    if (!this.#desired.includes(agentId) || this.#statuses.get(agentId) === "retrying") return;
    const run = this.#runs.get(agentId);
    const hasRunFailed = run?.status === "error";
    if (!hasRunFailed && !(this.#hasMembershipFailed && this.#isConnected)) return;
    this.#statuses.set([agentId], { status: "retrying" });
    this.#statuses.notify();
    if (hasRunFailed) {
      run.cancelRetry?.();
      this.#startCatchUp(agentId, { request: run.request, supersede: true });
    } else {
      this.#clearMembershipRetry();
      void this.#reconcileMembership();
    }
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#membershipGeneration += 1;
    this.#dropSubscription();
    for (const agentId of this.#desired) this.#cancelCatchUp(agentId);
    this.#visibleBySource.clear();
    this.#opened = [];
    this.#desired = [];
    this.#ports.replaceDemandedAgentIds([]);
    this.#statuses.dispose();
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
    this.#statuses.set(removed, undefined);
    this.#statuses.set(added, { status: "pending" });
    this.#cancelMembershipRetry?.();
    this.#cancelMembershipRetry = undefined;
    this.#desired = desired;
    this.#ports.replaceDemandedAgentIds(desired);
    this.#membershipGeneration += 1;
    for (const agentId of added) this.#prepare(agentId);
    for (const agentId of removed) this.#ports.onCatchUpEnded(agentId);
    this.#statuses.notify();
    void this.#reconcileMembership();
  }

  /** Opens a subscription for whoever is followed now, in place of the one before. */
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
      // Until the daemon answers, events come by the one before.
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
      this.#cancelMembershipRetry?.();
      this.#membershipRetryDelayMs = getNextRetryDelayMs(this.#membershipRetryDelayMs);
      this.#cancelMembershipRetry = this.#ports.schedule(() => {
        this.#cancelMembershipRetry = undefined;
        if (isCurrent()) void this.#reconcileMembership();
      }, this.#membershipRetryDelayMs);
    }
  }

  #clearMembershipRetry(): void {
    this.#cancelMembershipRetry?.();
    this.#cancelMembershipRetry = undefined;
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

  /** Those on screen first. Runs under way and failed ones, which retry by themselves, are left alone. */
  #startAcknowledgedCatchUps(): void {
    const visible = this.#visible().filter((agentId) => this.#acknowledged.includes(agentId));
    const others = this.#acknowledged.filter((agentId) => !visible.includes(agentId));
    for (const agentId of [...visible, ...others]) {
      const run = this.#runs.get(agentId);
      const request = this.#parked.get(agentId);
      if (!run || (run.status === "complete" && request))
        this.#startCatchUp(agentId, { request, supersede: !!request });
    }
  }

  #prepare(agentId: string): void {
    if (this.#prepared.has(agentId) || this.#preparing.has(agentId)) return;
    this.#preparing.add(agentId);
    void this.#ports
      .prepare(agentId)
      .catch((error: unknown) => this.#ports.reportError(error))
      .then(() => {
        this.#preparing.delete(agentId);
        this.#prepared.add(agentId);
        const request = this.#parked.get(agentId);
        this.#startCatchUp(agentId, { request, supersede: !!request });
      });
  }

  #canCatchUp(agentId: string): boolean {
    const isFollowed = this.#desired.includes(agentId) && this.#acknowledged.includes(agentId);
    return !this.#isDisposed && this.#isConnected && isFollowed;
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
    const isPrepared = this.#prepared.has(agentId);
    if (!this.#canCatchUp(agentId) || this.#mustWaitForVisible(agentId) || !isPrepared) {
      if (request) this.#parked.set(agentId, request);
      if (!isPrepared && this.#canCatchUp(agentId)) this.#prepare(agentId);
      return;
    }
    const plan = request ?? planTimelineResumeFetch(this.#ports.readCursor(agentId));
    const current = this.#runs.get(agentId);
    const decision = decideCatchUp(current, plan, supersede);
    if (decision === "park") this.#parked.set(agentId, plan);
    if (decision !== "replace") return;

    current?.cancelRetry?.();
    const generation = this.#nextGeneration(agentId);
    // Retries by itself wait longer each time; whatever else starts a run begins anew.
    const retryDelayMs = !supersede && current?.status === "error" ? current.retryDelayMs : undefined;
    this.#runs.set(agentId, { generation, status: "running", request: plan, retryDelayMs });
    this.#parked.delete(agentId);
    void this.#run(agentId, generation, plan, !request && plan.direction === "after");
  }

  #nextGeneration(agentId: string): number {
    const generation = (this.#generations.get(agentId) ?? 0) + 1;
    this.#generations.set(agentId, generation);
    return generation;
  }

  #cancelCatchUp(agentId: string): void {
    this.#nextGeneration(agentId);
    this.#runs.get(agentId)?.cancelRetry?.();
    this.#runs.delete(agentId);
    this.#parked.delete(agentId);
  }

  /**
   * Fetches pages until nothing newer is left. After a long absence, when one page is not enough to go on from what
   * is held, `jumpsToTail` takes the newest page instead.
   */
  async #run(agentId: string, generation: number, first: TimelineFetchPlan, jumpsToTail: boolean): Promise<void> {
    const owns = () => this.#canCatchUp(agentId) && this.#runs.get(agentId)?.generation === generation;
    let plan = first;
    try {
      while (owns()) {
        const page = await this.#ports.fetchPage(agentId, plan);
        if (!owns()) break;
        if (page.hasNewer && !page.endCursor)
          throw new Error(`Timeline page for ${agentId} hasNewer without an end cursor`);
        if (page.hasNewer && page.endCursor && !jumpsToTail) {
          plan = planTimelineCatchUpAfter(page.endCursor);
          continue;
        }
        if (page.hasNewer) await this.#ports.fetchLatestTail(agentId);
        if (owns() && this.#ports.isBehind(agentId)) {
          // What came while the page was on its way goes on from a later one.
          plan = planTimelineResumeFetch(this.#ports.readCursor(agentId));
          continue;
        }
        if (owns()) this.#complete(agentId, generation);
        break;
      }
    } catch (error) {
      const run = this.#runs.get(agentId);
      if (run?.generation === generation) this.#scheduleRetry(agentId, run, plan, error);
    }
    this.#startAcknowledgedCatchUps();
  }

  #complete(agentId: string, generation: number): void {
    this.#runs.set(agentId, { generation, status: "complete" });
    const parked = this.#parked.get(agentId);
    if (parked) return this.#startCatchUp(agentId, { request: parked, supersede: true });
    this.#statuses.set([agentId], undefined);
    this.#ports.onCatchUpEnded(agentId);
    this.#statuses.notify();
  }

  #scheduleRetry(
    agentId: string,
    { generation, retryDelayMs }: CatchUpRun,
    request: TimelineFetchPlan,
    error: unknown,
  ) {
    const delay = getNextRetryDelayMs(retryDelayMs);
    const cancelRetry = this.#ports.schedule(() => {
      const run = this.#runs.get(agentId);
      // From what is held by then, not the page that failed.
      if (run?.generation === generation && run.status === "error") this.#startCatchUp(agentId, {});
    }, delay);
    this.#runs.set(agentId, { generation, status: "error", request, retryDelayMs: delay, cancelRetry });
    this.#fail([agentId], error);
  }

  #fail(agentIds: readonly string[], error: unknown): void {
    this.#statuses.set(agentIds, { status: "error", error: toErrorMessage(error) });
    this.#statuses.notify();
    this.#ports.reportError(error);
  }
}
