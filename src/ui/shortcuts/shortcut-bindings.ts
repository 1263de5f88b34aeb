/*
 * Holds the default shortcuts as one table, an entry for each action and payload, and flattens it
 * into the list of bindings that a pressed key is compared with. The combos are parsed once, when
 * the module loads, and the steps are stored beside them in parsedChord. Order matters throughout:
 * the list keeps the order of the table, the first complete match wins, and a half pressed chord
 * remembers its candidates by their place. The types are shared with the code that applies
 * people's own keys and resolves presses.
 */
import { parseChordString, type ShortcutChordStep } from "./shortcut-combo";

/** Where the keyboard's focus is. "browser": in a page that a tab of the desktop window shows. */
export type KeyboardFocusScope = "terminal" | "command-center" | "message-input" | "editable" | "other" | "browser";

/** When a shortcut counts. What is left out does not matter. */
export interface KeyboardShortcutWhen {
  /**
   * True is for Macs, false for every other system. When it is left out, matchesPlatform fills in
   * the present system, so the check passes on both.
   */
  mac?: boolean;
  /**
   * True is for the desktop window, false for a page in a browser. It is checked together with
   * mac: { mac: true } alone fits a Mac window and a Mac page, while { mac: true, desktop: true }
   * fits the window only.
   */
  desktop?: boolean;
  /**
   * The shortcut rests while the command center is open. Cmd+K leaves this out and so still counts
   * there.
   */
  commandCenter?: false;
  /**
   * The shortcut rests while a terminal has the focus, which leaves the key to the terminal.
   */
  terminal?: false;
  /** Not in a text field, where the keys of the default mean something else. */
  editable?: false;
  /**
   * The full list of places where the shortcut counts; the focus being anywhere else rules it out.
   * It comes on top of the conditions above. Escape has "message-input" and "other", so it does
   * nothing in a terminal or in another text field.
   */
  focusScope?: readonly KeyboardFocusScope[];
}

/** What the action is told besides its name. "index" stands for the digit that was pressed. */
export type ShortcutBindingPayload =
  | { type: "index" }
  | { type: "delta"; delta: -1 | 1 }
  | {
      /**
       * Serves to tell the payloads apart. The resolver leaves it out of what it passes on, so the
       * action receives { kind: "focus" } and no type.
       */
      type: "message-input";
      /**
       * These share the one action "message-input.action", so the kind alone says what is to be
       * done.
       */
      kind: "focus" | "mode-cycle" | "voice-toggle" | "dictation-toggle" | "dictation-confirm" | "voice-mute-toggle";
    };

/**
 * The action is a plain string by default because the table is checked against this shape, and the
 * union of action names is taken from the table. Using that union here would make the two types
 * depend on each other in a circle.
 */
interface SharedByKeys<Action = string> {
  /** The shortcut's row in the list of shortcuts. Without one it is listed nowhere. */
  help?: string;
  /**
   * Not unique in the table. "workspace.navigate.relative" has entries for both directions, and
   * "sidebar.toggle.right" has a second entry that is not listed.
   */
  action: Action;
  /**
   * Holds for all keys of an entry, so previous and next need entries of their own, with delta -1
   * and 1. For "index" the number is read from the pressed key: Cmd+3 gives { index: 3 }, and a
   * key that is no digit from 1 to 9 gives a null payload.
   */
  payload?: ShortcutBindingPayload;
  /** False: holding the key down counts once. */
  repeat?: false;
  /** False: the focused control gets the key all the same. */
  preventDefault?: false;
  /**
   * False: listeners further along still get the event. For this and preventDefault the resolver
   * takes a missing value as true, so only exceptions such as Escape are written down.
   */
  stopPropagation?: false;
}

/**
 * An entry of the table before it is flattened. Each tuple in keys becomes a binding with the same
 * help, action and payload. Closing a tab has three: one for the Mac window, one for other windows
 * and one for pages, of which just one fits a given platform.
 */
interface ActionKeys extends SharedByKeys {
  /** Under the ids people's own keys are stored, so they never change, even where the keys did. */
  keys: readonly (readonly [id: string, combo: string, when: KeyboardShortcutWhen])[];
}

/**
 * The union of the action names in the table. It relies on "as const" there: without it the names
 * would widen to string and a misspelt action would pass the type check. A new entry extends the
 * union by itself.
 */
export type ShortcutActionId = (typeof actions)[number]["action"];

/**
 * One combo of one action, in the form used at run time. An own key is put into a copy by
 * applyOverride, so the default objects stay as they are and dropping the override brings the
 * default back.
 */
