import { createStore } from "zustand/vanilla";

/** How many composers that can be seen belong to the agent that the person talks with. */
export const voiceInSight = createStore<number>()(() => 0);

/** To be called while such a composer is in sight. Gives back what ends it. */
export function showVoice(): () => void {
  voiceInSight.setState((count) => count + 1, true);
  return () => voiceInSight.setState((count) => count - 1, true);
}
