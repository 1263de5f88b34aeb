import { z } from "zod";
import { createStore } from "zustand/vanilla";
import { findDraftAgent } from "@/agent/draft/request-draft-agent";
import { toErrorMessage } from "@/base/error-message";
import { DaemonConnectionError } from "@/client/errors";
import { inOneTab } from "@/device/in-one-tab";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { flushDraftPersistStorage, getDraftStore } from "@/session/drafts/draft-store";
import { writeTypedTexts } from "@/session/drafts/move-draft";
import { withEntry, withoutKeys } from "@/session/preserve-identity";
import { createKeptRecords } from "@/session/sending/kept-records";
import { whenHostIsThere } from "@/session/sending/wait-for-host";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { createWorktreeSlug } from "@/session/workspace-setup/worktree-slug";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";
import { captureWorkspaceDraftCleanup } from "./draft-cleanup";

// A new workspace is asked for under an id, and a host makes one workspace for one id, however often it is asked. So each
// press must find the id of the press before that has come to nothing, also when the app has been started anew since.

/** One press of the button, for as long as something comes of it. */
export interface LaunchAttempt {
  /** The person no longer waits for it. */
  signal: AbortSignal;
  isStillOnScreen: () => boolean;
  /** The person was taken to the new workspace, though not all is done yet. */
  onNavigated: () => void;
}

/** Whether the person was taken to the new workspace, or has gone elsewhere meanwhile. */
export type LaunchOutcome = "navigated" | "background";

/** What came of a first message. */
export interface Launched {
  outcome: LaunchOutcome;
  workspaceId: string;
}

const ChatLaunchSchema = z.object({
  serverId: z.string(),
  /** Under which the host knows the creation. */
  draftId: z.string(),
  worktreeSlug: z.string().optional(),
  projectKey: z.string().default(""),
  /** Of the box that the message was written in. It stays there until there is a workspace. */
  draftKey: z.string(),
  text: z.string(),
  attachmentCount: z.number().default(0),
  /** In ms since the epoch. */
  sentAt: z.number(),
  /**
   * What the person was told last. "failed": there is no agent, and the next press goes on with it. "unknown": the host
   * may still make one, which would take no other message. Absent while the launch is under way.
   */
  fate: z.enum(["failed", "unknown"]).optional(),
});
type ChatLaunchRecord = z.infer<typeof ChatLaunchSchema>;
/** What a press of the button asks for. */
export type ChatLaunchRequest = Omit<ChatLaunchRecord, "draftId" | "worktreeSlug" | "fate">;

/** First messages that still stand in their boxes, though a workspace was asked for. */
const keptLaunches = createKeptRecords<ChatLaunchRecord>({
  keyPrefix: "@ruvak:workspace-launch:",
  idOf: ({ draftId }) => draftId,
  schema: ChatLaunchSchema,
});

/** Who tries again after so long means another workspace. */
const LONGEST_KEPT_MS = 24 * 60 * 60_000;

/** One workspace on its way into being, however often it takes. */
export interface WorkspaceSlot {
  /** The host knows the creation by it, so that a repeated request makes nothing twice. */
  draftId: string;
  worktreeSlug: string;
  state: SlotState;
  /** The terminals that were started in the workspace. */
  terminalIds?: readonly string[];
}

type SlotState =
  /** The next press asks for it, again if an earlier one has failed. */
  | { name: "open" }
  /** Its first message still stands in the box, and something comes of it. */
  | { name: "launching"; request: ChatLaunchRequest; outcome: Promise<Launched> }
  /** It is there, without an agent. The next press goes on in it: the terminal that it was made for has failed. */
  | { name: "made"; workspace: WorkspaceDescriptor }
  /** The next press makes another one: all that was asked for is there, or will be, or its conversation sees to it. */
  | { name: "spent" };

/** All that this page has to do with, by their draft ids. */
const slots = new Map<string, WorkspaceSlot>();

/**
 * Whether the draft still waits for its agent. A draft that has its agent must not be used again: for its id the host
 * would give back that agent without telling it the new message, which would be lost.
 */
function isWaiting(draftId: string): boolean {
  const isSpent = slots.get(draftId)?.state.name === "spent";
  return workspaceDraftSubmissions.getState().setupByDraftId.has(draftId) && !isSpent;
}

export function createSlot(draftId = generateDraftId()): WorkspaceSlot {
  const slot: WorkspaceSlot = { draftId, worktreeSlug: createWorktreeSlug(), state: { name: "open" } };
  slots.set(draftId, slot);
  return slot;
}

/**
 * Gives each target its own slot. A workspace that was made for one host and project never stands in for another's, nor
 * does a request for one repeat that for the other.
 */
