import { useEffect, useState, useSyncExternalStore } from "react";
import { useProvidersSnapshot, type ProvidersSnapshotAccess } from "@/providers/snapshot/use-providers-snapshot";
import { openScheduleForm, type ScheduleFormModel } from "./schedule-form-model";
import {
  hasSameChoices,
  type ScheduleFormChoices,
  type ScheduleFormSnapshot,
  type ScheduleFormState,
} from "./schedule-form-state";

/** The form of one opening. Later snapshots only bring what hosts and the device have to tell. */
export function useScheduleFormModel(snapshot: ScheduleFormSnapshot): ScheduleFormModel {
  const [model] = useState(() => openScheduleForm(snapshot));
  useEffect(() => model.close, [model]);
  const {
    hosts,
    defaults: { projectTargets, preferences },
  } = snapshot;
  useEffect(() => model.applyHosts(hosts), [model, hosts]);
  useEffect(() => model.applyProjectTargets(projectTargets), [model, projectTargets]);
  useEffect(() => model.applyPreferences(preferences), [model, preferences]);
  return model;
}

export function useScheduleFormState(model: ScheduleFormModel): ScheduleFormState {
  return useSyncExternalStore(model.subscribe, model.getState);
}

/** For what is drawn from them alone: a letter in a text draws none of it. */
export function useScheduleFormChoices(model: ScheduleFormModel): ScheduleFormChoices {
  const [read] = useState(() => {
    let held = model.getState();
    return () => {
      const next = model.getState();
      if (!hasSameChoices(held, next)) held = next;
      return held;
    };
  });
  return useSyncExternalStore(model.subscribe, read);
}

/** Keeps the form told of what the chosen host offers in the chosen directory. */
export function useScheduleFormProviderSnapshot(
  model: ScheduleFormModel,
  { providerSnapshotRequest, selectedServerId, workingDir, targetKind }: ScheduleFormChoices,
): ProvidersSnapshotAccess {
  const serverId = providerSnapshotRequest?.serverId ?? selectedServerId;
  const cwd = providerSnapshotRequest?.cwd ?? workingDir;
  const enabled = targetKind === "new-agent" && serverId !== null && cwd.trim() !== "";
  const snapshot = useProvidersSnapshot(serverId, { cwd, enabled });
  const { entries } = snapshot;
  // This has to run for another directory too, even if the entries are the same: the form forgets them with the
  // directory.
  useEffect(() => {
    if (enabled && entries) model.applyProviderSnapshot(serverId, { cwd, entries });
  }, [model, enabled, serverId, cwd, entries]);
  return snapshot;
}
