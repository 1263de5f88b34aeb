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
