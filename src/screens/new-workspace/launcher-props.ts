import type { WorkspaceChoice } from "./creation/ensure-workspace";
import type { WorkspaceSlot } from "./creation/launches";
import type { useLaunch } from "./use-launch";

/** What the screen gives to whatever takes the first message. */
export interface LauncherProps {
  serverId: string;
  /** Of the chosen project; empty without one. */
  cwd: string;
  /** False while the screen lies below another one: then no key is meant for it. */
  isOnScreen: boolean;
  launch: ReturnType<typeof useLaunch>;
  /** Fixes what was chosen, at the press of the button. */
  prepare: () => Promise<{ choice: WorkspaceChoice; slot: WorkspaceSlot }>;
}
