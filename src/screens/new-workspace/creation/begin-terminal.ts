/*
 * Makes a workspace without a chat agent, either empty or with a terminal in it. For a terminal
 * the order is fixed: the workspace gives the folder and id that the terminal needs, and the
 * terminal's id is needed for typing and for opening its tab. Both ways navigate at the very end,
 * and only if the person is still on the screen; otherwise the work stands and "background" is
 * returned.
 */
import { queryClient } from "@/base/query-client";
import { i18n } from "@/i18n/i18n";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { upsertCreatedTerminalPayload } from "@/replica/terminals/terminal-list";
import { buildTerminalsQueryKey, type TerminalList } from "@/replica/terminals/workspace-terminals-query";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { profileTakesPrompt, resolveTerminalProfileLaunch } from "@/workspace/terminal-profiles/terminal-profiles";
import type { LaunchOutcome } from "./begin-chat";
import { makeWorkspace, requireConnectedClient, type WorkspaceChoice } from "./make-workspace";
import type { WorkspaceSlot } from "./workspace-slot";

interface Launch {
  choice: WorkspaceChoice;
  slot: WorkspaceSlot;
  isStillOnScreen: () => boolean;
}

/** Makes a workspace in which nothing runs yet. */
export async function beginEmpty({ choice, slot, isStillOnScreen }: Launch): Promise<LaunchOutcome> {
  const { workspace } = await makeWorkspace(choice, slot);
  if (!isStillOnScreen()) return "background";
  navigateToWorkspace({ serverId: choice.serverId, workspaceId: workspace.id });
  return "navigated";
}

/** Makes a workspace with a terminal: of a profile, or a plain shell that gets what was typed. */
export async function beginTerminal({
  choice,
  slot,
  isStillOnScreen,
  profile,
  prompt,
}: Launch & { profile: TerminalProfile | null; prompt: string }): Promise<LaunchOutcome> {
  const { serverId } = choice;
  // Without a profile there is a plain shell, which counts as taking the prompt. A profile that
  // takes none makes the workspace with an empty prompt, so the text has no part in it.
  const takesPrompt = !profile || profileTakesPrompt(profile);
  const { workspace } = await makeWorkspace(choice, slot, { prompt: takesPrompt ? prompt : "" });
  const terminalId = await createTerminal(serverId, workspace, profile, prompt);
  const typed = prompt.trim();
  if (!profile && typed) {
    // The carriage return acts as the Enter key: "  npm test " is sent as "npm test\r" and runs at
    // once. Blank text sends nothing. The client is looked up again, since the connection may have
    // changed during the waits.
    requireConnectedClient(serverId).sendTerminalInput(terminalId, { type: "input", data: `${typed}\r` });
  }
  if (!isStillOnScreen()) return "background";
  navigateToWorkspace({ serverId, workspaceId: workspace.id, target: { kind: "terminal", terminalId } });
  return "navigated";
}

async function createTerminal(
  serverId: string,
  { id: workspaceId, workspaceDirectory }: WorkspaceDescriptor,
  profile: TerminalProfile | null,
  prompt: string,
): Promise<string> {
  const client = requireConnectedClient(serverId);
  // Without a profile, `name` is undefined and `launch` is empty. `workspaceId` is spread in last
  // below, so launch options cannot replace it.
  const { name, ...launch } = profile ? resolveTerminalProfileLaunch(profile, prompt) : {};
  const answer = await client.createTerminal(workspaceDirectory, name, undefined, { ...launch, workspaceId });
  const { terminal, error } = answer;
  // The host's own message is preferred; the translated one covers a missing or empty `error`.
  if (!terminal) throw new Error(error || i18n.t("newWorkspace.errors.createWorktreeFailed"));
  // Its tab finds it there at once.
  const key = buildTerminalsQueryKey(serverId, workspaceDirectory, workspaceId);
  queryClient.setQueryData<TerminalList>(key, (current) =>
    upsertCreatedTerminalPayload({ current, terminal, workspaceDirectory }),
  );
  return terminal.id;
}
