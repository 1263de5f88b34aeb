import type { DaemonFacts } from "../sessions/daemon-facts.ts";
import type { Pace } from "../world/agents/pace.ts";

const phases = ["starting", "downloading", "installing", "complete"] as const;
const phaseTime = 800;

/** An update to the version that runs already: there is nothing to install. */
export function playUpdate(pace: Pace, version: string): NonNullable<DaemonFacts["update"]> {
  return async (tell) => {
    for (const phase of phases) {
      tell(phase);
      await pace.wait(phaseTime);
    }
    return version;
  };
}
