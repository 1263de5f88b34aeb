/*
 * Draws what stands in a workspace's place while its route is not ready. The outer component
 * decides whether the gate appears at once or after a moment, then Gate picks the content by the
 * state's kind. Nearly all kinds end in Notice, which lays out spinner, texts, error and buttons
 * alike; a host that needs the person gets the host absence notice instead. Nothing here changes
 * the state: buttons call the actions handed in, and the next state arrives through the props.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { formatConnectionStatus } from "@/host-runtime/connection-status-label";
import { useHostRuntimeWorkspaceDirectoryError } from "@/host-runtime/use-host-runtime";
import { AfterAMoment } from "@/ui/after-a-moment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button, type ButtonIcon, type ButtonVariant } from "@/ui/controls/button";
import { ArrowLeft, RotateCw, Settings } from "@/ui/icons";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import type { WorkspaceRouteState } from "./route-state";

export interface WorkspaceRouteGateActions {
  onRetryHost: () => void;
  onManageHost: () => void;
  onDismissMissingWorkspace: () => void;
  onRecoverWorkspace: () => void;
  onRetryRecoveryInspection: () => void;
}

/**
 * A caller must rule out both excluded kinds before it renders the gate. The switch in Gate then
 * handles each kind that its cases name, with no default.
 */
export type GatedState = Exclude<WorkspaceRouteState, { kind: "ready" | "reconnecting" }>;
/**
 * Narrows the union to one kind, so that Archived can read the recovery and Unreachable the
 * connection status without checking the kind again.
 */
type StateOf<Kind extends GatedState["kind"]> = Extract<GatedState, { kind: Kind }>;

interface Props {
  serverId: string;
  state: GatedState;
  /** Only the person can change that: the host wants a password, or another one answers in its place. */
  needsPerson: boolean;
  actions: WorkspaceRouteGateActions;
}

/** Stands in for a workspace that cannot be shown, with the next step. */
export function WorkspaceRouteGate(props: Props) {
  const { state, needsPerson } = props;
  // A host that needs the person is not delayed, even while connecting. For example, unreachable
  // with status "connecting" waits a moment when needsPerson is false, but shows its notice at
  // once when it is true.
  const isConnecting = state.kind === "unreachable" && state.connectionStatus === "connecting" && !needsPerson;
  const gate = <Gate {...props} />;
  // At each start the device's own copy is on screen before anyone could read that it is looked for.
  return state.kind === "loading" || isConnecting ? <AfterAMoment>{gate}</AfterAMoment> : gate;
}

/**
 * The hooks run before the switch because React needs the same hooks in the same order at each
 * render, although the directory error is shown only while loading.
 */
function Gate({ serverId, state, needsPerson, actions }: Props) {
  const { t } = useTranslation();
  const listError = useHostRuntimeWorkspaceDirectoryError(serverId);
  // The only button where nothing can be retried from here. After a failed inspection it comes
  // second and outlined, which leaves the default look to the retry.
  const back: GateButton = {
    label: t("common.actions.back"),
    icon: ArrowLeft,
    onPress: actions.onDismissMissingWorkspace,
  };
  switch (state.kind) {
    // An error from the workspace directory does not end the loading state. It appears below the
    // spinner's texts, cut after three lines.
    case "loading":
      return (
        <Notice
          isBusy
          title={t("workspace.route.loading")}
          description={state.hostName}
          error={listError}
          errorLines={3}
        />
      );
    case "missing":
      return (
        <Notice title={t("workspace.route.recovery.unavailableTitle")} description={state.hostName} buttons={[back]} />
      );
    case "needsHostUpgrade":
      return <Notice title={t("workspace.route.needsHostUpgrade")} description={state.hostName} buttons={[back]} />;
    case "recoveryUnavailable":
      return (
        <Notice title={t("workspace.route.recovery.unavailableTitle")} description={state.message} buttons={[back]} />
      );
    case "recoveryInspectionFailed":
      return (
        <Notice
          title={t("workspace.route.recovery.checkFailedTitle")}
          error={state.error}
          buttons={[
            { label: t("common.actions.retry"), icon: RotateCw, onPress: actions.onRetryRecoveryInspection },
            { ...back, variant: "outline" },
          ]}
        />
      );
    case "archived":
      return <Archived state={state} onRecover={actions.onRecoverWorkspace} />;
    case "unreachable":
      // The need for a person outranks the connection status: while it holds, neither the
      // connecting spinner nor the buttons for retrying and managing the host are drawn.
      if (!needsPerson) return <Unreachable state={state} actions={actions} />;
      return (
        <View style={styles.gate}>
          <View style={styles.texts}>
            <HostAbsenceNotice serverId={serverId} hint={t("hostAbsence.workspaceWaits")} />
          </View>
        </View>
      );
  }
}

/**
 * One button serves all phases. While restoring it is disabled and loses its icon, and the notice
 * shows a spinner; after a failure the same callback starts the next try, with the error above it.
 */