export function createWorkspaceSlots(routeDraftId: string | undefined) {
  const slotsOfScreen = new Map<string, WorkspaceSlot>();
  const routeId = routeDraftId?.trim() ?? "";
  return (serverId: string, projectId: string): WorkspaceSlot => {
    const key = JSON.stringify([serverId, projectId]);
    const known = slotsOfScreen.get(key);
    // One that is launching has a message already: the host would take no other for it.
    if (known?.state.name === "open" || known?.state.name === "made") return known;
    const isForDraft = slotsOfScreen.size === 0 && isWaiting(routeId);
    const slot = createSlot(isForDraft ? routeId : undefined);
    slotsOfScreen.set(key, slot);
    return slot;
  };
}

/** Two presses that ask for the same have the same. */
const identify = ({ serverId, projectKey, draftKey, text, attachmentCount }: ChatLaunchRequest): string =>
  JSON.stringify([serverId, projectKey, draftKey, text, attachmentCount]);

/** What comes of the same that was asked for before, by a press whose message still stands in its box. */
export function findLaunchUnderWay(request: ChatLaunchRequest): Promise<Launched> | undefined {
  for (const { state } of slots.values())
    if (state.name === "launching" && identify(state.request) === identify(request)) return state.outcome;
  return undefined;
}

/** An earlier press, maybe of another tab or before the app was started anew, that this one goes on with. */
async function findEarlier(request: ChatLaunchRequest): Promise<ChatLaunchRecord | undefined> {
  const launches = (await keptLaunches.readAll()).filter((launch) => !isOutdated(launch));
  const isFromSameBox = ({ serverId, projectKey, draftKey }: ChatLaunchRequest) =>
    serverId === request.serverId && projectKey === request.projectKey && draftKey === request.draftKey;
  return (
    launches.findLast((launch) => identify(launch) === identify(request)) ??
    launches.findLast((launch) => launch.fate === "failed" && isFromSameBox(launch))
  );
}

const isOutdated = ({ fate, sentAt }: ChatLaunchRecord) => fate !== undefined && sentAt < Date.now() - LONGEST_KEPT_MS;

/** What hosts are being asked about, by draft ids. */
const beingAskedFor = new Map<string, Promise<unknown>>();

/** No reason not to make the workspace. */
const reportUnreadable = (error: unknown) =>
  console.warn("[NewWorkspace] What was asked for before could not be read", error);

const lockOf = ({ draftId }: Pick<ChatLaunchRecord, "draftId">) => `launch ${draftId}`;

/**
 * Makes a workspace and its agent with `make`, as the same creation as an earlier press that has come to nothing. Should
 * the app end before `make` does, its next start finds out what became of it.
 */
export function carryOutLaunch(
  slot: WorkspaceSlot,
  request: ChatLaunchRequest,
  signal: AbortSignal,
  make: () => Promise<Launched>,
): Promise<Launched> {
  const outcome = carryOut();
  slot.state = { name: "launching", request, outcome };
  return outcome;

  async function carryOut(): Promise<Launched> {
    const earlier = await findEarlier(request).catch(reportUnreadable);
    if (earlier) {
      await beingAskedFor.get(earlier.draftId)?.catch(() => {});
      slot.draftId = earlier.draftId;
      slot.worktreeSlug = earlier.worktreeSlug ?? slot.worktreeSlug;
    }
    slots.set(slot.draftId, slot);
    const { draftId, worktreeSlug } = slot;
    const launch = { ...request, draftId, worktreeSlug };
    return inOneTab(lockOf(launch), async () => {
      // The next start compares the box with what was sent from it.
      writeTypedTexts.call();
      await flushDraftPersistStorage();
      await keptLaunches.keep(launch);
      try {
        const launched = await make();
        if (isInBox(slot)) await endLaunch(launch);
        slot.state = { name: "spent" };
        return launched;
      } catch (error) {
        // The host may go on with it all the same, and would take another message for this one.
        const isInDoubt = signal.aborted || error instanceof DaemonConnectionError;
        let isSpent = isInDoubt;
        // Once its workspace is open, the conversation there sees to a failure.
        if (isInBox(slot)) {
          const fate = isInDoubt ? "unknown" : "failed";
          await keepFate(launch, fate);
          // The next press goes by the record, since another tab may have gone on with it by then.
          isSpent ||= await keptLaunches.isKept(launch).catch(() => false);
          if (isInDoubt) void findOutQuietly({ ...launch, fate });
        }
        slot.state = { name: isSpent ? "spent" : "open" };
        throw error;
      }
    });
  }
}

const isInBox = ({ state }: WorkspaceSlot) => state.name === "launching";

