/*
 * Draws one script or service of the workspace menu with its state, its actions and, for a service
 * that can be reached, a row with its routes. The link is worked out on each render from the
 * script, the active connection and the route preferred for this server, and both the open button
 * and ServiceLinkRow use that same link. Starting, stopping and restarting are left to the runs
 * object, which also says when those buttons are disabled. The row keeps no state of its own.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { toErrorMessage } from "@/base/error-message";
import { ownEntry } from "@/base/own-entry";
import { useHostRuntimeActiveConnection } from "@/host-runtime/use-host-runtime";
import type { WorkspaceScriptPayload } from "@/protocol/workspace-records";
import { Eye, Globe, Play, RotateCw, Square, SquareTerminal } from "@/ui/icons";
import { useDropdownMenuClose } from "@/ui/menu/dropdown-menu";
import { useToast } from "@/ui/overlays/toast";
import { baseColors } from "@/ui/theme/palette";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { openServiceUrl } from "./open-service-url";
import { ScriptRowActionButton } from "./script-row-action-button";
import { resolveWorkspaceScriptLink } from "./script-links";
import { ServiceLinkRow } from "./service-link-row";
import { getWorkspaceServiceRoutePreferencesStore } from "./service-route-preferences-store";
import type { ScriptRuns } from "./use-script-runs";

interface Props {
  serverId: string;
  script: WorkspaceScriptPayload;
  /**
   * Its methods take the script's name but its two flags are read without one, so rows that share
   * this object have their buttons disabled together.
   */
  runs: ScriptRuns;
  /** Null when its terminal is not there any more. */
  onViewTerminal: (() => void) | null;
  /**
   * Passed on as openInApp. When it is undefined, the address opens outside the app and no
   * question is asked.
   */
  onOpenUrlInBrowserTab: ((url: string) => void) | undefined;
}

/**
 * The order of the checks matters: a script that isn't running is muted whatever its last health
 * was. A running plain script, or a service whose health is null, is blue; after that "healthy" is
 * green and any other value red. The fixed colours are wrapped in functions to fit IconColor.
 */
function resolveIconColor({ type, lifecycle, health }: WorkspaceScriptPayload): IconColor {
  if (lifecycle !== "running") return foregroundMuted;
  if (type === "script" || health === null) return () => baseColors.blue[500];
  return () => (health === "healthy" ? baseColors.green[500] : baseColors.red[500]);
}

