import { Port } from "@/base/port";
import type { DaemonClient } from "@/client/daemon-client";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";

export type TerminalFileTarget = WorkspaceFileLocation;

interface Source {
  text: string;
  /** The workspace's directory. */
  cwd: string;
  client: DaemonClient | null;
}

/** Says which file a word in the output names, if any. What texts count as files is decided above. */
export const terminalFileLinks = new Port<(source: Source) => Promise<TerminalFileTarget | null>>();