function Archived({ state: { recovery }, onRecover }: { state: StateOf<"archived">; onRecover: () => void }) {
  const { t } = useTranslation();
  const { action, workspaceName, branch, phase, error } = recovery;
  const isRestoring = phase === "restoring";
  // Unarchiving is settled first, so its text never gets a branch. Otherwise the branch decides:
  // "main" gives the text that names it, while a null or empty branch gives the one about a
  // folder.
  const describe = () => {
    if (action === "unarchive") return t("workspace.route.recovery.unarchiveDescription", { workspaceName });
    return branch
      ? t("workspace.route.recovery.restoreDescription", { workspaceName, branch })
      : t("workspace.route.recovery.restoreFolderDescription", { workspaceName });
  };
  // The phase goes before the action. A failed restore therefore reads as a retry, and the
  // action's own name appears only when nothing is running and nothing has failed.
  const label = () => {
    if (isRestoring) return t("workspace.route.recovery.restoringAction");
    if (phase === "failed") return t("common.actions.retry");
    return t(
      action === "restore" ? "workspace.route.recovery.restoreAction" : "workspace.route.recovery.unarchiveAction",
    );
  };
  return (
    <Notice
      isBusy={isRestoring}
      title={t(isRestoring ? "workspace.route.recovery.restoringTitle" : "workspace.route.recovery.archivedTitle")}
      description={describe()}
      error={error}
      buttons={[
        {
          label: label(),
          icon: isRestoring ? undefined : RotateCw,
          disabled: isRestoring,
          testID: "workspace-recovery-action",
          onPress: onRecover,
        },
      ]}
    />
  );
}

/**
 * While connecting there are no buttons, since an attempt is already under way. In other states
 * the title tells only offline from the rest, and the description carries the exact status.
 */
function Unreachable({ state, actions }: { state: StateOf<"unreachable">; actions: WorkspaceRouteGateActions }) {
  const { t } = useTranslation();
  const { hostName, connectionStatus, lastError } = state;
  if (connectionStatus === "connecting")
    return (
      <Notice isBusy title={t("workspace.route.connecting")} description={hostName} error={lastError} errorLines={3} />
    );
  return (
    <Notice
      title={t(connectionStatus === "offline" ? "workspace.route.hostOffline" : "workspace.route.cannotReachHost", {
        hostName,
      })}
      description={t("workspace.route.hostStatus", { status: formatConnectionStatus(connectionStatus) })}
      error={lastError}
      errorLines={3}
      buttons={[
        { label: t("common.actions.retry"), icon: RotateCw, onPress: actions.onRetryHost },
        { label: t("workspace.route.manageHost"), icon: Settings, variant: "outline", onPress: actions.onManageHost },
      ]}
    />
  );
}

interface GateButton {
  /**
   * Also the React key in Notice, so two buttons of one notice must not share a label.
   */
  label: string;
  icon?: ButtonIcon | undefined;
  variant?: ButtonVariant;
  disabled?: boolean;
  testID?: string;
  onPress: () => void;
}

interface NoticeProps {
  title: string;
  description?: string;
  error?: string | null;
  /**
   * The error is cut after so many lines. The default shows as much as leaves the buttons in sight, since phones have
   * no tooltip with the rest.
   */
  errorLines?: number;
  isBusy?: boolean;
  buttons?: GateButton[];
}

/**
 * The error is given twice: cut to errorLines in the notice, and whole in the tooltip. Of each
 * button, the label, icon and variant are taken out and the remaining fields go to Button as they
 * are, so a new field in GateButton reaches it too.
 */
function Notice({ title, description, error, errorLines = 12, isBusy, buttons = [] }: NoticeProps) {
  return (
    <View role="status" style={styles.gate}>
      {isBusy && <LoadingSpinner size="small" />}
      <View style={styles.texts}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {description && <Text style={styles.description}>{description}</Text>}
        {error && (
          <Tooltip enabledOnMobile={false} delayDuration={0}>
            <TooltipTrigger asChild>
              <Text style={styles.error} numberOfLines={errorLines} testID="workspace-recovery-error">
                {error}
              </Text>
            </TooltipTrigger>
            <TooltipContent side="top" offset={8} maxWidth={420}>
              {error}
            </TooltipContent>
          </Tooltip>
        )}
      </View>
      {buttons.length > 0 && (
        <View style={styles.buttons}>
          {buttons.map(({ label, icon, variant = "default", ...button }) => (
            <Button key={label} size="sm" variant={variant} {...(icon && { leftIcon: icon })} {...button}>
              {label}
            </Button>
          ))}
        </View>
      )}
    </View>
  );
}

/**
 * The texts fill a narrow screen but stop at 520, and buttons that don't fit in one row wrap onto
 * the next.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  gate: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[4], padding: spacing[4] },
  texts: { width: "100%", maxWidth: 520, gap: spacing[2] },
  title: { color: colors.foreground, textAlign: "center", ...text.bodyStrong },
  description: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
  error: { color: colors.statusDanger, textAlign: "center", ...text.body },
  buttons: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", gap: spacing[2] },
}));
