/*
 * Carries out a press that wants a workspace without an agent, either empty or with one terminal.
 * The workspace comes from the slot or the host, then the terminal is started in it, and for a
 * plain shell the text is typed in. The slot carries progress between presses: it becomes "spent"
 * only after the last step that can make or type something, so a failure before that lets the next
 * press go on in the same workspace. Navigation comes last, and only if the screen is still shown.
 */
import { queryClient } from "@/base/query-client";
import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { upsertCreatedTerminalPayload } from "@/replica/terminals/terminal-list";
import { buildTerminalsQueryKey, type TerminalList } from "@/replica/terminals/workspace-terminals-query";
import { whenHostIsOnline } from "@/session/sending/wait-for-host";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { profileTakesPrompt, resolveTerminalProfileLaunch } from "@/workspace/terminal-profiles/terminal-profiles";
import { ensureWorkspace, requireConnectedClient, type WorkspaceChoice } from "./ensure-workspace";
import type { LaunchAttempt, LaunchOutcome, WorkspaceSlot } from "./launches";

interface Launch {
  choice: WorkspaceChoice;
  slot: WorkspaceSlot;
  attempt: LaunchAttempt;
}

/** Makes a workspace in which nothing runs yet. */
export async function runCreateEmptyWorkspace({ choice, slot, attempt }: Launch): Promise<LaunchOutcome> {
  const workspace = await ensureWorkspace(choice, slot, { signal: attempt.signal });
  // Set before the screen check, so that the next press makes another workspace even when this one
  // ended in the background.
  slot.state = { name: "spent" };
  if (!attempt.isStillOnScreen()) return "background";
  navigateToWorkspace({ serverId: choice.serverId, workspaceId: workspace.id });
  return "navigated";
}

/** Makes a workspace with a terminal: of a profile, or a plain shell that gets what was typed. */
export async function runCreateTerminalWorkspace({
  choice,
  slot,
  attempt,
  profile,
  prompt,
}: Launch & { profile: TerminalProfile | null; prompt: string }): Promise<LaunchOutcome> {
  const { serverId } = choice;
  const takesPrompt = !profile || profileTakesPrompt(profile);
  const { signal } = attempt;
  // The prompt goes along only as a source for the workspace's name and branch. A profile that
  // takes none sends "", which leaves the host without any such context.
  const workspace = await ensureWorkspace(choice, slot, { prompt: takesPrompt ? prompt : "", signal });
  const terminalId = await createTerminal(serverId, workspace, slot, signal, profile, prompt);
  const typed = prompt.trim();
  if (!profile && typed) {
    // The client is fetched anew, as the connection may have dropped and come back while the
    // terminal was being made. The carriage return makes the shell run the line: " ls " is sent as
    // "ls\r".
    requireConnectedClient(serverId).sendTerminalInput(terminalId, { type: "input", data: `${typed}\r` });
  }
  slot.state = { name: "spent" };
  if (!attempt.isStillOnScreen()) return "background";
  navigateToWorkspace({ serverId, workspaceId: workspace.id, target: { kind: "terminal", terminalId } });
  return "navigated";
}

async function createTerminal(
  serverId: string,
  { id: workspaceId, workspaceDirectory }: WorkspaceDescriptor,
  slot: WorkspaceSlot,
  signal: AbortSignal,
  profile: TerminalProfile | null,
  prompt: string,
): Promise<string> {
  const client = requireConnectedClient(serverId);
  const { name, ...launch } = profile ? resolveTerminalProfileLaunch(profile, prompt) : {};
  const terminal = await client
    .createTerminal(workspaceDirectory, name, undefined, { ...launch, workspaceId })
    .then((answer) => {
      if (answer.terminal) return answer.terminal;
      throw new Error(answer.error || i18n.t("newWorkspace.errors.createWorktreeFailed"));
    })
    .catch(async (error: unknown) => {
      // Only a request that may have reached the host is worth looking into. One that was never
      // sent, or that the host answered with an error, fails at once.
      if (!(error instanceof DaemonConnectionError) || error instanceof RequestNotSentError) throw error;
      // The answer is lost, but there may be a terminal all the same, and there must not be two.
      const host = await whenHostIsOnline(serverId);
      // Whoever no longer waited may have pressed again, and the command must not run twice.
      if (signal.aborted) throw error;
      const list = await host?.listTerminals(workspaceDirectory, undefined, { workspaceId });
      // Terminals this slot already knows are passed over. With `terminalIds` ["a"] and a list of
      // "a" and "b", "b" is taken; a profile's terminal must bear its name too.
      const made = list?.terminals.find(
        (each) => !slot.terminalIds?.includes(each.id) && (!name || each.name === name),
      );
      if (made) return made;
      throw error;
    });
  // Noted for found terminals as well as created ones, or a later lost answer could take this one
  // for its own.
  slot.terminalIds = [...(slot.terminalIds ?? []), terminal.id];
  // Put into the list at once, where the terminal's tab looks for it.
  const key = buildTerminalsQueryKey(serverId, workspaceDirectory, workspaceId);
  queryClient.setQueryData<TerminalList>(key, (current) =>
    upsertCreatedTerminalPayload({ current, terminal, workspaceDirectory }),
  );
  return terminal.id;
}