export interface KeyboardShortcutBinding extends SharedByKeys<ShortcutActionId> {
  /**
   * The override is looked up by this id, so two bindings with the same id would both take one
   * person's key. Do not read the combo from it: "sidebar-toggle-left-ctrl-period-non-mac" has
   * Ctrl+B.
   */
  id: string;
  /** Empty without a key. */
  combo: string;
  /**
   * An own key keeps these conditions except editable, which applyOverride removes. A new key for
   * a Mac binding therefore still counts on Macs only.
   */
  when: KeyboardShortcutWhen;
  /**
   * One step for each press in a row: "Cmd+K Cmd+S" has two. The resolver reads this and not
   * combo, so whoever changes the combo must parse it again. An empty list matches no key, since
   * there is no first step to compare, yet the binding still takes up its place in the list.
   */
  parsedChord: readonly ShortcutChordStep[];
}

/**
 * Counts in the window and on a page, and in a terminal too, as terminal is left out. The "as
 * const" is needed because commandCenter accepts only the literal false, not a boolean.
 */
const onMac = { mac: true, commandCenter: false } as const;
/**
 * For Command, Shift and an arrow, which select text in a field on a Mac. The restriction belongs
 * to the default keys: an own key counts in text fields as well.
 */
const onMacOutsideText = { ...onMac, editable: false } as const;
/**
 * For keys that have another binding on pages, such as Cmd+W beside Alt+Shift+W, or none there,
 * such as Cmd+Shift+B.
 */
const inMacWindow = { ...onMac, desktop: true } as const;
/** A terminal needs Ctrl for itself. */
const offMac = { mac: false, commandCenter: false, terminal: false } as const;
/**
 * It brings terminal: false along from offMac. The Alt+Digit binding for tabs writes its
 * conditions out instead, without that one, and so counts in a terminal too.
 */
const inOtherWindow = { ...offMac, desktop: true } as const;
/** A browser keeps many keys to itself. */
const onPage = { desktop: false, commandCenter: false } as const;
/**
 * Stands first, for pages, where the keys after it are ones that most browsers keep to themselves. The list of
 * shortcuts then shows no key, and people can choose one. The keys after it still work where a browser lets them
 * through, as it does when the app has a window of its own.
 */
const UNNAMED = "";

