/*
 * Turns the entries that buildFileActionEntries makes from the given handlers into items of a
 * context menu. They arrive filtered, ordered and labelled, so what is settled here is how they
 * look: a separator where an entry asks for one, and the danger colour for what is destructive. An
 * item that is chosen calls the entry's handler directly.
 */
import { Fragment } from "react";
import { useTranslation } from "react-i18next";
import { ContextMenuContent, ContextMenuItem, ContextMenuSeparator } from "../menu/context-menu";
import { ICON_SIZE } from "../theme/scales";
import { foregroundMuted, ThemedIcon, type IconColor } from "../themed-icon";
import { buildFileActionEntries, type FileActionEntry, type FileActions } from "./file-action-entries";

/** The menu of a file or a folder, wherever one is listed. Stands in a context menu, beside its trigger. */
export function FileActionsContextMenuContent(actions: FileActions) {
  const { t } = useTranslation();
  const entries = buildFileActionEntries(actions, t);
  // With no entry there is no content at all, instead of an empty box. This must stay below the
  // hook, which has to run on every render.
  if (entries.length === 0) return null;
  const { testIDPrefix } = actions;
  return (
    <ContextMenuContent align="start" width={220} testID={testIDPrefix && `${testIDPrefix}-context-menu`}>
      {entries.map((action) => (
        <Fragment key={action.key}>
          {action.separatorBefore && <ContextMenuSeparator />}
          <FileActionMenuItem action={action} />
        </Fragment>
      ))}
    </ContextMenuContent>
  );
}

const danger: IconColor = (colors) => colors.statusDanger;

function FileActionMenuItem({ action }: { action: FileActionEntry }) {
  const { label, icon, destructive, onSelect, testID } = action;
  return (
    <ContextMenuItem
      leading={<ThemedIcon icon={icon} size={ICON_SIZE.sm} color={destructive ? danger : foregroundMuted} />}
      destructive={destructive}
      testID={testID}
      onSelect={onSelect}
    >
      {label}
    </ContextMenuItem>
  );
}
