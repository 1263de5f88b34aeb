/*
 * Lists the shortcuts that exist on a system, section by section, and finds the keys to show for a
 * single row. A row is known by its help id, which is compared with the `help` of the bindings;
 * the `id` of the binding found is another name, the one that overrides go by. Every lookup runs
 * through `findBinding`, so with the same bindings the list, the keys beside a command and the id
 * for storing a change agree on one binding. `displayChord` then turns its combo into keys to
 * show.
 */
import type { TextKey } from "@/i18n/i18n";
import type { ShortcutDisplayChord } from "../keyboard/format-shortcut";
import { applyOverride, type KeyboardShortcutOverrides } from "./effective-bindings";
import { matchesPlatform, type ShortcutPlatform } from "./resolve-keyboard-shortcut";
import { DEFAULT_BINDINGS, type KeyboardShortcutBinding } from "./shortcut-bindings";
import { chordStringToShortcutKeys } from "./shortcut-combo";

export interface ShortcutHelpRow {
  /**
   * The help id, as it stands in `rows` of a section. `getBindingIdForAction` leads from it to the
   * id of a binding.
   */
  id: string;
  labelKey: TextKey;
  /** Null without a key. */
  chord: ShortcutDisplayChord | null;
  /**
   * Absent, not undefined, on a row without a note.
   */
  noteKey?: TextKey;
}

export interface ShortcutHelpSection {
  id: string;
  titleKey: TextKey;
  rows: readonly ShortcutHelpRow[];
}

/** In the order in which they are listed. */
const sections: { id: string; titleKey: TextKey; rows: Record<string, TextKey> }[] = [
  {
    id: "general",
    titleKey: "settings.shortcuts.sections.general",
    rows: {
      "toggle-command-center": "settings.shortcuts.help.toggleCommandCenter",
      "search-files": "settings.shortcuts.help.searchFiles",
      "show-shortcuts": "settings.shortcuts.help.showKeyboardShortcuts",
      "toggle-settings": "settings.shortcuts.help.toggleSettings",
      "cycle-theme": "settings.shortcuts.help.cycleTheme",
    },
  },
  {
    id: "workspaces",
    titleKey: "settings.shortcuts.sections.workspaces",
    rows: {
      "new-agent": "settings.shortcuts.help.openProject",
      "new-workspace": "settings.shortcuts.help.newWorkspace",
      "workspace-jump-index": "settings.shortcuts.help.jumpToWorkspace",
      "workspace-prev": "settings.shortcuts.help.previousWorkspace",
      "workspace-next": "settings.shortcuts.help.nextWorkspace",
      "pin-workspace": "settings.shortcuts.help.pinWorkspace",
      "archive-workspace": "settings.shortcuts.help.archiveWorkspace",
    },
  },
  {
    id: "tabs-panes",
    titleKey: "settings.shortcuts.sections.tabsPanes",
    rows: {
      "workspace-tab-new": "settings.shortcuts.help.newTab",
      "workspace-tab-target-agent": "workspace.tabs.actions.newAgent",
      "workspace-terminal-new": "settings.shortcuts.help.newTerminal",
      "workspace-tab-target-browser": "workspace.tabs.actions.newBrowser",
      "workspace-tab-target-changes": "workspace.tabs.actions.changes",
      "workspace-tab-target-files": "workspace.tabs.actions.files",
      "workspace-tab-close-current": "settings.shortcuts.help.closeCurrentTab",
      "workspace-tab-jump-index": "settings.shortcuts.help.jumpToTab",
      "workspace-tab-prev": "settings.shortcuts.help.previousTab",
      "workspace-tab-next": "settings.shortcuts.help.nextTab",
      "workspace-pane-split-right": "settings.shortcuts.help.splitPaneRight",
      "workspace-pane-split-down": "settings.shortcuts.help.splitPaneDown",
      "workspace-pane-focus-left": "settings.shortcuts.help.focusPaneLeft",
      "workspace-pane-focus-right": "settings.shortcuts.help.focusPaneRight",
      "workspace-pane-focus-up": "settings.shortcuts.help.focusPaneUp",
      "workspace-pane-focus-down": "settings.shortcuts.help.focusPaneDown",
      "workspace-pane-move-tab-left": "settings.shortcuts.help.moveTabLeft",
      "workspace-pane-move-tab-right": "settings.shortcuts.help.moveTabRight",
      "workspace-pane-move-tab-up": "settings.shortcuts.help.moveTabUp",
      "workspace-pane-move-tab-down": "settings.shortcuts.help.moveTabDown",
      "workspace-pane-close": "settings.shortcuts.help.closePane",
    },
  },
  {
    id: "layout",
    titleKey: "settings.shortcuts.sections.layout",
    rows: {
      "toggle-left-sidebar": "settings.shortcuts.help.toggleLeftSidebar",
      "toggle-right-sidebar": "settings.shortcuts.help.toggleRightSidebar",
      "toggle-both-sidebars": "settings.shortcuts.help.toggleBothSidebars",
      "toggle-focus": "settings.shortcuts.help.toggleFocusMode",
    },
  },
  {
    id: "agent-input",
    titleKey: "settings.shortcuts.sections.agentInput",
    rows: {
      "focus-message-input": "settings.shortcuts.help.focusMessageInput",
      "cycle-agent-mode": "settings.shortcuts.help.cycleAgentMode",
      "voice-toggle": "settings.shortcuts.help.toggleVoiceMode",
      "dictation-toggle": "settings.shortcuts.help.startStopDictation",
      "agent-interrupt": "settings.shortcuts.help.interruptAgent",
      "voice-mute-toggle": "settings.shortcuts.help.muteUnmuteVoiceMode",
    },
  },
];

