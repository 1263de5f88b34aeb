import type { DaemonClient } from "@/client/daemon-client";
import { toErrorMessage } from "@/base/error-message";
import { Listeners } from "@/base/listeners";
import type { PayloadOf } from "@/client/message-types";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { resolveTerminalProfileLaunch } from "../terminal-profiles/terminal-profiles";

/** Where something new opens: in place of a tab, or as a tab of a pane, by default of the one in use. */
export type WorkspaceTabLaunchDestination = { kind: "replace"; tabId: string } | { kind: "open"; paneId?: string };

export interface WorkspaceTerminalCreateInput {
  profile?: TerminalProfile;
  destination: WorkspaceTabLaunchDestination;
}

export type CreatedTerminal = NonNullable<PayloadOf<"create_terminal_response">["terminal"]>;

/** What decides whether a terminal can be made now. */
export interface TerminalCreationPlace {
  workspaceId: string;
  /** Null while it is not known, or the host is out of reach, or the workspace out of sight. */
  client: Pick<DaemonClient, "createTerminal"> | null;
  workspaceDirectory: string | null;
  /** It is known that the workspace has no folder. */
  isMissingDirectory: boolean;
}

interface Events {
  onCreated: (terminal: CreatedTerminal | null, input: WorkspaceTerminalCreateInput) => void;
  onQueued: () => void;
  onPathUnavailable: () => void;
  onFailed: (message: string) => void;
}

/**
 * Makes the terminals of one workspace, one at a time. A request that comes too early is carried out as soon as it can
 * be.
 */
export class TerminalCreation {
  readonly #events: Events;
  readonly #changed = new Listeners();
  #place: TerminalCreationPlace;
  #pendingCreateInput: WorkspaceTerminalCreateInput | null = null;
  #isSending = false;

  constructor(place: TerminalCreationPlace, events: Events) {
    this.#place = place;
    this.#events = events;
  }

  /** A terminal is being made, or waits until it can be. No other one is accepted meanwhile. */
  get isBusy(): boolean {
    return this.#isSending || this.#pendingCreateInput !== null;
  }

  readonly subscribe = (listener: () => void) => this.#changed.add(listener);

  create(input: WorkspaceTerminalCreateInput): void {
    if (this.isBusy) return;
    this.#pendingCreateInput = input;
    this.#goOn();
    this.#changed.call();
    if (this.#pendingCreateInput) this.#events.onQueued();
  }

  update(place: TerminalCreationPlace): void {
    this.#place = place;
    this.#goOn();
  }

  #goOn(): void {
    const input = this.#pendingCreateInput;
    if (!input) return;
    const { client, workspaceDirectory, isMissingDirectory } = this.#place;
    if (!(client && workspaceDirectory) && !isMissingDirectory) return;
    this.#pendingCreateInput = null;
    if (client && workspaceDirectory) void this.#send(input, client, workspaceDirectory);
    else this.#events.onPathUnavailable();
    this.#changed.call();
  }

  async #send(
    input: WorkspaceTerminalCreateInput,
    client: Pick<DaemonClient, "createTerminal">,
    cwd: string,
  ): Promise<void> {
    const { workspaceId } = this.#place;
    this.#isSending = true;
    try {
      const { name, ...launch } = input.profile ? resolveTerminalProfileLaunch(input.profile, "") : {};
      const { terminal, error } = await client.createTerminal(cwd, name, undefined, { ...launch, workspaceId });
      if (!terminal && error) throw new Error(error);
      this.#events.onCreated(terminal, input);
    } catch (error) {
      this.#events.onFailed(toErrorMessage(error));
    } finally {
      this.#isSending = false;
      this.#changed.call();
    }
  }
}