/** The message has left its box, and another record tells of it once `isKept`. */
export function handOverLaunch(slot: WorkspaceSlot, isKept: Promise<void>): void {
  const { state, draftId } = slot;
  slot.state = { name: "spent" };
  if (state.name === "launching") void isKept.then(() => keptLaunches.forget({ ...state.request, draftId }));
}

/**
 * To be called when the agent is there. The emptied box is written to the disk before the record goes: if the app ended
 * in between, only the record could tell that the text in the box has been sent.
 */
async function endLaunch(launch: ChatLaunchRecord): Promise<void> {
  await flushDraftPersistStorage();
  await keptLaunches.forget(launch);
}

/** The person is told: no later start tells them again. */
async function keepFate(launch: ChatLaunchRecord, fate: "failed" | "unknown"): Promise<void> {
  if (isBoxEmptied(launch)) return keptLaunches.forget(launch);
  await keptLaunches.keep({ ...launch, fate });
  endWithBox(launch);
}

function isBoxEmptied({ draftKey, text }: ChatLaunchRecord): boolean {
  const { isRead, getDraftInput } = getDraftStore().getState();
  return text !== "" && isRead() && !getDraftInput(draftKey)?.text;
}

/** Whoever empties the box gives the message up. */
function endWithBox(launch: ChatLaunchRecord): void {
  const stop = getDraftStore().subscribe(() => {
    // Whoever goes on with it sees to the record.
    const isGoingOn = slots.get(launch.draftId)?.state.name === "launching" || beingAskedFor.has(launch.draftId);
    if (!isGoingOn && !isBoxEmptied(launch)) return;
    stop();
    if (!isGoingOn) void keptLaunches.forget(launch);
  });
}

export interface LaunchInDoubt {
  serverId: string;
  /**
   * Gives the agent that came of it, or "elsewhere" when another tab has seen to it. Fails when there is none: the
   * caller then tells the person. Unless `follow` is called, that happens here.
   */
  follow: () => Promise<AgentSnapshotPayload | "elsewhere">;
  /** The person no longer waits for it. */
  giveUp: () => void;
}

/** What was being made when the app ended, by the box that its message was written in. */
export const launchesInDoubt = createStore<{ byDraftKey: ReadonlyMap<string, LaunchInDoubt> }>()(() => ({
  byDraftKey: new Map(),
}));

/** Asks the hosts what became of them. Nothing is sent again: a message that has not arrived still stands in its box. */
export async function resumeLaunches(): Promise<void> {
  for (const launch of await keptLaunches.readAll()) {
    await getDraftStore().getState().hydrateDraftInput(launch);
    if (isOutdated(launch) || isBoxEmptied(launch)) void keptLaunches.forget(launch);
    else if (launch.fate === "failed") endWithBox(launch);
    else if (launch.fate === "unknown") void findOutQuietly(launch);
    else followUp(launch);
  }
}

function followUp(launch: ChatLaunchRecord): void {
  const { serverId, draftKey } = launch;
  const end = () => launchesInDoubt.setState(({ byDraftKey }) => ({ byDraftKey: withoutKeys(byDraftKey, [draftKey]) }));
  const outcome = findOut(launch);
  let isFollowed = false;
  const follow = () => {
    isFollowed = true;
    return outcome;
  };
  const giveUp = () => {
    end();
    void keepFate(launch, "unknown");
  };
  outcome.then(end, (error: unknown) => {
    end();
    if (isFollowed) return;
    const message = `${i18n.t("newWorkspace.title")}: ${toErrorMessage(error)}`;
    hostPorts.showError.whenConnected((show) => show(message));
  });
  launchesInDoubt.setState(({ byDraftKey }) => ({
    byDraftKey: withEntry(byDraftKey, draftKey, { serverId, follow, giveUp }),
  }));
}

/** The person has been told already that there is no agent. */
const findOutQuietly = (launch: ChatLaunchRecord) => findOut(launch).catch(() => {});

function findOut(launch: ChatLaunchRecord): ReturnType<LaunchInDoubt["follow"]> {
  const { draftId, serverId, fate } = launch;
  const outcome = inOneTab(lockOf(launch), async () => {
    const kept = (await keptLaunches.readAll()).find((each) => each.draftId === draftId);
    if (!kept || kept.fate !== fate) return "elsewhere";
    await whenHostIsThere(serverId);
    const emptyBox = captureWorkspaceDraftCleanup(launch);
    try {
      const agent = await findDraftAgent({ ...launch, kind: "workspace" });
      if (!agent) throw new Error(i18n.t("composer.errors.messageLost"));
      emptyBox();
      await endLaunch(launch);
      return agent;
    } catch (error) {
      await keepFate(launch, "failed");
      throw error;
    }
  });
  beingAskedFor.set(draftId, outcome);
  const end = () => void beingAskedFor.delete(draftId);
  outcome.then(end, end);
  return outcome;
}
