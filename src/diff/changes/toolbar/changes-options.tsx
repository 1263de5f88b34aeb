/*
 * Turns the display options of a diff into controls, either a row of icon buttons or the entries
 * of a dropdown menu. One hook builds a list of option records from the options it is given, and
 * both renderers map over that list, so a control keeps its icon, callback and test ID wherever it
 * is drawn. No state is kept here: a press calls the handler from the options, and the look
 * changes when new options come in. The menu also serves the mode that shows the tree alone, where
 * an entry that opens the diff stands in place of the display options.
 */
import { useTranslation } from "react-i18next";
import { IconButton } from "@/ui/controls/icon-button";
import { Columns2, Ellipsis, ListChevronsDownUp, ListChevronsUpDown, Maximize, Pilcrow, TextWrap } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { foregroundMuted, ThemedIcon, type ThemedIconProps } from "@/ui/themed-icon";
import type { ChangesDiffDisplayOptions, ChangesToolbarMode } from "./changes-toolbar-mode";

interface Option {
  testID: string;
  icon: ThemedIconProps["icon"];
  label: string;
  /** In a menu the label names the option, with a mark when it is on, and not what a press does. */
  menuLabel?: string;
  /** Undefined for what is no choice. */
  isOn?: boolean;
  onPress: () => void;
}

/** How the changes are shown, for buttons and menus alike. */
function useDisplayOptions({ collapse, layout, ...options }: ChangesDiffDisplayOptions): Option[] {
  // Both renderers call this as a hook, so it has to run on each render, outside any condition.
  const { t } = useTranslation();
  const { hideWhitespace, wrapLines, onToggleHideWhitespace, onToggleWrapLines } = options;
  // Undefined when collapsing is not offered. That does no harm, as it is read only within the
  // branch where `collapse` exists.
  const isCollapsed = collapse?.allFilesCollapsed;
  const isSplit = layout?.value === "split";
  // The order here is the order on screen. Collapse and layout drop out when their option is
  // undefined, while whitespace and line wrapping stay, so the list has two to four entries.
  return [
    ...(collapse
      ? [
          {
            testID: "changes-toggle-collapse-all",
            icon: isCollapsed ? ListChevronsUpDown : ListChevronsDownUp,
            label: t(isCollapsed ? "workspace.git.diff.expandAllFiles" : "workspace.git.diff.collapseAllFiles"),
            onPress: isCollapsed ? collapse.onExpandAll : collapse.onCollapseAll,
          },
        ]
      : []),
    ...(layout
      ? [
          {
            testID: "changes-toggle-layout",
            icon: Columns2,
            label: t(isSplit ? "workspace.git.diff.switchToUnified" : "workspace.git.diff.switchToSplit"),
            menuLabel: t("workspace.git.diff.split"),
            isOn: isSplit,
            onPress: layout.onToggle,
          },
        ]
      : []),
    {
      testID: "changes-toggle-whitespace",
      icon: Pilcrow,
      label: t(hideWhitespace ? "workspace.git.diff.showWhitespace" : "workspace.git.diff.hideWhitespace"),
      isOn: hideWhitespace,
      onPress: onToggleHideWhitespace,
    },
    {
      testID: "changes-toggle-wrap-lines",
      icon: TextWrap,
      label: t(wrapLines ? "workspace.git.diff.scrollLongLines" : "workspace.git.diff.wrapLongLines"),
      isOn: wrapLines,
      onPress: onToggleWrapLines,
    },
  ];
}

export function ChangesDiffToolbar({ options, compact }: { options: ChangesDiffDisplayOptions; compact: boolean }) {
  // The collapse entry has no `isOn`, so its button gets `active` undefined and not false. Test
  // IDs differ within the list, which lets them serve as keys.
  return useDisplayOptions(options).map(({ testID, icon, label, isOn, onPress }) => (
    <IconButton
      key={testID}
      size="small"
      compact={compact}
      icon={icon}
      label={label}
      active={isOn}
      testID={testID}
      onPress={onPress}
    />
  ));
}

const leading = (icon: ThemedIconProps["icon"]) => <ThemedIcon icon={icon} size={14} color={foregroundMuted} />;

/** The same in a menu, where there is no room for buttons. */
export function ChangesOptionsMenu({
  mode,
  compact,
}: {
  /**
   * With "diff" excluded, both kinds that remain carry `inlineDiff`, and whatever is not "tree" is
   * "combined" and has `options`. The destructuring and the two-way choice below rest on that.
   */
  mode: Exclude<ChangesToolbarMode, { kind: "diff" }>;
  compact: boolean;
}) {
  const { t } = useTranslation();
  const title = t("workspace.git.diff.options");
  const { inlineDiff } = mode;
  return (
    <DropdownMenu>
      <IconMenuTrigger size="small" compact={compact} icon={Ellipsis} label={title} testID="changes-options-menu" />
      <DropdownMenuContent align="end" width={240} sheetTitle={title} testID="changes-options-menu-content">
        {mode.kind === "tree" ? (
          <DropdownMenuItem leading={leading(Maximize)} testID="changes-open-tab" onSelect={mode.onOpenDiff}>
            {t("workspace.git.diff.openDiffTab")}
          </DropdownMenuItem>
        ) : (
          <DisplayOptionItems options={mode.options} />
        )}
        {inlineDiff && <DropdownMenuSeparator />}
        {inlineDiff && (
          <DropdownMenuItem
            selected={inlineDiff.value}
            testID="changes-toggle-inline-diff"
            onSelect={inlineDiff.onToggle}
          >
            {t("workspace.git.diff.inlineDiff")}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * A component of its own, because the hook needs options that the "tree" mode does not have, and a
 * hook cannot be called in one branch of the menu.
 */
function DisplayOptionItems({ options }: { options: ChangesDiffDisplayOptions }) {
  // An entry without an on state is followed by a separator; false is a state, so the unified
  // layout gets none. With all four options this gives five elements: collapse, separator, layout,
  // whitespace, wrapping. The separator cannot end up last, since the last two entries are there
  // in any case.
  return useDisplayOptions(options).flatMap(({ testID, icon, label, menuLabel = label, isOn, onPress }) => [
    <DropdownMenuItem key={testID} leading={leading(icon)} selected={isOn} testID={testID} onSelect={onPress}>
      {menuLabel}
    </DropdownMenuItem>,
    ...(isOn === undefined ? [<DropdownMenuSeparator key={`${testID}-end`} />] : []),
  ]);
}
