/*
 * Renders one git action as a menu row, passing its state and its three texts on to the shared
 * menu item and handing the whole action back when it is chosen.
 */
import { Shortcut } from "@/ui/keyboard/shortcut";
import { DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import type { GitAction } from "./git-action-model";

interface Props {
  action: GitAction;
  isFirst: boolean;
  onSelect: (action: GitAction) => void;
}

/**
 * An action in a menu, which stays open to show how the action goes. Only looking at a change request leads away from
 * here.
 */
export function GitActionMenuItem({ action, isFirst, onSelect }: Props) {
  const { id, label, pendingLabel, successLabel, status, startsGroup } = action;
  // Hooks have to run on each render in the same order, so the keys are read for any action,
  // though only the archive row shows them.
  const archiveKeys = useShortcutKeys("archive-workspace");
  // Viewing is told from creating by the texts: a "pr" action that views carries the same one
  // three times, while creating has its own pending and success texts and keeps the menu open.
  const leadsAway = id === "pr" && status === "idle" && label === pendingLabel && label === successLabel;
  return (
    <>
      {startsGroup && !isFirst && <DropdownMenuSeparator />}
      <DropdownMenuItem
        testID={id === "archive-workspace" ? "workspace-archive-action" : `changes-menu-${id}`}
        leading={action.icon}
        trailing={id === "archive-workspace" && archiveKeys && <Shortcut chord={archiveKeys} />}
        disabled={action.disabled}
        muted={action.unavailableMessage !== undefined}
        status={status}
        pendingLabel={pendingLabel}
        successLabel={successLabel}
        closeOnSelect={leadsAway}
        onSelect={() => onSelect(action)}
      >
        {label}
      </DropdownMenuItem>
    </>
  );
}