const noteKeys: Partial<Record<string, TextKey>> = {
  "show-shortcuts": "settings.shortcuts.helpNotes.showKeyboardShortcuts",
};

/** Of several keys for one row, the first on this system is shown and can be changed. */
function findBinding(helpId: string, platform: ShortcutPlatform, bindings = DEFAULT_BINDINGS) {
  // `when` passes over a binding meant for another system even if its `help` fits, so the order of
  // `bindings` decides only among those that fit here. Callers hand on their optional `bindings`
  // as it is: undefined falls back to the defaults.
  return bindings.find(({ help, when }) => help === helpId && matchesPlatform(when, platform));
}

/**
 * "Ctrl+K Ctrl+S" becomes [["ctrl", "K"], ["ctrl", "S"]]. An empty combo gives null just as a
 * missing binding does; without that check it would come out as one step with one empty key.
 */
function displayChord(binding: KeyboardShortcutBinding | undefined): ShortcutDisplayChord | null {
  return binding?.combo ? chordStringToShortcutKeys(binding.combo) : null;
}

/** The id under which the person's own keys for a row of the list are stored. Null when it has no row here. */
export function getBindingIdForAction(helpId: string, platform: ShortcutPlatform): string | null {
  // Looks among the defaults, whatever the person has changed, so the id for a row stays the same
  // after its keys are overridden or taken away.
  return findBinding(helpId, platform)?.id ?? null;
}

/**
 * Applies no overrides itself. The keys are the default ones as long as `bindings` is left out;
 * otherwise they are those of the list passed in.
 */
export function getDefaultKeysForAction(
  helpId: string,
  platform: ShortcutPlatform,
  bindings?: readonly KeyboardShortcutBinding[],
): ShortcutDisplayChord | null {
  return displayChord(findBinding(helpId, platform, bindings));
}

/** The keys to show beside a command, by the id of its row in the list of shortcuts. */
export function resolveShortcutKeysForAction(
  helpId: string,
  overrides: KeyboardShortcutOverrides,
  platform: ShortcutPlatform,
): ShortcutDisplayChord | null {
  // The row's binding is chosen first and the override applied to it afterwards, so an override
  // cannot change which binding stands for the row. Without a binding, undefined goes on to
  // `displayChord`, which makes null of it.
  const binding = findBinding(helpId, platform);
  return displayChord(binding && applyOverride(binding, overrides));
}

/** The key to hold to see which number leads to which workspace, by what its event says. */
export function getWorkspaceIndexJumpModifierKey(
  platform: ShortcutPlatform,
  bindings?: readonly KeyboardShortcutBinding[],
): "Meta" | "Control" | "Alt" | null {
  const [step, ...further] = findBinding("workspace-jump-index", platform, bindings)?.parsedChord ?? [];
  // Goes on only with a single step that takes any digit: "Cmd+Digit" passes, while "Cmd+1" has
  // the code "Digit1" and "Ctrl+K Digit" begins with "KeyK". No binding leaves `step` undefined
  // and ends here too.
  if (step?.code !== "Digit" || further.length > 0) return null;
  const { meta, ctrl, alt, shift } = step;
  // These are the names that a keyboard event has in `key`, so Ctrl must be "Control" here. `as
  // const` keeps them narrow enough for the return type.
  const held = [meta && "Meta", ctrl && "Control", alt && "Alt"] as const;
  const [modifier, ...others] = held.filter((name) => name !== false);
  // Exactly one modifier may be left. "Cmd+Digit" gives "Meta"; "Ctrl+Alt+Digit" leaves "Alt" in
  // `others` and gives null, as do a digit alone and any combination with Shift.
  return modifier && others.length === 0 && !shift ? modifier : null;
}

/** All shortcuts that there are on this system. */
export function buildKeyboardShortcutHelpSections(
  platform: ShortcutPlatform,
  bindings?: readonly KeyboardShortcutBinding[],
): ShortcutHelpSection[] {
  // Sections and rows keep the order written above. A section stays in the result even if none of
  // its rows has a binding here.
  return sections.map(({ id: sectionId, titleKey, rows }) => ({
    id: sectionId,
    titleKey,
    rows: Object.entries(rows).flatMap(([id, labelKey]) => {
      const binding = findBinding(id, platform, bindings);
      const noteKey = noteKeys[id];
      // A row without a binding on this system drops out, whereas one whose binding has no key
      // stays, with a null chord.
      return binding ? [{ id, labelKey, chord: displayChord(binding), ...(noteKey && { noteKey }) }] : [];
    }),
  }));
}
