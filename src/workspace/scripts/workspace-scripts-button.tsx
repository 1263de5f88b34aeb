/*
 * Draws a button that opens a menu with one row for each script. The hook for starting and
 * stopping is called once here and its result handed to all rows, so they share the pending flags
 * and the set of scripts waiting to restart. Whether something runs is read from the lifecycle in
 * the given list, not from the outcome of a start.
 */
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspaceScriptPayload } from "@/protocol/workspace-records";
import { buttonControlHeight, HEADER_CONTROL_HEIGHT } from "@/ui/controls/control-geometry";
import { ChevronDown, Play } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { baseColors } from "@/ui/theme/palette";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { ScriptRow } from "./script-row";
import { useScriptRuns } from "./use-script-runs";

interface Props {
  serverId: string;
  workspaceId: string;
  /**
   * The names serve as row keys, so they must differ within the list.
   */
  scripts: readonly WorkspaceScriptPayload[];
  /** The terminals that can be looked at. */
  liveTerminalIds: readonly string[];
  /**
   * Called after a successful start, and only if the host names a terminal for it.
   */
  onScriptTerminalStarted: (terminalId: string) => void;
  onViewTerminal: (terminalId: string) => void;
  /** Absent where no tab can show a page. */
  onOpenUrlInBrowserTab?: ((url: string) => void) | undefined;
  /** Without a frame, where room is short. */
  presentation?: "split" | "ghost";
}

/**
 * Takes no theme, so the blue is the same in each of them.
 */
const running = () => baseColors.blue[500];

/** What the project itself offers to run. Nothing where it offers nothing. */
export function WorkspaceScriptsButton({ presentation = "split", scripts, ...props }: Props) {
  const { t } = useTranslation();
  const { serverId, workspaceId, liveTerminalIds, onScriptTerminalStarted, onViewTerminal } = props;
  const runs = useScriptRuns({ serverId, workspaceId, scripts, onStarted: onScriptTerminalStarted });
  // Must stay below the hooks: if an empty list returned earlier, React would meet a different
  // number of hooks as soon as a script appears.
  if (scripts.length === 0) return null;
  const isAnyRunning = scripts.some(({ lifecycle }) => lifecycle === "running");
  // Decides the frame, the chevron, the icon size and the press margin together. The ghost is 32
  // wide and gets 6 on each side, so it takes presses over 44.
  const isFramed = presentation === "split";
  return (
    <DropdownMenu compactMode="sheet">
      <DropdownMenuTrigger
        testID="workspace-scripts-button"
        accessibilityLabel={t("workspace.scripts.accessibility.trigger")}
        hitSlop={isFramed ? 9 : 6}
        style={({ pressed, open }) => [
          styles.trigger,
          isFramed ? styles.framed : styles.ghost,
          (pressed || open) && styles.lit,
        ]}
      >
        <ThemedIcon icon={Play} size={isFramed ? 14 : 16} color={isAnyRunning ? running : foregroundMuted} />
        {isFramed && <ThemedIcon icon={ChevronDown} size={16} color={foregroundMuted} />}
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="end"
        minWidth={200}
        maxWidth={280}
        testID="workspace-scripts-menu"
        sheetTitle={t("workspace.scripts.title")}
      >
        {scripts.map((script) => {
          // A script may name a terminal that is not among the live ones. With live ids t1 and t2,
          // a script on t3 finds nothing, and its row gets null in place of a view action.
          const terminalId = liveTerminalIds.find((id) => id === script.terminalId);
          return (
            <ScriptRow
              key={script.scriptName}
              serverId={serverId}
              script={script}
              runs={runs}
              onViewTerminal={terminalId ? () => onViewTerminal(terminalId) : null}
              onOpenUrlInBrowserTab={props.onOpenUrlInBrowserTab}
            />
          );
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing }) => ({
  trigger: {
    flexDirection: "row",
    flexShrink: 0,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[1],
    borderRadius: borderRadius.md,
    _web: { outlineOffset: -2, _hover: { backgroundColor: colors.interactionHighlight } },
  },
  framed: {
    height: { xs: buttonControlHeight.xs, md: HEADER_CONTROL_HEIGHT },
    paddingHorizontal: spacing[1.5],
    borderWidth: borderWidth[1],
    borderColor: colors.borderAccent,
  },
  ghost: { width: 32, height: 32 },
  lit: { backgroundColor: colors.interactionHighlight },
}));
