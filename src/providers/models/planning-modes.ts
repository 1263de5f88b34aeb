import type { AgentModeDefinition } from "@/protocol/provider-records";

export const PLAN_MODE_FEATURE_ID = "plan_mode";
export const FAST_MODE_FEATURE_ID = "fast_mode";

type Mode = Pick<AgentModeDefinition, "id" | "colorTier">;

/** In such a mode an agent thinks and changes nothing. */
export function isPlanningAgentMode({ id, colorTier }: Mode): boolean {
  return colorTier === "planning" || id === "plan" || id.endsWith("#plan");
}

/** The mode to go to when planning ends: the preferred one, unless that is for planning too. */
export function resolveNonPlanningModeId(modes: readonly Mode[], modeId: string | null | undefined): string | null {
  const others = modes.filter((mode) => !isPlanningAgentMode(mode));
  return (others.find(({ id }) => id === modeId) ?? others[0])?.id ?? null;
}

/** The mode that follows in the host's order, round its end. None where there is nothing to switch to. */
export function resolveNextAgentModeId({
  modeOptions,
  selectedMode,
}: {
  modeOptions: readonly Mode[];
  selectedMode: string | null | undefined;
}): string | undefined {
  if (modeOptions.length < 2) return undefined;
  // A mode that is not listed is shown as the first one.
  const index = Math.max(
    0,
    modeOptions.findIndex(({ id }) => id === selectedMode),
  );
  return modeOptions[(index + 1) % modeOptions.length]!.id;
}