/** Of two that fit a pressed key the first counts. The first that fits the system is the one to list and to change. */
const actions = [
  {
    help: "new-agent",
    action: "agent.new",
    keys: [
      ["agent-new-cmd-shift-o-mac", "Cmd+O", { mac: true }],
      ["agent-new-ctrl-shift-o-non-mac", "Ctrl+O", { mac: false, terminal: false }],
    ],
  },
  {
    help: "new-workspace",
    action: "workspace.new",
    keys: [
      ["workspace-new-web", UNNAMED, onPage],
      ["workspace-new-cmd-n-mac", "Cmd+N", onMac],
      ["workspace-new-ctrl-n-non-mac", "Ctrl+N", offMac],
    ],
  },
  {
    help: "search-files",
    action: "command-center.files",
    keys: [
      ["workspace-project-pick-cmd-p-mac", "Cmd+P", { mac: true }],
      ["workspace-project-pick-ctrl-p-non-mac", "Ctrl+P", { mac: false, terminal: false }],
    ],
  },
  {
    help: "archive-workspace",
    action: "workspace.archive",
    keys: [
      ["worktree-archive-cmd-shift-backspace-mac", "Cmd+Shift+Backspace", onMac],
      ["worktree-archive-ctrl-shift-backspace-non-mac", "Ctrl+Shift+Backspace", offMac],
    ],
  },
  {
    help: "pin-workspace",
    action: "workspace.pin",
    keys: [
      ["workspace-pin-cmd-shift-p-mac", "Cmd+Shift+P", onMac],
      ["workspace-pin-ctrl-shift-p-non-mac", "Ctrl+Shift+P", offMac],
    ],
  },
  {
    help: "workspace-tab-new",
    action: "workspace.tab.menu.open",
    keys: [
      ["workspace-tab-new-web", UNNAMED, onPage],
      ["workspace-tab-new-cmd-t-mac", "Cmd+T", onMac],
      ["workspace-tab-new-ctrl-t-non-mac", "Ctrl+T", offMac],
    ],
  },
  {
    help: "workspace-tab-target-agent",
    action: "workspace.tab.target.agent",
    keys: [
      ["workspace-tab-target-agent-cmd-shift-a-mac", "Cmd+Shift+A", onMac],
      ["workspace-tab-target-agent-ctrl-shift-a-non-mac", "Ctrl+Shift+A", offMac],
    ],
  },
  {
    help: "workspace-tab-target-browser",
    action: "workspace.tab.target.browser",
    keys: [
      ["workspace-tab-target-browser-cmd-shift-b-mac", "Cmd+Shift+B", inMacWindow],
      ["workspace-tab-target-browser-ctrl-shift-b-non-mac", "Ctrl+Shift+B", inOtherWindow],
    ],
  },
  {
    help: "workspace-tab-target-changes",
    action: "workspace.tab.target.changes",
    keys: [
      ["workspace-tab-target-changes-cmd-shift-c-mac", "Cmd+Shift+G", onMac],
      ["workspace-tab-target-changes-ctrl-shift-c-non-mac", "Ctrl+Shift+G", offMac],
    ],
  },
  {
    help: "workspace-tab-target-files",
    action: "workspace.tab.target.files",
    keys: [
      ["workspace-tab-target-files-cmd-shift-e-mac", "Cmd+Shift+E", onMac],
      ["workspace-tab-target-files-ctrl-shift-e-non-mac", "Ctrl+Shift+E", offMac],
    ],
  },
  {
    help: "workspace-tab-close-current",
    action: "workspace.tab.close.current",
    keys: [
      ["workspace-tab-close-current-cmd-w-mac", "Cmd+W", inMacWindow],
      ["workspace-tab-close-current-ctrl-w-non-mac", "Ctrl+W", inOtherWindow],
      ["workspace-tab-close-current-alt-shift-w-web", "Alt+Shift+W", onPage],
    ],
  },
  {
    help: "workspace-jump-index",
    action: "workspace.navigate.index",
    payload: { type: "index" },
    keys: [
      ["workspace-navigate-index-cmd-digit-mac", "Cmd+Digit", inMacWindow],
      ["workspace-navigate-index-ctrl-digit-non-mac", "Ctrl+Digit", inOtherWindow],
      ["workspace-navigate-index-alt-digit-web", "Alt+Digit", onPage],
    ],
  },
  {
    help: "workspace-tab-jump-index",
    action: "workspace.tab.navigate.index",
    payload: { type: "index" },
    keys: [
      ["workspace-tab-navigate-index-cmd-alt-digit-mac-desktop", "Cmd+Alt+Digit", inMacWindow],
      [
        "workspace-tab-navigate-index-alt-digit-desktop",
        "Alt+Digit",
        { mac: false, desktop: true, commandCenter: false },
      ],
      ["workspace-tab-navigate-index-alt-shift-digit-web", "Alt+Shift+Digit", onPage],
    ],
  },
  {
    help: "workspace-prev",
    action: "workspace.navigate.relative",
    payload: { type: "delta", delta: -1 },
    keys: [
      ["workspace-navigate-relative-cmd-left-mac", "Cmd+[", inMacWindow],
      ["workspace-navigate-relative-ctrl-left-non-mac", "Ctrl+[", inOtherWindow],
    ],
  },
  {
    help: "workspace-next",
    action: "workspace.navigate.relative",
    payload: { type: "delta", delta: 1 },
    keys: [
      ["workspace-navigate-relative-cmd-right-mac", "Cmd+]", inMacWindow],
      ["workspace-navigate-relative-ctrl-right-non-mac", "Ctrl+]", inOtherWindow],
    ],
  },
  {
    help: "workspace-prev",
    action: "workspace.navigate.relative",
    payload: { type: "delta", delta: -1 },
    keys: [["workspace-navigate-relative-alt-left-web", "Alt+[", onPage]],
  },
  {
    help: "workspace-next",
    action: "workspace.navigate.relative",
    payload: { type: "delta", delta: 1 },
    keys: [["workspace-navigate-relative-alt-right-web", "Alt+]", onPage]],
  },
  {
    help: "workspace-tab-prev",
    action: "workspace.tab.navigate.relative",
    payload: { type: "delta", delta: -1 },
    keys: [["workspace-tab-navigate-relative-alt-shift-left", "Alt+Shift+[", { commandCenter: false }]],
  },
  {
    help: "workspace-tab-next",
    action: "workspace.tab.navigate.relative",
    payload: { type: "delta", delta: 1 },
    keys: [["workspace-tab-navigate-relative-alt-shift-right", "Alt+Shift+]", { commandCenter: false }]],
  },
  {
    help: "workspace-pane-split-right",
    action: "workspace.pane.split.right",
    keys: [["workspace-pane-split-right-cmd-backslash", "Cmd+\\", onMac]],
  },
  {
    help: "workspace-pane-split-down",
    action: "workspace.pane.split.down",
    keys: [["workspace-pane-split-down-cmd-shift-backslash", "Cmd+Shift+\\", onMac]],
  },
  {
    help: "workspace-pane-focus-left",
    action: "workspace.pane.focus.left",
    keys: [["workspace-pane-focus-left-cmd-shift-left", "Cmd+Shift+ArrowLeft", onMacOutsideText]],
  },
  {
    help: "workspace-pane-focus-right",
    action: "workspace.pane.focus.right",
    keys: [["workspace-pane-focus-right-cmd-shift-right", "Cmd+Shift+ArrowRight", onMacOutsideText]],
  },
  {
    help: "workspace-pane-focus-up",
    action: "workspace.pane.focus.up",
    keys: [["workspace-pane-focus-up-cmd-shift-up", "Cmd+Shift+ArrowUp", onMacOutsideText]],
  },
  {
    help: "workspace-pane-focus-down",
    action: "workspace.pane.focus.down",
    keys: [["workspace-pane-focus-down-cmd-shift-down", "Cmd+Shift+ArrowDown", onMacOutsideText]],
  },
  {
    help: "workspace-pane-move-tab-left",
    action: "workspace.pane.move-tab.left",
    keys: [["workspace-pane-move-tab-left-cmd-shift-alt-left", "Cmd+Alt+Shift+ArrowLeft", onMac]],
  },
  {
    help: "workspace-pane-move-tab-right",
    action: "workspace.pane.move-tab.right",
    keys: [["workspace-pane-move-tab-right-cmd-shift-alt-right", "Cmd+Alt+Shift+ArrowRight", onMac]],
  },
  {
    help: "workspace-pane-move-tab-up",
    action: "workspace.pane.move-tab.up",
    keys: [["workspace-pane-move-tab-up-cmd-shift-alt-up", "Cmd+Alt+Shift+ArrowUp", onMac]],
  },
  {
    help: "workspace-pane-move-tab-down",
    action: "workspace.pane.move-tab.down",
    keys: [["workspace-pane-move-tab-down-cmd-shift-alt-down", "Cmd+Alt+Shift+ArrowDown", onMac]],
  },
  {
    help: "workspace-pane-close",
    action: "workspace.pane.close",
    keys: [["workspace-pane-close-cmd-shift-w", "Cmd+Shift+W", onMac]],
  },
  {
    help: "workspace-terminal-new",
    action: "workspace.terminal.new",
    keys: [
      ["workspace-terminal-new-web", UNNAMED, onPage],
      ["workspace-terminal-new-cmd-shift-t-mac", "Cmd+Shift+T", onMac],
      ["workspace-terminal-new-ctrl-shift-t-non-mac", "Ctrl+Shift+T", offMac],
    ],
  },
  {
    help: "toggle-command-center",
    action: "command-center.toggle",
    keys: [
      ["command-center-toggle-cmd-k-mac", "Cmd+K", { mac: true }],
      ["command-center-toggle-ctrl-k-non-mac", "Ctrl+K", { mac: false, terminal: false }],
    ],
  },
  {
    help: "show-shortcuts",
    action: "shortcuts.dialog.toggle",
    repeat: false,
    keys: [["shortcuts-dialog-toggle-question-mark", "Shift+?", { focusScope: ["other"] }]],
  },
  {
    help: "toggle-left-sidebar",
    action: "sidebar.toggle.left",
    keys: [
      ["sidebar-toggle-left-mac-cmd-b", "Cmd+B", { mac: true }],
      ["sidebar-toggle-left-ctrl-period-non-mac", "Ctrl+B", offMac],
    ],
  },
  {
    help: "toggle-right-sidebar",
    action: "sidebar.toggle.right",
    keys: [
      ["sidebar-toggle-right-cmd-e-mac", "Cmd+E", onMac],
      ["sidebar-toggle-right-ctrl-e-non-mac", "Ctrl+E", offMac],
    ],
  },
  {
    action: "sidebar.toggle.right",
    keys: [["sidebar-toggle-right-ctrl-backquote", "Ctrl+`", { commandCenter: false }]],
  },
  {
    help: "toggle-both-sidebars",
    action: "sidebar.toggle.both",
    keys: [
      ["sidebar-toggle-both-cmd-period-mac", "Cmd+.", onMac],
      ["sidebar-toggle-both-ctrl-period-non-mac", "Ctrl+.", offMac],
    ],
  },
  {
    help: "toggle-settings",
    action: "settings.toggle",
    keys: [
      ["settings-toggle-cmd-comma-mac", "Cmd+,", onMac],
      ["settings-toggle-ctrl-comma-non-mac", "Ctrl+,", offMac],
    ],
  },
  {
    help: "toggle-focus",
    action: "view.toggle.focus",
    keys: [
      ["view-toggle-focus-cmd-shift-f-mac", "Cmd+Shift+F", onMac],
      ["view-toggle-focus-ctrl-shift-f-non-mac", "Ctrl+Shift+F", offMac],
    ],
  },
  {
    help: "cycle-theme",
    action: "theme.cycle",
    keys: [
      ["theme-cycle-cmd-shift-t-mac", "Cmd+Alt+T", onMac],
      ["theme-cycle-ctrl-alt-t-non-mac", "Ctrl+Alt+T", offMac],
    ],
  },
  {
    help: "focus-message-input",
    action: "message-input.action",
    payload: { type: "message-input", kind: "focus" },
    keys: [
      ["message-input-focus-cmd-l-mac", "Cmd+L", onMac],
      ["message-input-focus-ctrl-l-non-mac", "Ctrl+L", offMac],
    ],
  },
  {
    help: "cycle-agent-mode",
    action: "message-input.action",
    payload: { type: "message-input", kind: "mode-cycle" },
    repeat: false,
    keys: [
      ["message-input-mode-cycle-shift-tab", "Shift+Tab", { commandCenter: false, focusScope: ["message-input"] }],
    ],
  },
  {
    help: "voice-toggle",
    action: "message-input.action",
    payload: { type: "message-input", kind: "voice-toggle" },
    repeat: false,
    keys: [
      [
        "message-input-voice-toggle-cmd-shift-d-mac",
        "Cmd+Shift+D",
        { mac: true, commandCenter: false, terminal: false },
      ],
      ["message-input-voice-toggle-ctrl-shift-d-non-mac", "Ctrl+Shift+D", offMac],
    ],
  },
  {
    help: "dictation-toggle",
    action: "message-input.action",
    payload: { type: "message-input", kind: "dictation-toggle" },
    keys: [
      ["message-input-dictation-toggle-cmd-d-mac", "Cmd+D", { mac: true, commandCenter: false, terminal: false }],
      ["message-input-dictation-toggle-ctrl-d-non-mac", "Ctrl+D", offMac],
    ],
  },
  {
    help: "agent-interrupt",
    action: "agent.interrupt",
    preventDefault: false,
    stopPropagation: false,
    keys: [["agent-interrupt", "Escape", { commandCenter: false, focusScope: ["message-input", "other"] }]],
  },
  {
    action: "message-input.action",
    payload: { type: "message-input", kind: "dictation-confirm" },
    keys: [["message-input-dictation-confirm-enter", "Enter", { commandCenter: false, terminal: false }]],
  },
  {
    help: "voice-mute-toggle",
    action: "message-input.action",
    payload: { type: "message-input", kind: "voice-mute-toggle" },
    repeat: false,
    keys: [["message-input-voice-mute-toggle", "Space", { commandCenter: false, focusScope: ["other"] }]],
  },
] as const satisfies readonly ActionKeys[];

