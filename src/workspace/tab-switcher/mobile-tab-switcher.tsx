/*
 * Shows the active tab in a bar that opens a list of all tabs of the pane. The list itself holds
 * ids only: for each one renderOption finds the tab and draws a row with its icon, its name and a
 * menu of its own. Choosing a row goes straight to onNavigateTab, while the menus get a copy of
 * the actions in which renaming first closes the list. Bar and rows each resolve the presentation
 * of their tab, so a name that changes shows in both.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Keyboard, Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspaceTabPresentationResolver } from "@/panels/tab-presentation/tab-presentation";
import { WorkspaceTabIcon } from "@/panels/tab-presentation/workspace-tab-icon";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import { ChevronDown } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useStableValue } from "@/ui/use-stable-value";
import type { WorkspaceTabActions } from "../tab-strip/workspace-tab-actions";
import { MobileTabTrailingAccessory } from "./mobile-tab-menu";

interface Props extends WorkspacePlace {
  /** The tabs of the pane in use. */
  tabs: readonly WorkspacePaneTabDescriptor[];
  /**
   * With null the bar shows the arrow alone, and the list can still be opened.
   */
  activeTab: WorkspacePaneTabDescriptor | null;
  actions: WorkspaceTabActions;
}

/** Where there is room for one tab only: names it, and leads to the others. */
export function MobileWorkspaceTabSwitcher({ tabs, activeTab, actions, ...place }: Props) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  // The list is anchored to this button.
  const trigger = useRef<HostInstance>(null);
  // Each row draws its own name, which may change while the list is open.
  const options = useStableValue(tabs.map(({ tabId }) => ({ id: tabId, label: "" })));
  // Only renaming differs from the actions passed in. The others leave isOpen alone, so after
  // closing a tab from its menu the person is still in the list.
  const inSwitcher: WorkspaceTabActions = {
    ...actions,
    onRenameTab(tab) {
      // The list goes first, so that it does not stand open over whatever asks for the new name.
      setOpen(false);
      actions.onRenameTab(tab);
    },
  };
  return (
    <View style={styles.bar} testID="workspace-tabs-row">
      <Pressable
        ref={trigger}
        role="button"
        aria-label={t("workspace.tabs.switcher.trigger", { count: tabs.length })}
        aria-expanded={isOpen}
        testID="workspace-tab-switcher-trigger"
        style={({ pressed }) => [styles.trigger, pressed && styles.pressed]}
        onPress={() => {
          // A keyboard left up from a text field would take room from the list.
          Keyboard.dismiss();
          setOpen(true);
        }}
      >
        {activeTab && (
          <WorkspaceTabPresentationResolver tab={activeTab} {...place}>
            {(presentation) => (
              <>
                <WorkspaceTabIcon presentation={presentation} active />
                <Text style={styles.label} numberOfLines={1}>
                  {presentation.titleState === "loading" ? t("workspace.tabs.loading") : presentation.label}
                </Text>
              </>
            )}
          </WorkspaceTabPresentationResolver>
        )}
        <ThemedIcon icon={ChevronDown} size={14} color={foregroundMuted} />
      </Pressable>
      <Combobox
        open={isOpen}
        onOpenChange={setOpen}
        anchorRef={trigger}
        options={options}
        value={activeTab?.tabId ?? ""}
        searchable={false}
        hasButtonsInRows
        title={t("workspace.tabs.switcher.title")}
        onSelect={actions.onNavigateTab}
        renderOption={({ option, ...row }) => {
          // Options are matched by id against the tabs of this render, so a row gets the current
          // tab and not the one from when the list was opened.
          const tab = tabs.find(({ tabId }) => tabId === option.id);
          // An option whose tab is no longer found gets an empty view, since there is nothing to
          // resolve a name from.
          return tab ? (
            <MobileWorkspaceTabOption {...place} {...row} tab={tab} tabs={tabs} actions={inSwitcher} />
          ) : (
            <View />
          );
        }}
      />
    </View>
  );
}

interface OptionProps extends WorkspacePlace {
  tab: WorkspacePaneTabDescriptor;
  tabs: readonly WorkspacePaneTabDescriptor[];
  /**
   * This, active and onPress come from the Combobox through the row props. The icon is lit by
   * selected, not by active.
   */
  selected: boolean;
  active: boolean;
  onPress: () => void;
  actions: WorkspaceTabActions;
}

function MobileWorkspaceTabOption({ tab, tabs, selected, active, onPress, actions, ...place }: OptionProps) {
  const { t } = useTranslation();
  return (
    <WorkspaceTabPresentationResolver tab={tab} {...place}>
      {(presentation) => {
        // Used three times: for the row, for the spoken name of the menu button and as the title
        // of its sheet. While the title loads, all three say so.
        const label = presentation.titleState === "loading" ? t("workspace.tabs.loading") : presentation.label;
        // The menu button stands beside the item and not inside it, so pressing it does not choose
        // the tab.
        return (
          <View style={styles.option}>
            <View style={styles.choice}>
              <ComboboxItem
                label={label}
                {...(presentation.modified && { description: t("workspace.tabs.modified") })}
                leadingSlot={<WorkspaceTabIcon presentation={presentation} active={selected} />}
                selected={selected}
                active={active}
                onPress={onPress}
              />
            </View>
            <MobileTabTrailingAccessory tab={tab} tabs={tabs} label={label} actions={actions} />
          </View>
        );
      }}
    </WorkspaceTabPresentationResolver>
  );
}

/**
 * The choice takes what the menu button leaves, and its minWidth of 0 lets a long name shrink
 * instead of pushing the button out.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  bar: { paddingHorizontal: spacing[2], borderBottomWidth: 1, borderColor: colors.border },
  trigger: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    height: 44,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
  },
  pressed: { backgroundColor: colors.surface1 },
  label: { flex: 1, color: colors.foreground, ...text.body },
  option: { flexDirection: "row", alignItems: "center", paddingRight: spacing[2] },
  choice: { flex: 1, minWidth: 0 },
}));
