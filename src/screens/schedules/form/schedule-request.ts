import type { FieldsOf } from "@/client/message-types";
import { mergeProviderPreferences, type FormPreferences } from "@/providers/form/form-preferences";
import type { EditedSchedule, ScheduleFormState } from "./schedule-form-state";

export type CreateScheduleInput = FieldsOf<"schedule/create">;
export type UpdateScheduleInput = FieldsOf<"schedule/update", "scheduleId"> & { id: string };

/** Null: no limit. */
export function parseMaxRuns(text: string): number | null {
  const count = Number.parseInt(text, 10);
  return count > 0 ? count : null;
}

/** Null while there is nothing that could run, or nowhere. */
function readPlace({ selectedProvider, workingDir }: ScheduleFormState): { provider: string; cwd: string } | null {
  const cwd = workingDir.trim();
  return selectedProvider && cwd ? { provider: selectedProvider, cwd } : null;
}

export function buildCreateInput(state: ScheduleFormState): CreateScheduleInput | null {
  const place = readPlace(state);
  const { submitCadence: cadence } = state;
  if (!place || !cadence) return null;
  const name = state.name.trim() || undefined;
  return {
    prompt: state.prompt.trim(),
    name,
    cadence,
    target: {
      type: "new-agent",
      config: {
        ...place,
        model: state.selectedModel || undefined,
        modeId: state.selectedMode || undefined,
        thinkingOptionId: state.selectedThinkingOptionId || undefined,
        archiveOnFinish: state.submitArchiveOnFinish,
        isolation: state.submitIsolation,
        title: name,
      },
    },
    maxRuns: parseMaxRuns(state.maxRuns) ?? undefined,
  };
}

/**
 * Absent while the person has changed neither this nor the place. The form may not know what the stored folder allows: it
 * would send "local", and the runs would work in the person's own files.
 */
function readChangedIsolation(state: ScheduleFormState, { target }: Pick<EditedSchedule, "target">, cwd: string) {
  const before = target.type === "new-agent" ? target.config : undefined;
  const isKept = cwd === before?.cwd.trim() && state.isolation === (before.isolation ?? "local");
  return isKept ? undefined : state.submitIsolation;
}

/** What was emptied is sent as null, which clears it; what was not changed, or can't be chosen, is left out. */
export function buildUpdateInput(
  state: ScheduleFormState,
  schedule: Pick<EditedSchedule, "id" | "target">,
): UpdateScheduleInput | null {
  const { id } = schedule;
  const { submitCadence: cadence } = state;
  if (state.targetKind === "agent") return cadence ? { id, cadence } : null;
  const place = readPlace(state);
  if (!place) return null;
  return {
    id,
    name: state.name.trim() || null,
    prompt: state.prompt.trim(),
    ...(cadence && { cadence }),
    newAgentConfig: {
      ...place,
      model: state.selectedModel || null,
      modeId: state.selectedMode || null,
      thinkingOptionId: state.selectedThinkingOptionId || null,
      archiveOnFinish: state.submitArchiveOnFinish,
      isolation: readChangedIsolation(state, schedule, place.cwd),
    },
    maxRuns: parseMaxRuns(state.maxRuns),
  };
}

/** Remembers the choice for the next agent, wherever that is made. */
export function updateSelectionPreferences(preferences: FormPreferences, state: ScheduleFormState): FormPreferences {
  const { selectedProvider: provider, isolation } = state;
  if (!provider) return preferences;
  const [model, mode, thinking] = [state.selectedModel, state.selectedMode, state.selectedThinkingOptionId].map(
    (text) => text.trim() || undefined,
  );
  const thinkingByModel = model && thinking ? { [model]: thinking } : undefined;
  return {
    ...mergeProviderPreferences({ preferences, provider, updates: { model, mode, thinkingByModel } }),
    isolation,
  };
}
