/*
 * Shows a project's scripts as rows and lets somebody add, edit and remove them. It owns no
 * scripts: the list comes from the form's draft, and each change goes back as a function from the
 * current list to the next. Its own state is the id of the script being edited, which opens the
 * dialog. A new script enters the list blank before its dialog opens, and cancelling takes it out
 * again if it is still blank.
 */
import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { confirmDialog } from "@/device/confirm-dialog";
import { IconButton } from "@/ui/controls/icon-button";
import { EllipsisVertical, Plus } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { RowWithActions } from "@/ui/row/row-with-actions";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsGroup } from "@/ui/settings-rows/settings-section";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { useOpening } from "@/ui/sheets/use-opening";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { addScriptDraft, isBlankScript, scriptHint, type ProjectScriptDraft } from "./script-draft";
import { ScriptEditModal } from "./script-edit-modal";

type Scripts = readonly ProjectScriptDraft[];

interface Props {
  scripts: Scripts;
  /** While they are saved. */
  isLocked: boolean;
  /**
   * Takes a function and not a finished list, because the list may have changed between the render
   * that made the callback and the moment it runs, for instance while a confirmation is open.
   */
  onChange: (edit: (scripts: Scripts) => Scripts) => void;
  /** Below the list. */
  children?: ReactNode;
}

/** A script that has left the file while it was edited comes back with what was typed. */
function replaceScript(scripts: Scripts, script: ProjectScriptDraft): Scripts {
  // Goes by `id`, since the name may be the very thing being typed. With [a, b] an edited b keeps
  // its place; if b has gone, [a] becomes [a, b] with b at the end.
  const isThere = scripts.some(({ id }) => id === script.id);
  return isThere ? scripts.map((each) => (each.id === script.id ? script : each)) : [...scripts, script];
}

/** What a project offers to run. */
export function ScriptsGroup({ scripts, isLocked, onChange, children }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // Holds the id and not the script, so that the dialog gets the newest version from the list on
  // each render. Null means that none is open.
  const [editedId, setEditedId] = useState<string | null>(null);
  const { key, shown, visible } = useOpening(editedId);

  function add(): void {
    // Made outside the updater because its id is needed twice: in the list and for opening the
    // dialog. The current list is passed in so that the new id differs from those in it.
    const script = addScriptDraft(scripts);
    onChange((current) => [...current, script]);
    setEditedId(script.id);
  }
  // Waits for the answer before it touches the list, then filters whatever list there is by then.
  // If the script has gone meanwhile, nothing is left to remove and the others stay as they are.
  async function remove({ id, name }: ProjectScriptDraft): Promise<void> {
    const isSure = await confirmDialog({
      title: t("settings.project.scripts.removeTitle"),
      message: t("settings.project.scripts.removeMessage", {
        name: name || t("settings.project.scripts.removeFallbackName"),
      }),
      confirmLabel: t("settings.project.scripts.actions.remove"),
      cancelLabel: t("settings.project.actions.cancel"),
      destructive: true,
    });
    if (isSure) onChange((current) => current.filter((script) => script.id !== id));
  }

  // The dialog looks its script up by `shown` and may find none, if a newer file no longer has it.
  // Typing then puts it back through `replaceScript`.
  return (
    <SettingsGroup
      title={t("settings.project.scripts.title")}
      info={t("settings.project.scripts.info")}
      trailing={
        <IconButton
          icon={Plus}
          label={t("settings.project.scripts.actions.add")}
          size="small"
          compact={isCompact}
          disabled={isLocked}
          onPress={add}
        />
      }
    >
      <SettingsCard>
        {scripts.length === 0 && (
          <View style={settingsStyles.row}>
            <Text style={styles.empty}>{t("settings.project.scripts.empty")}</Text>
          </View>
        )}
        {scripts.map((script) => (
          <ScriptRow
            key={script.id}
            script={script}
            isLocked={isLocked}
            onEdit={() => setEditedId(script.id)}
            onRemove={() => void remove(script)}
          />
        ))}
      </SettingsCard>
      {children}
      {shown && (
        <ScriptEditModal
          key={key}
          script={scripts.find(({ id }) => id === shown)}
          visible={visible}
          onChange={(script) => onChange((current) => replaceScript(current, script))}
          onSave={() => setEditedId(null)}
          onCancel={() => {
            // `shown` is a constant of this render, so it still names the script in the line below
            // although the state is reset first.
            setEditedId(null);
            // Drops the script only if nothing was entered. One with the name "dev" stays, typed
            // text included, and so does one that was merely switched to a service, since its type
            // is then no longer empty. Spaces alone count as blank.
            onChange((current) => current.filter((script) => script.id !== shown || !isBlankScript(script)));
          }}
        />
      )}
    </SettingsGroup>
  );
}

interface RowProps {
  script: ProjectScriptDraft;
  /**
   * Blocks opening, editing and removing while a save runs, so the list that was sent stays the
   * one on show.
   */
  isLocked: boolean;
  onEdit: () => void;
  onRemove: () => void;
}

function ScriptRow({ script, isLocked, onEdit, onRemove }: RowProps) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // `||` is needed here: an unnamed script has an empty string, which `??` would let through as a
  // blank title.
  const name = script.name || t("settings.project.scripts.untitled");
  // Joins type, port and the command's first line, leaving out empty ones. A service with the
  // command "npm ci\nnpm start" and no port gives "service · npm ci".
  const hint = scriptHint(script);
  // The label for the whole row leaves out an empty hint, so that it does not end in a comma. A
  // locked row gets no hover highlight, as a press does nothing.
  return (
    <RowWithActions
      label={[name, hint].filter(Boolean).join(", ")}
      disabled={isLocked}
      onPress={onEdit}
      style={[settingsStyles.row, styles.row, !isLocked && rowHighlightStyle({}, { hovers: true })]}
      actions={
        <DropdownMenu>
          <IconMenuTrigger
            icon={EllipsisVertical}
            label={t("settings.project.scripts.menuAccessibility")}
            size="small"
            compact={isCompact}
          />
          <DropdownMenuContent align="end" minWidth={160}>
            <DropdownMenuItem disabled={isLocked} onSelect={onEdit}>
              {t("settings.project.scripts.actions.edit")}
            </DropdownMenuItem>
            <DropdownMenuItem destructive disabled={isLocked} onSelect={onRemove}>
              {t("settings.project.scripts.actions.remove")}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      }
    >
      <View style={styles.texts}>
        <Text numberOfLines={1} style={settingsStyles.rowTitle}>
          {name}
        </Text>
        <Text numberOfLines={1} style={settingsStyles.rowHint}>
          {hint}
        </Text>
      </View>
    </RowWithActions>
  );
}

/**
 * With `minWidth: 0` the text column may become narrower than its content on the web, so a long
 * command is cut off instead of pushing the menu button out.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  empty: { color: colors.foregroundMuted, ...text.body },
  row: { paddingRight: spacing[3], gap: spacing[2] },
  texts: { flex: 1, minWidth: 0 },
}));