/** A script or service in the menu: how it is, and what can be done with it. */
export function ScriptRow({ serverId, script, runs, onViewTerminal, onOpenUrlInBrowserTab }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const closeMenu = useDropdownMenuClose();
  const isCompact = useIsCompactFormFactor();
  const activeConnection = useHostRuntimeActiveConnection(serverId);
  // Selects this server's entry alone, so a preference changed for another server doesn't draw
  // this row again.
  const preferred = useStore(getWorkspaceServiceRoutePreferencesStore(), ({ byServerId }) =>
    ownEntry(byServerId, serverId),
  );
  // The exit code is shown only while the script isn't running and the code isn't null. Zero keeps
  // the muted style; any other code gets the destructive colour.
  const { scriptName, type, lifecycle, exitCode } = script;
  const isRunning = lifecycle === "running";
  const { targets, primary } = resolveWorkspaceScriptLink({ script, activeConnection });
  // A preference counts only while its route exists: with "public" preferred but only ruvak and
  // direct on offer, the link is the primary, ruvak. For plain scripts and stopped services it is
  // undefined, which hides both the open button and the route row.
  const link = targets.find(({ kind }) => kind === preferred) ?? primary;
  // Puts the script's name into the label for screen readers, since the short tooltips read the
  // same in every row.
  const describe = (action: "openService" | "viewTerminal" | "restartScript" | "stopScript" | "runScript") =>
    t(`workspace.scripts.accessibility.${action}`, { scriptName });
  return (
    <View
      testID={`workspace-scripts-item-${scriptName}`}
      role="group"
      aria-label={t("workspace.scripts.accessibility.script", { scriptName })}
      style={styles.row}
    >
      <View style={styles.line}>
        <ThemedIcon icon={type === "service" ? Globe : SquareTerminal} size={14} color={resolveIconColor(script)} />
        <Text numberOfLines={1} style={[styles.name, !isRunning && styles.muted]}>
          {scriptName}
        </Text>
        {!isRunning && exitCode !== null && (
          <Text style={[styles.exitCode, exitCode !== 0 && styles.failed]}>
            {t("workspace.scripts.states.exitCode", { code: exitCode })}
          </Text>
        )}
        <View style={styles.space} />
        {link && (
          <ScriptRowActionButton
            testID={`workspace-scripts-open-${scriptName}`}
            icon={Eye}
            tooltip={t("workspace.scripts.actions.openService")}
            label={describe("openService")}
            onPress={() => {
              // The menu closes first, because opening may have to wait for the person's answer in
              // a dialog. Nothing awaits the promise in this handler, so a failure is caught here
              // and shown as a toast.
              closeMenu();
              openServiceUrl(link.url, { openInApp: onOpenUrlInBrowserTab }).catch((error: unknown) =>
                toast.error(toErrorMessage(error)),
              );
            }}
          />
        )}
        {isRunning && onViewTerminal && (
          <ScriptRowActionButton
            testID={`workspace-scripts-view-${scriptName}`}
            icon={SquareTerminal}
            tooltip={t("workspace.scripts.actions.view")}
            label={describe("viewTerminal")}
            onPress={() => {
              // In a narrow window the menu would cover the terminal.
              if (isCompact) closeMenu();
              // Can't be null at this point, as the button is rendered only when there is a
              // terminal to view.
              onViewTerminal();
            }}
          />
        )}
        {isRunning ? (
          <>
            <ScriptRowActionButton
              testID={`workspace-scripts-restart-${scriptName}`}
              icon={RotateCw}
              tooltip={t("workspace.scripts.actions.restart")}
              label={describe("restartScript")}
              disabled={runs.isStopping}
              onPress={() => runs.restart(scriptName)}
            />
            <ScriptRowActionButton
              testID={`workspace-scripts-stop-${scriptName}`}
              icon={Square}
              tooltip={t("workspace.scripts.actions.stop")}
              label={describe("stopScript")}
              disabled={runs.isStopping}
              onPress={() => runs.stop(scriptName)}
            />
          </>
        ) : (
          <ScriptRowActionButton
            testID={`workspace-scripts-start-${scriptName}`}
            icon={Play}
            tooltip={t("workspace.scripts.actions.run")}
            label={describe("runScript")}
            disabled={runs.isStarting}
            onPress={() => runs.start(scriptName)}
          />
        )}
      </View>
      {link && (
        <ServiceLinkRow
          serverId={serverId}
          scriptName={scriptName}
          selected={link}
          targets={targets}
          closeMenu={closeMenu}
        />
      )}
    </View>
  );
}

/**
 * The name may shrink down to nothing, so a long one is cut short and doesn't push the buttons out
 * of the row. The space element takes up the width that is left and keeps the actions at the far
 * end. Lines are at least 44 high on the smallest breakpoint and 28 from md up.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  row: { paddingHorizontal: spacing[3], paddingVertical: spacing[1], gap: spacing[0.5] },
  line: { flexDirection: "row", alignItems: "center", gap: spacing[1], minHeight: { xs: 44, md: 28 } },
  name: { flexShrink: 1, minWidth: 0, marginLeft: spacing[1], color: colors.foreground, ...text.body },
  muted: { color: colors.foregroundMuted },
  exitCode: {
    paddingHorizontal: spacing[1],
    borderRadius: borderRadius.base,
    backgroundColor: colors.surface2,
    color: colors.foregroundMuted,
    ...text.captionStrong,
  },
  failed: { color: colors.destructive },
  space: { flex: 1 },
}));
