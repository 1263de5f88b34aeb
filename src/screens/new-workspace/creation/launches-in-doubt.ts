import { z } from "zod";
import { createStore } from "zustand/vanilla";
import { findDraftAgent } from "@/agent/draft/request-draft-agent";
import { toErrorMessage } from "@/base/error-message";
import { inOneTab } from "@/device/in-one-tab";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { getDraftStore } from "@/session/drafts/draft-store";
import { withEntry, withoutKeys } from "@/session/preserve-identity";
import { createKeptRecords } from "@/session/sending/kept-records";
import { whenHostIsThere } from "@/session/sending/wait-for-host";
import { captureWorkspaceDraftCleanup } from "./draft-cleanup";
import type { WorkspaceSlot } from "./workspace-slot";

const ChatLaunchSchema = z.object({
  serverId: z.string(),
  /** Under which the host knows the creation. */
  draftId: z.string(),
  projectKey: z.string().default(""),
  /** Of the box that the message was written in. It stays there until there is a workspace. */
  draftKey: z.string(),
  text: z.string(),
  attachmentCount: z.number().default(0),
  /** In ms since the epoch. */
  sentAt: z.number(),
});
export type ChatLaunchRecord = z.infer<typeof ChatLaunchSchema>;

/** First messages on their way to a workspace that is yet to be made. */
export const keptLaunches = createKeptRecords<ChatLaunchRecord>({
  keyPrefix: "@ruvak:workspace-launch:",
  idOf: ({ draftId }) => draftId,
  schema: ChatLaunchSchema,
});

/** Two presses that ask for the same have the same. */
export const identifyLaunch = ({ serverId, projectKey, draftKey, text, attachmentCount }: ChatLaunchRecord): string =>
  JSON.stringify([serverId, projectKey, draftKey, text, attachmentCount]);

/**
 * Launches that have brought forth no agent, by what they had asked for. The host may have made the workspace all the
 * same: asked once more under the same id, it goes on with that, and makes no second one.
 */
export const unfinishedLaunches = new Map<string, Pick<WorkspaceSlot, "draftId"> & Partial<WorkspaceSlot>>();

const lockOf = ({ draftId }: Pick<ChatLaunchRecord, "draftId">) => `launch ${draftId}`;

/** Should the app end before `make` does, its next start finds out what became of the launch. */
export function keepWhile<Result>(launch: ChatLaunchRecord, make: () => Promise<Result>): Promise<Result> {
  return inOneTab(lockOf(launch), async () => {
    await keptLaunches.keep(launch);
    try {
      return await make();
    } finally {
      await keptLaunches.forget(launch);
    }
  });
}

export interface LaunchInDoubt {
  serverId: string;
  /**
   * Gives the agent that came of it, or "elsewhere" when another tab has seen to it. Fails when there is none: the
   * caller then tells the person. Unless `follow` is called, that happens here.
   */
  follow: () => Promise<AgentSnapshotPayload | "elsewhere">;
  /** The person no longer wants to know. */
  forget: () => void;
}

/** What was being made when the app ended, by the box that its message was written in. */
export const launchesInDoubt = createStore<{ byDraftKey: ReadonlyMap<string, LaunchInDoubt> }>()(() => ({
  byDraftKey: new Map(),
}));

/** Asks the hosts what became of them. Nothing is sent again: a message that has not arrived still stands in its box. */
export async function resumeLaunches(): Promise<void> {
  for (const launch of await keptLaunches.readAll()) {
    const { serverId, draftKey } = launch;
    const forget = () => {
      void keptLaunches.forget(launch);
      launchesInDoubt.setState(({ byDraftKey }) => ({ byDraftKey: withoutKeys(byDraftKey, [draftKey]) }));
    };
    const outcome = findOut(launch);
    let isFollowed = false;
    const follow = () => {
      isFollowed = true;
      return outcome;
    };
    outcome.then(forget, (error: unknown) => {
      forget();
      if (isFollowed) return;
      const message = `${i18n.t("newWorkspace.title")}: ${toErrorMessage(error)}`;
      hostPorts.showError.whenConnected((show) => show(message));
    });
    launchesInDoubt.setState(({ byDraftKey }) => ({
      byDraftKey: withEntry(byDraftKey, draftKey, { serverId, follow, forget }),
    }));
  }
}

function findOut(launch: ChatLaunchRecord): ReturnType<LaunchInDoubt["follow"]> {
  return inOneTab(lockOf(launch), async () => {
    if (!(await keptLaunches.isKept(launch))) return "elsewhere";
    await Promise.all([whenHostIsThere(launch.serverId), getDraftStore().getState().hydrateDraftInput(launch)]);
    const emptyBox = captureWorkspaceDraftCleanup(launch);
    unfinishedLaunches.set(identifyLaunch(launch), { draftId: launch.draftId });
    const agent = await findDraftAgent({ ...launch, kind: "workspace" });
    if (!agent) throw new Error(i18n.t("composer.errors.messageLost"));
    unfinishedLaunches.delete(identifyLaunch(launch));
    if (await keptLaunches.isKept(launch)) emptyBox();
    return agent;
  });
}
