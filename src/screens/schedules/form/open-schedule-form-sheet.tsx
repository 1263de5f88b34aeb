/*
 * Shows the sheet in which a schedule is created or edited, and sends the result to its host.
 * Hosts, projects, preferences and the device timezone feed a form model; the fields write to that
 * model, and the footer reads its state. On submit the request is built from the newest state, the
 * form is locked, the choices are remembered if each run has a new agent, and the request is sent.
 * A failure unlocks the form and shows the message, while success closes it.
 */
import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { getDeviceTimeZone } from "@/base/time-zone";
import { useProjects } from "@/host-runtime/across-hosts/use-projects";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import { findCronProblem } from "@/protocol/cron-expression";
import { scheduleProductName } from "@/protocol/schedule-words";
import { useFormPreferences } from "@/providers/form/use-form-preferences";
import { useHostFeatureAvailabilityMap } from "@/session/host-features";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SheetButtons } from "@/ui/sheets/sheet-buttons";
import { useStableEvent } from "@/ui/use-stable-event";
import type { AggregatedSchedule } from "../list/fetch-schedules";
import { createSchedule, updateSchedule } from "../list/schedule-changes";
import { buildScheduleProjectTargets } from "../project-targets";
import { ScheduleFormFields } from "./schedule-form-fields";
import type { ScheduleFormHost, ScheduleFormState } from "./schedule-form-state";
import { buildCreateInput, buildUpdateInput, updateSelectionPreferences } from "./schedule-request";
import { useScheduleFormModel, useScheduleFormState } from "./use-schedule-form-model";

/**
 * An edit has to bring its schedule along; that schedule decides the title, the button text and
 * whether an update is sent.
 */
export type ScheduleFormRequest = { mode: "create" } | { mode: "edit"; schedule: AggregatedSchedule };

interface Props {
  request: ScheduleFormRequest;
  /**
   * Also decides whether a finished request may still close the sheet.
   */
  visible: boolean;
  onClose: () => void;
  onDismiss: () => void;
}

function useScheduleFormHosts(): readonly ScheduleFormHost[] {
  const hosts = useHosts();
  const serverIds = useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]);
  // A host that is away counts as able, or the form would hide what was chosen.
  const areMultiple = useHostFeatureAvailabilityMap(serverIds, "workspaceMultiplicity");
  // The form model tells host lists apart by reference, so the same array is kept until the hosts
  // or their features change.
  return useMemo(
    () =>
      hosts.map(({ serverId }) => ({
        serverId,
        label: nameHost(hosts, serverId),
        supportsWorkspaceMultiplicity: areMultiple.get(serverId) !== false,
      })),
    [hosts, areMultiple],
  );
}

/**
 * Used for the button with the rendered state and again in submit with the current one. The cron
 * check blocks an expression such as "60 * * * *" even if the model itself would allow sending.
 */
const canSubmit = (state: ScheduleFormState) =>
  state.canSubmit && !state.isSubmitting && findCronProblem(state.cadence.expression) === null;

export function OpenScheduleFormSheet({ request, visible, onClose, onDismiss }: Props) {
  const { t } = useTranslation();
  const schedule = request.mode === "edit" ? request.schedule : undefined;
  const hosts = useScheduleFormHosts();
  const { projects } = useProjects();
  // Projects on hosts that are away are included. The memo keeps the array the same between
  // renders, since the model compares targets by reference.
  const projectTargets = useMemo(() => buildScheduleProjectTargets(projects, { includesAway: true }), [projects]);
  const { preferences, updatePreferences } = useFormPreferences();
  // Read once, so the form keeps one default zone for as long as it is mounted.
  const [timezone] = useState(getDeviceTimeZone);
  const defaults = { projectTargets, preferences, timezone };
  const model = useScheduleFormModel({ mode: request.mode, schedule, hosts, defaults });
  const state = useScheduleFormState(model);

  // A late answer must not close the form that is open by then.
  const closeThis = useStableEvent(() => visible && onClose());

  const submit = async () => {
    // What is on screen may be older than the last press.
    const current = model.getState();
    // False if the form may not be sent, null if no request can be built; both end the submit
    // before anything is locked.
    const send = canSubmit(current) && prepareRequest(current, schedule);
    if (!send) return;
    // Set before the first await. A second press then reads isSubmitting from the model and stops
    // at canSubmit, even if the button has not been drawn again yet.
    model.setSubmitting(true);
    model.setSubmitError(null);
    try {
      // A schedule that talks to an existing agent has no provider or model choice to remember.
      if (current.targetKind === "new-agent") {
        // The rejection is caught right here, so failing to store preferences only logs a warning
        // and the schedule is still sent.
        await updatePreferences((preferred) => updateSelectionPreferences(preferred, current)).catch((error: unknown) =>
          console.warn("[Schedules] The choice could not be remembered", error),
        );
      }
      // A rejection skips closeThis, so the sheet stays open with what was typed.
      await send();
      closeThis(); // The form stays locked while it fades out, or another press would send it again.
    } catch (error) {
      // The message appears in the footer, and unlocking afterwards allows another try. The next
      // submit clears the message first.
      model.setSubmitError(toErrorMessage(error));
      model.setSubmitting(false);
    }
  };

  return (
    <AdaptiveModalSheet
      testID="schedule-form"
      header={{ title: schedule ? t(`schedules.${scheduleProductName(schedule)}.edit`) : t("schedules.create") }}
      visible={visible}
      onClose={onClose}
      onDismiss={onDismiss}
      footer={
        <SheetButtons
          isTight
          error={state.submitError}
          errorTestID="schedule-submit-error"
          cancel={{ disabled: state.isSubmitting, onPress: onClose }}
          disabled={!canSubmit(state)}
          loading={state.isSubmitting}
          testID="schedule-form-submit"
          onPress={() => void submit()}
        >
          {schedule ? t("schedules.form.save") : t("schedules.form.create")}
        </SheetButtons>
      }
    >
      <ScheduleFormFields
        model={model}
        heartbeatAgentId={schedule?.target.type === "agent" ? schedule.target.agentId : null}
      />
    </AdaptiveModalSheet>
  );
}

/** Nothing while there is nothing to send. */
function prepareRequest(
  state: ScheduleFormState,
  schedule: AggregatedSchedule | undefined,
): (() => Promise<void>) | null {
  const { selectedServerId: serverId } = state;
  // Without a chosen host there is nowhere to send the request.
  if (serverId === null) return null;
  if (!schedule) {
    const creation = buildCreateInput(state);
    // The input is built now and only the sending is put off, so edits made while preferences are
    // being stored do not reach this request. A null input passes through as null.
    return creation && (() => createSchedule(serverId, creation));
  }
  const update = buildUpdateInput(state, schedule);
  return update && (() => updateSchedule(serverId, update));
}