/** The steps of a binding's keys. Throws when they cannot be read. */
export function parseBindingChord(combo: string, { repeat }: Pick<SharedByKeys, "repeat">): ShortcutChordStep[] {
  // An error is passed on to the caller. For an own key applyOverride catches it and keeps the
  // default; for a combo in the table nothing does, so an unreadable one would stop this module
  // from loading.
  const steps = parseChordString(combo);
  // Only the last step refuses a held key, because that step carries out the action. With two
  // steps it is the one at index 1, while "Shift+?" has a single step, which gets the mark at
  // once. The step is copied rather than changed, and without repeat: false the steps stay as
  // parsed.
  return steps.map((step, index) => (repeat === false && index === steps.length - 1 ? { ...step, repeat } : step));
}

/**
 * Entries and their keys stay in the order written: the two keys for a new agent take places 0 and
 * 1, and the first for a new workspace takes place 2. buildEffectiveBindings maps this list one to
 * one, so a place means the same binding in both. The type of the parameter widens the literal
 * entries, so that optional fields such as repeat can be read from each of them.
 */
export const DEFAULT_BINDINGS: readonly KeyboardShortcutBinding[] = actions.flatMap(
  ({ keys, ...shared }: ActionKeys & { action: ShortcutActionId }) =>
    keys.map(([id, combo, when]) => ({ ...shared, id, combo, when, parsedChord: parseBindingChord(combo, shared) })),
);
